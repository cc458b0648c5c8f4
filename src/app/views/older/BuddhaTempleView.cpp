#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/temple.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/older/TempleModel.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/temple.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/older/RulesWithPrizes.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/temple.pb.h"
#include "vz/RichText.h"

using vz::Size;
using vz::Vec2;

namespace temple {

namespace {

enum Text : int64_t {
    TEXT_SWEEP = 1166,
    TEXT_BUY = 1167,
    TEXT_TITLE = 1168,
    TEXT_SWEEPS = 1169,
    TEXT_NO_FLOOR = 1170,
    TEXT_CONFIRM = 1388,
    TEXT_FIRST_FLOOR = 1389,
    TEXT_TO_FLOOR = 1390,
    TEXT_FREE = 1391,
    TEXT_COST = 1392,
    TEXT_RECORDS = 48659,
    TEXT_DROPS = 48663,
    TEXT_ALL_RULES = 48669,
};

constexpr Vec2 HOME{328, 172}, ABOVE{232, 471}; // feet
constexpr vz::Color GOLD{0xffe98a}, GOOD{0x8be07a};

enum class Hand { Lit, Dark };

/// An open hand of the giant: one floor. A figure can stand at its position.
vz::Sprite* showHand(vz::Node& on, Vec2 feet, float zoom, Hand kind)
{
    constexpr Vec2 PALM{214, 156};
    auto hand = on.add<vz::Sprite>({.at = feet}, kind == Hand::Lit ? "ui/temple_hand_on" : "ui/temple_hand_off");
    auto drawn = hand->pictureSize();
    hand->anchor = {PALM.x / std::max(1.f, drawn.w), PALM.y / std::max(1.f, drawn.h)};
    hand->scale = {feet.x > on.size.w / 2 ? -zoom : zoom, zoom};
    return hand;
}

/// Asks for confirmation before a sweep, with its price.
void askForSweep(const std::shared_ptr<TempleModel>& model)
{
    int64_t floor = model->getData().floor(), cost = model->getCostByTime();
    auto lines = vz::make<vz::Node>(Size{440, 120});
    float y = 86;
    for (auto& words :
         {floor > 1 ? text(TEXT_TO_FLOOR, {floor}) : text(TEXT_FIRST_FLOOR),
          cost > 0 ? text(TEXT_COST, {displayInfo(ITEM_DIAMOND_ENTRY).picture, cost}) : text(TEXT_FREE)}) {
        lines->add<vz::RichText>({.at = {220, y}}, 440.f, style::PAPER.sized(20).aligned(vz::Align::Center))
            ->setText(words);
        y -= 40;
    }
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(TEXT_CONFIRM),
                                                  .alertNode = lines,
                                                  .cancelTxt = text(WORD_CANCEL),
                                                  .okFun = [model] { model->requestSweep(); }})
        ->open();
}

void showRules()
{
    constexpr int64_t TOGETHER = TempleModel::FLOORS_PER_GROUP;
    std::vector<rankings::PrizeTab::Band> bands;
    int64_t floor = 1;
    for (auto& prizes : TempleModel::getRewardInfosForRule()) {
        bands.push_back({floor, std::min(floor + TOGETHER - 1, top()), prizes});
        floor += TOGETHER;
    }
    vz::make<rankings::RulesWithPrizes>(text(WORD_RULES), text(TEXT_ALL_RULES),
                                        std::vector<rankings::RulesWithPrizes::Part>{{text(TEXT_DROPS), bands}})
        ->open();
}

constexpr int64_t LAMPLIGHTER = 3131; // figure of the keeper of the records

/// Lists the players who have already won on the next floor, each with his power.
class RecordPanel : public ReportPanel
{
public:
    explicit RecordPanel(const msg::TempleRecordRes& records)
        : ReportPanel(text(TEXT_RECORDS), LAMPLIGHTER, 1.75f), records_(records)
    {}
    void build() override
    {
        ReportPanel::build();
        std::vector<ReportRow> rows;
        for (auto& record : records_.records())
            rows.push_back({.avatar = record.avatar(),
                            .frame = record.frame(),
                            .level = record.level(),
                            .name = record.name(),
                            .words = fmt::format("{} {}", text(WORD_POWER), record.ability())});
        show(rows);
    }

private:
    msg::TempleRecordRes records_;
};

}

/// The older temple: the player climbs from one hand of a stone giant to the next.
class BuddhaTempleView : public BaseView
{
public:
    void build() override;
    void left() override;

private:
    void showFooter();
    void refresh();
    vz::Node* addFloorsLayer();
    void showFloors();
    void showPlayer();
    void showSecondNext(const table::TempleInfo& floor);
    void showGuard(const table::TempleInfo& floor);
    Vec2 away() const { return {floors_->size.w - 202, 259}; } // position of the guard
    void showHeight();
    void addBox(int64_t level, float y);
    void showDrops();
    void sweep();
    void climb();
    void showLastFight(bool hasWon);

    std::shared_ptr<TempleModel> model_;
    vz::Node *floors_ = nullptr, *height_ = nullptr, *drops_ = nullptr;
    Role* player_ = nullptr;
    vz::Label* sweeps_ = nullptr;
    vz::Button* sweep_ = nullptr;
};

static const vz::RegisterScreen<BuddhaTempleView> registration{BUDDHA_TEMPLE_VIEW};
static const OlderScreen older{"試煉殿", &TempleModel::enter};

void BuddhaTempleView::build()
{
    // After a change of the window's size the screen is built anew, and `left` of the old one has ended the model.
    if (!app.templeModel)
        TempleModel::enter();
    model_ = app.templeModel;
    showBg("ui/bg_temple");
    attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE),
                                                   .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY},
                                                   .hideBg = true}))
        ->showEnterAction();
    showFooter();
    refresh();
    auto& events = model_->events;
    listen(events, TempleModel::GET_TEMPLE_VIEW_SERDATA_EVENT, &BuddhaTempleView::refresh);
    listen(events, TempleModel::UPDATE_AFTER_GET_TEMPLE_BOSS_BOX, [](auto& prizes) { RewardsPanel::show(prizes); });
    listen(events, TempleModel::OPEN_BUDHHATEMPLE_RECORD_PANEL,
           [](auto& records) { vz::make<RecordPanel>(records)->open(); });
    if (auto hasWon = model_->takeFightResult())
        showLastFight(*hasWon);
}

void BuddhaTempleView::left()
{
    app.templeModel = nullptr;
    BaseView::left();
}

void BuddhaTempleView::showFooter()
{
    auto footer = addFooterRow(
        *add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, 78}));
    float right = footer->size.w;
    smallFooterButton(*footer, 48, "ui/func_rules", text(WORD_RULES), showRules);
    smallFooterButton(*footer, 140, "ui/func_replay", text(TEXT_RECORDS), [this] { model_->requestRecordInfo(); });
    smallFooterButton(*footer, 232, "ui/func_lineup", text(WORD_LINE_UP),
                      [] { app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_MAIN}); });
    kit::label(*footer, {.at = {296, 38}, .anchor = {0, .5f}}, text(TEXT_DROPS), style::LABEL);
    drops_ = footer->add<Node>({.at = {380, 38}});
    sweeps_ = kit::label(*footer, {.at = {right - 436, 38}, .anchor = {1, .5f}}, "", style::LABEL.sized(16));
    sweep_ = kit::button(
        *footer, {.at = {right - 354, 38}}, "", kit::ButtonKind::Small, [this] { sweep(); }, 148);
    kit::button(
        *footer, {.at = {right - 138, 46}}, text(WORD_CHALLENGE), kit::ButtonKind::Yellow, [this] { climb(); }, 250);
}

void BuddhaTempleView::refresh()
{
    auto& data = model_->getData();
    sweeps_->setText(fmt::format("{}：{}", text(TEXT_SWEEPS), data.rest_clean_times()));
    sweep_->setTitle(text(data.rest_clean_times() > 0 ? TEXT_SWEEP : TEXT_BUY));
    showFloors();
    showHeight();
    showDrops();
}

/// A hand floats a little up and down, beginning after `wait` seconds.
static void drift(vz::Node& hand, float wait)
{
    hand.run(vz::seq(vz::wait(wait), vz::forever(vz::seq(vz::moveBy({0, 4}, 1.6f, vz::Ease::SineInOut),
                                                         vz::moveBy({0, -4}, 1.6f, vz::Ease::SineInOut)))));
}

/// An empty layer for the hands, in the middle. On narrow screens it is made smaller, but not until all of it fits:
/// nobody stands at its edges, which may be cut off.
vz::Node* BuddhaTempleView::addFloorsLayer()
{
    float fitting = designScale(size.w), zoom = (1 + fitting) / 2;
    float width = std::max(DESIGN_SIZE.w, size.w);
    return add<Node>({.at = {(size.w - width * zoom) / 2, 0}, .anchor = {0, 0}, .scale = zoom}, Size{width, size.h});
}

/// Shows the player on one hand, the next guard on another, and the floor after that further up.
void BuddhaTempleView::showFloors()
{
    if (floors_)
        floors_->remove();
    floors_ = addFloorsLayer();
    int64_t floor = model_->getData().floor();
    if (auto secondNext = floorRow(floor + 2))
        showSecondNext(*secondNext);
    showPlayer();
    if (auto next = floorRow(floor + 1)) {
        drift(*showHand(*floors_, away(), 1.18f, Hand::Lit), .4f);
        showGuard(*next);
    }
}

void BuddhaTempleView::showSecondNext(const table::TempleInfo& floor)
{
    drift(*showHand(*floors_, ABOVE, .68f, Hand::Dark), .8f);
    // The sleeve comes out of a cloud.
    auto cloud = floors_->add<vz::Sprite>({.at = ABOVE + Vec2{-122, -84}}, "ui/expedition_mist");
    cloud->size = cloud->size * (210 / std::max(1.f, cloud->size.w));
    kit::label(*floors_, {.at = ABOVE - Vec2{0, 24}, .z = 1}, vz::format(text(WORD_FLOOR), floor.floor()),
               style::LABEL);
    if (hasBox(floor.floor()))
        floors_->add<vz::Sprite>({.at = ABOVE + Vec2{0, 26}, .z = 1}, "ui/star_box_shut")->size = {80, 80};
}

void BuddhaTempleView::showPlayer()
{
    drift(*showHand(*floors_, HOME, 1.14f, Hand::Lit), 0);
    auto model = app.configUtils->getHeroModelInfo(app.role().getPlayerModel());
    player_ = floors_->add<Role>({.at = HOME, .z = 2}, imageOfHero(model ? model->hero_entry() : 0), 1.5f);
    player_->touchable = false;
    if (model_->getData().is_in_box()) {
        floors_->add<vz::Sprite>({.at = HOME + Vec2{130, 30}, .z = 3}, "ui/glow_soft_gold")->size = {190, 190};
        auto box = floors_->add<vz::Button>({.at = HOME + Vec2{130, 30}, .z = 4},
                                            vz::Button::Options{.picture = "ui/star_box_shut", .size = {100, 100}});
        box->onClick = [this] { model_->requestGetBossBox(); };
    }
}

void BuddhaTempleView::showGuard(const table::TempleInfo& floor)
{
    auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(floor.group());
    int64_t hero = leader ? leader->hero_entry() : 0;
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    auto guard = floors_->add<Role>({.at = away(), .z = 2}, imageOfHero(hero), 1.5f);
    guard->faceAt(HOME.x);
    guard->onClick = [this] { climb(); };
    speech(*floors_, {.at = away() + Vec2{0, 217}, .z = 3}, text(floor.description()));
    auto plate = kit::field(*floors_, {.at = away() - Vec2{0, 40}, .z = 3}, {230, 56}, .8f);
    kit::label(*plate, {.at = {115, 39}},
               fmt::format("{} {}", vz::format(text(WORD_FLOOR), floor.floor()), row ? text(row->name()) : ""),
               style::LABEL.sized(20).colored(GOLD))
        ->shrinkTo(214, 12);
    kit::label(*plate, {.at = {115, 16}},
               fmt::format("{} {}", text(WORD_RECOMMENDED_POWER),
                           vz::numberSwitch(group ? static_cast<double>(group->ability()) : 0)),
               style::LABEL.sized(16).colored(GOOD));
}

/// A floor's box beside the bar of the player's progress. A tap shows its contents.
void BuddhaTempleView::addBox(int64_t level, float y)
{
    auto& data = model_->getData();
    bool isOpen = level < data.floor() || (level == data.floor() && !data.is_in_box());
    auto box = height_->add<vz::Button>(
        {.at = {41, y}, .z = 1},
        vz::Button::Options{.picture = isOpen ? "ui/star_box_open" : "ui/star_box_shut", .size = {46, 46}});
    kit::label(*box->face(), {.at = {23, 2}}, std::to_string(level), style::LABEL.sized(15));
    box->onClick = [level] {
        vz::make<BoxRewardsDialog>(vz::format(text(WORD_FLOOR), level), floorRow(level)->first_drops())->open();
    };
}

/// A bar with the player's progress through the twenty floors around him, and their boxes.
void BuddhaTempleView::showHeight()
{
    constexpr int64_t SHOWN = 20;
    constexpr float BOTTOM = 50, HEIGHT = 380;
    if (height_)
        height_->remove();
    height_ = kit::field(*this, {.at = {50, 324}, .z = 1}, {82, 470}, .9f);
    int64_t floor = model_->getData().floor();
    int64_t from = std::min(floor, top() - 1) / SHOWN * SHOWN; // on the top floor, still the twenty that end there
    auto yOf = [&](int64_t level) {
        return BOTTOM + HEIGHT * static_cast<float>(level - from) / static_cast<float>(SHOWN);
    };
    height_->add<vz::ColorRect>({.at = {34, BOTTOM}, .anchor = {0, 0}}, Size{14, HEIGHT}, vz::Color(0x12143c));
    height_->add<vz::ColorRect>({.at = {34, BOTTOM}, .anchor = {0, 0}}, Size{14, yOf(floor) - BOTTOM},
                                vz::Color(0xf09a26));
    kit::label(*height_, {.at = {41, 22}}, vz::format(text(WORD_FLOOR), floor), style::LABEL.sized(16).colored(GOLD));
    for (int64_t level = from + 1; level <= std::min(from + SHOWN, top()); level++)
        if (hasBox(level))
            addBox(level, yOf(level));
}

void BuddhaTempleView::showDrops()
{
    constexpr size_t SHOWN = 3;
    constexpr float ICON = 56;
    drops_->removeChildren();
    auto prizes = RoleBase::merged(TempleModel::getAllRewards(model_->getData().floor() + 1));
    float x = ICON / 2;
    for (size_t i = 0; i < std::min(prizes.size(), SHOWN); i++)
        drops_->add({.at = {std::exchange(x, x + ICON + 6), 0}, .anchor = {.5f, .5f}}, itemOf(prizes[i], ICON));
}

/// A sweep brings the prizes of all floors that the player has passed. If none is left today, offers to buy one.
void BuddhaTempleView::sweep()
{
    auto& data = model_->getData();
    bool hasSweep = data.rest_clean_times() > 0, hasPassedFloor = data.floor() > 0;
    if (hasSweep)
        return hasPassedFloor ? askForSweep(model_) : toast(TEXT_NO_FLOOR);
    vz::make<BuyTimesDialog>(BuyTimesDialog::Options{.what = TEMPLE_SWEEPS,
                                                     .bought = [this] { return model_->getData().buy_clean_times(); },
                                                     .buy = [this](int64_t) { model_->requestBuyNum(); },
                                                     .room = 1, // one at a time
                                                     .title = TEXT_BUY})
        ->open();
}

/// Starts the next fight. The last guard's box has to be opened first.
void BuddhaTempleView::climb()
{
    auto& data = model_->getData();
    if (data.is_in_box())
        return model_->requestGetBossBox();
    data.floor() < top() ? model_->requestToChallenge() : toast(WORD_TOP_OF_TOWER);
}

/// After a fight the figure jumps onto the next hand, or is thrown back onto its own.
void BuddhaTempleView::showLastFight(bool hasWon)
{
    Vec2 from = hasWon ? HOME - Vec2{0, 260} : HOME + Vec2{200, 60};
    player_->position = from;
    player_->run(vz::curveTo(from + Vec2{0, 200}, HOME + Vec2{0, 200}, HOME, .5f));
}

}
