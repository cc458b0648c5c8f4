#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/cardGrid.h"
#include "app/views/common/purchases.h"
#include "app/views/mall/MallGoodsPanel.h"
#include "app/views/mall/VipGiftPanel.h"
#include "app/views/store/StoreItem.h"
#include "message/store.pb.h"
#include "table/functions.pb.h"
#include "vz/TabGroup.h"

namespace mall {

namespace {

/// Paying raises the VIP level, which the gifts ask for.
void openRecharge()
{
    gotoRecharge(RECHARGE_PRODUCTS);
}

/// Gives dragon coins.
void openHonorSignIn()
{
    app.scene->pushView(ACTIVITY_VIEW, {.activity_id = ACTIVITY_ID::HONOR_SIGN});
}

/// A page of the mall: its title, and the text and button of the bar below.
struct Page
{
    MallPage id;
    int64_t function; // opens it; 0: always open
    int title;
    int tip;
    int button; // its text; 0: no button
    void (*onButton)();
    const char* dot;
};
constexpr int TEXT_YOUR_VIP_LEVEL = 2527;
constexpr Page PAGES[]{
    {MALL_GOODS, 0, 2538, 2524, 0, nullptr, ""},
    {MALL_WEEK_GIFTS, FUNCTION_WEEKLY_GIFTS, 2539, 2525, 2528, openRecharge, "red_vip_week_gift"},
    {MALL_VIP_GIFTS, 0, 2540, 2526, 2528, openRecharge, "red_vip_gift"},
    {MALL_TREASURY, FUNCTION_HONOR_SIGNIN, 48169, 48976, 48972, openHonorSignIn, ""},
};

/// Whether the page has a tab.
bool isUnlocked(const Page& page)
{
    return !page.function || app.role().isOpen(page.function);
}

/// The screen's title. A link can lead to a page that is still locked. It has no tab that names it: the title does.
std::string titleFor(int wanted)
{
    auto page = std::ranges::find(PAGES, wanted, &Page::id);
    bool isLockedPage = page != std::end(PAGES) && !isUnlocked(*page);
    return isLockedPage ? text(page->title) : functionName(FUNCTION_VIP_STORE);
}

constexpr int COLUMNS = 5;
constexpr int FIRST_ICON = 400; // plus the id of a page

/// Goods for dragon coins.
class DragonStorePanel : public vz::Node
{
public:
    DragonStorePanel(vz::Size size, VipStoreModel& model) : Node(size), model_(model) {}
    void build() override;

private:
    VipStoreModel& model_;
    vz::GridView<msg::StoreGoodsData>* goods_ = nullptr;
};

void DragonStorePanel::build()
{
    goods_ = add<vz::GridView<msg::StoreGoodsData>>(
        {.anchor = {0, 0}}, cardGrid(size, store::StoreItem::SIZE, COLUMNS), [](const msg::StoreGoodsData& slot, int) {
            return vz::make<store::StoreItem>(*app.configUtils->getStoreGoodsInfo(slot.goods_entry()), slot);
        });
    listen(app.events, DRAGON_STORE_QUERY_RES, [this] {
        std::vector<msg::StoreGoodsData> slots;
        std::ranges::copy_if(model_.getDragonStoreData(), std::back_inserter(slots), [](auto& slot) {
            return app.configUtils->getStoreGoodsInfo(slot.goods_entry()) != nullptr;
        });
        goods_->refill(slots);
    });
    model_.DragonStoreReq();
}

}

class VipStoreView : public BaseView
{
public:
    explicit VipStoreView(int page) : wanted_(page) {}
    void build() override;
    void onFocus() override;

private:
    static constexpr float COLUMN = 186, FOOTER = 70;

    void showTabs();
    void indexChange(int page);
    void changeBottomInfo();
    void changeRedInfo();
    void outAction();

    int wanted_;
    const Page* page_ = nullptr;
    VipStoreModel model_;
    vz::TabGroup<const Page*>* tabs_ = nullptr;
    std::map<const Page*, vz::Sprite*> dots_;
    vz::Node* column_ = nullptr;
    vz::Node* window_ = nullptr;
    vz::Node* pageArea_ = nullptr;
    vz::Node* bottomBg_ = nullptr;
};

static const vz::RegisterScreen<VipStoreView> registration{VIP_STORE_VIEW};
static const Door door{FUNCTION_VIP_STORE, VIP_STORE_VIEW};
static const Door weekly{FUNCTION_WEEKLY_GIFTS, VIP_STORE_VIEW, MALL_WEEK_GIFTS};

void VipStoreView::build()
{
    showBg("ui/bg_store");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    auto header =
        attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = titleFor(wanted_),
                                                          .resType = {ITEM_DIAMOND_ENTRY, ITEM_DRAGON_COIN_ENTRY},
                                                          .backCall = [this] { outAction(); }}));
    header->showEnterAction();
    vz::Size window{size.w - COLUMN - 8, size.h - FOOTER - 72};
    window_ = kit::panel(*this, {.at = {COLUMN, FOOTER + 2}, .anchor = {0, 0}}, window);
    pageArea_ = window_->add<vz::Node>({.at = {26, 24}, .anchor = {0, 0}}, vz::Size{window.w - 52, window.h - 48});
    bottomBg_ = add<vz::Node>({.anchor = {0, 0}, .z = 2}, vz::Size{size.w, FOOTER});
    showTabs();

    listen(app.events, SHOW_BUY_VIP_GIFT_REWARDS, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(app.events, PLAYER_INFO_CHANGED, &VipStoreView::changeBottomInfo);
    listen(app.events, RED_POINT_CHANGED, &VipStoreView::changeRedInfo);
}

void VipStoreView::showTabs()
{
    std::vector<const Page*> open;
    for (auto& page : PAGES)
        if (isUnlocked(page))
            open.push_back(&page);
    column_ = add<vz::Node>({.anchor = {0, 0}}, vz::Size{COLUMN, size.h - 62});
    tabs_ = column_->add<vz::TabGroup<const Page*>>(
        {.at = {8, column_->size.h - 22}}, vz::TabGroup<const Page*>::Options{.column = true, .gap = 16},
        [this](const Page* page, int) {
            auto tab = kit::sideTab(text(page->title), COLUMN - 4,
                                    fmt::format("image/configImage/activityIcon/{}", FIRST_ICON + page->id));
            dots_[page] = kit::dot(*tab);
            return tab;
        });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](auto page) { indexChange(page->id); };
    auto wanted = std::ranges::find(open, wanted_, [](auto page) { return page->id; });
    bool hasTab = wanted != open.end();
    tabs_->fill(open, hasTab ? static_cast<int>(wanted - open.begin()) : 0);
    if (wanted_ != MALL_ANY_PAGE && !hasTab) { // still locked, but a link mustn't show another page than it names
        constexpr int NO_TAB = -1;
        tabs_->mark(NO_TAB);
        indexChange(wanted_);
    }
    changeRedInfo();
}

/// Shows the page with this id.
void VipStoreView::indexChange(int id)
{
    auto page = std::ranges::find(PAGES, id, &Page::id);
    if (page == std::end(PAGES))
        return;
    page_ = page;
    pageArea_->removeChildren();
    switch (id) {
    case MALL_GOODS:
        pageArea_->add<MallGoodsPanel>({}, pageArea_->size, model_);
        break;
    case MALL_WEEK_GIFTS:
        pageArea_->add<VipGiftPanel>({}, pageArea_->size, model_, VipGiftPanel::Weekly);
        break;
    case MALL_VIP_GIFTS:
        pageArea_->add<VipGiftPanel>({}, pageArea_->size, model_, VipGiftPanel::Once);
        break;
    case MALL_TREASURY:
        pageArea_->add<DragonStorePanel>({}, pageArea_->size, model_);
        break;
    }
    changeBottomInfo();
}

/// Fills the bar below: the page's description, for gifts the player's VIP level beside it, and the page's button.
void VipStoreView::changeBottomInfo()
{
    bottomBg_->removeChildren();
    bottomBg_->add<vz::NinePatch>({.at = {0, FOOTER}, .anchor = {0, 1}}, "ui/bottom", vz::Size{size.w, 96});
    auto tip = kit::label(*bottomBg_, {.at = {0, 28}, .anchor = {0, .5f}}, text(page_->tip), style::LABEL.sized(20));
    tip->position.x = (size.w - tip->size.w) / 2;
    bool hasGifts = page_->id == MALL_WEEK_GIFTS || page_->id == MALL_VIP_GIFTS;
    if (hasGifts) { // both in the middle, side by side
        auto level = kit::label(*bottomBg_, {.at = {0, 28}, .anchor = {0, .5f}},
                                text(TEXT_YOUR_VIP_LEVEL) + std::to_string(app.role().getVip()),
                                style::LABEL.sized(24).colored(vz::Color(0xffe27a)));
        tip->position.x = (size.w - (tip->size.w + 12 + level->size.w)) / 2;
        level->position.x = tip->position.x + tip->size.w + 12;
    }
    if (page_->button)
        kit::button(*bottomBg_, {.at = {size.w - 104, 28}}, text(page_->button), kit::ButtonKind::SmallYellow,
                    page_->onButton, 166);
}

void VipStoreView::changeRedInfo()
{
    for (auto& [page, dot] : dots_)
        dot->visible = *page->dot && app.role().redDot(page->dot) > 0;
}

// --- coming and going

void VipStoreView::onFocus()
{
    column_->position.x = -size.w;
    column_->run(vz::moveTo({0, 0}, .3f));
    bottomBg_->position.y = -120;
    bottomBg_->run(vz::moveTo({0, 0}, .15f, vz::Ease::SineIn));
}

void VipStoreView::outAction()
{
    bottomBg_->run(vz::moveBy({0, -120}, .15f, vz::Ease::SineIn));
    window_->run(vz::moveBy({size.w, 0}, .15f));
    column_->run(seq(vz::moveBy({-size.w, 0}, .15f), vz::call([this] { pop(); })));
}

}
