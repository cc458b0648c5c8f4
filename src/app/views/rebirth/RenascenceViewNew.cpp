#include "app/views/rebirth/RenascenceViewNew.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/rebirth.h"
#include "app/models/UserModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/home/Door.h"
#include "app/models/role/RoleState.h"
#include "app/rules/prize.h"
#include "app/views/common/PictureView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/stage.h"
#include "app/views/rebirth/ArtifactRebornPanel.h"
#include "app/views/rebirth/ArtifactTransferPanel.h"
#include "app/views/rebirth/DragonCrystalExchangePanel.h"
#include "app/views/rebirth/ExchangePanel.h"
#include "app/views/rebirth/HeroQualityPanel.h"
#include "app/views/rebirth/RebornPanel.h"
#include "app/views/rebirth/SpiritExchangePanel.h"
#include "app/views/rebirth/TransformPanel.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Json.h"
#include "vz/RichText.h"

static const vz::RegisterScreen<rebirth::RenascenceViewNew> registration{RENASCENCE_VIEW};
static const Door door{FUNCTION_REBIRTH, RENASCENCE_VIEW};
// With a tab at the top, then a feature on the left. The features count in the order in which they unlock.
static const Door exchange{FUNCTION_EXCHANGE, RENASCENCE_VIEW, 1, 1};
static const Door again{FUNCTION_RENASCENCE, RENASCENCE_VIEW, 2, 1};
static const Door quality{FUNCTION_HERO_QUALITY, RENASCENCE_VIEW, 3, 1};
static const Door transform{FUNCTION_TRANSFORM, RENASCENCE_VIEW, 4, 1};
static const Door artifacts{FUNCTION_TREASURE_RENEW, RENASCENCE_VIEW, 1, 4};

namespace rebirth {

using vz::Size;

namespace {

constexpr float COLUMN = 186;
constexpr Size WINDOW{944, 562};
constexpr int64_t SHOP_STEP = 19010, QUALITY_STEP = 20570; // of the tutorial

enum Text : int64_t {
    TEXT_ARTIFACT_REBIRTH = 4454,
    TEXT_TAKE_APART = 48756,

    // the features
    TEXT_EXCHANGE = 4119,
    TEXT_ARTIFACTS = 4453,
    TEXT_SPIRITS = 48755,
    TEXT_JEWELS = 48757,
    TEXT_CRYSTALS = 996073,
};

/// The function that unlocks a way, and the text of its rules; 0: none.
struct WayInfo
{
    int64_t function, rule;
};
constexpr WayInfo WAYS[] = {{FUNCTION_EXCHANGE, 0},
                            {FUNCTION_RENASCENCE, 4418},
                            {FUNCTION_HERO_QUALITY, 4294},
                            {FUNCTION_TRANSFORM, 4340},
                            {FUNCTION_TREASURE_RENEW, 1563},
                            {FUNCTION_TREASURE_RENEW, 993003},
                            {FUNCTION_ANGLE, 0},
                            {FUNCTION_ANGLE, 0},
                            {FUNCTION_DRAGON_CRYSTAL, 0}};

/// Heroes can only be transformed during an event, whose times the server sends.
bool isTransformOpen()
{
    auto& event = app.roleModel->state().heroTransform;
    if (!event)
        return false;
    int64_t start = event->start_time_show(), end = event->end_time_show(); // 0: no event is planned
    int64_t now = static_cast<int64_t>(vz::Clock::get().serverTime());
    return start && end && start <= now && now < end;
}

constexpr int64_t NEVER = 255; // a player level that nobody reaches

/// The player's level that unlocks a function; NEVER if it isn't part of the game.
int64_t unlockLevelOf(int64_t function)
{
    auto row = app.configUtils->getFunctionByEntry(function);
    return row && Door::has(function) ? row->player_level() : NEVER;
}

}

/// What is offered now, in the order in which it unlocks.
std::vector<RenascenceViewNew::Feature> RenascenceViewNew::features()
{
    std::vector<Feature> all{
        {.function = FUNCTION_EXCHANGE,
         .title = TEXT_EXCHANGE,
         .icon = 1,
         .ways = {Way::Exchange, Way::Rebirth, Way::Quality}},
        {.function = FUNCTION_TREASURE_RENEW,
         .title = TEXT_ARTIFACTS,
         .icon = 112,
         .ways = {Way::Artifact, Way::ArtifactTransfer}},
        {.function = FUNCTION_ANGLE, .title = TEXT_SPIRITS, .icon = 953, .ways = {Way::Spirits}},
        {.function = FUNCTION_ANGLE, .title = TEXT_JEWELS, .icon = 964, .ways = {Way::Jewels}},
        {.function = FUNCTION_DRAGON_CRYSTAL, .title = TEXT_CRYSTALS, .icon = 990, .ways = {Way::Crystals}},
    };
    if (isTransformOpen())
        all[0].ways.push_back(Way::Transform);
    for (auto& feature : all)
        feature.level = unlockLevelOf(feature.function);
    std::erase_if(all, [](const Feature& feature) { return feature.level >= NEVER; });
    std::ranges::stable_sort(all, {}, &Feature::level);
    return all;
}

/// The title of a way's tab: the word on the button that goes this way, or a text of its own.
std::string RenascenceViewNew::titleOf(Way way)
{
    switch (way) {
    case Way::Exchange:
        return wordFor(Action::Exchange);
    case Way::Rebirth:
        return wordFor(Action::Rebirth);
    case Way::Quality:
        return wordFor(Action::RaiseQuality);
    case Way::Transform:
    case Way::ArtifactTransfer:
        return wordFor(Action::Transform);
    case Way::Artifact:
        return text(TEXT_ARTIFACT_REBIRTH);
    case Way::Spirits:
    case Way::Jewels:
    case Way::Crystals:
        break;
    }
    return text(TEXT_TAKE_APART);
}

/// The tabs at the window's top: the ways that the chosen feature offers. A locked one says what unlocks it.
void RenascenceViewNew::addWayTabs()
{
    ways_ = window_->add<vz::TabGroup<Way>>({.at = {44, WINDOW.h - 76}}, vz::TabGroup<Way>::Options{.gap = 6},
                                            [](Way way, int) { return kit::topTab(titleOf(way), 150); });
    ways_->onLook = kit::styleTab;
    ways_->beforeChange = [](Way way) {
        return app.roleModel->conditionsTest(WAYS[static_cast<size_t>(way)].function, RoleModel::TellIfLocked).isOpen;
    };
    ways_->onChange = [this](Way way) { showWay(way); };
}

/// A window for the chosen way, with the features in a column on its left.
void RenascenceViewNew::build()
{
    model_ = std::make_shared<RenascenceModel>();
    model_->sendGetList(); // of the heroes that can be reborn
    for (auto event : {&OPEN_HERO_REBORN_HELP, &OPEN_HERO_EXCHANGE_HELP})
        listen(model_->events, *event, &RenascenceViewNew::showHelp);
    listenForReturnedItems();
    showBg("ui/bg_rebirth");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_REBIRTH),
                                                      .resType = {ITEM_REBORN_STONE, ITEM_DIAMOND_ENTRY}}));
    auto stage = addDesignNode(*this);
    window_ = kit::panel(*stage, {.at = {COLUMN + (stage->size.w - COLUMN) / 2 - 3, 6}, .anchor = {.5f, 0}}, WINDOW);
    addWayTabs();
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, &RenascenceViewNew::reload);
    showFeatures(*stage);
}

/// The column on the left. If the screen was opened with the places of a feature and a way, it opens these.
void RenascenceViewNew::showFeatures(Node& stage)
{
    auto column = stage.add<vz::TabGroup<Feature>>(
        {.at = {6, stage.size.h - 84}}, vz::TabGroup<Feature>::Options{.column = true, .gap = 18},
        [](const Feature& feature, int) {
            return kit::sideTab(text(feature.title), COLUMN - 2,
                                fmt::format("image/configImage/functionIcon/{}", feature.icon));
        });
    column->onLook = kit::styleTab;
    column->beforeChange = [](const Feature& feature) {
        return app.roleModel->conditionsTest(feature.function, RoleModel::TellIfLocked).isOpen;
    };
    column->onChange = [this](const Feature& feature) { showFeature(feature); };
    column->fill(features());
    if (left_select_) // place of a feature in this column, from 1
        column->choose(left_select_ - 1);
    if (top_select_) // place of a way among that feature's tabs, from 1
        ways_->choose(top_select_ - 1);
    column->position.x -= COLUMN;
    column->run(vz::moveBy({COLUMN, 0}, .3f, vz::Ease::SineOut));
}

/// Shows returned items on every page, since the player may have changed it meanwhile.
void RenascenceViewNew::listenForReturnedItems()
{
    auto& events = model_->events;
    auto show = [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    };
    listen(events, RENASCENCE_EXCHANGE_SUCCESS,
           [show](int64_t stones) { show(stones > 0 ? Prizes{makePrize(ITEM_REBORN_STONE, stones)} : Prizes()); });
    listen(events, SPRITE_DESTORY_SUCCESS, show);
    listen(events, DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT, show);
    // The pages of these first show an animation; on other pages, show the items at once.
    listen(events, RENASCENCE_REBORN_SUCCESS, [this, show](const HeroReborn& reborn) {
        if (!dynamic_cast<RebornPanel*>(panel_.get()))
            show(reborn.prizes);
    });
    listen(events, ARTIFACT_RENEW_SUCCESS_EVENT, [this, show](const Prizes& prizes) {
        if (!dynamic_cast<ArtifactRebornPanel*>(panel_.get()))
            show(prizes);
    });
}

void RenascenceViewNew::reload()
{
    model_->reload();
    if (panel_)
        panel_->reload();
}

void RenascenceViewNew::onFocus()
{
    if (!std::exchange(isNew_, false)) // the player may have been to a store
        reload();
}

double RenascenceViewNew::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_REBIRTH); // the tutorial can't point at this screen any more
    return BaseView::onLoseFocus();
}

void RenascenceViewNew::showFeature(const Feature& feature)
{
    constexpr int QUALITY_TAB = 2; // only the feature for heroes has so many
    ways_->fill(feature.ways);
    if (ways_->count() <= QUALITY_TAB)
        return;
    app.guideModel->setCheckPoint(QUALITY_STEP, ways_->tab(QUALITY_TAB), FUNCTION_REBIRTH);
    app.guideModel->check(QUALITY_STEP);
}

void RenascenceViewNew::showWay(Way way)
{
    if (panel_)
        panel_->remove();
    int64_t rule = WAYS[static_cast<size_t>(way)].rule;
    auto panel = panelOf(way);
    panel->hideRules = [this] { showRule(/*rule=*/0); };
    panel->showRules = [this, rule] { showRule(rule); };
    panel_ = window_->add({.at = {WINDOW.w / 2, 28}, .anchor = {.5f, 0}}, panel);
    showRule(rule);
    if (auto exchange = std::dynamic_pointer_cast<ExchangePanel>(panel)) {
        app.guideModel->setCheckPoint(SHOP_STEP, exchange->shopBtn, FUNCTION_REBIRTH);
        app.guideModel->check(SHOP_STEP);
    }
}

vz::Ptr<RebirthPanel> RenascenceViewNew::panelOf(Way way) const
{
    switch (way) {
    case Way::Exchange:
        return vz::make<ExchangePanel>(model_);
    case Way::Rebirth:
        return vz::make<RebornPanel>(model_);
    case Way::Quality:
        return vz::make<HeroQualityPanel>(model_);
    case Way::Transform:
        return vz::make<TransformPanel>(model_);
    case Way::Artifact:
        return vz::make<ArtifactRebornPanel>(model_);
    case Way::ArtifactTransfer:
        return vz::make<ArtifactTransferPanel>(model_);
    case Way::Spirits:
        return vz::make<SpiritExchangePanel>(model_, SpiritExchangePanel::Spirits);
    case Way::Jewels:
        return vz::make<SpiritExchangePanel>(model_, SpiritExchangePanel::Jewels);
    case Way::Crystals:
        break;
    }
    return vz::make<DragonCrystalExchangePanel>(model_);
}

void RenascenceViewNew::showHelp(const HelpPicture& help)
{
    constexpr int ABOVE_NEWS = 100002; // cards with news lie at 100000
    auto view =
        add<PictureView>({.z = ABOVE_NEWS}, help.pic, help.isUpgrade ? PictureView::Upgrade : PictureView::Plain);
    view->setCloseCallback([view] {
        vz::playButtonSound(UI_EFFECT_MUSIC::CLOSE);
        view->container()->run(
            seq(vz::scaleTo(1.2f, .05f), vz::scaleTo(0, .15f), vz::call([view] { view->remove(); })));
    });
}

/// A line with the rules at the window's bottom, until something is chosen.
void RenascenceViewNew::showRule(int64_t rule)
{
    if (rule_)
        rule_->remove();
    if (!rule)
        return;
    constexpr float WIDTH = RebirthPanel::SIZE.w - 28;
    auto words = vz::make<vz::RichText>(WIDTH - 40, style::LABEL.sized(18).aligned(vz::Align::Center));
    words->setText(text(rule));
    auto strip =
        kit::field(*window_, {.at = {WINDOW.w / 2, 42}, .anchor = {.5f, 0}, .z = 5}, {WIDTH, words->size.h + 18}, .92f);
    rule_ = strip;
    strip->add({.at = strip->center(), .anchor = {.5f, .5f}}, words);
}

}
