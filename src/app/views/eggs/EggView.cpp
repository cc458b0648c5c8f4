#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/notices.h"
#include "app/manager/events/role.h"
#include "app/manager/prizetext.h"
#include "app/manager/screens/flip.h"
#include "app/models/activity/GoldenEggModel.h"
#include "app/models/home/Door.h"
#include "app/models/notice/MarqueeModel.h"
#include "app/rules/eggs.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/buttonColor.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"
#include "table/functions.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/Storage.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TIMES = 2345,
    TEXT_CLAIM = 6014,
    TEXT_DATE = 48467,
    TEXT_EARN,
    TEXT_COST,
    TEXT_UNIT,
    TEXT_MULTIPLES,
    TEXT_LEFT_TODAY,
    TEXT_UNCLAIMED,
    TEXT_OWNED,
    TEXT_WON = 48477,
    TEXT_ALL_CLAIMED = 48479,
    TEXT_FOUND = 48481,
    TEXT_ALL_RULES = 9504533,
    TEXT_GOOSE = 95300201,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};
constexpr const char* SKIP_ANIMATION_KEY = "eggview_showani";
constexpr const char* COLORS[] = {"red", "golden", "purple"};
constexpr int64_t MAX_SHOWN = 20; // pieces that fly in

/// The egg event: three eggs to break, with a goose behind them.
class EggView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    struct Egg
    {
        vz::Button* whole = nullptr;
        vz::Sprite* shell = nullptr;
        bool canHit = true;
    };
    using BrokenEgg = GoldenEggModel::BrokenEgg;

    void showGoose();
    void showEgg(int which, float x, float width);
    void showWon();
    void showHammers();
    void showActionAndPrice();
    void showPeriod();
    vz::Label* showCount(vz::Node& window, float y, int64_t caption);

    void update();
    void updateCounts();
    void updateEggs();
    void showHammerHint();
    void onButton();
    void hit(int which);
    void breakEgg(const BrokenEgg& broken);
    void showRewards(const BrokenEgg& broken);
    void renewEggs();
    void showDiamonds(const BrokenEgg& broken);
    void setWon(int64_t units);
    vz::Pass announceWinner(const std::vector<std::string>& winner);

    GoldenEggModel model_;
    vz::Node* stage_ = nullptr;
    Egg eggs_[EGGS];
    vz::Label *period_ = nullptr, *time_ = nullptr;
    vz::Label *won_ = nullptr, *leftToday_ = nullptr, *unclaimed_ = nullptr, *owned_ = nullptr, *earnHint_ = nullptr;
    vz::Node *unit_ = nullptr, *cost_ = nullptr; // prices and prizes of this event
    std::vector<vz::Sprite*> hammers_;
    vz::Sprite* hammerHint_ = nullptr;
    vz::Sprite *wonIcon_ = nullptr, *dot_ = nullptr;
    vz::Button* action_ = nullptr;
    vz::NinePatch* banner_ = nullptr;
};

const vz::RegisterScreen<EggView> registration{EGG_VIEW};
const Door door{FUNCTION_Egg, EGG_VIEW};

void EggView::build()
{
    showBg("ui/bg_egg");
    stage_ = addDesignNode(*this);
    showGoose();
    showEgg(0, 298, 200);
    showEgg(2, 758, 200);
    showEgg(1, 528, 240); // in front of the others
    showWon();
    showHammers();
    showActionAndPrice();
    banner_ = stage_->add<vz::NinePatch>({.at = {526, 560}, .z = 2}, "ui/name", Size{640, 44});
    banner_->visible = false;
    auto name = app.configUtils->getFunctionByEntry(FUNCTION_Egg);
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = name ? text(name->name()) : "", .resType = {ITEM_DIAMOND_ENTRY}, .hideBg = true}));
    header->z = 3;
    header->showEnterAction();
    showPeriod();

    listen(model_.events, GoldenEggModel::EGGS_CHANGED, &EggView::update);
    listen(model_.events, GoldenEggModel::EGG_BROKEN, &EggView::breakEgg);
    listen(app.events, ITEM_INFO_CHANGED, &EggView::updateCounts);
    listen(app.events, EGG_EVENT, &EggView::announceWinner);
}

void EggView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_FESTIVAL);
    if (app.marqueeModel) // the notice of the prize mustn't come before the player has seen it
        app.marqueeModel->setFilter(NOTICE_EGG);
}

double EggView::onLoseFocus()
{
    if (app.marqueeModel)
        app.marqueeModel->setFilter(/*notice=*/0);
    return BaseView::onLoseFocus();
}

void EggView::showGoose()
{
    constexpr int64_t GOOSE = 9092; // figure
    constexpr double EVERY = 6;     // seconds
    auto goose = stage_->add<Role>({.at = {556, 192}}, GOOSE, 2.2f);
    goose->faceLeft();
    every(EVERY, [goose] { goose->playAction("skill0", vz::ONCE, [goose] { goose->playAction("idle"); }); });
    speech(*stage_, {.at = {372, 458}, .z = 1}, text(TEXT_GOOSE), Bubble::Below, .8f);
}

/// An egg in its nest. After it is broken, its shell stays until there are new eggs.
void EggView::showEgg(int which, float x, float width)
{
    constexpr float BOTTOM = 20, SHAPE = 270 / 220.f;
    constexpr double REST = 1;
    Size egg{width, width * SHAPE};
    Vec2 middle{x, BOTTOM + egg.h / 2};
    auto& [whole, shell, canHit] = eggs_[which];
    shell = stage_->add<vz::Sprite>({.at = middle, .z = 1}, fmt::format("ui/egg_broken_{}", COLORS[which]));
    shell->size = egg;
    whole = stage_->add<vz::Button>(
        {.at = middle, .z = 1},
        vz::Button::Options{
            .picture = fmt::format("ui/egg_egg_{}", COLORS[which]), .size = egg, .sound = "", .coolDown = REST});
    whole->onClick = [this, which] { hit(which); };
    whole->visible = shell->visible = false;
    auto wobble = vz::seq(vz::wait(2 + .6f * static_cast<float>(which)), vz::rotateTo(3, .12f), vz::rotateTo(-3, .2f),
                          vz::rotateTo(0, .12f), vz::wait(2));
    whole->face()->run(vz::forever(std::move(wobble)));
}

void EggView::showWon()
{
    constexpr Size WINDOW{186, 178};
    constexpr float MIDDLE = WINDOW.w / 2;
    auto window = kit::panel(*stage_, {.at = {101, 467}, .z = 1}, WINDOW);
    kit::label(*window, {.at = {MIDDLE, 138}}, text(TEXT_WON), style::LABEL.sized(19).colored(PALE));
    wonIcon_ = window->add<vz::Sprite>({.at = {MIDDLE, 86}});
    won_ = kit::label(*window, {.at = {MIDDLE, 34}}, "", style::LABEL.sized(26).colored(GOLD));
}

vz::Label* EggView::showCount(vz::Node& window, float y, int64_t caption)
{
    auto field = kit::field(window, {.at = {window.size.w / 2, y}}, {216, 52});
    kit::label(*field, {.at = {14, 26}, .anchor = {0, .5f}}, text(caption), style::LABEL.sized(17).colored(PALE));
    hammers_.push_back(field->add<vz::Sprite>({.at = {138, 26}}));
    return kit::label(*field, {.at = {204, 26}, .anchor = {1, .5f}}, "×0", style::LABEL.sized(23).colored(GOLD));
}

void EggView::showHammers()
{
    constexpr Size WINDOW{256, 398};
    constexpr float MIDDLE = WINDOW.w / 2;
    auto window = kit::panel(*stage_, {.at = {1000, 369}, .z = 1}, WINDOW);
    kit::label(*window, {.at = {MIDDLE, 360}}, text(TEXT_UNIT), style::LABEL.colored(PALE));
    unit_ = window->add<Node>({.anchor = {0, 0}}, WINDOW);
    constexpr vz::Color LUCK[] = {vz::Color(0x8cc4ff), vz::Color(0xd79bff), vz::Color(0xffb25a)};
    // With luck, an egg holds this many times the usual prize. The server draws them from data/activities.tsv.
    auto multiples = vz::split(text(TEXT_MULTIPLES, {3, 6, 10}), "|");
    for (size_t i = 0; i < std::min(multiples.size(), std::size(LUCK)); i++) {
        auto field = kit::field(*window, {.at = {MIDDLE + 72 * (static_cast<float>(i) - 1), 284}}, {68, 44});
        kit::label(*field, {.at = field->center()}, multiples[i], style::TITLE.sized(21).colored(LUCK[i]));
    }
    leftToday_ = showCount(*window, 224, TEXT_LEFT_TODAY);
    unclaimed_ = showCount(*window, 166, TEXT_UNCLAIMED);
    owned_ = showCount(*window, 108, TEXT_OWNED);
    earnHint_ = kit::label(*window, {.at = {MIDDLE, 52}}, "", style::LABEL.sized(16).colored(PALE));
}

void EggView::showActionAndPrice()
{
    constexpr Size FOOTER{262, 74};
    action_ = kit::button(
        *stage_, {.at = {1000, 125}, .z = 1}, text(WORD_GO_RECHARGE), kit::ButtonKind::Yellow, [this] { onButton(); },
        256);
    dot_ = kit::dot(*action_);
    dot_->visible = false;
    auto footer = kit::field(*stage_, {.at = {997, 47}, .z = 1}, FOOTER, .9f);
    kit::label(*footer, {.at = {16, 52}, .anchor = {0, .5f}}, text(TEXT_COST), style::LABEL.sized(17));
    cost_ = footer->add<Node>({.anchor = {0, 0}}, FOOTER);
    kit::check(
        *footer, {.at = {12, 22}}, text(WORD_SKIP_ANIMATION), vz::Storage::get().isOn(SKIP_ANIMATION_KEY),
        [](bool skips) { vz::Storage::get().setItem(SKIP_ANIMATION_KEY, skips); }, style::LABEL.sized(17));
}

void EggView::showPeriod()
{
    auto field = stage_->add<vz::NinePatch>({.at = {500, 610}, .z = 2}, "ui/name", Size{460, 50});
    period_ = kit::label(*field, {.at = {230, 36}}, "--", style::LABEL.sized(14).colored(PALE));
    time_ = kit::label(*field, {.at = {230, 16}}, text(WORD_REMAINING_TIME) + "_ _ _ _ _ _ ", style::LABEL);
    rulesButton(*stage_, {.at = {862, 608}, .z = 4}, WORD_EXPLANATION, TEXT_ALL_RULES);
}

// --- what the server says

void EggView::update()
{
    auto& rules = model_.rules();
    auto date = [](int64_t time) {
        auto at = app.timeUtils.getDateBySec(time);
        return vz::format(text(TEXT_DATE), at.year, at.month, at.day, at.hour, at.min);
    };
    auto& period = rules.sw();
    period_->setText(
        fmt::format("{} {} - {}", text(WORD_EVENT_TIME), date(period.start_time()), date(period.end_time())));
    countDown(*time_, period.end_time(), text(WORD_REMAINING_TIME),
              [this] { time_->setText(text(WORD_REMAINING_TIME) + "_ _ _ _ _ _ "); });
    constexpr int HAMMERS_EARNED = 1;
    earnHint_->setText(text(TEXT_EARN, {rules.recharge_amount(), HAMMERS_EARNED, rules.max_times()}));
    auto& unit = model_.unit(); // what every egg contains, once or many times
    unit_->removeChildren();
    kit::price(*unit_, {.at = {unit_->size.w / 2, 328}}, displayInfo(unit).picture, vz::formatThousands(unit.amount()),
               style::LABEL.sized(27).colored(GOLD));
    wonIcon_->show(displayInfo(unit).picture);
    wonIcon_->size = {80, 80};
    for (auto hammer : hammers_) {
        hammer->show(displayInfo(model_.hammer()).picture);
        hammer->size = {40, 40};
    }
    setWon(model_.unitsWon());
    cost_->removeChildren();
    float x = cost_->size.w - 16;
    for (auto& price : parsePrizes(rules.cost_item())) {
        kit::price(*cost_, {.at = {x, 52}, .anchor = {1, .5f}}, displayInfo(price).picture,
                   std::to_string(price.amount()), style::LABEL.sized(19));
        x -= 80;
    }
    updateCounts();
}

void EggView::setWon(int64_t units)
{
    won_->setText(vz::formatThousands(units * model_.unit().amount()));
    won_->shrinkTo(150, 14);
}

/// A hammer swings above an egg that can be broken, preferably the golden one.
void EggView::showHammerHint()
{
    constexpr float SIDE = 96, SWING = .35f;
    if (hammerHint_)
        hammerHint_->remove();
    hammerHint_ = nullptr;
    for (int which : {1, 0, 2}) {
        auto& egg = eggs_[which];
        if (!egg.canHit || model_.isBroken(which) || model_.owned() <= 0)
            continue;
        auto at = egg.whole->position + Vec2{egg.whole->size.w * .46f, egg.whole->size.h * .3f};
        hammerHint_ = stage_->add<vz::Sprite>({.at = at, .z = 2}, displayInfo(model_.hammer()).picture);
        hammerHint_->size = {SIDE, SIDE};
        hammerHint_->run(vz::forever(vz::seq(vz::rotateTo(18, SWING, vz::Ease::SineInOut),
                                             vz::rotateTo(-24, SWING, vz::Ease::SineIn), vz::wait(.5f))));
        return;
    }
}

/// The button claims earned hammers, else leads to the products. It is disabled when the player has got all of today's
/// hammers.
void EggView::updateCounts()
{
    if (!model_.isLoaded())
        return;
    auto show = [](vz::Label& label, int64_t count) { label.setText(fmt::format("×{}", count)); };
    show(*leftToday_, model_.leftToday());
    show(*unclaimed_, model_.unclaimed());
    show(*owned_, model_.owned());
    bool canClaim = model_.unclaimed() > 0, hasAll = !canClaim && !model_.leftToday();
    action_->setTitle(text(canClaim ? TEXT_CLAIM : hasAll ? TEXT_ALL_CLAIMED : WORD_GO_RECHARGE));
    action_->setEnabled(!hasAll);
    dot_->visible = canClaim;
    setYellow(*action_, canClaim || !model_.owned()); // with hammers, breaking eggs is more important than buying
    updateEggs();
}

void EggView::updateEggs()
{
    for (int i = 0; i < EGGS; i++) {
        auto& egg = eggs_[i];
        if (!egg.canHit)
            continue; // the egg is just being broken
        egg.whole->visible = !model_.isBroken(i);
        egg.shell->visible = model_.isBroken(i);
    }
    showHammerHint();
}

// --- what the player does

void EggView::onButton()
{
    if (model_.unclaimed() > 0)
        model_.claim();
    else
        gotoRecharge(RECHARGE_PRODUCTS);
}

void EggView::hit(int which)
{
    if (eggs_[which].canHit)
        model_.hit(which);
}

void EggView::breakEgg(const BrokenEgg& broken)
{
    constexpr float SWING = .22f, FADE = .28f;
    if (vz::Storage::get().isOn(SKIP_ANIMATION_KEY))
        return showRewards(broken);
    auto& egg = eggs_[broken.egg];
    egg.canHit = false;
    showHammerHint();
    egg.whole->run(vz::seq(vz::wait(SWING), vz::call([&egg] { egg.shell->visible = true; }), vz::fadeOut(FADE)));
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_EGG);
    auto effect = stage_->add<vz::Effect>({.at = egg.whole->position, .z = 2},
                                          fmt::format("effects/effect_golden_eggs/{}/skeleton", COLORS[broken.egg]));
    effect->play("effect", vz::ONCE, [this, effect, &egg, broken] {
        effect->remove();
        egg.canHit = true;
        showRewards(broken);
    });
}

void EggView::showRewards(const BrokenEgg& broken)
{
    if (broken.prizes.empty()) // only after a faulty reply: every egg has a prize
        return;
    auto panel = RewardsPanel::show(broken.prizes, [self = vz::Ref<EggView>(this), broken] {
        if (!self)
            return;
        self->renewEggs();
        self->showDiamonds(broken);
    });
    if (broken.times <= 1)
        return;
    auto times = static_cast<float>(std::min(broken.times, MAX_SHOWN));
    auto label = kit::label(*panel, {.at = panel->center() + Vec2{0, 128}, .z = 9, .scale = 2 + times / 3},
                            text(TEXT_TIMES, {broken.times}) + text(WORD_EXCLAMATION),
                            style::TITLE.sized(30 + 2 * times).colored(GOLD));
    label->run(vz::seq(vz::scaleTo(1, .2f), vz::wait(1), vz::fadeOut(.5f), vz::removeSelf()));
}

/// After the last egg is broken there are three new ones, which fade in.
void EggView::renewEggs()
{
    bool areNew = !model_.isBroken(0) && !model_.isBroken(1) && !model_.isBroken(2);
    updateEggs();
    for (auto& egg : eggs_)
        if (areNew) {
            egg.whole->opacity = 0;
            egg.whole->run(vz::fadeIn(.5f));
        } else if (egg.canHit) {
            egg.whole->opacity = 1; // breaking has faded it out
        }
}

/// Diamonds fly into the window with the total, one for each multiple.
void EggView::showDiamonds(const BrokenEgg& broken)
{
    constexpr float AROUND = 120, FLIGHT = .4f, AFTER = .1f;
    if (vz::Storage::get().isOn(SKIP_ANIMATION_KEY))
        return setWon(broken.unitsWon);
    auto& random = vz::Random::get();
    auto somewhere = [&random](float most) { return (static_cast<float>(random.real()) * 2 - 1) * most; };
    int64_t icons = std::min(broken.times, MAX_SHOWN);
    for (int64_t i = 1; i <= icons; i++) {
        auto icon = stage_->add<vz::Sprite>(
            {.at = stage_->center() + Vec2{somewhere(AROUND), somewhere(AROUND)}, .z = 5, .turn = somewhere(45)},
            displayInfo(broken.prizes[0]).picture);
        icon->size = {80, 80};
        icon->run(vz::seq(vz::wait(AFTER * static_cast<float>(i - 1)),
                          vz::spawn(vz::moveTo({101, 461}, FLIGHT), vz::rotateTo(0, FLIGHT)),
                          vz::call([this, units = broken.unitsWon - icons + i] {
                              vz::Audio::get().play(UI_EFFECT_MUSIC::GOLD);
                              setWon(units);
                          }),
                          vz::scaleTo(.7f, .3f), vz::fadeOut(.3f), vz::removeSelf()));
    }
}

/// A banner about a player with a large prize: the name, how many times the usual prize, and that prize. A new one
/// replaces it.
vz::Pass EggView::announceWinner(const std::vector<std::string>& winner)
{
    int64_t times = winner.size() < 3 ? 0 : static_cast<int64_t>(vz::toNumber(winner[1]).value_or(0));
    if (times <= 1 || !isSeen())
        return vz::Pass::On;
    banner_->removeChildren();
    banner_->stopActions();
    banner_->visible = true;
    banner_->opacity = 1;
    float x = 84;
    auto place = [&x, this] { return vz::Place{.at = {x, 22}, .anchor = {0, .5f}}; };
    x += kit::label(*banner_, place(), text(WORD_CONGRATULATIONS), style::LABEL.sized(19).colored(GOLD))->size.w;
    x += kit::label(*banner_, place(), winner[0], style::LABEL.sized(19))->size.w + 12;
    auto found = kit::label(*banner_, place(), text(TEXT_FOUND), style::LABEL.sized(19));
    constexpr float GAP = 66; // gap in the text, for the number
    kit::label(*banner_, {.at = {x + GAP, 22}}, std::to_string(times), style::LABEL.sized(23).colored(GOLD));
    x += found->size.w + 6;
    for (auto& prize : parsePrizes(winner[2])) {
        kit::price(*banner_, place(), displayInfo(prize).picture, vz::formatThousands(prize.amount() * times),
                   style::LABEL.sized(19).colored(GOLD));
        x += 80;
    }
    banner_->run(vz::seq(vz::wait(3), vz::fadeOut(.5f), vz::hide()));
    return vz::Pass::Stop; // the marquee doesn't show it again
}

}
