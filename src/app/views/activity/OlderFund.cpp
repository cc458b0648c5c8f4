#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/activity/FundModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/purchases.h"
#include "app/views/older/OlderScreen.h"
#include "vz/GridView.h"

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_VIP = 48113,
    TEXT_LOWEST_VIP,
    TEXT_VIP_NOW,
    TEXT_VIP_END,
    TEXT_TOTAL,
    TEXT_LEVEL = 48119,
};

using Tier = FundModel::Tier;
constexpr vz::Screen<> OLDER_FUND{"ActivityFundNew"};

/// The growth fund as it was when every tier paid in diamonds, and VIP 2 was enough.
class OlderFund : public BaseView
{
public:
    void build() override;

private:
    void showFooter();
    vz::Ptr<Node> cellOf(const Tier& tier);
    void refresh();
    void refreshPlayer();
    void buy();

    FundModel model_;
    vz::GridView<Tier>* tiers_ = nullptr;
    vz::Label *level_ = nullptr, *vip_ = nullptr;
    vz::Button* buy_ = nullptr;
    vz::Sprite* stamp_ = nullptr;
};

const vz::RegisterScreen<OlderFund> registration{OLDER_FUND};
const OlderScreen older{"從前的成長基金", [] { app.scene->pushView(OLDER_FUND); }};

constexpr Size CELL{130, 150};
constexpr float FOOTER = 80;

int64_t diamondsOf(const Tier& tier)
{
    int64_t diamonds = 0;
    for (auto& prize : app.role().getItemsByDropId(tier.prize))
        diamonds += prize.refer() == ITEM_DIAMOND_ENTRY ? prize.amount() : 0;
    return diamonds;
}

void OlderFund::build()
{
    showBg("image/common/bg/fund_bg.png");
    add<vz::Sprite>({.at = {size.w / 2, 400}}, "image/openFund/cloud.png")->size = {420, 420};
    add<vz::Sprite>({.at = {size.w / 2, 372}}, "image/openFund/role_img.png");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_FUND), .resType = {ITEM_DIAMOND_ENTRY}}));
    auto plate = add<vz::NinePatch>({.at = {size.w / 2, 556}}, "ui/name", Size{240, 36});
    level_ = kit::label(*plate, {.at = plate->center()}, "");
    kit::field(*this, {.at = {size.w / 2, FOOTER + 90}}, {size.w, CELL.h + 16});
    tiers_ = add<vz::GridView<Tier>>({.at = {0, FOOTER + 15}, .anchor = {0, 0}},
                                     vz::GridOptions{.view = {size.w, CELL.h},
                                                     .cell = CELL,
                                                     .gap = {6, 0},
                                                     .margin = {.left = 10, .right = 10},
                                                     .way = vz::ScrollView::Way::Sideways},
                                     [this](const Tier& tier, int) { return cellOf(tier); });
    showFooter();
    model_.onChange = [this] { refresh(); };
    listen(app.events, PLAYER_INFO_CHANGED, &OlderFund::refreshPlayer);
    refresh();
    if (!model_.isBought())
        model_.markSeen(); // the red dot offers the fund once a day; after the purchase it announces prizes
}

void OlderFund::showFooter()
{
    constexpr float MIDDLE = FOOTER / 2;
    auto bar = add<vz::NinePatch>({.anchor = {0, 0}}, "ui/bottom", Size{size.w, FOOTER});
    bar->add<vz::Sprite>({.at = {34, MIDDLE}}, "image/common/icon/tip_notice.png")->size = {26, 26};
    vip_ = kit::label(*bar, {.at = {56, MIDDLE}, .anchor = {0, .5f}}, "");
    int64_t total = 0;
    for (auto& tier : model_.tiers())
        total += diamondsOf(tier);
    kit::label(*bar, {.at = {size.w / 2 + 60, MIDDLE}, .anchor = {1, .5f}}, text(TEXT_TOTAL));
    kit::price(*bar, {.at = {size.w / 2 + 70, MIDDLE}, .anchor = {0, .5f}}, "ui/res_diamond", std::to_string(total),
               style::LABEL.sized(24));
    buy_ =
        bar->add<vz::Button>({.at = {size.w - 120, MIDDLE}},
                             vz::Button::Options{.picture = "image/common/btn/new_smallYBtn.png", .size = {190, 60}});
    kit::price(*buy_->face(), {.at = buy_->face()->center()}, "ui/res_diamond", std::to_string(setting("FUND_PRICE")),
               style::YELLOW_BUTTON);
    buy_->onClick = [this] { buy(); };
    stamp_ = bar->add<vz::Sprite>({.at = buy_->position}, "image/openFund/tip_buy_ok.png");
}

vz::Ptr<vz::Node> OlderFund::cellOf(const Tier& tier)
{
    auto cell = vz::make<Node>(CELL);
    auto button = cell->add<vz::Button>({.at = cell->center()}, vz::Button::Options{.picture = "", .size = CELL});
    auto& face = *button->face();
    if (tier.state == Tier::Claimable)
        kit::glow(*cell, CELL);
    face.add<vz::Sprite>({.at = {CELL.w / 2, 82}}, "image/common/icon/magicStone.png")->size = {84, 84};
    kit::label(face, {.at = {8, CELL.h - 16}, .anchor = {0, .5f}}, std::to_string(tier.level) + text(TEXT_LEVEL));
    kit::price(face, {.at = {CELL.w / 2, 20}}, "ui/res_diamond", std::to_string(diamondsOf(tier)),
               style::LABEL.sized(20));
    button->onClick = [this, tier] {
        tier.state == Tier::Claimable ? model_.claimTier(tier.index) : model_.explain(tier);
    };
    if (tier.state == Tier::Claimed) {
        button->setEnabled(false);
        cell->add<vz::Sprite>({.at = cell->center()}, "image/openFund/tip_over.png");
    }
    return cell;
}

void OlderFund::refresh()
{
    tiers_->refill(model_.tiers());
    stamp_->visible = model_.isBought();
    refreshPlayer();
}

void OlderFund::refreshPlayer()
{
    level_->setText(text(WORD_LEVEL_NOW) + " " + std::to_string(app.role().getRoleLevel()));
    vip_->setText(text(TEXT_VIP) + text(TEXT_LOWEST_VIP) + text(TEXT_VIP_NOW) + std::to_string(app.role().getVip()) +
                  text(TEXT_VIP_END));
    buy_->visible = !model_.isBought();
}

void OlderFund::buy()
{
    constexpr int64_t LOWEST_VIP = 2;
    if (app.role().getVip() < LOWEST_VIP)
        offerRecharge(text(WORD_FUND_NEEDS_VIP));
    else if (diamondEnoughJudge(setting("FUND_PRICE")))
        model_.buy();
}

}
