#pragma once
#include "app/manager/events/profile.h"
#include "app/models/ModelBase.h"
#include <vector>

namespace table {
class AvatarInfo;
class FrameInfo;
}

/// How the player appears to others: name, head, frame and figure. Lives with the panel of his profile.
class PlayerModel : public ModelBase
{
public:
    template<class Row>
    struct Choice
    {
        const Row* localData;
        bool isNew = false;
        bool isLock = true;
    };
    using Avatar = Choice<table::AvatarInfo>;
    using Frame = Choice<table::FrameInfo>;

    PlayerModel();

    void requestHeadInfo() { send(msg::QueryAvatarReq()); }
    void changeHeadReq(int64_t avatar, int64_t frame);
    void requestModelInfo() { send(msg::QueryPlayerModelReq()); }
    void changeModelReq(int64_t model);
    void requestSetNickName(const std::string& name);
    /// Another that the server thinks of.
    void randNickName(const std::string& now)
    {
        ask<msg::RandomNicknameReq>([&](auto& request) { request.set_now_nickname(now); });
    }

    /// What the player may choose comes first.
    static std::vector<Avatar> getAvatarSortInfo(const msg::QueryAvatarRes& owned);
    static std::vector<Frame> getFrameSortInfo(const msg::QueryAvatarRes& owned);
    /// One of each of his heroes; nobody has a second one yet.
    static std::vector<int64_t> getAllRoleModel();

    /// In diamonds; 0 when it is free.
    static int64_t getChangeNameCostNum();

private:
    void headInfo(const msg::QueryAvatarRes& reply);
    void headChanged(const msg::ChangeAvatarRes& reply);
    void modelInfo(const msg::QueryPlayerModelRes& reply);
    void modelChanged(const msg::ChangePlayerModelRes& reply);
    void nameChanged(const msg::ChangeNicknameRes& reply);
};
