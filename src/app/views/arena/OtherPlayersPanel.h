#pragma once
#include "app/views/arena/OtherPlayerRender.h"
#include "vz/ScrollView.h"

namespace arena {

/// All opponents: the ten best, then those whom the server offers.
class OtherPlayersPanel : public vz::Node
{
public:
    using Players = google::protobuf::RepeatedPtrField<msg::ArenaOpponent>;

    explicit OtherPlayersPanel(ArenaModel& model);
    void build() override;

    void update(const Players& top, const Players& offered);
    void updateShowAfterWorship(const std::vector<std::string>& ruids);
    void updateAfterBuyNum();

private:
    OtherPlayerRender* addCard(size_t index);
    void slideCardIn(size_t index);
    void addOfferedCards();
    void addTopCards(size_t before);
    void addNextCard(size_t index);
    void onCardsAdded();
    void animateSomeCard();
    bool canChallengeTop() const;
    size_t firstInReach() const;
    size_t recommendedOpponent() const;

    ArenaModel& model_;
    std::vector<msg::ArenaOpponent> players_;
    size_t recommended_ = 0; // an index; the number of players if nobody is
    vz::ScrollView* strip_ = nullptr;
    std::vector<OtherPlayerRender*> cards_; // by index; null until created
    vz::Timer filling_;
};

}
