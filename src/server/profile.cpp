#include "app/rules/profile.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "message/player.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/names.h"
#include "server/refusals.h"
#include "server/replyFromState.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"
#include "vz/trim.h"

namespace server {

namespace {

/// All avatars to choose from are heads of heroes. Some are for everybody, and others can be won.
bool hasAvatar(Player& player, int64_t entry)
{
    constexpr int64_t HEAD_OF_HERO = 1, FOR_EVERYBODY = 0;
    auto row = tables().row<table::AvatarInfo>(entry);
    if (!row || row->catalog() != HEAD_OF_HERO)
        return false;
    bool hasHero = player.hero(entry) != nullptr; // a head has the same number as its hero
    auto& won = player.state.get<msg::QueryAvatarRes>().avatars();
    return row->way() == FOR_EVERYBODY || hasHero || vz::contains(won, entry, &msg::AvatarRecord::avatar_entry);
}

bool hasFrame(Player& player, int64_t entry)
{
    auto& won = player.state.get<msg::QueryAvatarRes>().frames();
    return entry == DEFAULT_FRAME || vz::contains(won, entry, &msg::AvatarFrameRecord::frame_entry);
}

/// Changes the avatar, the frame or both. 0 in the request keeps what the player has.
int changeAvatar(Player& player, const msg::ChangeAvatarReq& request, msg::ChangeAvatarRes& reply)
{
    auto& info = player.changeInfo();
    int64_t avatar = request.avatar_entry() ? request.avatar_entry() : info.avatar();
    int64_t frame = request.frame_entry() ? request.frame_entry() : info.frame();
    // What the player wears already may stay, even if an update has removed it from the tables.
    bool canTakeAvatar = avatar == info.avatar() || hasAvatar(player, avatar);
    bool canTakeFrame = frame == info.frame() || hasFrame(player, frame);
    if (!canTakeAvatar || !canTakeFrame)
        return proto::NOT_FOUND;
    reply.set_avatar_entry(avatar);
    reply.set_frame_entry(frame);
    if (avatar == info.avatar() && frame == info.frame())
        return 0; // others needn't hear of it
    if (!player.isWithinNoticeLimit())
        return proto::LIMIT_REACHED;
    info.set_avatar(avatar);
    info.set_frame(frame);
    notifyFeatures(Moment::ProfileChanged, player);
    return 0;
}

/// Players can look like any of their heroes.
int changeModel(Player& player, const msg::ChangePlayerModelReq& request, msg::ChangePlayerModelRes& reply)
{
    constexpr int64_t USUAL_FIGURE = 1; // there are no others yet
    auto row = tables().getHeroModelInfo(request.model_entry());
    if (!row || row->idx() != USUAL_FIGURE || !player.hero(row->hero_entry()))
        return proto::NOT_FOUND;
    player.changeInfo().set_model(row->entry());
    reply.set_model_entry(row->entry());
    return 0;
}

/// Empty: the client knows the figures of the player's heroes, and there are no others yet.
int queryModels(Player&, const msg::QueryPlayerModelReq&, msg::QueryPlayerModelRes&)
{
    return 0;
}

int changeNickname(Player& player, const msg::ChangeNicknameReq& request, msg::ChangeNicknameRes& reply)
{
    constexpr int64_t MAX_WIDTH = 120; // in the lists in which others read it: twelve Chinese letters
    auto name = vz::trimmed(request.new_nickname());
    if (name.empty() || vz::hasControls(name))
        return proto::NOT_FOUND;
    if (!isDisplayable(name))
        return STRANGE_LETTERS;
    if (widthOf(name) > MAX_WIDTH)
        return proto::NAME_TOO_LONG;
    if (name == player.info().nickname())
        return proto::ALREADY_DONE;
    int64_t changes = player.stats().change_nickname_cnt();
    if (!player.pay({{ITEM_DIAMOND_ENTRY, priceOfName(changes)}}))
        return proto::NOT_ENOUGH;
    player.changeStats().set_change_nickname_cnt(changes + 1);
    player.changeInfo().set_nickname(name);
    notifyFeatures(Moment::ProfileChanged, player);
    reply.set_new_nickname(name);
    return 0;
}

int proposeNickname(Player& player, const msg::RandomNicknameReq& request, msg::RandomNicknameRes& reply)
{
    do
        reply.set_new_nickname(Bots::randomName(player.server.botRandom));
    while (reply.new_nickname() == request.now_nickname());
    return 0;
}

/// A player can bind a phone number once. Nobody calls to verify it.
int bindPhone(Player& player, const msg::PhoneBindReq& request, msg::PhoneBindRes&)
{
    if (!player.info().phone().empty())
        return proto::ALREADY_DONE;
    if (!isPhone(request.phone()))
        return NO_SUCH_NUMBER;
    player.changeInfo().set_phone(request.phone());
    for (auto& prize : tables().getPhoneBindItem())
        player.give(prize.category, prize.entry, prize.amount);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on(replyFromState<msg::QueryAvatarReq, msg::QueryAvatarRes>);
    on<msg::ChangeAvatarReq>(changeAvatar);
    on<msg::ChangePlayerModelReq>(changeModel);
    on<msg::QueryPlayerModelReq>(queryModels);
    on<msg::ChangeNicknameReq>(changeNickname);
    on<msg::RandomNicknameReq>(proposeNickname);
    on<msg::PhoneBindReq>(bindPhone);
});

}

}
