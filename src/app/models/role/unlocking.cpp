#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/home/FunctionModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/rows.h"
#include "app/rules/opening.h"
#include "app/rules/vip.h"
#include "table/functions.pb.h"
#include "table/stages.pb.h"
#include "vz/Clock.h"
#include "vz/Log.h"

namespace {

enum Text : int64_t {
    TEXT_LOCKED = 1490,
    TEXT_STAGE_LOCK = 1491,
    TEXT_LEVEL_LOCK = 1492,
    TEXT_GUILD_LOCK = 2660,
    TEXT_GUILD_LOCK_END = 2663,
    TEXT_NO_GUILD = 2219,
    TEXT_LEVEL = 2671,
    TEXT_GUILD = 2672,
    TEXT_LEVEL_AND_GUILD = 2673,
    TEXT_NO_CHAPTER = 500000326,
    TEXT_NO_STAGE = 500000020,
    TEXT_NO_STAGE_END = 500000091,
};

constexpr int64_t NEVER = 255;                       // a player level that can't be reached
constexpr int64_t PHONE_BINDING_ENDS_AT = 50;        // player level
constexpr int64_t RECALL_MIN_OPEN_TIME = 1532015999; // Unix time; older servers don't have the recall of players
constexpr int64_t SECOND_RANKING_DELAY = 9 * 86400;

/// Says which stage the player has to pass for a function. If the tables lack that stage or its chapter, a message asks
/// the player to report the fault.
std::string stageLockReason(const table::Function& function)
{
    int64_t entry = function.stage() ? function.stage() : function.elite_stage();
    auto stage = app.configUtils->getStageInfoByEntry(entry);
    if (!stage) {
        toast(text(TEXT_NO_STAGE) + std::to_string(entry) + text(TEXT_NO_STAGE_END));
        return text(TEXT_LOCKED);
    }
    auto chapter = app.configUtils->getChapterInfo(stage->chapter());
    if (!chapter) {
        toast(std::to_string(stage->chapter()) + text(TEXT_NO_CHAPTER));
        return text(TEXT_LOCKED);
    }
    auto numberAndName = fmt::format("{}-{}{}", chapter->idx(), stage->idx(), text(stage->name()));
    return text(TEXT_STAGE_LOCK, {numberAndName}) + text(function.name());
}

/// Whether an activity is closed now. Then its function is locked at any level. An activity of which the server hasn't
/// told yet whether it is open doesn't count as closed.
bool isOver(int64_t function, const RoleState& state)
{
    switch (function) {
    case FUNCTION_Egg:
        return state.eggIsOpen == false;
    case FUNCTION_PAYBACK:
        return state.stats.pay_back_status() == PAY_BACK_DONE;
    case FUNCTION_FLIP_CARDS:
        return state.tarotIsOpen == false;
    case FUNCTION_LIMIT_TIME_GOD:
        return !state.timedHeroIsOpen; // the exception: counts as closed until the server has told
    case FUNCTION_LJDL:
        return state.loginIsOpen == false;
    case FUNCTION_CALLBACK:
        return state.serverOpenTime < RECALL_MIN_OPEN_TIME;
    default:
        return false;
    }
}

Conditions conditionsOf(const table::Function& function, const RoleBase& role, int64_t guildLevel)
{
    return {function,
            {.level = role.getRoleLevel(),
             .vip = role.getVip(),
             .guildLevel = guildLevel,
             .serverDays = role.getServerOpenDays(),
             .createdDays = role.getRoleCreatedDays(),
             .hasCleared = [&](int64_t stage) { return role.hasCleared(stage); }}};
}

/// Whether the player can bind a phone number to his account. Only the edition for Taiwan offers that, and only to
/// players on lower levels. The build that app stores review doesn't.
bool canBindPhone(const RoleBase& role)
{
    bool isOffered = app.lang == "tw" && !app.PACK_TISHEN_MODE && role.getRoleLevel() < PHONE_BINDING_ENDS_AT;
    bool hasBoundOne = !role.getPhone().empty();
    return isOffered && !hasBoundOne;
}

std::string lockReason(const table::Function& function, const Conditions& has, const RoleBase& role)
{
    if (!has.stage)
        return stageLockReason(function);
    if (!has.level)
        return function.player_level() < NEVER
                   ? text(TEXT_LEVEL_LOCK, {function.player_level()}) + text(function.name())
                   : text(TEXT_LOCKED);
    if (!has.guild)
        return role.isInGuild() ? text(TEXT_GUILD_LOCK, {function.guild_level()}) + text(TEXT_GUILD_LOCK_END)
                                : text(TEXT_NO_GUILD);
    return text(function.notice_des());
}

/// The answer for a function that is open to nobody now.
RoleBase::Unlock closed(RoleBase::LockHint tell)
{
    if (tell & RoleBase::TellIfLocked)
        toast(text(WORD_NOT_OPEN));
    return RoleBase::Unlock{false, text(WORD_NOT_OPEN)};
}

/// Notes in the log that the player goes to a function, so that simulated players can count what they have seen. With
/// `TellNothing` he stays where he is, and the game only asks whether the function is open.
void logVisit(int64_t function, RoleBase::LockHint tell)
{
    if (tell != RoleBase::TellNothing)
        vz::logTag("door", "{}", function);
}

/// The answer for a function that is open to everybody now.
RoleBase::Unlock opened(int64_t function, RoleBase::LockHint tell)
{
    logVisit(function, tell);
    return {.isOpen = true};
}

}

bool RoleBase::isNextWeek() const
{
    return vz::Clock::get().serverTime() - state_.serverOpenTime >= SECOND_RANKING_DELAY;
}

bool RoleBase::isFunctionBlack(int64_t function) const
{
    return state_.blacklist && state_.blacklist->contains(function);
}

RoleBase::Unlock RoleBase::conditionsTest(int64_t entry, LockHint tell) const
{
    if (!Door::has(entry)) // no screen has registered itself for the function
        return closed(tell);
    switch (entry) {
    case FUNCTION_LIMIT_RECHARGE:
    case FUNCTION_LIMIT_EXCHANGE:
    case FUNCTION_DOU11_SHOP:
        return {.isOpen = getFlag(entry)}; // depends on the operators alone; a closed one has no icon to tap
    case FUNCTION_RANK:
    case FUNCTION_RANK2: // one takes the other's place some days after the server's start; nothing else matters
        return FunctionModel::isHidden(entry) ? closed(tell) : opened(entry, tell);
    }
    auto function = app.configUtils->getFunctionByEntry(entry);
    if (isOver(entry, state_) || !function)
        return closed(tell);

    auto has = conditionsOf(*function, *this, state_.stats.guild_level());
    Unlock unlock{has.areMet, text(TEXT_LOCKED), function->player_level()};
    if (entry == FUNCTION_PHONE_BIND && !canBindPhone(*this))
        unlock.isOpen = false;
    if (unlock.isOpen) {
        logVisit(entry, tell);
        return unlock;
    }

    unlock.lockText = lockReason(*function, has, *this);
    if (tell & TellIfLocked)
        toast(unlock.lockText);
    bool canPlayerUnlock = !has.stage || !has.level || !has.guild; // then a panel shows what he can look forward to
    if ((tell & PreviewIfLocked) && canPlayerUnlock && app.scene)
        app.scene->openPanel(FUNCTION_ADVANCE_PANEL, entry);
    return unlock;
}

/// A short text for the card of a locked function: the level that it needs of the player, of his guild, or both. It
/// names a level even if that is already reached.
std::string RoleBase::getFunctionLockText(const table::Function* function) const
{
    if (!function || function->player_level() >= NEVER)
        return text(WORD_NOT_OPEN);
    bool needsLevel = function->player_level() > 1, needsGuild = function->guild_level() > 0;
    if (needsLevel && needsGuild)
        return text(TEXT_LEVEL_AND_GUILD, {function->player_level(), function->guild_level()});
    if (needsLevel)
        return text(TEXT_LEVEL, {function->player_level()});
    return needsGuild ? text(TEXT_GUILD, {function->guild_level()}) : "";
}
