#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/flip.h"
#include "message/activity.pb.h"

/// The cards of the flip game, as far as the player knows them. Only the server knows the hidden ones.
class FlipCardsModel : public ModelBase
{
public:
    FlipCardsModel();

    struct Card
    {
        int64_t pos = 0; // from 1
        int64_t state = CARD_DOWN;
        size_t prize = 0; // among `rewardsData`, from 1; 0: unknown
    };
    enum Outcome { MISS, TURNED, PAIR };
    struct Flip
    {
        std::vector<Card> flipedCards;
        Outcome state = TURNED;
    };
    vz::Events events;
    static constexpr vz::Event<> QUERY_CARDS_INFO_SUCESS{"QUERY_CARDS_INFO_SUCESS"}; // new cards, or their first state
    static constexpr vz::Event<Flip> FLIP_ONE_CARD_SUCCESS{"FLIP_ONE_CARD_SUCCESS"};
    static constexpr vz::Event<> UPDATE_FLIP_CARD_UI{"UPDATE_FLIP_CARD_UI"};
    static constexpr vz::Event<> FLIP_CARD_NOT_ENOUGH_TICKET{"FLIP_CARD_NOT_ENOUGH_TICKET"};

    void QueryCardsInfoReq() { send(msg::ActivityTarotQueryReq()); }
    void FlipOneCardReq(int64_t position);
    void requestRefreshCards();
    void requestBuyTickets(int64_t count);

    /// Null for a card whose prize is unknown.
    const msg::ClientPrizeEntry* prizeOf(const Card& card) const;
    bool isWon(size_t prize) const;
    bool isOver() const;

    const FlipPrices prices = flipPrices();
    Prizes rewardsData;
    std::vector<Card> cards;
    bool double_disabled = false; // in spite of its name: the next pair brings twice the prize
    // Empty until the server has answered.
    std::optional<int64_t> left_refresh_times, free_times, ticket_num;

private:
    template<class Board>
    void onCards(const Board& board);
    void onActivityTarotPlayRes(const msg::ActivityTarotPlayRes& reply);
    void onActivityTarotBuyRes(const msg::ActivityTarotBuyRes& reply);
    vz::Pass onRefused(const Reply& reply);
    /// Updates the number of tickets, and shows what the player has won.
    void receivePrizes(const Prizes& prizes);
};
