#pragma once
#include "app/manager/events/profile.h"
#include "app/models/ModelBase.h"
#include <vector>

namespace table {
class AvatarInfo;
class FrameInfo;
}

/// The player's appearance: name, avatar, frame and figure. Lives with the panel of the profile.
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
    /// Asks the server for another random name.
    void randNickName(const std::string& now)
    {
        ask<msg::RandomNicknameReq>([&](auto& request) { request.set_now_nickname(now); });
    }

    /// Those that the player may choose come first.
    static std::vector<Avatar> getAvatarSortInfo(const msg::QueryAvatarRes& owned);
    static std::vector<Frame> getFrameSortInfo(const msg::QueryAvatarRes& owned);
    /// The figures ("models") that can stand for the player: one for each of his heroes.
    static std::vector<int64_t> getAllRoleModel();

    /// The price in diamonds; 0: free.
    static int64_t getChangeNameCostNum();

private:
    void onQueryAvatarRes(const msg::QueryAvatarRes& reply);
    void onChangeAvatarRes(const msg::ChangeAvatarRes& reply);
    void onQueryPlayerModelRes(const msg::QueryPlayerModelRes& reply);
    void onChangePlayerModelRes(const msg::ChangePlayerModelRes& reply);
    void onChangeNicknameRes(const msg::ChangeNicknameRes& reply);
};
