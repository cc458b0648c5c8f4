#pragma once
#include "app/models/ModelBase.h"
#include "app/models/login/ServerInfo.h"
#include "message/festival.pb.h"

/// For players who come back to the game: their roles on other servers, and which of them is bound to the current one.
/// The VIP level of the bound role decides about the prizes. `app.activityModel->oldRoles`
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
        bool rqstVip = false; // the levels come from the game server, not from the operations service
    };

    OldRolesModel();

    vz::Events events;
    /// True when the role has just been bound.
    static constexpr vz::Event<bool> CALL_BACK_BIND_INFO_CHANGED{"CALL_BACK_BIND_INFO_CHANGED"};
    static constexpr vz::Event<> CALL_BACK_CASH_INFO{"CALL_BACK_CASH_INFO"};
    static constexpr vz::Event<Role> OldPlayerVipQueryRes{"OldPlayerVipQueryRes"};

    // --- the bound role; empty until the server has answered
    void queryBindInfo() { send(msg::OldPlayerBindQueryReq()); }
    const std::optional<msg::OldPlayerBindRes>& callBackBindInfo() const { return bound_; }
    bool isBound() const { return bound_ && bound_->server_id() != 0; }
    void bind(const Role& role);

    // --- roles to choose from
    /// Loads the roles from the operations service. `done` gets whether there is one on another server.
    void getRoleList(vz::OwnerRef asker, std::function<void(bool any)> done);
    /// Built only once, because the levels that the game server tells later are stored in it.
    const std::vector<Role>& callBackRoleListData();
    /// Asks the game server for the role's VIP level; OldPlayerVipQueryRes follows.
    void queryVip(const Role& role);

    // --- refund of earlier payments
    void getCZCashInfo() { send(msg::OldPlayerBackRechargeQueryReq()); }
    std::optional<int64_t> callBackCashInfo() const { return paidByBoundRole_; }

private:
    void onRoleList(const std::string& reply);
    template<class Reply>
    void setBoundRole(const Reply& reply);
    void onOldPlayerQueryRes(const msg::OldPlayerQueryRes& reply, const msg::OldPlayerQueryReq& request);

    std::optional<msg::OldPlayerBindRes> bound_;
    std::optional<int64_t> paidByBoundRole_;
    std::vector<Role> found_; // reply to the last request
    std::optional<std::vector<Role>> offered_;
};
