#include "app/views/arena/OtherPlayersPanel.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/arena.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

namespace arena {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float HEIGHT = 382, STEP = 235;
constexpr size_t TOP = ARENA_TOP;
}

OtherPlayersPanel::OtherPlayersPanel(ArenaModel& model) : Node(Size{vz::Stage::get().size.w, HEIGHT}), model_(model) {}

void OtherPlayersPanel::build()
{
    strip_ = add<vz::ScrollView>({.anchor = {0, 0}}, size, vz::ScrollView::Way::Sideways);
    animateSomeCard();
}

bool OtherPlayersPanel::canChallengeTop() const
{
    return model_.getPalyerInfo().rank() <= ArenaModel::getCanFightTopRank();
}

/// Fills the row of cards: the ten best players at the left, then the opponents whom the server offers. The row begins
/// at its left end, or at the right one for players who can't challenge the ten best.
void OtherPlayersPanel::update(const Players& top, const Players& offered)
{
    filling_.stop();
    strip_->content()->removeChildren();
    players_.assign(top.begin(), top.end());
    players_.insert(players_.end(), offered.begin(), offered.end());
    cards_.assign(players_.size(), nullptr);
    recommended_ = recommendedOpponent();
    strip_->setContentSize({std::max(size.w, 16 + STEP * static_cast<float>(players_.size())), HEIGHT});
    constexpr float LEFT_END = 0, RIGHT_END = 100; // percent
    bool beginsWithBest = canChallengeTop() || players_.size() < TOP;
    strip_->scrollTo(beginsWithBest ? LEFT_END : RIGHT_END);
    if (beginsWithBest)
        addNextCard(0);
    else
        addOfferedCards();
}

/// Adds the cards of the offered opponents at once. Those of the ten best follow one by one, since most are out of
/// sight.
void OtherPlayersPanel::addOfferedCards()
{
    addCard(TOP - 1); // the last of the ten best is in sight on wide screens
    for (size_t i = TOP; i < players_.size(); i++)
        slideCardIn(i);
    addTopCards(TOP - 1);
}

/// Adds the cards from that index on, one a frame.
void OtherPlayersPanel::addNextCard(size_t index)
{
    if (index >= players_.size())
        return onCardsAdded();
    slideCardIn(index);
    filling_ = after(0, [this, index] { addNextCard(index + 1); });
}

/// The first opponent whom the player can challenge and sees without scrolling.
size_t OtherPlayersPanel::firstInReach() const
{
    if (canChallengeTop())
        return 0;
    size_t inSight = std::min(players_.size(), static_cast<size_t>(size.w / STEP));
    return std::max(TOP, players_.size() - inSight);
}

/// Recommends one of the opponents in reach who rank above the player: the first who isn't stronger than he is or, if
/// all are stronger, the weakest.
size_t OtherPlayersPanel::recommendedOpponent() const
{
    int64_t ownRank = model_.getPalyerInfo().rank(), ownPower = app.role().getTotalAbility();
    const size_t nobody = players_.size();
    size_t weakest = nobody;
    for (size_t i = firstInReach(); i < players_.size(); i++) {
        bool ranksAbove = players_[i].rank() < ownRank;
        if (!ranksAbove)
            continue;
        if (players_[i].ability() <= ownPower)
            return i;
        if (weakest == nobody || players_[i].ability() < players_[weakest].ability())
            weakest = i;
    }
    return weakest;
}

/// Adds the cards before that index one after the other, back to that of the best player.
void OtherPlayersPanel::addTopCards(size_t before)
{
    if (before == 0)
        return onCardsAdded();
    addCard(before - 1);
    filling_ = after(.05, [this, before] { addTopCards(before - 1); });
}

OtherPlayerRender* OtherPlayersPanel::addCard(size_t index)
{
    bool isLast = index + 1 == players_.size(), isRecommended = index == recommended_;
    auto z = static_cast<int>(players_.size() - index); // a card slides in over those to its right
    auto card = strip_->content()->add<OtherPlayerRender>(
        {.at = {8 + STEP * (static_cast<float>(index) + .5f), HEIGHT / 2}, .z = z}, model_, players_[index], isLast,
        isRecommended);
    cards_[index] = card;
    return card;
}

void OtherPlayersPanel::slideCardIn(size_t index)
{
    constexpr size_t IN_SIGHT = 5; // at most
    addCard(index)->showEnterAction(static_cast<int>(index % IN_SIGHT));
}

/// Lets the tutorial point to the button of the last opponent, who has the lowest rank.
void OtherPlayersPanel::onCardsAdded()
{
    constexpr int64_t STEP_CHALLENGE_LOWEST = 20240;
    if (cards_.empty())
        return;
    app.guideModel->setCheckPoint(STEP_CHALLENGE_LOWEST, cards_.back()->button(), FUNCTION_ARENA);
    app.guideModel->check(STEP_CHALLENGE_LOWEST);
}

void OtherPlayersPanel::updateShowAfterWorship(const std::vector<std::string>& ruids)
{
    for (size_t i = 0; i < players_.size(); i++) {
        if (!vz::contains(ruids, players_[i].ruid()))
            continue;
        players_[i].set_can_worship(false);
        if (cards_[i])
            cards_[i]->updateAfterWorship();
    }
}

/// Called when the number of challenges that the player has left changes: a sweep's button says how many it takes.
void OtherPlayersPanel::updateAfterBuyNum()
{
    for (auto card : cards_)
        if (card)
            card->updateAfterBuyNum();
}

/// Plays an animation of one of the visible best players now and then.
void OtherPlayersPanel::animateSomeCard()
{
    std::vector<OtherPlayerRender*> seen;
    for (size_t i = 0; i < std::min(TOP, cards_.size()); i++) {
        float x = cards_[i] ? cards_[i]->onScreen(cards_[i]->center()).x : 0;
        if (x > 50 && x < size.w - 50)
            seen.push_back(cards_[i]);
    }
    if (!seen.empty())
        vz::Random::get().oneOf(seen)->playIdleOnce();
    delay(static_cast<double>(vz::Random::get().between(3, 7)), [this] { animateSomeCard(); });
}

}
