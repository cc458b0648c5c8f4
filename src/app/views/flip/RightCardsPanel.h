#pragma once
#include "app/models/activity/FlipCardsModel.h"
#include "app/views/common/kit.h"

/// The board of the card game: a tap turns a card. There can be more or fewer than eight cards; with more they are
/// smaller.
class RightCardsPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{584, 400};
    explicit RightCardsPanel(std::shared_ptr<FlipCardsModel> model) : Node(SIZE), model_(std::move(model)) {}

    /// Shows all cards; new ones fly in from the dealer's hand.
    void updateUI();
    void onFlipOneCardSuccess(const FlipCardsModel::Flip& flip);

private:
    using Card = FlipCardsModel::Card;

    void deal(const Card& card);
    void turnUp(vz::Button& button, const Card& card);
    void turnDown(vz::Button& button);
    void showFace(vz::Button& button, const Card& card);
    void celebrate(vz::Button& button, const Card& card);
    static void markWon(vz::Button& button);

    std::shared_ptr<FlipCardsModel> model_;
    std::vector<vz::Button*> buttons_; // by position
};
