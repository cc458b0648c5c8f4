#include "app/rules/flip.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/amounts.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "message/activity.pb.h"
#include "save/flip.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/festival.h"
#include <fmt/format.h>

namespace server {

namespace {

save::CardFlip& ownGame(Player& player)
{
    return player.state.change<save::CardFlip>();
}

/// The running game, if the player has its cards already. `dealIfNeeded` deals them.
std::optional<Running> runningGame(Player& player)
{
    auto running = runningFor(player, Activity::Flip);
    return running && ownGame(player).since() == running->window.from ? running : std::nullopt;
}

int64_t freeLeft(Player& player, const Activity& activity)
{
    auto free = std::ranges::find(activity.rows, Activity::FREE_FLIPS, &Activity::Row::what);
    return free == activity.rows.end() ? 0 : std::max<int64_t>(0, free->goal - ownGame(player).free_used());
}

int64_t refreshesLeft(Player& player)
{
    return std::max<int64_t>(0, flipPrices().refreshesADay - ownGame(player).dealt_anew());
}

// --- dealing

/// The pairs for a new game, drawn by weight, which stands in their column `times`.
std::vector<const Activity::Row*> drawPairs(Player& player, const Activity& activity)
{
    std::vector<const Activity::Row*> left, drawn;
    for (auto& row : activity.rows)
        if (row.what == Activity::PAIR)
            left.push_back(&row);
    while (drawn.size() < Activity::PAIRS && !left.empty()) {
        auto pair = player.server.random.draw(left, &Activity::Row::times);
        if (pair == left.end())
            break;
        drawn.push_back(*pair);
        left.erase(pair);
    }
    return drawn;
}

void dealCards(Player& player, const Activity& activity)
{
    auto& game = ownGame(player);
    game.clear_prizes();
    game.clear_cards();
    std::vector<int64_t> deck; // two cards for each prize, by its number from 1
    for (auto pair : drawPairs(player, activity)) {
        *game.add_prizes() = makePrize(pair->gets[0].item, pair->gets[0].amount);
        deck.insert(deck.end(), 2, game.prizes_size());
    }
    while (!deck.empty()) {
        auto next = deck.begin() + player.server.random.between(0, std::ssize(deck) - 1);
        game.add_cards()->set_prize(*next);
        deck.erase(next);
    }
}

/// Deals cards to a player who has none, and new ones when all are won.
void dealIfNeeded(Player& player)
{
    auto running = runningFor(player, Activity::Flip);
    if (!running)
        return;
    auto& saved = player.state.get<save::CardFlip>();
    bool isNew = saved.since() != running->window.from;
    bool areAllWon = std::ranges::all_of(saved.cards(), [](auto& card) { return card.state() == CARD_WON; });
    if (isNew) {
        ownGame(player).Clear();
        ownGame(player).set_since(running->window.from);
    }
    if (isNew || areAllWon)
        dealCards(player, *running->activity);
}

/// The cards stay; free flips and refreshes are counted anew.
void beginDay(Player& player)
{
    ownGame(player).clear_free_used();
    ownGame(player).clear_dealt_anew();
}

// --- playing

/// The client isn't told what lies face down.
template<class Reply>
void describe(Player& player, const Activity& activity, Reply& reply)
{
    auto& game = ownGame(player);
    for (auto& prize : game.prizes())
        reply.add_prizes(fmt::format("{},{},{}", prize.category(), prize.refer(), prize.amount()));
    for (auto& card : game.cards()) {
        reply.add_card_status(card.state());
        reply.add_card_info(card.state() == CARD_DOWN ? 0 : card.prize());
    }
    reply.set_double_disabled(game.is_doubled()); // in spite of its name, true shows the mark for a double prize
    reply.set_times(refreshesLeft(player));
    reply.set_free_times(freeLeft(player, activity));
}

int query(Player& player, const msg::ActivityTarotQueryReq&, msg::ActivityTarotQueryRes& reply)
{
    auto running = runningGame(player);
    if (!running)
        return proto::NOT_HERE;
    describe(player, *running->activity, reply);
    return 0;
}

int refresh(Player& player, const msg::ActivityTarotRefreshReq&, msg::ActivityTarotRefreshRes& reply)
{
    auto running = runningGame(player);
    if (!running)
        return proto::NOT_HERE;
    if (!refreshesLeft(player))
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, flipPrices().refresh}}))
        return proto::NOT_ENOUGH;
    ownGame(player).set_dealt_anew(ownGame(player).dealt_anew() + 1);
    dealCards(player, *running->activity);
    describe(player, *running->activity, reply);
    return 0;
}

int buy(Player& player, const msg::ActivityTarotBuyReq& request, msg::ActivityTarotBuyRes& reply)
{
    if (!runningGame(player))
        return proto::NOT_HERE;
    if (request.amount() < 1 || request.amount() > FLIP_TICKETS_AT_ONCE)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, flipPrices().ticket * request.amount()}}))
        return proto::NOT_ENOUGH;
    player.give(TYPE_ITEM, FLIP_TICKET, request.amount(), reply.mutable_prizes());
    return 0;
}

/// Two equal cards are won, and the next pair counts double. Others are turned down again, and end the doubling.
void comparePair(Player& player, save::CardFlip::Card& first, save::CardFlip::Card& second, Prizes& won)
{
    auto& game = ownGame(player);
    bool isPair = first.prize() == second.prize();
    for (auto card : {&first, &second})
        card->set_state(isPair ? CARD_WON : CARD_DOWN);
    if (isPair) {
        auto& prize = game.prizes(static_cast<int>(first.prize() - 1));
        player.give(prize.category(), prize.refer(), prize.amount() * (game.is_doubled() ? 2 : 1), &won);
    }
    game.set_is_doubled(isPair);
}

/// Uses a free turn or a ticket.
bool payForTurn(Player& player, const Activity& activity, Prizes& spent)
{
    if (freeLeft(player, activity)) {
        ownGame(player).set_free_used(ownGame(player).free_used() + 1);
        return true;
    }
    if (!player.pay({{FLIP_TICKET, 1}}))
        return false;
    *spent.Add() = makePrize(FLIP_TICKET, -1); // so the client shows one ticket less
    return true;
}

/// Positions count from 1.
void showCard(const google::protobuf::RepeatedPtrField<save::CardFlip::Card>& cards, int64_t position,
              msg::ActivityTarotPlayRes& reply)
{
    auto& card = cards[static_cast<int>(position - 1)];
    auto& shown = *reply.add_card_info();
    shown.set_pos(position);
    shown.set_state(card.state());
    shown.set_card_info(card.prize());
}

/// Turns a card, and compares it with the one that was turned before, if there is one.
int turnCard(Player& player, const msg::ActivityTarotPlayReq& request, msg::ActivityTarotPlayRes& reply)
{
    auto running = runningGame(player);
    if (!running)
        return proto::NOT_HERE;
    auto& game = ownGame(player);
    if (request.position() < 1 || request.position() > game.cards_size())
        return proto::NOT_FOUND;
    auto& cards = *game.mutable_cards();
    auto& card = cards[static_cast<int>(request.position() - 1)];
    if (card.state() != CARD_DOWN)
        return proto::ALREADY_DONE;
    if (!payForTurn(player, *running->activity, *reply.mutable_prizes()))
        return proto::NOT_ENOUGH;
    auto turnedBefore = std::ranges::find(cards, CARD_TURNED, &save::CardFlip::Card::state);
    card.set_state(CARD_TURNED);
    if (turnedBefore != cards.end()) {
        comparePair(player, *turnedBefore, card, *reply.mutable_prizes());
        int64_t position = turnedBefore - cards.begin() + 1;
        showCard(cards, position, reply); // the comparison has changed both cards
    }
    showCard(cards, request.position(), reply);
    reply.set_double_disabled(game.is_doubled());
    reply.set_free_times(freeLeft(player, *running->activity));
    return 0;
}

Feature feature(FUNCTION_FLIP_CARDS, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Changed, dealIfNeeded);
    on<msg::ActivityTarotQueryReq>(query);
    on<msg::ActivityTarotRefreshReq>(refresh);
    on<msg::ActivityTarotBuyReq>(buy);
    on<msg::ActivityTarotPlayReq>(turnCard);
});

}

}
