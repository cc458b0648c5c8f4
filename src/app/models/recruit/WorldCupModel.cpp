#include "app/models/recruit/WorldCupModel.h"
#include "message/login.pb.h"
#include "vz/Text.h"

WorldCupModel::WorldCupModel()
{
    onMessage(&WorldCupModel::parseConfig);
    onMessage(&WorldCupModel::onWorldcapStakeRes);
    onMessage(&WorldCupModel::onWorldcapIntergralBoxGetRes);
    onMessage(&WorldCupModel::onWorldcapStakedHistoryRes);
}

/// Loads the bracket, the player's bets, and his points with the boxes that he has opened for them.
void WorldCupModel::quaryBetInfoReq()
{
    send(msg::WorldcapConfigQueryReq());
    send(msg::WorldcapStakedHistoryReq());
    send(msg::WorldcapIntergralBoxGetReq()); // names no box, so it opens none
}

void WorldCupModel::betReq(int64_t id)
{
    ask(&msg::WorldcapStakeReq::set_id, id);
}

void WorldCupModel::rewardBoxReq(int64_t box)
{
    ask(&msg::WorldcapIntergralBoxGetReq::set_amount, box);
}

/// Reads a place in the bracket. The server sends numbers as texts, and the place as "16-3": the third in the round of
/// sixteen teams. A match that hasn't been played has no result.
static WorldCupModel::Slot slotOf(const msg::WorldcapSlot& sent)
{
    auto whole = [](std::string_view text) { return static_cast<int64_t>(vz::toNumber(text).value_or(0)); };
    auto roundAndPlace = vz::split(sent.pos(), "-");
    roundAndPlace.resize(2);
    return {.id = sent.id(),
            .turnIndex = whole(roundAndPlace[0]),
            .index = whole(roundAndPlace[1]),
            .icon = whole(sent.icon()),
            .score = sent.result().empty() ? std::nullopt : std::optional(whole(sent.result()))};
}

void WorldCupModel::parseConfig(const msg::WorldcapConfigQueryRes& reply)
{
    list_.clear();
    for (auto& slot : reply.list())
        list_.push_back(slotOf(slot));
    events.dispatch(WorldCupQueryRes);
}

void WorldCupModel::onWorldcapStakeRes(const msg::WorldcapStakeRes& reply)
{
    points_ = reply.intergral();
    events.dispatch(WorldCupBetSuccess);
    send(msg::WorldcapStakedHistoryReq());
}

/// Announces newly opened boxes. The first reply only has the current state.
void WorldCupModel::onWorldcapIntergralBoxGetRes(const msg::WorldcapIntergralBoxGetRes& reply)
{
    int64_t fresh = boxes_ ? reply.flag() & ~*boxes_ : 0;
    boxes_ = reply.flag();
    points_ = reply.intergral();
    events.dispatch(WorldCupRewardBoxStatusRes, fresh);
}

void WorldCupModel::onWorldcapStakedHistoryRes(const msg::WorldcapStakedHistoryRes& reply)
{
    history_.assign(reply.list().begin(), reply.list().end());
    std::ranges::reverse(history_); // now the newest come first
    events.dispatch(WORLD_CUP_HISTORY_RES);
}

/// The opponent. The first plays against the second of a round, the third against the fourth, and so on.
const WorldCupModel::Slot* WorldCupModel::getAnotherTeam(int64_t id) const
{
    auto slot = std::ranges::find(list_, id, &Slot::id);
    if (slot == list_.end())
        return nullptr;
    int64_t other = slot->index % 2 ? slot->index + 1 : slot->index - 1;
    for (auto& each : list_)
        if (each.turnIndex == slot->turnIndex && each.index == other)
            return &each;
    return nullptr;
}

int64_t WorldCupModel::stageToday() const
{
    constexpr int64_t CHAMPION = 1; // a round of one team, which nobody plays
    for (auto& slot : list_)        // from the first round to the last
        if (!slot.score && slot.turnIndex > CHAMPION)
            return slot.turnIndex;
    return 0;
}

int64_t WorldCupModel::stakesToday() const
{
    return std::ranges::count_if(list_,
                                 [this](auto& slot) { return slot.turnIndex == stageToday() && hasStakedOn(slot.id); });
}

bool WorldCupModel::hasStakedOn(int64_t id) const
{
    return std::ranges::any_of(history_, [id](auto& stake) { return stake.slot() == id; });
}
