#include "app/models/profile/PlayerModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/events/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/profile.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/ranges.h"

namespace {

constexpr int64_t TEXT_RENAMED = 1499;

template<class Records, class Field>
const typename Records::value_type* recordOf(const Records& records, int64_t entry, Field field)
{
    auto found = std::ranges::find(records, entry, field);
    return found == records.end() ? nullptr : &*found;
}

}

PlayerModel::PlayerModel()
{
    onMessage(&PlayerModel::onQueryAvatarRes);
    onMessage(&PlayerModel::onChangeAvatarRes);
    onMessage(&PlayerModel::onQueryPlayerModelRes);
    onMessage(&PlayerModel::onChangePlayerModelRes);
    onMessage(&PlayerModel::onChangeNicknameRes);
    forwardAs<msg::RandomNicknameRes>(GET_NEW_NICK_NAME_EVENT);
}

// --- head and frame

std::vector<PlayerModel::Avatar> PlayerModel::getAvatarSortInfo(const msg::QueryAvatarRes& owned)
{
    constexpr int64_t HEAD = 1; // the catalog of heroes' heads; players can't choose from the others
    std::vector<Avatar> avatars;
    for (auto& row : app.configUtils->getTable<table::AvatarInfo>()) {
        if (row.catalog() != HEAD)
            continue;
        auto record = recordOf(owned.avatars(), row.entry(), &msg::AvatarRecord::avatar_entry);
        bool isForEverybody = row.way() == 0;
        bool hasItsHero = app.roleModel->getHeroByHeroEntry(row.entry()); // both have the same entry
        bool canChoose = isForEverybody || record || hasItsHero;
        avatars.push_back({.localData = &row, .isNew = record && record->is_new(), .isLock = !canChoose});
    }
    std::ranges::stable_sort(avatars, {}, [](const Avatar& avatar) {
        return std::tuple(avatar.isLock, !avatar.isNew, avatar.localData->entry());
    });
    return avatars;
}

/// All frames for avatars: first the one that everybody has, then the player's own, then those that he lacks.
std::vector<PlayerModel::Frame> PlayerModel::getFrameSortInfo(const msg::QueryAvatarRes& owned)
{
    std::vector<Frame> frames;
    for (auto& row : app.configUtils->getTable<table::FrameInfo>()) {
        auto record = recordOf(owned.frames(), row.entry(), &msg::AvatarFrameRecord::frame_entry);
        frames.push_back({.localData = &row,
                          .isNew = record && record->is_new(),
                          .isLock = !record && row.entry() != DEFAULT_FRAME});
    }
    std::ranges::stable_sort(frames, {}, [](const Frame& frame) {
        return std::tuple(frame.localData->entry() != DEFAULT_FRAME, frame.isLock, frame.localData->entry());
    });
    return frames;
}

void PlayerModel::changeHeadReq(int64_t avatar, int64_t frame)
{
    msg::ChangeAvatarReq request;
    request.set_avatar_entry(avatar);
    request.set_frame_entry(frame);
    send(request);
}

void PlayerModel::onQueryAvatarRes(const msg::QueryAvatarRes& reply)
{
    app.events.dispatch(OPEN_PLAYER_HEAD_DETAIL_PANEL_EVENT, reply);
}

void PlayerModel::onChangeAvatarRes(const msg::ChangeAvatarRes& reply)
{
    if (reply.has_avatar_entry())
        app.roleModel->setAvatar(reply.avatar_entry());
    if (reply.has_frame_entry())
        app.roleModel->setRoleFrame(reply.frame_entry());
    app.events.dispatch(CLOSE_PLAYER_HEAD_DETAIL_PANEL_EVENT);
    app.events.dispatch(PLAYER_HEAD_INFO_CHANGE_EVENT);
}

// --- figure

std::vector<int64_t> PlayerModel::getAllRoleModel()
{
    std::vector<int64_t> models;
    for (auto& [entry, hero] : app.roleModel->getHeroList()) {
        int64_t model = defaultModelOf(entry);
        if (app.configUtils->getHeroModelInfo(model)) // else the hero is newer than this client's tables
            models.push_back(model);
    }
    return models;
}

void PlayerModel::changeModelReq(int64_t model)
{
    ask(&msg::ChangePlayerModelReq::set_model_entry, model);
}

void PlayerModel::onQueryPlayerModelRes(const msg::QueryPlayerModelRes& reply)
{
    app.events.dispatch(OPEN_PLAYER_MODEL_DETAIL_PANEL, reply);
}

void PlayerModel::onChangePlayerModelRes(const msg::ChangePlayerModelRes& reply)
{
    app.roleModel->setPlayerModel(reply.model_entry());
    app.events.dispatch(CLOSE_PLAYER_MODEL_DETAIL_PANEL);
}

// --- name

int64_t PlayerModel::getChangeNameCostNum()
{
    return priceOfName(app.roleModel->getRoleStats().change_nickname_cnt());
}

void PlayerModel::requestSetNickName(const std::string& name)
{
    ask<msg::ChangeNicknameReq>([&](auto& request) { request.set_new_nickname(name); });
}

void PlayerModel::onChangeNicknameRes(const msg::ChangeNicknameRes& reply)
{
    app.roleModel->setNickName(reply.new_nickname());
    toast(TEXT_RENAMED);
    app.events.dispatch(PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT);
}
