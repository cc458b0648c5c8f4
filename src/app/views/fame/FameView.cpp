#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/fame.h"
#include "app/manager/toast.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/gains.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/buttonColor.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "app/views/fame/FameHeroRender.h"
#include "app/views/fame/FameItem.h"
#include "table/fame.pb.h"
#include "table/items.pb.h"
#include "vz/Audio.h"
#include "vz/Restorable.h"
#include <numbers>

using vz::Size;
using vz::Vec2;

namespace fame {

namespace {

enum Text : int64_t {
    TEXT_TITLE = 4196,
    TEXT_TOTAL = 4197,
    TEXT_NOT_OWNED = 4198,
    TEXT_ATTRIBUTES = 4199,
    TEXT_HIGHEST = 4203,
    TEXT_ATTACK = 4214, // defence and help follow
    TEXT_GIVE = 990450,
    TEXT_HOLD = 990451,
    TEXT_WISDOM = 990453,
    TEXT_LEVEL = 990454,
    TEXT_NEXT = 990455,
};

constexpr Size WINDOW{300, 440};
constexpr vz::Color CAPTION{0xb9c8ff}, COUNT{0xffe98a}, MORE{0x8be07a};

std::string nameOf(const FameBonus& bonus)
{
    return getShowStr({bonus.kind, bonus.value}).name;
}

std::string valueText(const FameBonus& bonus)
{
    auto shown = getShowStr({bonus.kind, bonus.value});
    return fmt::format("+{}{}", vz::numberText(shown.number), shown.unit);
}

/// The attributes that a hero has from fame, and those of the next level.
class FameAttrPanel : public LayerDialog
{
public:
    explicit FameAttrPanel(int64_t level) : LayerDialog(text(TEXT_ATTRIBUTES), {420, 420}), level_(level) {}
    void build() override
    {
        LayerDialog::build();
        float y = 330;
        auto line = [&](const std::string& name, const std::string& value, vz::Color color) {
            auto row = kit::field(*bg, {.at = {210, y}}, {340, 40});
            kit::label(*row, {.at = {16, 20}, .anchor = {0, .5f}}, name, style::LABEL.colored(CAPTION));
            kit::label(*row, {.at = {324, 20}, .anchor = {1, .5f}}, value, style::LABEL.colored(color));
            y -= 46;
        };
        line(text(TEXT_LEVEL, {level_}), "", COUNT);
        for (auto& bonus : fameBonuses(level_))
            line(nameOf(bonus), valueText(bonus), style::CREAM);
        if (auto next = nextFameBonus(level_); next.kind)
            line(text(TEXT_NEXT) + "  " + nameOf(next), valueText(next), MORE);
    }

private:
    int64_t level_;
};

}

/// A large hero, with the level and the letters.
class FameLargeHero : public vz::Node
{
public:
    FameLargeHero(std::shared_ptr<HeroModel> hero, const FameModel& model)
        : Node(DESIGN_SIZE), hero_(std::move(hero)), model_(model)
    {}
    void build() override;
    /// Shows this level and progress, which includes the letters being given.
    void showFame(const Fame& fame);
    /// Shows flowers for a new level.
    void celebrate();

    HeroModel& hero() const { return *hero_; }
    FameItem* letters() const { return letters_; }
    vz::Button* attributes() const { return attributes_; }

private:
    void showGains(int64_t level);

    std::shared_ptr<HeroModel> hero_;
    const FameModel& model_;
    vz::Node* figure_ = nullptr;
    vz::Label* level_ = nullptr;
    vz::Label* progress_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
    vz::Node* gains_ = nullptr;
    FameItem* letters_ = nullptr;
    vz::Button* attributes_ = nullptr;
};

void FameLargeHero::build()
{
    int quality = scrollQuality(*hero_);
    auto paper = add<vz::Sprite>({.at = {568, 676}, .anchor = {.5f, 1}, .scale = 1.5f},
                                 fmt::format("ui/fame_scroll_{}", quality));
    paper->scale.x = 0;
    paper->run(vz::scaleTo(1.5f, .4f, vz::Ease::BackOut));
    auto light = add<vz::Sprite>({.at = {568, 320}}, "ui/glow_soft_gold");
    light->size = {640, 620};
    light->opacity = .7f;
    add<vz::Sprite>({.at = {568, 96}}, "ui/fx_ring_stand_gold")->size = {440, 100};
    figure_ = figure(*this, {.at = {568, 94}, .scale = 2.5f}, *hero_);

    auto left = kit::panel(*this, {.at = {160, 336}}, WINDOW);
    kit::label(*left, {.at = {150, 392}}, text(hero_->info().name()),
               style::TITLE.sized(30).colored(style::quality(quality)));
    left->add<vz::Sprite>({.at = {150, 312}}, "ui/res_fame")->size = {122, 122};
    level_ = kit::label(*left, {.at = {150, 304}}, "", style::TITLE.sized(42).colored(COUNT));
    bar_ = kit::bar(*left, {.at = {150, 228}}, kit::Bar::Experience, {228, 26});
    progress_ = kit::label(*bar_, {.at = bar_->center(), .z = 3}, "", style::LABEL.sized(16));
    gains_ = left->add<Node>({.anchor = {0, 0}}, WINDOW);
    attributes_ = kit::button(*left, {.at = {150, 56}}, text(TEXT_ATTRIBUTES), kit::ButtonKind::Small, {}, 136);

    auto right = kit::panel(*this, {.at = {976, 336}}, WINDOW);
    kit::label(*right, {.at = {150, 388}}, text(TEXT_GIVE, {text(hero_->info().name())}),
               style::TITLE.sized(23).colored(COUNT))
        ->shrinkTo(240);
    if (int64_t letter = FameModel::getFameItem(hero_->entry()))
        letters_ = right->add<FameItem>({.at = {150, 240}}, letter);
    kit::label(*right, {.at = {150, 64}}, text(TEXT_HOLD), style::LABEL.sized(17).colored(CAPTION));
    showFame(model_.getFame(hero_->entry()));
}

void FameLargeHero::showFame(const Fame& fame)
{
    auto step = fame.level < highestFame() ? fameInfo(fame.level) : nullptr;
    level_->setText(std::to_string(fame.level));
    bar_->setPercent(percentOf(fame));
    progress_->setText(step ? fmt::format("{}/{}", fame.exp, step->exp()) : text(TEXT_HIGHEST));
    if (letters_)
        letters_->setGray(!step);
    showGains(fame.level);
}

/// Lists attack, defence and health, and beside one of them what the next level adds. The button below shows all five
/// attributes.
void FameLargeHero::showGains(int64_t level)
{
    // The first three levels raise attack, defence and health.
    const int64_t shownKinds[] = {nextFameBonus(0).kind, nextFameBonus(1).kind, nextFameBonus(2).kind};
    gains_->removeChildren();
    auto next = nextFameBonus(level);
    auto now = fameBonuses(level);
    float y = 182;
    for (int64_t kind : shownKinds) {
        FameBonus bonus{.kind = kind, .value = 0};
        if (auto found = std::ranges::find(now, bonus.kind, &FameBonus::kind); found != now.end())
            bonus = *found;
        auto row = kit::field(*gains_, {.at = {150, y}}, {248, 34});
        kit::label(*row, {.at = {12, 17}, .anchor = {0, .5f}}, nameOf(bonus), style::LABEL.sized(17).colored(CAPTION));
        kit::label(*row, {.at = {166, 17}, .anchor = {1, .5f}}, valueText(bonus), style::LABEL.sized(17));
        if (bonus.kind == next.kind)
            kit::label(*row, {.at = {238, 17}, .anchor = {1, .5f}}, valueText(next),
                       style::LABEL.sized(16).colored(MORE));
        y -= 38;
    }
}

void FameLargeHero::celebrate()
{
    constexpr int FLOWERS = 10;
    for (int i = 0; i < FLOWERS; i++) {
        float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / FLOWERS;
        auto flower =
            add<vz::Sprite>({.at = figure_->position + Vec2{0, 150}, .z = 3, .scale = .4f}, "ui/item_petal_3");
        flower->run(
            vz::seq(vz::spawn(vz::moveBy({260 * std::cos(angle), 180 * std::sin(angle)}, .7f, vz::Ease::QuadOut),
                              vz::rotateBy(240, .7f), vz::fadeOut(.7f)),
                    vz::removeSelf()));
    }
    level_->run(vz::seq(vz::scaleTo(1.5f, .12f), vz::scaleTo(1, .2f)));
}

/// Portraits of all heroes. A tap on one that the player has shows it large, to give it letters.
class FameView : public BaseView, public vz::Restorable
{
public:
    void build() override;
    /// The vocation, and the hero if one is shown large.
    int64_t choice() const override { return vocation_ + FameModel::VOCATIONS * (large_ ? large_->hero().entry() : 0); }
    void restore(int64_t choice) override;

private:
    void createTop();
    void createBar();
    void createNavigation();
    void showHeroes(int vocation);
    void showLargeHero(size_t position);
    /// Shows the next hero for 1, the one before for -1.
    void setPage(int step) { showLargeHero(static_cast<size_t>(page_ + step)); }
    void setUIVisible(bool isHeroMode);
    void showHeads();
    void back();

    void refresh();
    void dealExp(int64_t count);
    void onLevelUp(const FameModel::LevelUp& news);

    FameModel model_;
    int vocation_ = 0;
    int page_ = 0;           // the hero who is shown large, by the place in the vocation
    int64_t shownLevel_ = 0; // includes the letters being given
    Node* stage_ = nullptr;  // as wide as the design, in the middle of the screen
    Node* pages_ = nullptr;  // the same, behind the bar at the bottom
    vz::Label* total_ = nullptr;
    vz::ScrollView* strip_ = nullptr;
    std::vector<FameHeroRender*> heroCards_;
    Node* bar_ = nullptr;
    std::vector<vz::Button*> tabs_;
    vz::ScrollView* heads_ = nullptr;
    vz::Button *next_ = nullptr, *previous_ = nullptr; // arrows beside the large hero
    vz::Ref<FameLargeHero> large_;
};

static const vz::RegisterScreen<FameView> registration{FAME_VIEW};
static const Door door{FUNCTION_FAME, FAME_VIEW};

void FameView::build()
{
    showBg("ui/bg_fame");
    stage_ = addDesignNodeAtBottom(*this);
    pages_ = addDesignNodeAtBottom(*this);
    strip_ = add<vz::ScrollView>({.at = {0, 84}, .anchor = {0, 0}}, Size{size.w, 494}, vz::ScrollView::Way::Sideways);
    createBar();
    createNavigation();
    setUIVisible(/*isHeroMode=*/false);
    createTop();
    showHeroes(0);
    listen(model_.events, FameModel::FAME_QUERY_RES, &FameView::refresh);
    listen(model_.events, FameModel::FAME_LEVEL_UP_RES, &FameView::onLevelUp);
}

void FameView::createTop()
{
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .backCall = [this] { back(); }, .hideBg = true}));
    header->z = 5;
    header->setBackAction(false); // the back button may only lead to the overview
    auto plate = kit::row(*this, {.at = {268, 607}, .anchor = {0, .5f}, .z = 5}, {260, 50}, kit::Row::Blue);
    plate->add<vz::Sprite>({.at = {32, 25}}, "ui/res_fame")->size = {48, 48};
    total_ = kit::label(*plate, {.at = {62, 25}, .anchor = {0, .5f}}, "", style::LABEL.sized(20).colored(COUNT));
}

void FameView::createBar()
{
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 74});
    bar_ = stage_->add<Node>({.anchor = {0, 0}, .z = 3}, Size{DESIGN_SIZE.w, 74});
    stage_->z = 2;
    kit::label(*bar_, {.at = {24, 34}, .anchor = {0, .5f}}, text(TEXT_WISDOM), style::PAPER.sized(17).colored(CAPTION));
    for (int i = 0; i < FameModel::VOCATIONS; i++) {
        auto tab = kit::button(
            *bar_, {.at = {408 + 166 * static_cast<float>(i), 38}}, text(TEXT_ATTACK + i), kit::ButtonKind::Blue,
            [this, i] { showHeroes(i); }, 156);
        tab->face()->add<vz::Sprite>({.at = {36, tab->size.h / 2}}, fmt::format("ui/card_job_{}", i + 1))->size = {42,
                                                                                                                   42};
        tab->label()->position.x += 16;
        tabs_.push_back(tab);
    }
}

/// For going on to another large hero: the heads of the player's heroes at the bottom, and an arrow on either side.
void FameView::createNavigation()
{
    heads_ = stage_->add<vz::ScrollView>({.at = {324, 2}, .anchor = {0, 0}, .z = 3}, Size{492, 76},
                                         vz::ScrollView::Way::Sideways);
    constexpr float TO_THE_LEFT = -1, TO_THE_RIGHT = 1;
    auto arrow = [this](float x, float direction, int step) {
        auto button = stage_->add<vz::Button>({.at = {x, 309}, .z = 4}, vz::Button::Options{.picture = "ui/round"});
        button->face()->add<vz::Sprite>({.at = button->center(), .scale = .56f}, "ui/arrow")->scale.x *= direction;
        button->onClick = [this, step] { setPage(step); };
        return button;
    };
    // The large heroes are turned like the pages of an old Chinese book, where the next one is on the left.
    next_ = arrow(343, TO_THE_LEFT, 1);
    previous_ = arrow(793, TO_THE_RIGHT, -1);
}

/// Shows what belongs to the overview, or to one large hero.
void FameView::setUIVisible(bool isHeroMode)
{
    strip_->visible = bar_->visible = !isHeroMode;
    heads_->visible = isHeroMode;
    next_->visible = previous_->visible = false; // `showLargeHero` shows them where there is another hero
}

// --- all of them

void FameView::showHeroes(int vocation)
{
    constexpr float STEP = 228, MARGIN = 134;
    vocation_ = vocation;
    for (int i = 0; i < FameModel::VOCATIONS; i++)
        setYellow(*tabs_[static_cast<size_t>(i)], i == vocation);
    heroCards_.clear();
    strip_->content()->removeChildren();
    auto& heroes = model_.getHeroVocation(vocation);
    float wide = std::max(strip_->size.w, 2 * MARGIN + STEP * (static_cast<float>(heroes.size()) - 1));
    strip_->setContentSize({wide, strip_->size.h});
    strip_->scrollTo(0);
    for (size_t i = 0; i < heroes.size(); i++) {
        auto card = strip_->content()->add<FameHeroRender>(
            {.at = {MARGIN + STEP * static_cast<float>(i), strip_->size.h - 10 - FameHeroRender::SIZE.h / 2}},
            heroes[i], model_);
        card->onClick = [this, i] { showLargeHero(i); };
        // One per frame, since turning a figure grey takes a while.
        constexpr float FRAME = 1 / 30.f;
        card->visible = false;
        card->run(vz::seq(vz::wait(FRAME * static_cast<float>(i)), vz::show()));
        heroCards_.push_back(card);
    }
    refresh();
}

void FameView::refresh()
{
    total_->setText(text(TEXT_TOTAL, {model_.getTotalPriority()}));
    for (auto card : heroCards_)
        card->refresh();
    if (large_)
        large_->showFame(model_.getFame(large_->hero().entry()));
}

void FameView::restore(int64_t choice)
{
    showHeroes(static_cast<int>(choice % FameModel::VOCATIONS));
    auto& heroes = model_.getHeroVocation(vocation_); // in a new order, if their power has changed
    for (size_t i = 0; i < heroes.size(); i++)
        if (heroes[i]->entry() == choice / FameModel::VOCATIONS)
            showLargeHero(i);
}

// --- one of them

void FameView::showLargeHero(size_t position)
{
    auto& heroes = model_.getHeroVocation(vocation_);
    if (position >= heroes.size())
        return;
    if (!heroes[position]->isHeroOwned())
        return toast(TEXT_NOT_OWNED);
    if (large_)
        large_->remove();
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_SCROLL);
    page_ = static_cast<int>(position);
    setUIVisible(/*isHeroMode=*/true);
    large_ = pages_->add<FameLargeHero>({.anchor = {0, 0}}, heroes[position], model_);
    shownLevel_ = model_.getFame(heroes[position]->entry()).level;
    large_->attributes()->onClick = [this] { vz::make<FameAttrPanel>(shownLevel_)->open(this); };
    if (auto letters = large_->letters()) {
        letters->onProgress = [this](int64_t count) { dealExp(count); }; // a preview, while the finger is down
        letters->onUse = [this](int64_t count) {
            int64_t hero = large_->hero().entry();
            model_.fameLevelUpReq(hero, FameModel::getFameItem(hero), count);
        };
    }
    // Only the player's own heroes can be shown large. They come first in `heroes`.
    auto pages = static_cast<int>(model_.getOwnHeroVocation(vocation_).size());
    next_->visible = page_ + 1 < pages;
    previous_->visible = page_ > 0;
    showHeads();
}

void FameView::showHeads()
{
    constexpr float STEP = 82;
    heads_->content()->removeChildren();
    auto heroes = model_.getOwnHeroVocation(vocation_);
    heads_->setContentSize({std::max(heads_->size.w, STEP * static_cast<float>(heroes.size())), heads_->size.h});
    for (size_t i = 0; i < heroes.size(); i++) {
        auto head = heads_->content()->add<HeroIcon>(
            {.at = {STEP * (static_cast<float>(i) + .5f), 38}, .anchor = {.5f, .5f}}, *heroes[i], 68.f);
        if (static_cast<int>(i) == page_) {
            kit::glow(*head, head->size);
            heads_->scrollToChild(*head);
        }
        head->onClick = [this, i] { showLargeHero(i); };
    }
}

/// Shows the result of so many letters while the finger is still down. They are only sent when it is lifted.
void FameView::dealExp(int64_t count)
{
    int64_t hero = large_->hero().entry();
    auto fame = model_.getFame(hero);
    auto letter = app.configUtils->getItemInfoByEntry(FameModel::getFameItem(hero));
    fame = fameAfter(fame.level, fame.exp + count * (letter ? letter->exp() : 0));
    if (fame.level > shownLevel_)
        large_->celebrate();
    shownLevel_ = std::max(shownLevel_, fame.level);
    large_->showFame(fame);
    if (fame.level >= highestFame()) {
        large_->letters()->stop();
        toast(TEXT_HIGHEST);
    }
}

void FameView::onLevelUp(const FameModel::LevelUp& news)
{
    shownLevel_ = model_.getFame(news.hero).level;
    refresh();
}

void FameView::back()
{
    if (!large_)
        return pop();
    large_->remove();
    setUIVisible(/*isHeroMode=*/false);
    refresh();
}

}
