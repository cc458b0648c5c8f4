#pragma once
#include "app/models/explore/ExploreModel.h"
#include "app/views/common/LayerDialog.h"

namespace explore {

/// Prizes for the week's points, a card for each goal.
class PrizesDialog : public LayerDialog
{
public:
    explicit PrizesDialog(ExploreModel& model);
    void build() override;

private:
    using Goal = ExploreModel::Goal;
    struct Card
    {
        vz::Node* node;
        const Goal* goal;
        vz::Node* state = nullptr; // the lower part, which changes
    };

    void showHead();
    void addCards();
    void addNextCard();
    void refresh(bool playsStamps);
    void showState(Card& card, bool playsStamp);
    static void showStamp(const Card& card, bool comesDown);
    vz::Ptr<Node> card(const Goal& goal);
    void scrollToPrize();

    ExploreModel& model_;
    vz::ScrollView* view_ = nullptr;
    std::vector<Card> cards_;
    vz::Label *points_ = nullptr, *claimed_ = nullptr;
    vz::Button* all_ = nullptr;
    std::set<int64_t> ready_; // claimable prizes when last shown
};

}
