/*
 * Audits granted requests by comparing the prizes that a reply tells with what the inventory
 * gained. keepLedger puts a wrapper around each handler that has a reply; it notes the inventory,
 * lets the handler work, then calls check and watchFights. check gathers the prizes, holds back
 * those of a fight until it is completed, asks Claims about repeats and tells what doesn't add up.
 * Items, gold and deeds gather on the way in lists that the whole process shares.
 */
#include "Ledger.h"
#include "Fights.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "eyes.h"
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
using Tell = std::function<void(const std::string&)>;

Amounts owned(server::Player& player)
{
    // A copy, for the handler changes the state while the old amounts are still needed.
    Amounts amounts;
    for (auto& item : player.state.get<msg::QueryMyselfRes>().inventory())
        amounts[item.entry()] = item.amount();
    return amounts;
}

/// The prizes that a reply lists, of several results too; what lies elsewhere in it are previews.
void addTold(const Message& reply, Amounts& told, std::set<int64_t>& heroes)
{
    auto& reflection = *reply.GetReflection();
    std::vector<const google::protobuf::FieldDescriptor*> fields;
    reflection.ListFields(reply, &fields);
    for (auto field : fields)
        if (field->is_repeated() && field->name() != "cards" && // all that lay there
            field->message_type() == msg::ClientPrizeEntry::descriptor())
            for (auto& prize : reflection.GetRepeatedFieldRef<msg::ClientPrizeEntry>(reply, field)) {
                // Adds up, as one item may be listed twice or in several results: 2 and 3 of it
                // have to show as 5 more in the inventory.
                if (prize.category() == TYPE_ITEM)
                    told[prize.refer()] += prize.amount();
                if (prize.category() == TYPE_HERO)
                    heroes.insert(app.configUtils->getHeroInfoByEntry(prize.refer())->item());
            }
    for (auto field : fields)
        if (field->is_repeated() && field->name() == "results")
            for (int i = 0; i < reflection.FieldSize(reply, field); i++)
                addTold(reflection.GetRepeatedMessage(reply, field, i), told, heroes);
}

/// Several that were done in one go count as so many. The waves of a fight are one.
size_t deedsIn(const Message& reply)
{
    auto field = reply.GetDescriptor()->FindFieldByName("results");
    bool isSeveral = field && field->is_repeated() && field->message_type() != msg::FightResult::descriptor();
    return isSeveral ? static_cast<size_t>(std::max(1, reply.GetReflection()->FieldSize(reply, field))) : 1;
}

/// What a fight is about is told when it begins, and paid when it is won.
bool isPromise(const Message& reply)
{
    auto fight = reply.GetDescriptor()->FindFieldByName("fight_arg");
    return fight && reply.GetReflection()->HasField(reply, fight);
}

bool isFull(int64_t item, int64_t amount)
{
    auto row = app.configUtils->getItemInfoByEntry(item);
    // At the limit part of a prize may be cut off: with a limit of 99, 95 owned and 10 told, only
    // 4 fit, and check accepts that. Without a row or a positive limit nothing counts as full.
    return row && row->stackable() > 0 && amount >= row->stackable();
}

/// Moves for other reasons too: it pays for things, and comes with a new level.
bool isMoney(int64_t item)
{
    // Excuses an item from the comparison of amounts alone; a claim that pays gold twice is still
    // told.
    return item == ITEM_GOLD_ENTRY || item == ITEM_DIAMOND_ENTRY || item == ITEM_ENERGY_ENTRY ||
           item == ITEM_VITALITY_ENTRY || item == ITEM_TAVERN_NORMAL_TICKET || item == ITEM_TAVERN_DIAMONT_TICKET;
}

/// What names a thing to be given gives it once a day at most, unless it takes something for it.
class Claims
{
public:
    bool isSecond(server::Player& player, const Message& request)
    {
        // Asking also notes the claim: insert fails when it is there already. isKnown only looks.
        return names(request) && !paidToday(player).insert(keyOf(player, request)).second;
    }
    bool isKnown(server::Player& player, const Message& request)
    {
        return paidToday(player).contains(keyOf(player, request));
    }

private:
    static bool names(const Message& request)
    {
        // The next of its kind each time.
        static const std::set<std::string_view> SEVERAL{
            "PagodaBoxReq",      "PagodaMultiBoxReq",        "ExploreGetPointAwardReq",
            "TeamOpenCardReq",   "CarnivalProgressAwardReq", "GachaReq",
            "TrialsFightReq",    "MineralAttackReq",         "MineralAbandonReq",
            "PagodaFightEndReq", "RuinExplorersReceiveReq",  "TrialsOnekeyReq",
            "DailyStageCleanReq"};
        auto mail = dynamic_cast<const msg::ReadMailReq*>(&request);
        auto& name = request.GetDescriptor()->name();
        // A request that serializes to nothing names nothing, so it may be repeated.
        return request.ByteSizeLong() > 0 && !SEVERAL.contains(name) && !has(name, "Complete") &&
               !(mail && mail->open_all());
    }
    static std::string keyOf(const server::Player& player, const Message& request)
    {
        return player.account + request.GetTypeName() + request.SerializeAsString();
    }
    std::set<std::string>& paidToday(const server::Player& player)
    {
        int64_t today = vz::startOfDay(player.server.now());
        // Stores the new day and compares the old one in one go; the first look on another day
        // empties the set for all accounts together.
        if (std::exchange(day_, today) != today)
            paid_.clear();
        return paid_;
    }

    int64_t day_ = 0;
    std::set<std::string> paid_;
};

void check(server::Player& player, const Message& request, const Message& reply, const Amounts& before,
           const Tell& tell)
{
    static Claims claims;
    static std::map<std::string, Amounts> promised; // by account
    Amounts told;
    std::set<int64_t> heroes; // their wicks: who is there already brings those instead
    addTold(reply, told, heroes);
    if (has(request.GetTypeName(), "Query") || has(request.GetTypeName(), "Info"))
        return; // what would come
    // Leaves told empty, which ends the check below. A new beginning replaces whatever this
    // account was promised before.
    if (isPromise(reply))
        promised[player.account] = std::exchange(told, {});
    auto after = owned(player);
    for (auto& [item, amount] : after)
        itemsSeen().insert(item);
    // When nothing has moved, the promise stays. Where the reply itself lists a promised item,
    // merge keeps the reply's amount.
    if (has(request.GetTypeName(), "Complete") && after != before)
        told.merge(std::exchange(promised[player.account], {}));
    if (told.empty())
        return;
    // Free means that nothing he had became less; an item that is gone reads as 0 in after, and so
    // counts as spent.
    bool isFree = std::ranges::all_of(before, [&](auto& item) { return after[item.first] >= item.second; });
    auto what = request.GetDescriptor()->name() + " {" + request.ShortDebugString() + "}";
    // Has to come before isSecond, which would call the repeated answer a second payment.
    if (after == before && claims.isKnown(player, request))
        return; // its answer was lost, and is only told again
    // A claim that cost something doesn't get as far as isSecond, so it isn't noted and may be
    // repeated.
    if (isFree && claims.isSecond(player, request))
        tell(fmt::format("paid twice: {}", what));
    for (auto [item, amount] : told) {
        auto had = before.find(item);
        // What he never had starts from 0. With 5 before, 8 now and 3 told all is well; 4 told
        // would be a fault, unless the next line excuses the item.
        int64_t got = after[item] - (had == before.end() ? 0 : had->second);
        if (got != amount && !isMoney(item) && !isFull(item, after[item]) && !heroes.contains(item))
            tell(fmt::format("{} tells {} of {}, but {} came", what, amount, item, got));
    }
}

}

std::set<int64_t>& itemsSeen()
{
    static std::set<int64_t> items;
    return items;
}

std::map<std::string, int64_t>& goldMoved()
{
    static std::map<std::string, int64_t> moved;
    return moved;
}

// Handed out by reference, so that a reader can also empty it, as Life does when it books the
// deeds.
std::vector<std::string>& deedsDone()
{
    static std::vector<std::string> deeds;
    return deeds;
}

void keepLedger(const Tell& tell)
{
    // Covers the files that this one imports directly, and in them the messages at top level.
    auto all = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
    for (int i = 0; i < all->dependency_count(); i++)
        for (int j = 0; j < all->dependency(i)->message_type_count(); j++) {
            auto request = google::protobuf::MessageFactory::generated_factory()->GetPrototype(
                all->dependency(i)->message_type(j));
            auto handler = server::handlerOf(*request);
            if (!handler || !handler->reply)
                continue;
            // Keeps copies of the old handler and of tell, since the wrapper lives on after
            // keepLedger has returned.
            auto answer = [own = handler->call, tell](server::Player& player, const Message& asked, Message* reply) {
                if (server::isBot(player.info().id()))
                    return own(player, asked, reply);
                auto before = owned(player);
                int refusal = own(player, asked, reply);
                // The net change: from 500 to 380 books -120 under the request's name. A refused
                // request books nothing.
                if (int64_t gold = player.amount(ITEM_GOLD_ENTRY) - before[ITEM_GOLD_ENTRY]; !refusal && gold)
                    goldMoved()[asked.GetDescriptor()->name()] += gold;
                if (!refusal) {
                    check(player, asked, *reply, before, tell);
                    watchFights(player, asked, *reply);
                    if (owned(player) != before)
                        deedsDone().insert(deedsDone().end(), deedsIn(*reply), asked.GetDescriptor()->name());
                }
                return refusal;
            };
            server::addHandler(*request, {handler->reply, answer});
        }
}

}
