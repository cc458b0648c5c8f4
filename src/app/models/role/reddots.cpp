#include "app/rules/reddots.h"
#include "app/manager/constants/stores.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/protocol.h"
#include "vz/Storage.h"

namespace {

std::string key(int64_t function)
{
    return std::to_string(function);
}

using Keys = std::vector<std::string>;

/// The keys for the fields of a notification, by field number. Values with an empty key are ignored.
Keys keysOf(std::span<const proto::RedDot> dots)
{
    Keys keys;
    for (auto& dot : dots) {
        keys.resize(std::max(keys.size(), static_cast<size_t>(dot.number) + 1));
        keys[static_cast<size_t>(dot.number)] = dot.function ? key(dot.function) : dot.name;
    }
    return keys;
}

const Keys& keysOf(int64_t kind)
{
    static const Keys PLAYER = keysOf(proto::PLAYER_DOTS), GUILD = keysOf(proto::GUILD_DOTS),
                      CROSS = keysOf(proto::CROSS_DOTS);
    return kind == proto::RED_POINT_CHANGED ? PLAYER : kind == proto::EXTRA_RED_POINT_CHANGED ? GUILD : CROSS;
}

constexpr const char* ACTIVITIES[] = {"activity_festival",
                                      "activity_common",
                                      "activity_shake_diamond",
                                      "activity_lucky_turntable",
                                      "lucky_turntable_yesterady_award",
                                      "lucky_turntable_total_award",
                                      "lucky_turntable_free_times",
                                      "activity_limit_timed_hero",
                                      "activity_limit_timed_dragon_crystal"};

/// Stores whose red dot is hidden once the player has seen it, until the count rises.
constexpr std::pair<int, const char*> STORES[] = {{STORE_JING_JI_CHANG_REWARD_ENTRY, "red_arena_store"},
                                                  {STORE_QUENMARO_REWARD_ENTRY, "red_temple_store"},
                                                  {STORE_MI_JING_REWARD_ENTRY, "red_mijing_store"},
                                                  {STORE_JUE_XING_REWARD_ENTRY, "red_juexing_store"},
                                                  {STORE_TOWER_REWARD_ENTRY, "red_tower_store"}};
/// The ending for a dot outside of a store. It has the number of goods that the player can buy there, and is negative
/// when he has seen them.
constexpr const char* OUTSIDE = "_out_side";
constexpr const char* GUILD_STORE_SEEN = "GUILD_STORE_RED_KEY";

/// The dot outside of a store, now that the store has so many goods.
int64_t dotOutside(int64_t before, int64_t goods)
{
    bool hasMore = goods > std::abs(before), isSeen = before < 0;
    if (hasMore)
        return goods;
    return isSeen ? -goods
                  : before; // what the player hasn't seen stays lit until he looks, even if nothing is left by then
}

/// Values that decide whether an icon is on the home screen. The server sends them like red dots. The offset tells them
/// from the red dot of the same function.
constexpr int64_t DOTS_OF_ICONS[] = {
    FUNCTION_FIRST_PAY + proto::ICON_SHOWN_OFFSET,
    FUNCTION_LJDL + proto::ICON_SHOWN_OFFSET, // prizes for signing in on several days
    FUNCTION_KFJJ,                            // the growth fund
    FUNCTION_GIFT_PACK,                       // the icon is there as long as its red dot
};

int64_t valueOf(const std::map<std::string, int64_t, std::less<>>& dots, std::string_view name)
{
    auto found = dots.find(name);
    return found == dots.end() ? 0 : found->second;
}

}

int64_t RoleBase::redDot(std::string_view name) const
{
    return valueOf(state_.redDots, name);
}

int64_t RoleModel::activityDot(std::string_view name) const
{
    return valueOf(state_.activityDots, name);
}

void RoleModel::redDotsChanged(const Delta& delta)
{
    auto& keys = keysOf(delta.ident());
    std::set<std::string> changed;
    forEachField(delta, static_cast<int>(keys.size()), [&](int field, int64_t value) {
        auto& name = keys[static_cast<size_t>(field)];
        if (name.empty())
            return;
        if (std::exchange(state_.redDots[name], value) != value)
            changed.insert(name);
    });
    bool hasDotsOfStores = delta.ident() == proto::RED_POINT_CHANGED;
    if (hasDotsOfStores)
        storeRedExtraDeal(changed); // updates the dots outside of the stores
    if (std::ranges::any_of(DOTS_OF_ICONS, [&](int64_t dot) { return changed.contains(key(dot)); }))
        app.events.dispatch(REFRESH_HOME_LEFT_BTNS);
}

void RoleModel::activityChanged(const Delta& delta)
{
    constexpr int64_t UNCHANGED = -1;
    forEachField(delta, std::size(ACTIVITIES), [&](int field, int64_t value) {
        if (value != UNCHANGED)
            state_.activityDots[ACTIVITIES[field]] = value;
    });
}

/// Updates the dots outside of the stores. Each goes out when the player has seen the store, and comes back when there
/// are more goods.
void RoleModel::storeRedExtraDeal(const std::set<std::string>& changed)
{
    auto& dots = state_.redDots;
    if (!std::exchange(state_.storeDotsCopied, true)) { // the first notification
        for (auto& [store, name] : STORES)
            dots[std::string(name) + OUTSIDE] = redDot(name);
        if (getRoleItem(GUILD_STORE_SEEN) != today())
            dots[key(FUNCTION_GUILD_STORE)] = 1;
        return;
    }
    for (auto& [store, name] : STORES)
        if (changed.contains(name)) {
            auto& outside = dots[std::string(name) + OUTSIDE];
            outside = dotOutside(outside, redDot(name));
        }
}

void RoleModel::closeStoreOutSideRedPoint(int64_t entry)
{
    for (auto& [store, name] : STORES)
        if (store == entry) {
            auto& outside = state_.redDots[std::string(name) + OUTSIDE];
            outside = -std::abs(outside); // seen
        }
    if (entry == STORE_GUILD_HALF_PRICE_ENTRY) {
        setRoleItem(GUILD_STORE_SEEN, today());
        setRedPointState(FUNCTION_GUILD_STORE, 0);
    }
    if (state_.isInitSuccess) // no event of the player's state comes while the game loads
        app.events.dispatch(RED_POINT_CHANGED);
}

int64_t RoleModel::getRedPointState(int64_t function, bool isCheckOpen) const
{
    // Functions with several dots. If their own is off, the first of these that is on gives the value.
    static const std::map<int64_t, Keys> ALSO = {
        {FUNCTION_ANGLE, {"element_sprite_book"}},
        {FUNCTION_MINE_NORMAL, {"red_mine_report"}},
        {FUNCTION_GUILD_TECH, {"red_guild_tech_study"}},
        {FUNCTION_BOUNTY, {"bounty_box"}},
        {FUNCTION_GUILD_EXCHANGE, {"exchanged_donate"}},
        {FUNCTION_GUILD_GVE, {"gve_box"}},
        {FUNCTION_GUILD_RED_PACKET, {"guild_red_packet_player"}},
        {FUNCTION_GUILD_HALL, {"guild_donate", "red_guild_apply"}},
        {FUNCTION_LEVEL, {key(FUNCTION_GATES), key(FUNCTION_ELITE)}},
    };
    int64_t dot = redDot(function);
    if (auto more = ALSO.find(function); more != ALSO.end())
        for (auto& name : more->second)
            dot = dot ? dot : redDot(name);
    // Checked here, because the server sends no dots for these two.
    bool canCompose = function == FUNCTION_ROB_HOLY_PALACE && isHaveArtifactCanCompose();
    bool canPlay = function == FUNCTION_RESOURCE && getDailyCanPlay();
    if (dot == 0 && (canCompose || canPlay))
        dot = 1;
    if (function == FUNCTION_GIFT_PACK && vz::Storage::get().getItem("__f_gift_pack_redpot__") == today())
        dot = 0; // the player has seen them today
    return isCheckOpen && !isOpen(function) ? 0 : dot;
}

bool RoleModel::isShowActivityRedPot(ActivityScreen screen) const
{
    return activityDot(screen == ActivityScreen::Festival ? "activity_festival" : "activity_common") == 1;
}

bool RoleModel::isActivityGiftPackOpen() const
{
    return redDot(FUNCTION_GIFT_PACK) > 0;
}

bool RoleModel::getFirstPayRedStatus() const
{
    return redDot(FUNCTION_FIRST_PAY) > 0;
}

bool RoleModel::getActivityEggRedPot() const
{
    return redDot(FUNCTION_Egg) > 0;
}

/// For signing in on several days.
bool RoleModel::getActivityLoginRedPot() const
{
    return redDot(FUNCTION_LJDL) > 0;
}

bool RoleModel::getFuLiRedStatus() const
{
    bool hasUnseenPacks = getRedPointState(FUNCTION_GIFT_PACK) == 1; // 0 once the player has seen them today
    return redDot(FUNCTION_SIGN) > 0 || redDot("red_gold") > 0 || redDot("red_energy") > 0 ||
           redDot("monthCardRedPoint") > 0 || redDot(FUNCTION_LJDL) > 0 || hasUnseenPacks ||
           (isShowFund() && getFundRedPotState());
}

bool RoleModel::getActivityRedStatus() const
{
    return isShowActivityRedPot(ActivityScreen::Hub) || getHonorSigninRedStatus();
}

/// Whether the home screen's icon for stores has a red dot. It tells of goods that the player hasn't seen yet.
bool RoleModel::getStoreRedStatus() const
{
    for (auto& [store, name] : STORES) {
        bool counts =
            store != STORE_TOWER_REWARD_ENTRY; // the tower's store only has its dot among the stores themselves
        if (counts && redDot(std::string(name) + OUTSIDE) > 0)
            return true;
    }
    return isInGuild() && redDot(FUNCTION_GUILD_STORE) > 0;
}

void RoleModel::queryRedPointReq()
{
    send(msg::QueryRedPointReq());
}
