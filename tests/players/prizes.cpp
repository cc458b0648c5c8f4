/*
 * Wraps the handler of each request that has a reply, so that the player's items can be compared
 * before and after it and any mismatch with the listed prizes is reported as a fault.
 * `checkPrizes` installs the wrappers; an accepted request of a real player then goes through
 * `check`, `recordFight` and `recordStep`, in this order, before its effect is added to the
 * tallies of this process. Prizes listed at the start of a fight wait in `check`, by account,
 * until the request that completes it pays them. `Claims` remembers which free prizes were already
 * paid on the current day of the game.
 */
#include "prizes.h"
#include "../message_types.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "controls.h"
#include "evenings.h"
#include "fights.h"
#include "message/guild.pb.h"
#include "message/mail.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Date.h"
#include <fmt/format.h>
#include <google/protobuf/reflection.h>
#include <set>

namespace players {

namespace {

using google::protobuf::Message;
using Amounts = std::map<int64_t, int64_t>;
using Report = std::function<void(const std::string&)>;

// Copies the amounts, so that the result stays as it was when a handler changes the inventory
// later.
Amounts owned(server::Player& player)
{
    Amounts amounts;
    for (auto& item : player.state.get<msg::QueryMyselfRes>().inventory())
        amounts[item.entry()] = item.amount();
    return amounts;
}

/// Adds the prizes that the reply lists, also within `results`. Elsewhere it lists previews.
void addListedPrizes(const Message& reply, Amounts& listed, std::set<int64_t>& heroes)
{
    // `ListFields` skips empty lists, and `message_type()` is null for numbers and strings, so
    // only filled lists of prizes pass the test below.
    auto& reflection = *reply.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> fields;
    reflection.ListFields(reply, &fields);
    for (auto field : fields)
        if (field->is_repeated() && field->name() != "cards" && // these are all cards, not only those that were won
            field->message_type() == msg::ClientPrizeEntry::descriptor())
            for (auto& prize : reflection.GetRepeatedFieldRef<msg::ClientPrizeEntry>(reply, field)) {
                // The same item can be listed several times: 3 and 2 of it must arrive as 5.
                if (prize.category() == TYPE_ITEM)
                    listed[prize.refer()] += prize.amount();
                // For a hero only the matching item is noted, without an amount. It exempts this
                // item from the comparison in `check`.
                if (prize.category() == TYPE_HERO)
                    heroes.insert(app.configUtils->getHeroInfoByEntry(prize.refer())->item());
            }
    for (auto field : fields)
        if (field->is_repeated() && field->name() == "results")
            for (int i = 0; i < reflection.FieldSize(reply, field); i++)
                addListedPrizes(reflection.GetRepeatedMessage(reply, field, i), listed, heroes);
}

/// How often the request did its work. The waves of a fight count as one.
size_t countIn(const Message& reply)
{
    // Five entries in `results` give 5; a missing or empty list still gives 1, as the request was
    // accepted.
    auto field = reply.GetDescriptor()->FindFieldByName("results");
    bool isSeveral = field && field->is_repeated() && field->message_type() != msg::FightResult::descriptor();
    return isSeveral ? static_cast<size_t>(std::max(1, reply.GetReflection()->FieldSize(reply, field))) : 1;
}

// A full stack can't take the whole prize, so `check` doesn't compare the amount then. An item
// without a positive limit is never full.
bool isStackFull(int64_t item, int64_t amount)
{
    auto row = app.configUtils->getItemInfoByEntry(item);
    return row && row->stackable() > 0 && amount >= row->stackable();
}

/// Items that a request may also change for other reasons, such as its price or a new level.
bool isMoney(int64_t item)
{
    return item == ITEM_GOLD_ENTRY || item == ITEM_DIAMOND_ENTRY || item == ITEM_ENERGY_ENTRY ||
           item == ITEM_VITALITY_ENTRY || item == ITEM_TAVERN_NORMAL_TICKET || item == ITEM_TAVERN_DIAMONT_TICKET;
}

/// A request that names what it claims may succeed only once a day, unless it costs something.
class Claims
{
public:
    // Also records the claim: `insert` fails only if the same key is already there. So this must
    // be called just once for each accepted request.
    bool isSecondClaim(server::Player& player, const Message& request)
    {
        return namesPrize(request) && !paidToday(player).insert(keyOf(player, request)).second;
    }
    // Only looks and records nothing, unlike `isSecondClaim`.
    bool wasClaimed(server::Player& player, const Message& request)
    {
        return paidToday(player).contains(keyOf(player, request));
    }

private:
    static bool namesPrize(const Message& request)
    {
        // These bring the next prize each time, or one for each of a limited number of fights.
        static const std::set<std::string_view> REPEATABLE{
            "PagodaBoxReq",       "PagodaMultiBoxReq",        "ExploreGetPointAwardReq",
            "TeamOpenCardReq",    "CarnivalProgressAwardReq", "GachaReq",
            "TrialsFightReq",     "MineralAttackReq",         "MineralAbandonReq",
            "PagodaFightEndReq",  "RuinExplorersReceiveReq",  "TrialsOnekeyReq",
            "DailyStageCleanReq", "GvgScoreFightReq"};
        // An empty request doesn't say which prize it wants, and opening all mails can be repeated
        // when new ones have come. "Complete" requests pay for a fight, and the same one may come
        // again after another fight.
        auto mail = dynamic_cast<const msg::ReadMailReq*>(&request);
        auto& name = request.GetDescriptor()->name();
        return request.ByteSizeLong() > 0 && !REPEATABLE.contains(name) && !has(name, "Complete") &&
               !(mail && mail->open_all());
    }
    // One set holds the claims of all players, hence the account. The serialized fields keep two
    // prizes of the same request type apart.
    static std::string keyOf(server::Player& player, const Message& request)
    {
        auto key = player.account + request.GetTypeName() + request.SerializeAsString();
        if (dynamic_cast<const msg::GuildRedPacketsSysGetReq*>(&request)) // new ones come in the evening
            key += std::to_string(player.state.get<save::GuildGifts>().evening());
        return key;
    }
    std::set<std::string>& paidToday(const server::Player& player)
    {
        // `exchange` stores the new day and returns the old one, so the first call on another day
        // forgets all claims.
        int64_t today = vz::startOfDay(player.server.now());
        if (std::exchange(day_, today) != today)
            paid_.clear();
        return paid_;
    }

    int64_t day_ = 0;
    std::set<std::string> paid_;
};

// Runs after the handler, with `before` taken ahead of it. Both static variables last as long as
// the process, since a prize is compared with earlier requests.
void check(server::Player& player, const Message& request, const Message& reply, const Amounts& before,
           const Report& report)
{
    static Claims claims;
    static std::map<std::string, Amounts> fightPrizes; // by account
    Amounts listed;
    std::set<int64_t> heroes; // the items that come instead of heroes that the player already has
    addListedPrizes(reply, listed, heroes);
    if (has(request.GetTypeName(), "Query") || has(request.GetTypeName(), "Info"))
        return; // lists previews
    // Leaves `listed` empty, so nothing is expected to arrive yet. A new fight replaces prizes
    // that were never paid.
    if (beginsFight(reply))
        fightPrizes[player.account] = std::exchange(listed, {});
    auto after = owned(player);
    for (auto& [item, amount] : after)
        itemsOwned().insert(item);
    // Takes the waiting prizes out, so that they are expected only once. `merge` skips items that
    // this reply lists itself; their amounts stay those of the reply.
    if (has(request.GetTypeName(), "Complete") && after != before)
        listed.merge(std::exchange(fightPrizes[player.account], {}));
    if (listed.empty())
        return;
    // Free means that no item became fewer. `after[...]` gives 0 for an item that has vanished, so
    // that one counts as spent.
    bool isFree = std::ranges::all_of(before, [&](auto& item) { return after[item.first] >= item.second; });
    auto what = request.GetDescriptor()->name() + " {" + request.ShortDebugString() + "}";
    // Has to come before `isSecondClaim`, which would report the repetition as a second payment
    // although nothing arrived.
    if (after == before && claims.wasClaimed(player, request))
        return; // a repeated request; the first reply was lost
    // `isFree` is tested first, so that a request that cost something isn't recorded as a claim.
    if (isFree && claims.isSecondClaim(player, request))
        report(fmt::format("prize was paid twice: {}", what));
    // With 5 before and 8 after, 3 have arrived: a reply that lists 3 is right, one that lists 4
    // is a fault.
    for (auto [item, amount] : listed) {
        auto previous = before.find(item);
        int64_t received = after[item] - (previous == before.end() ? 0 : previous->second);
        if (received != amount && !isMoney(item) && !isStackFull(item, after[item]) && !heroes.contains(item))
            report(fmt::format("{}: the reply lists {} of item {}, but {} arrived", what, amount, item, received));
    }
}

}

// `check` adds the whole inventory each time, and nothing here removes an item that was spent.
std::set<int64_t>& itemsOwned()
{
    static std::set<int64_t> items;
    return items;
}

std::map<std::string, std::map<int64_t, int64_t>>& changesByRequest()
{
    static std::map<std::string, Amounts> changes;
    return changes;
}

std::vector<std::string>& effectiveRequests()
{
    static std::vector<std::string> requests;
    return requests;
}

// Requests without a handler at this moment are skipped, so the handlers must be registered before
// this is called.
void checkPrizes(const Report& report)
{
    for (auto request : allMessages(/*areRequests=*/true)) {
        auto handler = server::handlerOf(*request);
        if (!handler || !handler->reply)
            continue;
        // Keeps copies of the old handler and of `report`, because the wrapper is called long
        // after this function has returned.
        auto answer = [handle = handler->call, report](server::Player& player, const Message& request, Message* reply) {
            if (server::isBot(player.info().id()))
                return handle(player, request, reply);
            // Must be taken before the handler runs, as it changes the player's state.
            auto before = owned(player);
            int refusal = handle(player, request, reply);
            // Zero means accepted. A refused request is neither checked nor recorded.
            if (!refusal) {
                check(player, request, *reply, before, report);
                recordFight(player, request, *reply);
                auto& name = request.GetDescriptor()->name();
                auto after = owned(player);
                recordStep(player, request, *reply, after != before);
                if (after != before) {
                    // Adds the name as many times as the request did its work, so that counting
                    // the names gives the total.
                    effectiveRequests().insert(effectiveRequests().end(), countIn(*reply), name);
                    // `before[item]` is 0 for a new item, so its whole amount counts as brought.
                    for (auto& [item, amount] : after)
                        if (amount != before[item])
                            changesByRequest()[name][item] += amount - before[item];
                }
            }
            return refusal;
        };
        server::addHandler(*request, {handler->reply, answer});
    }
}

}
