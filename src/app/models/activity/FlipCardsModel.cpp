#include "app/models/activity/FlipCardsModel.h"
#include "app/manager/constants/words.h"
#include "app/manager/gained.h"
#include "app/manager/prizetext.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/protocol.h"
#include "vz/at.h"

FlipCardsModel::FlipCardsModel()
{
    onReply(&FlipCardsModel::onCards<msg::ActivityTarotQueryRes>);
    onReply(&FlipCardsModel::onCards<msg::ActivityTarotRefreshRes>);
    onReply(&FlipCardsModel::onActivityTarotPlayRes);
    onReply(&FlipCardsModel::onActivityTarotBuyRes);
    onRefusal(&FlipCardsModel::onRefused);
    QueryCardsInfoReq();
}

void FlipCardsModel::FlipOneCardReq(int64_t position)
{
    if (ticket_num.value_or(0) + free_times.value_or(0) <= 0)
        return void(events.dispatch(FLIP_CARD_NOT_ENOUGH_TICKET));
    ask(&msg::ActivityTarotPlayReq::set_position, position);
}

void FlipCardsModel::requestRefreshCards()
{
    if (isOver()) // the next cards are free
        QueryCardsInfoReq();
    else
        send(msg::ActivityTarotRefreshReq());
}

void FlipCardsModel::requestBuyTickets(int64_t count)
{
    if (count > 0)
        ask(&msg::ActivityTarotBuyReq::set_amount, count);
}

const msg::ClientPrizeEntry* FlipCardsModel::prizeOf(const Card& card) const
{
    return card.prize < 1 || card.prize > rewardsData.size() ? nullptr : &rewardsData[card.prize - 1];
}

bool FlipCardsModel::isWon(size_t prize) const
{
    return std::ranges::any_of(cards, [prize](auto& card) { return card.state == CARD_WON && card.prize == prize; });
}

bool FlipCardsModel::isOver() const
{
    return std::ranges::all_of(cards, [](auto& card) { return card.state == CARD_WON; });
}

/// Takes over the eight cards and the prizes that can lie under them, from either of two replies.
template<class Board>
void FlipCardsModel::onCards(const Board& board)
{
    rewardsData.clear();
    for (auto& prize : board.prizes()) // "category,entry,amount", and perhaps more after a semicolon
        rewardsData.push_back(parsePrize(prize.substr(0, prize.find(';')), ","));
    cards.clear();
    for (int i = 0; i < board.card_status_size(); i++) {
        auto prize = static_cast<size_t>(vz::at(board.card_info(), i)); // its number from 1; 0 for a hidden one
        cards.push_back({.pos = i + 1, .state = board.card_status(i), .prize = prize});
    }
    double_disabled = board.double_disabled(); // in spite of its name: the next pair brings twice the prize
    left_refresh_times = board.times();
    free_times = board.free_times();
    ticket_num = app.role().getItemNum(FLIP_TICKET);
    events.dispatch(QUERY_CARDS_INFO_SUCESS);
}

void FlipCardsModel::onActivityTarotPlayRes(const msg::ActivityTarotPlayRes& reply)
{
    Flip flip;
    for (auto& change : reply.card_info()) {
        auto card = std::ranges::find(cards, change.pos(), &Card::pos);
        if (card == cards.end())
            continue;
        card->state = change.state();
        card->prize = static_cast<size_t>(change.card_info());
        flip.flipedCards.push_back(*card);
    }
    // The second card that is turned changes both: they are won, or they lie face down again.
    bool isSecond = flip.flipedCards.size() > 1;
    if (isSecond && flip.flipedCards[0].state == CARD_WON)
        flip.state = PAIR;
    else if (isSecond && flip.flipedCards[0].state == CARD_DOWN)
        flip.state = MISS;
    double_disabled = reply.double_disabled(); // in spite of its name: the next pair brings twice the prize
    free_times = reply.free_times();
    receivePrizes(prizesOf(reply));
    events.dispatch(FLIP_ONE_CARD_SUCCESS, flip);
}

void FlipCardsModel::onActivityTarotBuyRes(const msg::ActivityTarotBuyRes& reply)
{
    receivePrizes(prizesOf(reply));
    events.dispatch(UPDATE_FLIP_CARD_UI);
}

void FlipCardsModel::receivePrizes(const Prizes& prizes)
{
    // A ticket that the player has used is listed, too, with the amount -1. It is only counted.
    Prizes gained;
    for (auto& prize : prizes) {
        if (prize.refer() == FLIP_TICKET)
            ticket_num = ticket_num.value_or(0) + prize.amount();
        if (prize.amount() > 0)
            gained.push_back(prize);
    }
    showGained(gained);
}

/// After a refusal or a lost answer the cards may differ from those shown, so they are loaded again.
vz::Pass FlipCardsModel::onRefused(const Reply& reply)
{
    if (reply.head.status() == proto::NOT_HERE) {
        toast(WORD_EVENT_OVER);
        return vz::Pass::Stop;
    }
    if (!is<msg::ActivityTarotQueryRes>(reply.body))
        QueryCardsInfoReq();
    return vz::Pass::On;
}
