#include "server/friends.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/friends.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/fillPlayerInfo.h"
#include "server/keepNewest.h"
#include "server/playerSearch.h"
#include "server/prices.h"
#include "server/refusals.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace server {

namespace {

/// What a notification about a relation says has happened, as seen by the player who gets it.
enum Catalog {
    I_ASKED = 1,
    BOTH_ASKED,
    ASKED_BLACK,
    WAS_ASKED,
    I_ACCEPTED,
    I_REFUSED,
    WAS_ACCEPTED,
    WAS_REFUSED,
    I_BANNED,
    I_FORGAVE,
    I_LEFT,
    WAS_LEFT,
};

constexpr int OFFERED = 6; // others at once, as many as the screen shows

auto& relations(Player& player)
{
    return player.state.get<save::Friends>().people();
}

auto& changeRelations(Player& player)
{
    return *player.state.change<save::Friends>().mutable_people();
}

int64_t countOf(Player& player, Relation relation)
{
    return std::ranges::count_if(relations(player), [relation](auto& one) { return one.second.status() == relation; });
}

bool isFull(Player& player)
{
    return countOf(player, Relation::Friend) >= setting("FRIEND_MAX_NUM");
}

/// Returns 0 when both players have room for one more friend.
int friendLimitError(Player& player, Player& other)
{
    constexpr int TEXT_OTHER_LIST_FULL = 91200223;
    return isFull(player) ? int{FRIENDS_FULL} : isFull(other) ? TEXT_OTHER_LIST_FULL : 0;
}

/// Describes another player and the present relation, for the lists that the player may have open.
msg::FriendNotify notificationAbout(Player& other, Player& player)
{
    int64_t id = other.info().id();
    msg::FriendNotify notify;
    notify.set_friend_owner(id);
    notify.set_friend_name(other.info().nickname());
    notify.set_friend_avatar(other.info().avatar());
    notify.set_friend_level(other.level());
    notify.set_old_status(relationOf(player, id));
    notify.set_new_status(notify.old_status()); // `setRelation` gives it another
    return notify;
}

/// Forgets somebody who has become a stranger. If there were gifts today, they are remembered until tomorrow: so nobody
/// gets more of them by ending a friendship and beginning it again.
void forgetStranger(Player& player, int64_t id)
{
    auto& relation = changeRelations(player)[id];
    if (relation.gift() == GIFT_WAITS)
        relation.set_gift(GIFT_TAKEN); // a gift that still waits is lost
    if (!relation.given() && relation.gift() == GIFT_NONE)
        changeRelations(player).erase(id);
}

/// Saves what `other` now is to the player, and tells the player's client. `what` says how it has come to that.
void setRelation(Player& player, Player& other, Relation now, Catalog what)
{
    int64_t id = other.info().id();
    auto notify = notificationAbout(other, player);
    notify.set_new_status(now);
    notify.set_catalog(what);
    changeRelations(player)[id].set_status(now);
    if (now == Relation::Stranger)
        forgetStranger(player, id);
    player.send(notify);
}

/// The same in a transaction of its own, for a player whose request isn't the one that is being answered.
void setRelationInTransaction(Player& player, Player& other, Relation now, Catalog what)
{
    player.server.change(player, [&] { return setRelation(player, other, now, what), 0; });
}

void describe(Player& player, Player& other, msg::FriendInfo& info)
{
    auto& role = other.info();
    info.set_owner(role.id());
    info.set_district(role.district());
    fillPlayerInfo(info, role);
    info.set_vip(role.vip());
    info.set_ability(role.ability());
    info.set_offline_time(awaySince(other));
    info.set_status(relationOf(player, role.id()));
    if (auto known = relations(player).find(role.id()); known != relations(player).end()) {
        info.set_given(known->second.given());
        info.set_gift(known->second.gift());
    }
    info.set_talk_new(player.state.get<save::Talk>(role.id()).unread());
}

int64_t giftsLeft(Player& player)
{
    return std::max<int64_t>(0, setting("FRIEND_RECEIVE_ENERGY_TIMES") - player.state.get<save::Friends>().taken());
}

// --- what the player asks for

/// The players with whom this one has talked, the last one first.
void addRecentPartners(Player& player, msg::FriendListRes& reply)
{
    std::vector<std::pair<int64_t, int64_t>> talks; // minus the time of the last line; the partner
    for (int64_t id : partnersOf(player))
        if (auto& lines = player.state.get<save::Talk>(id).lines(); !lines.empty())
            talks.emplace_back(-lines.rbegin()->created(), id);
    std::ranges::sort(talks);
    for (auto& [time, id] : talks)
        if (auto other = player.server.player(id))
            describe(player, *other, *reply.add_recents());
        else // deleted: nobody could read the talk, nor its red dot end
            player.state.remove<save::Talk>(id);
}

int queryFriends(Player& player, const msg::FriendListReq&, msg::FriendListRes& reply)
{
    for (auto [id, relation] : sortedByKey(relations(player))) {
        auto other = player.server.player(id);
        if (!other)
            continue;
        switch (static_cast<Relation>(relation.status())) {
        case Relation::Friend:
            describe(player, *other, *reply.add_friends());
            break;
        case Relation::HasAsked:
            describe(player, *other, *reply.add_applys());
            break;
        case Relation::Black:
            describe(player, *other, *reply.add_blacks());
            break;
        default:
            break;
        }
    }
    addRecentPartners(player, reply);
    reply.set_rest_get_energy_times(giftsLeft(player));
    return 0;
}

/// Without those who have asked to be friends, and without blocked players.
int queryOnlyFriends(Player& player, const msg::FriendListSimpleReq&, msg::FriendListSimpleRes& reply)
{
    for (auto [id, relation] : sortedByKey(relations(player))) {
        auto other = player.server.player(id);
        if (other && relation.status() == Relation::Friend)
            describe(player, *other, *reply.add_friends());
    }
    return 0;
}

void makeFriends(Player& player, Player& other, Catalog mine, Catalog theirs)
{
    setRelation(player, other, Relation::Friend, mine);
    setRelationInTransaction(other, player, Relation::Friend, theirs);
}

/// Bots accept a request after some seconds. If the player's list is full by then, they refuse. Otherwise the request
/// would stay open, and a bot would later take a place that the player has made for somebody else.
void answerAsBotLater(Player& player, int64_t bot)
{
    auto& server = player.server;
    server.later(static_cast<double>(server.botRandom.between(2, 7)), [&server, id = player.info().id(), bot] {
        auto asker = server.player(id);
        auto other = server.player(bot);
        if (!asker || relationOf(*asker, bot) != Relation::Asked)
            return;
        if (isFull(*asker))
            return setRelationInTransaction(*asker, *other, Relation::Stranger, WAS_REFUSED);
        setRelationInTransaction(*asker, *other, Relation::Friend, WAS_ACCEPTED);
        setRelationInTransaction(*other, *asker, Relation::Friend, I_ACCEPTED);
    });
}

int sendRequestTo(Player& player, int64_t id)
{
    auto other = player.server.player(id);
    if (!other || other.get() == &player)
        return NO_SUCH_TRAVELLER;
    auto relation = relationOf(player, id);
    if (relation == Relation::Friend || relation == Relation::Asked)
        return proto::ALREADY_DONE;
    if (int error = friendLimitError(player, *other))
        return error;
    if (relation == Relation::HasAsked) {
        makeFriends(player, *other, BOTH_ASKED, WAS_ACCEPTED);
        return 0;
    }
    if (relationOf(*other, player.info().id()) == Relation::Black)
        return 0; // the other one doesn't hear of it, so the player can ask again later
    if (!player.isWithinNoticeLimit())
        return proto::LIMIT_REACHED;
    setRelation(player, *other, Relation::Asked, relation == Relation::Black ? ASKED_BLACK : I_ASKED);
    if (isBot(id))
        answerAsBotLater(player, id);
    else
        setRelationInTransaction(*other, player, Relation::HasAsked, WAS_ASKED);
    return 0;
}

int sendRequest(Player& player, const msg::ApplyFriendReq& request, msg::ApplyFriendRes&)
{
    return sendRequestTo(player, request.friend_owner());
}

int sendRequests(Player& player, const msg::BatchApplyFriendReq& request, msg::BatchApplyFriendRes& reply)
{
    int error = proto::ALREADY_DONE;
    for (int64_t id : request.ids() | std::views::take(OFFERED))
        if (int why = sendRequestTo(player, id))
            error = why;
        else
            reply.add_ids(id);
    return reply.ids().empty() ? error : 0;
}

int answerRequestOf(Player& player, int64_t id, int64_t answer)
{
    if (relationOf(player, id) != Relation::HasAsked) // first, since looking up a stranger takes long
        return proto::NOT_FOUND;
    auto other = player.server.player(id);
    if (!other)
        return proto::NOT_FOUND;
    if (answer != ACCEPT_FRIEND) {
        setRelation(player, *other, Relation::Stranger, I_REFUSED);
        setRelationInTransaction(*other, player, Relation::Stranger, WAS_REFUSED);
        return 0;
    }
    if (int error = friendLimitError(player, *other))
        return error;
    makeFriends(player, *other, I_ACCEPTED, WAS_ACCEPTED);
    return 0;
}

int answerRequest(Player& player, const msg::TreatFriendApplyReq& request, msg::TreatFriendApplyRes&)
{
    return answerRequestOf(player, request.friend_owner(), request.operator_());
}

int answerRequests(Player& player, const msg::BatchTreatFriendApplyReq& request, msg::BatchTreatFriendApplyRes&)
{
    int error = 0;
    bool isAnyTreated = false;
    for (int64_t id : request.ids())
        if (int why = answerRequestOf(player, id, request.operator_()))
            error = why;
        else
            isAnyTreated = true;
    return isAnyTreated ? 0 : error;
}

int removeFriend(Player& player, const msg::FriendDeleteReq& request, msg::FriendDeleteRes&)
{
    auto other = player.server.player(request.friend_owner());
    if (!other || relationOf(player, request.friend_owner()) != Relation::Friend)
        return proto::NOT_FOUND;
    setRelation(player, *other, Relation::Stranger, I_LEFT);
    setRelationInTransaction(*other, player, Relation::Stranger, WAS_LEFT);
    return 0;
}

int blockPlayer(Player& player, const msg::PushFriendBlackReq& request, msg::PushFriendBlackRes&)
{
    auto other = player.server.player(request.friend_owner());
    if (!other || other.get() == &player)
        return proto::NOT_FOUND;
    setRelation(player, *other, Relation::Black, I_BANNED);
    // This also ends what the other player has with this one, such as a request that could still be accepted.
    auto there = relationOf(*other, player.info().id());
    if (there != Relation::Stranger && there != Relation::Black)
        setRelationInTransaction(*other, player, Relation::Stranger,
                                 there == Relation::Friend ? WAS_LEFT : WAS_REFUSED);
    return 0;
}

int unblockPlayer(Player& player, const msg::PullFriendBlackReq& request, msg::PullFriendBlackRes&)
{
    auto other = player.server.player(request.friend_owner());
    if (!other || relationOf(player, request.friend_owner()) != Relation::Black)
        return proto::NOT_FOUND;
    setRelation(player, *other, Relation::Stranger, I_FORGAVE);
    return 0;
}

/// Whether the word is a part of the name or the whole number.
bool matches(const msg::RoleInfo& info, const std::string& word)
{
    return searchKey(info.nickname()).find(word) != std::string::npos || std::to_string(info.id()) == word;
}

/// Finds players by a part of their name or their whole number. Without a word, offers a few whom the player doesn't
/// know yet.
int find(Player& player, const msg::FindFriendReq& request, msg::FindFriendRes& reply)
{
    constexpr size_t CANDIDATES = 2 * OFFERED; // more than are offered, since the player may know some of them already
    auto word = searchKey(request.keyword());
    auto all = player.server.bots.all();
    for (auto& other : word.empty() ? randomOthers(player, CANDIDATES) : playersNamed(player.server, word, CANDIDATES))
        if (other.get() != &player)
            all.push_back(other);
    std::shuffle(all.begin(), all.end(), std::mt19937_64(player.server.botRandom.between(0, INT64_MAX)));
    // Many can have the word in their names. Whoever is meant by the whole of it comes first, then other players, since
    // nobody knows a bot from elsewhere.
    if (!word.empty())
        std::ranges::stable_partition(all, [](auto& other) { return !isBot(*other); });
    std::ranges::stable_partition(all, [&](auto& other) {
        return searchKey(other->info().nickname()) == word || std::to_string(other->info().id()) == word;
    });
    auto isWanted = [&](const msg::RoleInfo& info) {
        if (word.empty())
            return relationOf(player, info.id()) == Relation::Stranger;
        return matches(info, word); // the players have been searched already, but not the bots
    };
    for (auto& other : all)
        if (reply.friends_size() < OFFERED && isWanted(other->info()))
            describe(player, *other, *reply.add_friends());
    return 0;
}

// --- energy

/// Energy from a friend arrives unless the last gift still waits to be taken.
void receiveEnergy(Player& player, int64_t sender)
{
    player.server.change(player, [&] {
        auto& relation = changeRelations(player)[sender];
        // Players give only once a day. A bot may give twice, in the morning and in return: the second gift is dropped.
        bool canReceive = isBot(sender) ? relation.gift() == GIFT_NONE : relation.gift() != GIFT_WAITS;
        if (relationOf(player, sender) == Relation::Friend && canReceive) {
            relation.set_gift(GIFT_WAITS);
            msg::FriendSendEnergyNotify notify;
            notify.set_friend_owner(sender);
            player.send(notify);
        }
        return 0;
    });
}

/// Gives energy to a friend, once a day. Bots give some back.
bool giveTo(Player& player, int64_t id)
{
    auto other = player.server.player(id);
    auto& known = changeRelations(player);
    if (!other || relationOf(player, id) != Relation::Friend || known[id].given())
        return false;
    known[id].set_given(true);
    count(player, TASK_SEND_ENERGY);
    int64_t own = player.info().id();
    if (!isBot(id)) {
        receiveEnergy(*other, own);
        return true;
    }
    auto& server = player.server;
    server.later(static_cast<double>(server.botRandom.between(3, 20)), [&server, own, id] {
        if (auto giver = server.player(own))
            receiveEnergy(*giver, id);
    });
    return true;
}

Price energyGift()
{
    return {ITEM_ENERGY_ENTRY, setting("FRIEND_GIVE_ENERGY_NUM")};
}

/// Returns how much energy the player has got from that friend.
int64_t takeFrom(Player& player, int64_t id)
{
    auto& known = changeRelations(player);
    if (!known.contains(id) || known[id].gift() != GIFT_WAITS || giftsLeft(player) == 0)
        return 0;
    auto gift = energyGift();
    if (!fits(player, gift))
        return 0;
    known[id].set_gift(GIFT_TAKEN);
    auto& record = player.state.change<save::Friends>();
    record.set_taken(record.taken() + 1);
    player.add(gift.item, gift.amount);
    return gift.amount;
}

int give(Player& player, const msg::GiveEnergyReq& request, msg::GiveEnergyRes&)
{
    return giveTo(player, request.friend_owner()) ? 0 : proto::ALREADY_DONE;
}

int take(Player& player, const msg::GetEnergyReq& request, msg::GetEnergyRes& reply)
{
    if (!fits(player, energyGift()))
        return proto::LIMIT_REACHED;
    if (!takeFrom(player, request.friend_owner()))
        return proto::ALREADY_DONE;
    reply.set_rest_get_energy_times(giftsLeft(player));
    return 0;
}

/// Takes the energy that waits from all friends, and gives energy to all of them.
int giveAndTake(Player& player, const msg::OnekeyFriendEnergyReq&, msg::OnekeyFriendEnergyRes& reply)
{
    int64_t energy = 0;
    for (auto [id, relation] : sortedByKey(relations(player))) {
        energy += takeFrom(player, id);
        if (giveTo(player, id))
            reply.add_send_ids(id);
    }
    bool hasDoneNothing = !energy && reply.send_ids().empty();
    bool isGiftLeft = std::ranges::any_of(relations(player), [](auto& one) { return one.second.gift() == GIFT_WAITS; });
    if (hasDoneNothing && isGiftLeft && !fits(player, energyGift())) // tells the player why nothing has happened
        return proto::LIMIT_REACHED;
    reply.set_energy(energy);
    reply.set_rest_recv_num(giftsLeft(player));
    return 0;
}

// --- days and dots

/// They were only remembered for the last day's gifts.
void removeStrangers(Player& player)
{
    eraseIf(changeRelations(player), [](auto& one) { return one.second.status() == Relation::Stranger; });
}

/// Some bots give energy in the morning.
void beginDay(Player& player)
{
    player.state.change<save::Friends>().set_taken(0);
    removeStrangers(player);
    for (auto& [id, relation] : sortedByKey(changeRelations(player))) {
        relation.set_given(false);
        if (relation.gift() == GIFT_WAITS)
            continue; // it waits until it is taken
        bool isKind = isBot(id) && relation.status() == Relation::Friend;
        relation.set_gift(isKind && player.server.botRandom.between(0, 1) ? GIFT_WAITS : GIFT_NONE);
    }
}

/// Bots whose answer was still to come when the server ended.
void resumeBotAnswers(Player& player)
{
    for (auto [id, relation] : sortedByKey(relations(player)))
        if (relation.status() == Relation::Asked && isBot(id))
            answerAsBotLater(player, id);
}

/// Whether the player has few friends. Requests that the player hasn't answered yet count as friends, so that they
/// don't pile up.
bool hasFewFriends(Player& player)
{
    constexpr int64_t ENOUGH = 5;
    return countOf(player, Relation::Friend) + countOf(player, Relation::HasAsked) < ENOUGH;
}

/// A player with few friends gets a request from a bot, some time after signing in.
void scheduleBotRequest(Player& player)
{
    constexpr int64_t MIN_LEVEL = 6;
    auto& server = player.server;
    server.later(static_cast<double>(server.botRandom.between(40, 90)), [&server, id = player.info().id()] {
        auto asked = server.player(id);
        bool isOnline = asked && !asked->connection.expired();
        if (!isOnline || asked->level() < MIN_LEVEL || !hasFewFriends(*asked))
            return;
        auto bot = server.bots.random();
        if (relationOf(*asked, bot->info().id()) == Relation::Stranger)
            setRelationInTransaction(*asked, *bot, Relation::HasAsked, WAS_ASKED);
    });
}

void updateRedDots(Player& player)
{
    bool mayTake = giftsLeft(player) > 0;
    bool hasRequestOrGift = std::ranges::any_of(relations(player), [mayTake](auto& one) {
        auto& [id, other] = one;
        return other.status() == Relation::HasAsked ||
               (other.status() == Relation::Friend && other.gift() == GIFT_WAITS && mayTake);
    });
    bool hasUnread = std::ranges::any_of(
        partnersOf(player), [&](int64_t partner) { return player.state.get<save::Talk>(partner).unread() > 0; });
    setRedDot(player.state, proto::RED_TALK, hasUnread);
    setRedDot(player.state, proto::RED_FRIEND, hasRequestOrGift || hasUnread);
}

/// Others may have the player in an open list, under the old name.
void notifyOfProfile(Player& player)
{
    int64_t id = player.info().id();
    for (auto& other : player.server.onlinePlayers())
        if (relationOf(*other, id) != Relation::Stranger || vz::contains(partnersOf(*other), id))
            other->send(notificationAbout(player, *other));
}

Feature feature(FUNCTION_FRIEND, [] {
    on<msg::FriendListReq>(queryFriends);
    on<msg::FriendListSimpleReq>(queryOnlyFriends);
    on<msg::ApplyFriendReq>(sendRequest);
    on<msg::BatchApplyFriendReq>(sendRequests);
    on<msg::TreatFriendApplyReq>(answerRequest);
    on<msg::BatchTreatFriendApplyReq>(answerRequests);
    on<msg::FriendDeleteReq>(removeFriend);
    on<msg::PushFriendBlackReq>(blockPlayer);
    on<msg::PullFriendBlackReq>(unblockPlayer);
    on<msg::FindFriendReq>(find);
    on<msg::GiveEnergyReq>(give);
    on<msg::GetEnergyReq>(take);
    on<msg::OnekeyFriendEnergyReq>(giveAndTake);
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, resumeBotAnswers);
    at(Moment::SignedIn, scheduleBotRequest);
    at(Moment::ProfileChanged, notifyOfProfile);
    at(Moment::Settled, updateRedDots);
});

}

Relation relationOf(Player& player, int64_t other)
{
    auto& known = player.state.get<save::Friends>().people();
    auto found = known.find(other);
    return found == known.end() ? Relation::Stranger : static_cast<Relation>(found->second.status());
}

int64_t awaySince(Player& player)
{
    if (isBot(player))
        return Bots::awaySince(player.info().id(), player.server.now());
    return player.connection.expired() ? player.state.get<save::SignIn>().seen() : 0;
}

}
