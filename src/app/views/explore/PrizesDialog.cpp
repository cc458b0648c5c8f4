/*
 * Shows the week's prizes as a sideways row of cards below a head with the points and a button
 * that claims everything. Claims go to the model, and its answers come back as events that trigger
 * a redraw. A redraw compares the prizes claimable now with those of the last one, kept in
 * `ready_`, to find those just claimed. Scrolling reads the same set, so it has to follow a
 * redraw, which in turn needs the labels made for the head.
 */
#include "app/views/explore/PrizesDialog.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/explore/boss.h"
#include "table/towers.pb.h"

namespace explore {

using vz::Size;

namespace {

constexpr Size WINDOW{880, 520}, CARD{220, 340};
constexpr float PITCH = 225;
constexpr int64_t ALL = 0; // prizes

}

PrizesDialog::PrizesDialog(ExploreModel& model) : LayerDialog(text(WORD_POINT_PRIZES), WINDOW), model_(model) {}

void PrizesDialog::build()
{
    LayerDialog::build();
    showHead();
    addCards();
    listen(model_.events, ExploreModel::EXPLORE_AWARD_LIST_RES, [this] { refresh(/*playsStamps=*/false); });
    listen(model_.events, ExploreModel::EXPLORE_AWARD_GET_RES, [this] {
        refresh(/*playsStamps=*/true);
        delay(1, [this] { scrollToPrize(); }); // after the player has seen the stamps
    });
    refresh(/*playsStamps=*/false);
    scrollToPrize();
}

void PrizesDialog::showHead()
{
    auto head = kit::row(*bg, {.at = {WINDOW.w / 2, 438}}, {820, 62}, kit::Row::Blue);
    head->add<vz::Sprite>({.at = {44, 31}}, "ui/res_star_coin")->size = {46, 46};
    points_ = kit::label(*head, {.at = {76, 31}, .anchor = {0, .5f}}, "", style::LABEL.sized(20).colored(GOLD));
    claimed_ = kit::label(*head, {.at = {420, 31}, .anchor = {0, .5f}}, "", style::LABEL.sized(20));
    all_ = kit::button(
        *head, {.at = {728, 31}}, text(WORD_CLAIM_ALL), kit::ButtonKind::SmallYellow,
        [this] { model_.sendGetAward(ALL); }, 150);
    all_->run(vz::forever(vz::seq(vz::scaleTo(1.1f, .75f), vz::scaleTo(1, .35f))));
}

/// Adds as many cards as can be seen, and then one more in each frame. So the dialog opens without a delay.
void PrizesDialog::addCards()
{
    constexpr int AT_ONCE = 3;
    view_ = bg->add<vz::ScrollView>({.at = {20, 38}, .anchor = {0, 0}}, Size{840, 364}, vz::ScrollView::Way::Sideways);
    auto& goals = model_.getAwardModelList();
    // The width is reserved for all goals at once, so `scrollToPrize` can aim at a card that isn't
    // there yet. Ten goals take 225 * 10 - 5 = 2245, as no gap follows the last card.
    view_->setContentSize({std::max(840.f, PITCH * static_cast<float>(goals.size()) - 5), 364});
    while (cards_.size() < std::min<size_t>(AT_ONCE, goals.size()))
        addNextCard();
    // Cards added here don't have to wait for a `refresh`: `addNextCard` asks the model for their
    // state at that moment.
    bg->everyFrame([this](float) {
        if (cards_.size() < model_.getAwardModelList().size())
            addNextCard();
        else
            bg->everyFrame({}); // all are there
    });
}

void PrizesDialog::addNextCard()
{
    auto goal = model_.getAwardModelList()[cards_.size()];
    // The number of cards so far is the index of the next goal, so `cards_` keeps the order of the
    // list. The centres are at 110, 335, 560 and so on.
    float x = PITCH * static_cast<float>(cards_.size()) + CARD.w / 2;
    auto made = view_->content()->add({.at = {x, 182}, .anchor = {.5f, .5f}}, card(*goal));
    cards_.push_back({made, goal});
    showState(cards_.back(), /*playsStamp=*/false);
}

vz::Ptr<vz::Node> PrizesDialog::card(const Goal& goal)
{
    constexpr int64_t TEXT_POINTS = 3167;
    auto card = vz::make<Node>(CARD);
    kit::card(*card, {.at = card->center()}, CARD);
    kit::label(*card, {.at = {CARD.w / 2, 300}, .z = 1}, text(TEXT_POINTS),
               style::PAPER.sized(18).colored(style::INK_LABEL));
    bool isNext = goal.total() == model_.nextGoal();
    kit::label(*card, {.at = {CARD.w / 2, 268}, .z = 1}, std::to_string(goal.total()),
               style::PAPER.sized(29).colored(isNext ? style::COST : style::INK));
    auto prizes = app.role().getItemsByDropId(goal.drop_id());
    // Centres the prizes, 80 apart, on the card: two are at 70 and 150, three at 30, 110 and 190.
    float x = CARD.w / 2 - 40 * static_cast<float>(prizes.size() - 1);
    for (auto& prize : prizes) {
        card->add({.at = {x, 182}, .anchor = {.5f, .5f}, .z = 1}, itemOf(prize, prizes.size() > 2 ? 64.f : 75.f));
        x += 80;
    }
    return card;
}

void PrizesDialog::showState(Card& card, bool playsStamp)
{
    if (card.state)
        card.state->remove();
    auto state = card.node->add<Node>({.at = {CARD.w / 2, 62}, .anchor = {.5f, .5f}, .z = 2}, Size{180, 60});
    // Has to be set before the switch, since `showStamp` puts the stamp into `card.state`.
    card.state = state;
    switch (model_.stateOf(*card.goal)) {
    case ExploreModel::GoalState::Ready:
        kit::dot(*kit::button(
            *state, {.at = state->center()}, text(WORD_RECEIVE), kit::ButtonKind::Small,
            [this, entry = card.goal->entry()] { model_.sendGetAward(entry); }, 140));
        return;
    case ExploreModel::GoalState::Ahead:
        kit::label(*state, {.at = state->center()}, text(WORD_NOT_REACHED), style::PAPER.colored(style::INK_LABEL));
        return;
    case ExploreModel::GoalState::Claimed:
        return showStamp(card, playsStamp);
    }
}

/// Puts the stamp "claimed" on a card, and darkens the rest of it. If the player is to see how the stamp comes down,
/// the card darkens when it has arrived.
void PrizesDialog::showStamp(const Card& card, bool comesDown)
{
    constexpr int64_t TEXT_CLAIMED = 2266;
    constexpr float TURN = -13;
    auto stamp = card.state->add<Node>({.at = card.state->center(), .anchor = {.5f, .5f}, .turn = TURN}, Size{150, 50});
    stamp->add<vz::Sprite>({.at = {22, 25}}, "ui/row_check_done")->size = {44, 44};
    kit::label(*stamp, {.at = {96, 25}}, text(TEXT_CLAIMED), style::PAPER.sized(23).colored(style::COST));
    // Captures a copy of the card, because it may run only after the animation, and by then
    // `addNextCard` may have moved the elements of `cards_`. The state node is left out so that
    // the stamp keeps its colours.
    auto darkenTheRest = [card] {
        constexpr vz::Color DARK{0xb8ac98};
        for (auto& part : card.node->children())
            if (part.get() != card.state)
                part->tint = DARK;
    };
    if (!comesDown)
        return darkenTheRest();
    stamp->scale = {2.5f, 2.5f};
    stamp->run(vz::seq(vz::scaleTo(1, .4f, vz::Ease::BackIn), vz::call(darkenTheRest)));
}

/// Updates the numbers and all cards. With `playsStamps`, the stamp comes down on prizes that have just been claimed.
void PrizesDialog::refresh(bool playsStamps)
{
    constexpr int64_t TEXT_CLAIMED_SO_FAR = 4484;
    points_->setText(fmt::format("{}/{}", vz::format(text(WORD_POINTS_NOW), model_.scorePoint()), model_.nextGoal()));
    claimed_->setText(fmt::format("{}/{}", text(TEXT_CLAIMED_SO_FAR, {model_.getRewardGettedCount()}),
                                  model_.getAwardModelList().size()));
    all_->visible = model_.canClaim();
    // Takes the old set and leaves `ready_` empty for the new one. If 5 and 7 were ready and now
    // only 7 is, 5 has just been claimed. On the first call the old set is empty, so no stamp
    // comes down.
    auto wereReady = std::exchange(ready_, {});
    for (auto goal : model_.getAwardModelList())
        if (model_.stateOf(*goal) == ExploreModel::GoalState::Ready)
            ready_.insert(goal->entry());
    for (auto& card : cards_) {
        int64_t entry = card.goal->entry();
        bool isJustClaimed = wereReady.contains(entry) && !ready_.contains(entry);
        showState(card, playsStamps && isJustClaimed);
    }
}

/// Scrolls to the last prize that can be claimed. It is the newest, because the goals are in the order of their points.
void PrizesDialog::scrollToPrize()
{
    auto& goals = model_.getAwardModelList();
    float overflow = view_->content()->size.w - view_->size.w;
    // The index is unsigned, so it is compared before it is decremented; an empty list ends the
    // loop at once. If nothing can be claimed, the view stays where it is.
    for (size_t i = goals.size(); i-- > 0;)
        if (ready_.contains(goals[i]->entry())) {
            // For index 3 this is 445, just left of card 2, which begins at 450. For index 0 it is
            // negative and becomes 0.
            float wanted = PITCH * (static_cast<float>(i) - 1) - 5; // the card before it stays visible
            // The position is given in percent of the overflow: with ten goals that is 1405, so
            // 445 becomes about 32. Without overflow the division has to be avoided.
            return view_->scrollTo(overflow > 0 ? std::clamp(wanted, 0.f, overflow) / overflow * 100 : 0, .15f);
        }
}

}
