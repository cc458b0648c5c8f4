/*
 * Combines the player's VIP status with two exchangeable panels, one for the privileges and one
 * for the products. build() creates the shared model, the side panel and the product panel, then
 * subscribes to events and asks for the purchase data. The answer is kept in data_, because the
 * privileges panel is created only when its tab is first shown. tab_ decides what showTab() makes
 * visible, and the button, the constructor and reopened() all set it. left() gives up the model
 * that the panels rely on.
 */
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/store/RechargeModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "app/views/recharge/RechargePanel.h"
#include "vz/Effect.h"

namespace recharge {

namespace {

enum Text : int64_t {
    TEXT_REST = 48753,
    TEXT_PRODUCTS = 48997,
    TEXT_PRIVILEGES = 49021,
    TEXT_NEVER_LOST = 49022,
    TEXT_HIGHEST = 49023,
    TEXT_MORE = 9500007,
    TEXT_ASKING = 500000919,
};

}

/// The player's VIP level on the left; beside it the privileges, or the products.
class RechargeView : public BaseView, public Reopenable, public Resumable
{
public:
    // Any value other than the products' tab becomes the VIP tab, so tab_ has just two possible
    // values; the switch button relies on that.
    explicit RechargeView(int tab) : tab_(tab == RECHARGE_PRODUCTS ? RECHARGE_PRODUCTS : RECHARGE_VIP) {}
    void build() override;
    void left() override;
    bool reopened(const std::any& arguments) override;
    // Describes the tab shown now, not the one the screen was opened with.
    std::any arguments() const override { return RECHARGE_VIEW.with(tab_); }

private:
    static constexpr vz::Size SIDE{300, 548};

    void showSide();
    vz::Label* addVipBadge(float x, float y, float width);
    void updateUIByCurVIP();
    void updateRechargeInfo(const msg::QueryRechargeInfoRes& state);
    void showTab();

    int tab_;
    // The latest answer to the data request, empty until it arrives.
    msg::QueryRechargeInfoRes data_;
    vz::Node* page_ = nullptr;
    vz::Node* side_ = nullptr;
    VipLibertyPanel* privileges_ = nullptr; // null until it is first opened
    RechargePanel* products_ = nullptr;
    vz::Button* tabButton_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label* experience_ = nullptr;
    vz::Label* tip_ = nullptr;
    vz::Node* missing_ = nullptr;    // what is missing for the next level
    vz::Label* neverLost_ = nullptr; // says that VIP experience never gets less
    vz::Label* now_ = nullptr;
    vz::Label* next_ = nullptr;
    // Stays null except on a development server, so check it before use.
    vz::Label* rest_ = nullptr;
};

static const vz::RegisterScreen<RechargeView> registration{RECHARGE_VIEW};
// Two functions lead to the same screen, each to its own tab.
static const Door door{FUNCTION_RECHARGE, [] { gotoRecharge(RECHARGE_PRODUCTS); }};
static const Door privileges{FUNCTION_FIRST_CHARGE, [] { gotoRecharge(RECHARGE_VIP); }};

void RechargeView::build()
{
    // Must come first: the product panel reads the model's products while it is being built, and
    // updateUIByCurVIP() needs its levels.
    if (!app.rechargeModel)
        app.rechargeModel = std::make_shared<RechargeModel>();
    showBg("ui/bg_vault");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_PRODUCTS), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}));
    header->showEnterAction();
    // Has to match the order in resType above, or the wrong resource loses its button.
    constexpr size_t GOLD = 0; // its place among the resources
    if (app.PACK_TISHEN_MODE)  // the build for an app store's review sells no gold here
        header->getResWidgetByIndex(GOLD)->setBtnVisible(false);
    if (RechargeModel::isDevelopmentServer()) // where nobody pays; it limits the purchases of a day
        rest_ = kit::label(*header, {.at = {276, PublicPanel::HEIGHT / 2}, .anchor = {0, .5f}}, text(TEXT_ASKING));

    showSide();
    // The 36 are 24 between side and frame plus 12 at the right edge. A screen 1280 wide gives a
    // window of 944 and, after the insets of 26 on both sides, a page of 892.
    vz::Size window{size.w - SIDE.w - 36, SIDE.h};
    auto frame = kit::panel(*this, {.at = {SIDE.w + 24, 14}, .anchor = {0, 0}}, window);
    page_ = frame->add<vz::Node>({.at = {26, 24}, .anchor = {0, 0}}, vz::Size{window.w - 52, window.h - 48});
    products_ = page_->add<RechargePanel>({}, page_->size);
    // Fills the labels that showSide() created empty, so it can't run before that.
    updateUIByCurVIP();
    showTab();

    listen(app.events, RECHRGE_CHANGED_RES, &RechargeView::updateRechargeInfo);
    listen(app.events, RECHRGE_DEV_INFO_RES, [this](int64_t rest) {
        if (rest_)
            rest_->setText(vz::format(text(TEXT_REST), rest));
    });
    // The gift's rewards are shown in any case, but the privileges panel may not exist yet.
    listen(app.events, UPDATE_UI_AFTER_BUY_VIP_GIFT, [this](const VipGiftBought& gift) {
        RewardsPanel::show(gift.rewards);
        if (privileges_)
            privileges_->updateAfterBuyGifs(gift.vip);
    });
    listen(app.events, PLAYER_INFO_CHANGED, &RechargeView::updateUIByCurVIP);
    // Requested last, so that the listeners are in place when the answer arrives.
    app.rechargeModel->requestRechargeData();
}

void RechargeView::left()
{
    // The next build() then makes a fresh model. Methods that read app.rechargeModel must not be
    // called after this.
    app.rechargeModel = nullptr;
    BaseView::left();
}

/// Called when something opens this screen although it is open already: turns to the wanted tab. Returns false if that
/// one is shown already; then a message says so.
bool RechargeView::reopened(const std::any& arguments)
{
    // The pointer form of any_cast gives null for arguments of another type instead of throwing;
    // the VIP tab is chosen then, as in the constructor.
    auto wanted = std::any_cast<std::tuple<int>>(&arguments);
    bool wantsProducts = wanted && std::get<0>(*wanted) == RECHARGE_PRODUCTS;
    int tab = wantsProducts ? RECHARGE_PRODUCTS : RECHARGE_VIP;
    if (tab == tab_)
        return false;
    tab_ = tab;
    showTab();
    return true;
}

// --- the player's level

void RechargeView::showSide()
{
    side_ = kit::panel(*this, {.at = {14, 14}, .anchor = {0, 0}}, SIDE);
    float middle = SIDE.w / 2;
    kit::label(*side_, {.at = {middle, SIDE.h - 36}}, text(WORD_LEVEL_NOW),
               style::LABEL.sized(20).colored(vz::Color(0xd4deff)));
    now_ = addVipBadge(middle, SIDE.h - 118, 132);
    auto shine =
        side_->add<vz::Effect>({.at = {middle, SIDE.h - 118}, .z = -1, .scale = .8f}, "effects/recharge/skeleton");
    shine->play("effect", vz::LOOPS);

    bar_ = kit::bar(*side_, {.at = {middle, 299}}, kit::Bar::Experience, {240, 24});
    experience_ = kit::label(*side_, {.at = {middle, 299}, .z = 2}, "", style::LABEL.sized(18));
    kit::field(*side_, {.at = {middle, 208}}, {252, 132});
    tip_ = kit::label(*side_, {.at = {middle, 253}}, "", style::LABEL.sized(16).wrapped(244));
    // Only a container: updateUIByCurVIP() empties and refills it each time.
    missing_ = side_->add<vz::Node>({.at = {0, 154}}, vz::Size{SIDE.w, 90});
    next_ = addVipBadge(middle, 208, 64);
    neverLost_ = kit::label(*side_, {.at = {middle, 118}}, text(TEXT_NEVER_LOST),
                            style::LABEL.sized(15).colored(vz::Color(0xb9c8ff)).wrapped(244));
    // The title given here is provisional; showTab() replaces it with the name of the tab not
    // shown.
    tabButton_ = kit::button(*side_, {.at = {middle, 62}}, text(TEXT_PRODUCTS), kit::ButtonKind::Blue, [this] {
        tab_ = tab_ == RECHARGE_VIP ? RECHARGE_PRODUCTS : RECHARGE_VIP;
        showTab();
    });
}

vz::Label* RechargeView::addVipBadge(float x, float y, float width)
{
    auto crown = side_->add<vz::Sprite>({.at = {x, y}}, "ui/func_vip");
    crown->size = {width, width};
    float size = width * .3f;
    return kit::label(*crown, {.at = {width / 2, -size / 3}}, "",
                      {.size = size,
                       .color = vz::Color(0xffe98a),
                       .face = vz::Face::Serif,
                       .outline = size / 7,
                       .outlineColor = vz::Color(0x7a1734)});
}

/// The player's VIP level, and what is missing for the next one.
void RechargeView::updateUIByCurVIP()
{
    auto& model = *app.rechargeModel;
    int64_t vip = app.role().getVip();
    bool isHighest = model.isMaxVIP(vip);
    // At the highest level there is nothing further to reach, so the goal is the present level and
    // the bar is full. Otherwise, at VIP3 with 450 experience and 600 needed for VIP4, the bar
    // stands at 75 and 150 are missing.
    int64_t goal = isHighest ? vip : vip + 1;
    int64_t needed = model.getNextVipExp(goal); // the experience at which the goal is reached
    int64_t owned = isHighest ? needed : app.role().getVipExp();
    // The check avoids dividing by zero when a level needs no experience.
    bar_->setPercent(needed > 0 ? 100 * static_cast<float>(owned) / static_cast<float>(needed) : 0);
    experience_->setText(fmt::format("{}/{}", owned, needed));
    now_->setText(fmt::format("VIP{}", vip));
    next_->setText(fmt::format("VIP{}", goal));
    tip_->setText(text(isHighest ? TEXT_HIGHEST : TEXT_MORE));
    // Moves the crown, and the label with it; moving the label alone would separate them.
    next_->parent()->position.x = isHighest ? SIDE.w / 2 : 212; // beside the missing amount
    neverLost_->visible = !isHighest;
    // Comes before the early return, so that no old amount remains once the highest level is
    // reached.
    missing_->removeChildren();
    if (isHighest)
        return;
    constexpr const char* VIP_EXPERIENCE = "image/configImage/resIcon/45";
    auto missing = kit::price(*missing_, {.at = {92, 46}}, VIP_EXPERIENCE, std::to_string(needed - owned),
                              style::LABEL.sized(25).colored(vz::Color(0xffe98a)));
    // The price is centred at 92. If it is 80 wide it ends at 132 and the arrow keeps its usual
    // 152; at 100 wide it ends at 142 and the arrow moves to 156.
    float end = missing->position.x + missing->size.w / 2; // a long number pushes the arrow aside
    missing_->add<vz::Sprite>({.at = {std::max(152.f, end + 14), 46}, .scale = .5f}, "ui/arrow");
}

// --- panels beside it

void RechargeView::updateRechargeInfo(const msg::QueryRechargeInfoRes& state)
{
    // Stored even while the privileges panel doesn't exist, since showTab() passes the gifts on
    // when it creates the panel.
    data_ = state;
    if (privileges_)
        privileges_->update({data_.is_buy_gift().begin(), data_.is_buy_gift().end()});
    products_->updateUI(data_.goods_list());
}

void RechargeView::showTab()
{
    bool showsVip = tab_ == RECHARGE_VIP;
    // Created at the first visit with the gifts known so far; later answers reach it through
    // updateRechargeInfo(). The product panel needs no such check, as build() creates it before
    // the first call.
    if (showsVip && !privileges_)
        privileges_ = page_->add<VipLibertyPanel>(
            {}, page_->size, std::vector<bool>(data_.is_buy_gift().begin(), data_.is_buy_gift().end()));
    if (privileges_)
        privileges_->visible = showsVip;
    products_->visible = !showsVip;
    // The button names the tab it leads to, not the present one.
    tabButton_->setTitle(text(showsVip ? TEXT_PRODUCTS : TEXT_PRIVILEGES));
}

}
