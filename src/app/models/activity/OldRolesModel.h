#pragma once
#include "app/models/ModelBase.h"
#include "app/models/login/ServerInfo.h"
#include "message/festival.pb.h"

/// Who the player was on other servers before he came back, and whom of them he has bound to the role that he plays
/// now: the old one's VIP level decides what he is given. `app.activityModel->oldRoles`
class OldRolesModel : public ModelBase
{
public:
    struct Role
    {
        int64_t serverId = 0;
        int64_t roleId = 0;
        std::string roleName;
        int64_t grade = 0, vipGrade = 0;
        ServerInfo server = {};
        bool rqstVip = false; // the game server has told his level
    };

    OldRolesModel();

    vz::Events events;
    /// True when it has just been bound.
    static constexpr vz::Event<bool> CALL_BACK_BIND_INFO_CHANGED{"CALL_BACK_BIND_INFO_CHANGED"};
    static constexpr vz::Event<> CALL_BACK_CASH_INFO{"CALL_BACK_CASH_INFO"};
    static constexpr vz::Event<Role> OldPlayerVipQueryRes{"OldPlayerVipQueryRes"};

    // --- the bound one; nothing until the server has told
    void queryBindInfo() { send(msg::OldPlayerBindQueryReq()); }
    const std::optional<msg::OldPlayerBindRes>& callBackBindInfo() const { return bound_; }
    bool isBound() const { return bound_ && bound_->server_id() != 0; }
    void bind(const Role& role);

    // --- those to choose from
    /// Asks the operations service, and calls whether there is a role on another server.
    void getRoleList(vz::Life asker, std::function<void(bool any)> done);
    /// Built once, and then the same until the day ends.
    const std::vector<Role>& callBackRoleListData();
    /// What is known of him, and when that isn't all, what the game server says a little later.
    void queryVip(const Role& role);

    // --- what comes back of his payments
    void getCZCashInfo() { send(msg::OldPlayerBackRechargeQueryReq()); }
    std::optional<int64_t> callBackCashInfo() const { return money_; }

private:
    void rolesCame(const std::string& reply);
    template<class Answer>
    void take(const Answer& answer, bool isNew);
    void vipCame(const msg::OldPlayerQueryRes& reply, const msg::OldPlayerQueryReq& asked);

    std::optional<msg::OldPlayerBindRes> bound_;
    std::optional<int64_t> money_;
    std::vector<Role> found_; // by the last question
    std::optional<std::vector<Role>> offered_;
};
