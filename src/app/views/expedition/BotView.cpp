#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/expedition.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/expedition/BotModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/wiggle.h"
#include "app/views/expedition/BotInfoPanel.h"

using vz::Size;
using vz::Vec2;

namespace expedition {

namespace {

enum Text : int64_t {
    TEXT_TITLE = 150907,
    TEXT_STORE = 24132,
    TEXT_LEVEL = 48268,
    TEXT_BACK = 48269,
    TEXT_FREE = 48270,
};

constexpr float ISLAND = 284; // wide
constexpr vz::Color RUNNING_COLOR{0xfff6dc}, BACK_COLOR{0xffe45a}, FREE_COLOR{0x8be07a}, LOCKED_COLOR{0xc6cdf0};

/// A site: an island with the hero who is there, and the remaining time.
class BotLevelRender : public vz::Node
{
public:
    explicit BotLevelRender(const BotModel::Site& site) : Node(Size{ISLAND, ISLAND}), site_(site)
    {
        anchor = {.5f, .5f};
    }
    void build() override;
    void resetTimer(); // shows the present state
    vz::Button* button() const { return button_; }

private:
    void tapped();
    void showNameplate(kit::Row kind, const std::string& words, vz::Color color);
    void showFinds();
    void showBox();

    const BotModel::Site& site_;
    vz::Button* button_ = nullptr;
    vz::Node* state_ = nullptr;
    vz::Node* name_ = nullptr;
    bool isLocked_ = false;
};

void BotLevelRender::build()
{
    constexpr Size TOUCH{250, 256};
    float middle = size.w / 2;
    isLocked_ = app.role().getRoleLevel() < site_.level();
    button_ = add<vz::Button>({.at = center()}, vz::Button::Options{.picture = "", .size = TOUCH, .coolDown = .5});
    button_->onClick = [this] { tapped(); };
    auto island = add<Node>({.anchor = {0, 0}}, size);
    auto picture = island->add<vz::Sprite>({.at = {middle, 295}, .anchor = {.5f, 1}},
                                           fmt::format("ui/expedition_site_{}", site_.icon()));
    picture->scale = {ISLAND / picture->size.w, ISLAND / picture->size.w};
    picture->gray = isLocked_;
    auto mist = island->add<vz::Sprite>({.at = {middle, 62}, .anchor = {.5f, 1}, .z = 1}, "ui/expedition_mist");
    mist->scale = picture->scale;
    float time = 2.2f + .2f * static_cast<float>(site_.id());
    island->run(vz::forever(vz::seq(vz::moveBy({0, 8}, time), vz::moveBy({0, -8}, time))));
    state_ = add<Node>({.anchor = {0, 0}, .z = 2}, size);
    if (!isLocked_)
        return;
    add<vz::Sprite>({.at = {middle, 160}, .z = 3}, "ui/func_lock")->size = {64, 64};
    showNameplate(kit::Row::Done, std::to_string(site_.level()) + text(TEXT_LEVEL), LOCKED_COLOR);
}

void BotLevelRender::tapped()
{
    if (isLocked_)
        return toast(std::to_string(site_.level()) + text(TEXT_LEVEL));
    auto panel = vz::make<BotInfoPanel>(site_);
    panel->setClosedCall([self = vz::Ref<BotLevelRender>(this)] {
        if (self)
            self->resetTimer(); // shows whether heroes have left, or their prizes were claimed
    });
    panel->open();
}

void BotLevelRender::showNameplate(kit::Row kind, const std::string& words, vz::Color color)
{
    if (name_)
        name_->remove();
    auto name = add<Node>({.anchor = {0, 0}, .z = 4}, size);
    name_ = name;
    auto label = vz::make<vz::Label>(text(site_.entry()), style::LABEL.sized(20));
    kit::row(*name, {.at = {size.w / 2, 51}}, {label->size.w + 60, 42}, kind);
    name->add({.at = {size.w / 2, 51}, .anchor = {.5f, .5f}, .z = 1}, label);
    kit::label(*name, {.at = {size.w / 2, 14}, .z = 1}, words, style::LABEL.sized(21).colored(color));
}

/// Brings the site up to date: shows whether it is free, who is there and for how long, or that the heroes are back.
void BotLevelRender::resetTimer()
{
    if (isLocked_)
        return;
    constexpr Vec2 FEET{200, 85};
    state_->removeChildren();
    auto& expedition = BotModel::get().expedition(site_.id());
    switch (expedition.state()) {
    case BotModel::State::Idle: {
        showNameplate(kit::Row::Blue, text(TEXT_FREE), FREE_COLOR);
        auto plus = state_->add<vz::Sprite>({.at = FEET + Vec2{0, 30}}, "ui/plus");
        plus->size = {56, 56};
        plus->run(vz::forever(vz::seq(vz::scaleTo(1.2f, 1), vz::scaleTo(1, 1))));
        return showFinds();
    }
    case BotModel::State::Running: {
        showNameplate(kit::Row::Blue, "", RUNNING_COLOR); // the countdown is added below
        for (int64_t hero : expedition.heroes)
            if (auto model = app.role().getHeroByHeroEntry(hero)) {
                state_->add<Role>({.at = FEET}, *model, .82f)->playAction("move");
                break;
            }
        auto left =
            kit::label(*state_, {.at = {size.w / 2, 14}, .z = 1}, "", style::LABEL.sized(21).colored(RUNNING_COLOR));
        return countDown(*left, expedition.endTime, timeLeft, [this] { resetTimer(); });
    }
    case BotModel::State::Finished:
        showNameplate(kit::Row::Gold, text(TEXT_BACK), BACK_COLOR);
        showBox();
    }
}

void BotLevelRender::showFinds()
{
    constexpr float ICON = 60, STEP = 70;
    auto finds = Setting(site_.show_item()).pairs(); // category and entry
    float x = size.w / 2 - STEP * (static_cast<float>(finds.size()) - 1) / 2;
    for (auto& find : finds) {
        Item::Data data{.entry = static_cast<int64_t>(find.at(1)), .category = static_cast<int64_t>(find.at(0))};
        state_->add<Item>({.at = {x, 196}}, data, ICON)->touchable = false;
        x += STEP;
    }
}

void BotLevelRender::showBox()
{
    auto rays = state_->add<vz::Sprite>({.at = {size.w / 2, 150}, .z = -1}, "ui/fx_rays");
    rays->size = {400, 400};
    rays->opacity = .6f;
    rays->run(vz::forever(vz::rotateBy(360, 14)));
    auto box = state_->add<vz::Sprite>({.at = {194, 107}}, "ui/star_box_ready");
    box->size = {112, 112};
    constexpr Vec2 LID_CORNER{88, 92}; // the box doesn't fill its picture, which has light around it
    kit::dot(*box)->position = LID_CORNER;
    box->run(wiggle());
}

}

/// The expedition screen: five ruins that float in the clouds.
class BotView : public BaseView
{
public:
    void build() override;
    void onFocus() override { header_->showEnterAction(); }

private:
    void showSites();
    void letTutorialPointAtFirstSite();
    void refresh();
    void showButton(float x, const char* picture, int64_t title, std::function<void()> click);

    PublicPanel* header_ = nullptr;
    std::vector<BotLevelRender*> sites_;
};

static const vz::RegisterScreen<BotView> registration{BOT_VIEW};
static const Door door{FUNCTION_BOT, BOT_VIEW};
// The store that takes the expeditions' currency and finds.
static const Door store{FUNCTION_BOT_SHOP, STORE_VIEW, STORE_BOT_ENTRY};
static const Door gems{FUNCTION_GEM_SHOP, STORE_VIEW, STORE_BOT_ENTRY};

void BotView::build()
{
    showBg("ui/bg_expedition");
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_DIAMOND_ENTRY, ITEM_BOT_MONEY}}));
    showSites();
    letTutorialPointAtFirstSite();
    showButton(-62, "ui/func_spell", WORD_TEAM_SPELLS, [] { Door::open(FUNCTION_TEAM_SPELLS); });
    showButton(62, "ui/func_shop", TEXT_STORE, [] { Door::open(FUNCTION_BOT_SHOP); });
    // On a slow connection, the player may have closed a site's panel before the reply comes.
    auto& events = BotModel::get().events;
    listen(events, BotModel::BOT_GET_INFO_CPL, &BotView::refresh);
    listen(events, BotModel::BOT_START_SUCCESS, &BotView::refresh);
    listen(events, BotModel::BOT_GET_REWARD_CPL, [this](const Prizes& prizes) {
        RewardsPanel::show(prizes);
        refresh();
    });
    BotModel::get().getAllStatus();
}

void BotView::showSites()
{
    // Lower left, lower right, middle, upper right, upper left.
    constexpr Vec2 PLACES[] = {{-342, 170}, {342, 170}, {0, 306}, {342, 444}, {-342, 444}};
    for (auto& site : app.configUtils->getTable<BotModel::Site>())
        if (sites_.size() < std::size(PLACES))
            sites_.push_back(add<BotLevelRender>({.at = PLACES[sites_.size()] + Vec2{size.w / 2, 0}, .z = 1}, site));
}

/// Waits for a moment, in which the player sees the whole screen.
void BotView::letTutorialPointAtFirstSite()
{
    constexpr int64_t STEP = 31003;
    constexpr double MOMENT = .5;
    after(MOMENT, [this] {
        if (sites_.empty())
            return;
        app.guideModel->setCheckPoint(STEP, sites_.front()->button(), FUNCTION_BOT);
        app.guideModel->check(STEP);
    });
}

void BotView::refresh()
{
    for (auto site : sites_)
        site->resetTimer();
}

void BotView::showButton(float x, const char* picture, int64_t title, std::function<void()> click)
{
    constexpr Size TOUCH{120, 104}; // includes the name
    auto button = add<vz::Button>({.at = {size.w / 2 + x, TOUCH.h / 2 + 4}, .z = 2},
                                  vz::Button::Options{.picture = "", .size = TOUCH});
    Vec2 middle{TOUCH.w / 2, 65};
    button->face()->add<vz::Sprite>({.at = middle}, "ui/round")->size = {78, 78};
    button->face()->add<vz::Sprite>({.at = middle, .z = 1}, picture)->size = {50, 50};
    kit::label(*button->face(), {.at = {TOUCH.w / 2, 13}, .z = 1}, text(title), style::LABEL.sized(20));
    button->onClick = std::move(click);
}

}
