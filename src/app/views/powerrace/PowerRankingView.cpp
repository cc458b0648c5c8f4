/*
 * Shows the power ranking as four tabs in one frame, with a hero or a strength tester beside it.
 * Choosing a tab creates its panel the first time, hides the former one and gives the new one the
 * view's model; a new ranking goes to the visible panel alone. A timer updates the countdown each
 * second and stops itself when the time is up. A RankingReturn goes out with a fight and comes
 * back through the constructor, so that an opponent's card can open again.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Resumable.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/powerrace.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/scripted.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/rules/prizeboxes.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/rightTab.h"
#include "app/views/common/stage.h"
#include "app/views/heroes/HeroFacts.h"
#include "app/views/powerrace/PRPowerAwardPanel.h"
#include "app/views/powerrace/PRRankingAwardPanel.h"
#include "app/views/powerrace/Panel.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Random.h"
#include "vz/RichText.h"
#include "vz/TabGroup.h"
#include "vz/Text.h"

namespace powerrace {

using vz::Size;
using vz::Vec2;

namespace {

// Entries without a number count on from the one before: TEXT_GOALS is 9054, TEXT_OVER 48749,
// TEXT_FIRST_PRIZE 990734. An entry inserted between them would shift the texts that follow.
enum Text : int64_t {
    TEXT_RANKS = 9053,
    TEXT_GOALS,
    TEXT_HERO,
    TEXT_RULES,
    TEXT_TITLE = 48747,
    TEXT_RUNNING,
    TEXT_OVER,
    TEXT_ALL_RULES = 990731,
    TEXT_OWN_POWER = 990733,
    TEXT_FIRST_PRIZE,
};

constexpr vz::Color GOLD{0xffe98a};

/// The hero that the first player wins, with a fight to try her.
class PRHeroPreview : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

class PRRulePanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

/// Builds the page when it is first opened. A new ranking changes nothing here.
void PRHeroPreview::updateUI(const PowerRankingModel&)
{
    constexpr int64_t STAGE = 210; // the fight for trying the hero
    // Children serve as the sign of a finished page. If the hero was not known yet, nothing was
    // added, and the next call tries again.
    bool isBuilt = !children().empty();
    if (isBuilt)
        return;
    auto model = PowerRankingModel::getHeroInfo();
    if (!model)
        return;
    // Shared with the card button's handler, which runs long after this method has returned and
    // keeps the hero alive until then.
    auto hero = std::make_shared<const HeroModel>(*model);
    kit::label(*this, {.at = {42, FRAME.h - 54}, .anchor = {0, .5f}}, text(hero->info().name()),
               style::TITLE.sized(36).colored(style::quality(static_cast<int>(hero->quality()))));
    add<heroes::HeroFacts>({.at = {EDGE, 110}, .anchor = {0, 0}}, *hero, Size{WIDTH, 366});
    kit::button(*this, {.at = {158, 66}}, text(WORD_HERO_CARD), kit::ButtonKind::Blue,
                [hero] { app.scene->openPanel(CARD_PANEL, {.hero = hero}); });
    kit::button(
        *this, {.at = {408, 66}}, text(WORD_TRY_OUT), kit::ButtonKind::Yellow,
        [] {
            openTryOut(STAGE, {POWER_RANKING_VIEW, RankingReturn()});
        },
        240);
}

/// Builds the page when it is first opened. A new ranking changes nothing here.
void PRRulePanel::updateUI(const PowerRankingModel&)
{
    bool isBuilt = !children().empty();
    if (isBuilt)
        return;
    auto card = kit::card(*this, {.at = center()}, {WIDTH, FRAME.h - 2 * EDGE});
    auto words =
        card->add<vz::RichText>({.at = {26, card->size.h - 26}, .anchor = {0, 1}}, WIDTH - 52, style::PAPER.sized(20));
    words->setText(text(TEXT_ALL_RULES));
}

}

/// The ranking by power in a server's first week.
class PowerRankingView : public BaseView, public Resumable
{
public:
    explicit PowerRankingView(RankingReturn shown = {}) : shown_(shown) {}
    // Passes no player along, so a screen restored from these arguments opens without a card.
    std::any arguments() const override { return POWER_RANKING_VIEW.with({}); }
    void build() override;

private:
    void showBackground();
    void showTitle();
    void showTabs();
    void tabSelect(size_t tab);
    void showHero();
    void showStrengthTester();
    void updateTime();

    RankingReturn shown_;
    PowerRankingModel model_;
    Node *stage_ = nullptr, *frame_ = nullptr; // `stage_` is as wide as the design, in the middle of the screen
    Node* left_ = nullptr;                     // what stands beside the frame: a hero, or the strength tester
    vz::Label *description_ = nullptr, *days_ = nullptr, *clock_ = nullptr;
    Node* time_ = nullptr;
    vz::Timer ticking_;
    // Indexed by tab and filled on first use; an empty entry means that the tab has not been
    // opened yet.
    Panel* panels_[4] = {};
    Panel* current_ = nullptr;
};

static const vz::RegisterScreen<PowerRankingView> registration{POWER_RANKING_VIEW};
static const Door door{FUNCTION_POWER_RANKING, POWER_RANKING_VIEW};

// The order matters. The tabs open their first page while they are being filled, so `left_` and
// `frame_` must exist before them, and the callback for rankings comes after them because it uses
// `current_`.
void PowerRankingView::build()
{
    showBackground();
    stage_ = addDesignNode(*this);
    stage_->add<vz::Sprite>({.at = {206, 240}}, "ui/glow_soft_gold")->size = {460, 500};
    left_ = stage_->add<Node>({.anchor = {0, 0}}, Size{392, size.h});
    showTitle();
    frame_ = kit::panel(*stage_, {.at = {679, 287}}, Panel::FRAME);
    showTabs();
    attach(vz::make<PublicPanel>(PublicPanel::Options{.hideBg = true})); // the header, with the back button
    model_.onRanking = [this] { current_->updateUI(model_); };
    // Started before the first updateTime, which stops this timer if the ranking is already over.
    // The other way round, it would start after the stop.
    ticking_ = every(1, [this] { updateTime(); });
    updateTime();
    bool comesFromDuel = shown_.owner;
    if (comesFromDuel) // opens the opponent's card again, from which the duel was started
        app.chatModel->requestOtherInfo(shown_.owner, shown_.district,
                                        {.offersComparison = true, .back = {POWER_RANKING_VIEW, shown_}});
}

void PowerRankingView::showBackground()
{
    constexpr int PIECES = 14;
    constexpr uint32_t COLORS[] = {0xf5584a, 0xffd24a, 0x59b4f5, 0xfff6dc};
    auto ground = add<vz::Sprite>({.at = center(), .z = -2}, "ui/bg_power");
    // Grows on screens wider than 1280, at 1600 by 1.25, and keeps its size on narrower ones.
    ground->size = ground->size * std::max(1.f, size.w / 1280);
    for (int i = 0; i < PIECES; i++) {
        auto random = [](int from, int to) { return static_cast<float>(vz::Random::get().between(from, to)); };
        auto slip = add<vz::ColorRect>({.at = {random(0, static_cast<int>(size.w)), size.h + 10}, .z = -1}, Size{9, 6},
                                       vz::Color(COLORS[i % 4]));
        float seconds = random(9, 16);
        // Each round first jumps back above the top edge, since moveBy starts from wherever the
        // last fall ended. The fall goes from 10 above the screen to 20 below it, with two full
        // turns. The random values are drawn once, so a slip repeats its own path.
        slip->run(vz::forever(
            vz::seq(vz::moveTo({slip->position.x, size.h + 10}, 0), vz::wait(random(0, 6)),
                    vz::spawn(vz::moveBy({random(-60, 60), -size.h - 30}, seconds), vz::rotateBy(720, seconds)))));
    }
}

void PowerRankingView::showTitle()
{
    kit::label(*stage_, {.at = {200, size.h - 42}, .z = 1}, text(TEXT_TITLE),
               {.size = 54, .color = GOLD, .face = vz::Face::Serif, .outline = 7, .outlineColor = vz::Color(0x7a1734)});
    description_ = kit::label(*stage_, {.at = {200, size.h - 91}, .z = 1}, text(TEXT_RUNNING), style::LABEL.sized(19));
    time_ = stage_->add<vz::NinePatch>({.at = {200, size.h - 125}, .z = 1}, "ui/name", Size{272, 38});
    // The zeros here and in the clock are placeholders until build calls updateTime.
    days_ = kit::label(*time_, {.at = {64, 19}}, "0", style::LABEL.sized(26).colored(GOLD));
    kit::label(*time_, {.at = {92, 19}}, text(WORD_DAYS_LONG), style::LABEL.sized(20));
    clock_ = kit::label(*time_, {.at = {162, 19}}, "0", style::LABEL.sized(21));
}

void PowerRankingView::showTabs()
{
    auto tabs = stage_->add<vz::TabGroup<int64_t>>({.at = {962, size.h - 94}},
                                                   vz::TabGroup<int64_t>::Options{.column = true, .gap = 22},
                                                   [](int64_t title, int) { return rightTab(text(title), 166); });
    tabs->onLook = kit::styleTab;
    // Must be set before fill, or the first page would not open. The handler takes the position of
    // the tab and ignores the title's number.
    tabs->onChange = [this, tabs](int64_t) { tabSelect(static_cast<size_t>(tabs->chosen())); };
    // The order must match the enum in tabSelect, and the count must match the size of `panels_`.
    tabs->fill(std::vector<int64_t>{TEXT_RANKS, TEXT_GOALS, TEXT_HERO, TEXT_RULES}); // opens the first page
}

void PowerRankingView::tabSelect(size_t tab)
{
    enum { RANKS, GOALS, HERO };
    if (current_)
        current_->visible = false;
    // A reference, so that a panel created below is stored in the array and found at the next
    // visit.
    auto& panel = panels_[tab];
    vz::Place place{.anchor = {0, 0}};
    // The cast in the last branch gives the conditional a common type, as pointers to two
    // different panels have none by themselves.
    if (!panel)
        panel = tab == RANKS   ? static_cast<Panel*>(frame_->add<PRRankingAwardPanel>(place))
                : tab == GOALS ? frame_->add<PRPowerAwardPanel>(place)
                : tab == HERO  ? frame_->add<PRHeroPreview>(place)
                               : static_cast<Panel*>(frame_->add<PRRulePanel>(place));
    current_ = panel;
    panel->visible = true;
    // Needed for panels opened before as well: while hidden they receive no new rankings.
    panel->updateUI(model_);
    // The side is built anew with each choice of a tab, so the strength tester plays its animation
    // each time.
    left_->removeChildren();
    tab == GOALS ? showStrengthTester() : showHero();
}

// --- beside the frame

void PowerRankingView::showHero()
{
    auto hero = PowerRankingModel::getHeroInfo();
    if (!hero)
        return;
    left_->add<Role>({.at = {206, 56}, .anchor = {.5f, 0}}, *hero, 2.1f);
    auto plate = left_->add<vz::NinePatch>({.at = {210, 30}}, "ui/name", Size{300, 44});
    plate->add<vz::Sprite>({.at = {46, 22}}, "ui/quality_5")->size = {46, 46};
    kit::label(*plate, {.at = {172, 22}}, text(TEXT_FIRST_PRIZE, {text(hero->info().name())}),
               style::LABEL.sized(20).colored(GOLD))
        ->shrinkTo(200, 13);
}

/// A high striker: the ball flies as high as the player's power reaches; at the top the bell rings.
void PowerRankingView::showStrengthTester()
{
    constexpr int64_t SMITH = 2021;
    constexpr float ZOOM = .93f, LOW = 80, HIGH = 408, FLIGHT = .6f; // ends of the groove, from the picture's bottom
    auto tester = left_->add<vz::Sprite>({.at = {30, 24}, .anchor = {0, 0}}, "ui/power_striker");
    tester->size = Size{200, 500} * ZOOM;
    // The height comes from the progress through these goals and not directly from the power. At
    // 50 percent, `part` is .5 and the ball rises 328 * .93 * .5, about 153.
    auto goals = prizeBoxesOf("ABILITY_VALUE_AWARD");
    int64_t power = app.role().getTotalAbility();
    auto part = static_cast<float>(progressPercent(power, goals)) / 100;
    // 30 and 24 are the picture's corner. Positions within the picture are multiplied by ZOOM like
    // its size, so the ball stays in the groove if the zoom changes.
    auto ball = left_->add<vz::Sprite>({.at = Vec2{30 + 74 * ZOOM, 24 + LOW * ZOOM}}, "ui/power_ball");
    ball->size = {62, 62};
    // The ball leaves .3 seconds after the smith starts his swing. BackOut carries it slightly
    // past its goal before it settles, and the check for the bell follows after that.
    ball->run(
        vz::seq(vz::wait(.3f), vz::moveBy({0, (HIGH - LOW) * ZOOM * part}, FLIGHT, vz::Ease::BackOut), vz::call([part] {
                    if (part >= 1)
                        vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_BELL);
                })));
    auto smith = left_->add<Role>({.at = {276, 44}, .anchor = {.5f, 0}}, SMITH, 1.5f);
    smith->faceLeft();
    smith->playAction("attack", vz::ONCE, [smith] { smith->playAction("idle"); });
    auto plate = left_->add<vz::NinePatch>({.at = {288, 345}}, "ui/name", Size{196, 66});
    kit::label(*plate, {.at = {98, 48}}, text(TEXT_OWN_POWER), style::LABEL.sized(17).colored(vz::Color(0xd4deff)));
    kit::label(*plate, {.at = {98, 21}}, vz::formatThousands(power), style::LABEL.sized(27).colored(GOLD));
}

void PowerRankingView::updateTime()
{
    int64_t left = PowerRankingModel::getTimeLeft();
    // At the end the countdown gives way to the closing text. Nothing in this view starts the
    // timer again, so this branch runs once.
    if (left <= 0) {
        time_->visible = false;
        description_->setText(text(TEXT_OVER));
        return ticking_.stop();
    }
    auto time = PowerRankingModel::getTimeForamt(left);
    days_->setText(std::to_string(time.days));
    clock_->setText(time.clock);
}

}
