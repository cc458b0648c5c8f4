/*
 * Shows a card for each score level in a sideways scroll view and raises the cards from left to
 * right. build() adds the steps in the table's order, hides the stair while the screen opens, then
 * scrolls to the player's level and lets the cards grow in. Each scroll calls arrangeStair(),
 * which sets the heights from the places on the screen. The back key and a tap beside the cards
 * both end in close().
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/screens/championship.h"
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/entrance.h"
#include "app/views/common/kit.h"
#include "table/contests.pb.h"

namespace championship {

using vz::Size;

/// All score levels as a stair; the player's own is larger.
class TopFightLevelView : public BaseView
{
public:
    explicit TopFightLevelView(bool ignoreMaskClick = false) : ignoresTaps_(ignoreMaskClick) {}
    void build() override;

private:
    static constexpr int SHOWN = 5;
    // From the middle of one card to the next: 206, with a gap of 22 between ordinary cards.
    static constexpr float CARD = 184, PITCH = CARD + 22;

    void addStep(const table::ChampionshipScoreLevel& level, int number);
    static void describe(Node& step, const table::ChampionshipScoreLevel& level, bool isOwn);
    void scrollToOwnLevel();
    void arrangeStair();
    void tapped(const vz::Touch& touch);
    void close();

    bool ignoresTaps_;
    bool isClosing_ = false;
    vz::ScrollView* stair_ = nullptr;
    std::vector<vz::Node*> steps_;
};

// Makes the screen known under this name when the program starts; nothing else here refers to the
// object.
static const vz::RegisterScreen<TopFightLevelView> registration{TOP_FIGHT_LEVEL_VIEW};

/// The player's score level; the first until the championship's own screen has been opened.
static int64_t ownLevel()
{
    return app.topFightModel ? app.topFightModel->getLevelVo()->level() : 1;
}

void TopFightLevelView::build()
{
    showBg("ui/bg_topfight");
    add<vz::ColorRect>({.anchor = {0, 0}}, size, vz::Color(0x1c1650, 117));
    stair_ = add<vz::ScrollView>({.anchor = {0, 0}, .z = 1}, size, vz::ScrollView::Way::Sideways);
    auto levels = app.configUtils->getTable<table::ChampionshipScoreLevel>();
    auto count = static_cast<int>(levels.size());
    // Five steps fit without scrolling, and each further one adds a pitch: 12 levels give 7 * 206
    // = 1442 of extra width. With five or fewer the width stays that of the screen.
    stair_->setContentSize({size.w + PITCH * static_cast<float>(std::max(0, count - SHOWN)), size.h});
    stair_->onScroll = [this] { arrangeStair(); };
    stair_->onTouch = [this](const vz::Touch& touch) {
        tapped(touch);
        return true;
    };
    int number = 0;
    for (auto& level : levels)
        addStep(level, number++);
    for (bool isRight : {false, true}) {
        auto arrow = add<vz::Sprite>({.at = {isRight ? size.w - 28 : 28, size.h / 2}, .z = 2}, "ui/arrow");
        // The negative width mirrors the picture for the left side.
        arrow->scale = {isRight ? .9f : -.9f, .9f};
    }
    onBackKey(*this, [this] { close(); });
    // addStep() leaves every card at height 0, so the stair has to be arranged once before any
    // scrolling.
    arrangeStair();
    stair_->visible = false;
    constexpr double OPENING_TIME = .5; // of the screen; the steps come after it
    after(OPENING_TIME, [this] {
        scrollToOwnLevel();
        stair_->visible = true;
        for (auto step : steps_)
            growIn(*step);
    });
}

/// Scrolls until the player's own step is in the middle, or as far as the stair goes.
void TopFightLevelView::scrollToOwnLevel()
{
    constexpr float SECONDS = .3f;
    int64_t own = ownLevel() - 1; // levels count from 1, steps from 0
    // At least 1, as it is a divisor below and the upper limit of the clamp.
    int64_t furthest = std::max<int64_t>(1, std::ssize(steps_) - SHOWN);
    // The own step is in the middle when two others precede it in sight. With 12 levels and own
    // level 8, own is 7, furthest 7 and the first in sight 5, so the stair scrolls to about 71
    // percent. Level 1 would give -2 and stays at 0.
    int64_t firstInSight = std::clamp<int64_t>(own - SHOWN / 2, 0, furthest);
    float percent = 100 * static_cast<float>(firstInSight) / static_cast<float>(furthest);
    stair_->scrollTo(percent, SECONDS);
}

void TopFightLevelView::addStep(const table::ChampionshipScoreLevel& level, int number)
{
    int64_t reached = ownLevel();
    bool isOwn = level.level() == reached;
    Size card = isOwn ? Size{232, 352} : Size{CARD, 268};
    // Unscrolled, step 2 is in the middle of the screen and step 0 is 412 to its left.
    // scrollToOwnLevel() relies on this.
    float x = size.w / 2 + PITCH * static_cast<float>(number - SHOWN / 2);
    // The own card is drawn above its neighbours: at 232 wide it reaches slightly over them at
    // this pitch.
    auto step = stair_->content()->add<Node>({.at = {x, 0}, .anchor = {.5f, 0}, .z = isOwn}, card);
    steps_.push_back(step);
    float middle = card.w / 2;
    auto stone = step->add<vz::Sprite>({.at = {middle, 14}, .anchor = {.5f, 1}, .z = -2},
                                       level.level() <= reached ? "ui/topfight_step_on" : "ui/topfight_step_off");
    // Keeps the proportions of 210 to 330 while the stone is 18 wider than the card.
    stone->size = {card.w + 18, 330 * (card.w + 18) / 210};
    if (isOwn)
        kit::glow(*step, card);
    // Levels 1 and 2 give 2, levels 3 and 4 give 3, and from level 9 on it stays at 6.
    int64_t quality = std::clamp<int64_t>((level.level() + 3) / 2, 2, 6); // two levels share a colour
    step->add<vz::Sprite>({.at = step->center(), .z = -1}, fmt::format("ui/card_ground_{}", quality))->size = card;
    step->add<vz::NinePatch>({.at = step->center()}, fmt::format("ui/card_hero_{}", quality), card);
    step->add<vz::Sprite>({.at = {middle, card.h * .7f}, .z = 1},
                          fmt::format("image/topFight/icon/{}.png", level.level()))
        ->size = {card.w * .72f, card.w * .72f};
    describe(*step, level, isOwn);
}

/// The level's name, the points that it needs and the coins that it yields. The player's own has larger texts.
void TopFightLevelView::describe(Node& step, const table::ChampionshipScoreLevel& level, bool isOwn)
{
    constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};
    constexpr int64_t TEXT_OWN = 48912;
    float middle = step.size.w / 2, y = step.size.h * .33f;
    auto& model = app.topFightModel;
    // Without a model the name stays empty, but points and coins still come from the table.
    auto name = model ? model->getLevelName(level.entry()) : "";
    kit::label(step, {.at = {middle, y}, .z = 1}, name,
               style::TITLE.sized(isOwn ? 34 : 26).colored(isOwn ? GOLD : style::CREAM));
    kit::price(step, {.at = {middle, y - 36}, .anchor = {.5f, .5f}, .z = 1}, "ui/res_honour",
               fmt::format("{}+", level.score()), style::LABEL.sized(isOwn ? 23 : 20));
    kit::price(step, {.at = {middle, y - 68}, .anchor = {.5f, .5f}, .z = 1}, "ui/res_star_coin",
               fmt::format("{}/h", level.amount()), style::LABEL.sized(isOwn ? 20 : 17).colored(PALE));
    if (isOwn)
        kit::title(step, {.at = {middle, -58}, .z = 2}, text(TEXT_OWN));
}

/// Places the cards as a stair. The middle one always has the same height.
void TopFightLevelView::arrangeStair()
{
    constexpr float RISE = 30, MIDDLE = 140;
    // One pitch to the right of the middle a card is at 170, one to the left at 110. The height
    // follows from the place on the screen, not from the level, so it has to be set again after
    // each scroll.
    for (auto step : steps_)
        step->position.y = MIDDLE + RISE * (step->position.x - stair_->offset() - size.w / 2) / PITCH;
}

/// Closes the screen after a tap beside the cards.
void TopFightLevelView::tapped(const vz::Touch& touch)
{
    // The end of a drag doesn't count, or scrolling from beside a card would close the screen.
    bool isTap = touch.phase == vz::Touch::Ended && touch.isTap();
    bool isOnCard = std::ranges::any_of(steps_, [&](auto step) { return step->covers(touch.at); });
    if (isTap && !isOnCard && !ignoresTaps_)
        close();
}

void TopFightLevelView::close()
{
    // The back key and a tap can both get here; only the first call pops.
    if (!std::exchange(isClosing_, true))
        pop();
}

}
