#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/activity.h"
#include "app/manager/toast.h"
#include "app/models/PayingModel.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/missedprizes.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/entrance.h"
#include "app/views/common/purchases.h"
#include "message/activity.pb.h"
#include "table/rewards.pb.h"
#include "vz/GridView.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 151321,
    TEXT_OFFER = 48174,
    TEXT_HOW = 48175,
    TEXT_ALL_DIAMONDS = 48176,
    TEXT_ALL_GOLD = 48177,
    TEXT_MISSED_DAYS = 48178,
    TEXT_MISSED_DAY = 48179,
    TEXT_POINTS_DAY = 48180,
    TEXT_HALF = 48181,
    TEXT_RECOVER = 48182,
    TEXT_NOTHING_LEFT = 48184,
    TEXT_WHOLE = 48185,
    TEXT_GOLD_SHORT = 48188,
    TEXT_GOLD_TITLE = 48189,
    TEXT_POINT_GOLD = 48190,
    TEXT_ASK_TITLE = 48191,
    TEXT_WITH_GOLD = 48192,
    TEXT_WITH_DIAMONDS = 48193,
    TEXT_SPEND = 48194,
    TEXT_SHARE = 48195,
    TEXT_PER_CENT = 48196,
    TEXT_POINTS_DAYS = 48996,
};

constexpr Size CARD{250, 360};

class RecoveryModel : public PayingModel
{
public:
    RecoveryModel()
    {
        onReply(&RecoveryModel::onResourceRecoveryInfoRes);
        onReply(&RecoveryModel::onResourceRecoveryRes);
        query();
    }
    std::function<void(const msg::ResourceRecoveryInfoRes&)> onRows;

    static constexpr int64_t ALL_KINDS = 0;
    void recover(int64_t entry, bool isDiamond)
    {
        msg::ResourceRecoveryReq request;
        request.set_entry(entry);
        request.set_is_diamond(isDiamond);
        send(request);
    }

private:
    void query() override { send(msg::ResourceRecoveryInfoReq()); }
    void onResourceRecoveryInfoRes(const msg::ResourceRecoveryInfoRes& reply) { onRows(reply); }
    void onResourceRecoveryRes(const msg::ResourceRecoveryRes& reply)
    {
        query();
        RewardsPanel::show(prizesOf(reply));
    }
};

/// A missed prize. Half of it can be bought for gold, or all of it for diamonds.
class RegainCard : public vz::Node
{
public:
    RegainCard(const msg::ResourceRecoveryRow& row, RecoveryModel& model) : Node(CARD), row_(row), model_(model) {}
    void build() override
    {
        kit::card(*this, {.at = center()}, CARD);
        if (auto kind = app.configUtils->row<table::ResourceGetbackInfo>(row_.entry()))
            kit::label(*this, {.at = {CARD.w / 2, CARD.h - 30}}, text(kind->name()),
                       style::PAPER.sized(24).colored(style::COST));
        kit::label(*this, {.at = {CARD.w / 2, CARD.h - 60}}, missedText(), style::PAPER.sized(17));
        share_ = kit::label(*this, {.at = {CARD.w / 2, CARD.h - 84}}, "", style::PAPER.sized(17).colored(style::GAIN));
        prizes_ = add<Node>({.at = {CARD.w / 2, 214}, .anchor = {.5f, .5f}}, Size{CARD.w, 110});
        for (bool isDiamond : {false, true}) {
            addCheckBox(isDiamond);
            showPrice(isDiamond);
        }
        kit::button(
            *this, {.at = {CARD.w / 2, 42}}, text(TEXT_RECOVER), kit::ButtonKind::Small,
            [this] { model_.recover(row_.entry(), isDiamond_); }, 170);
        choose(isDiamond_);
    }

private:
    static constexpr float PRICES[] = {134, 94}; // height of the price in gold, and of that in diamonds

    /// How much the player has missed, on how many days. Points, such as energy, have words of their own.
    std::string missedText() const
    {
        bool isPoints = isEnergyOrVitality(row_.entry());
        if (row_.days() == 1)
            return vz::format(text(isPoints ? TEXT_POINTS_DAY : TEXT_MISSED_DAY), row_.num());
        return vz::format(text(isPoints ? TEXT_POINTS_DAYS : TEXT_MISSED_DAYS), row_.days(), row_.num());
    }
    void addCheckBox(bool isDiamond)
    {
        auto box = kit::check(*this, {.at = {40, PRICES[isDiamond]}}, "", !isDiamond,
                              [this, isDiamond](bool) { choose(isDiamond); });
        ticks_[isDiamond] = box->face()->children().back().get(); // a check box draws its tick last
    }
    /// Shows a price, which is red while the player has too little. A tap on it chooses it.
    void showPrice(bool isDiamond)
    {
        int64_t amount = missedPrizesPrice(row_, isDiamond);
        kit::Cost cost{.item = isDiamond ? ITEM_DIAMOND_ENTRY : ITEM_GOLD_ENTRY, .amount = amount};
        auto price = kit::price(*this, {.at = {84, PRICES[isDiamond]}, .anchor = {0, .5f}},
                                isDiamond ? "image/configImage/resIcon/3" : "image/configImage/resIcon/1",
                                vz::formatThousands(amount), style::PAPER.sized(20), cost);
        price->touchable = true;
        price->onTouch = [this, isDiamond](const vz::Touch& touch) {
            if (touch.phase == vz::Touch::Ended && touch.isTap())
                choose(isDiamond);
            return true;
        };
    }
    void choose(bool isDiamond)
    {
        isDiamond_ = isDiamond;
        for (bool each : {false, true})
            ticks_[each]->visible = each == isDiamond;
        share_->setText(text(isDiamond ? TEXT_WHOLE : TEXT_HALF));
        Prizes prizes;
        for (auto prize : row_.items()) {
            prize.set_amount(recoveredAmount(prize.amount(), isDiamond));
            if (prize.amount() > 0)
                prizes.push_back(prize);
        }
        auto item = [](auto& prize) { return prize.refer(); };
        std::ranges::sort(prizes, {}, item); // so that all cards show them in the same order
        prizes_->removeChildren();
        showPrizes(*prizes_, {.at = prizes_->center(), .anchor = {.5f, .5f}}, prizes, 80, 92);
    }

    msg::ResourceRecoveryRow row_;
    RecoveryModel& model_;
    bool isDiamond_ = false;
    Node* ticks_[2]{};
    vz::Label* share_ = nullptr;
    Node* prizes_ = nullptr;
};

/// Sells prizes that the player has missed while being away.
class ResourceRegainPanel : public ActivityPanel
{
public:
    void build() override;

private:
    void show(const msg::ResourceRecoveryInfoRes& reply);
    vz::Button* addButtonForAll(vz::Node& footer, bool isDiamond);
    void recoverAll(bool isDiamond);

    RecoveryModel model_;
    std::vector<msg::ResourceRecoveryRow> rows_;
    vz::GridView<msg::ResourceRecoveryRow>* cards_ = nullptr;
    vz::Button* all_[2]{}; // they recover everything: one for gold, one for diamonds
};

const vz::RegisterScreen<ResourceRegainPanel> registration{vz::Screen<>{"ResourceRegainPanel"}};
const Door door{FUNCTION_RESOURCE_REGAIN, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_RESOURCE_REGAIN}};

void ResourceRegainPanel::build()
{
    showTitle(text(TEXT_TITLE), text(TEXT_OFFER));
    cards_ = add<vz::GridView<msg::ResourceRecoveryRow>>(
        {.at = {0, BOTTOM + 12}, .anchor = {0, 0}},
        vz::GridOptions{
            .view = {SIZE.w, CARD.h + 4}, .cell = CARD, .gap = {12, 0}, .way = vz::ScrollView::Way::Sideways},
        [this](const msg::ResourceRecoveryRow& row, int) { return withEntrance(vz::make<RegainCard>(row, model_)); });
    auto bottom = showFooter();
    kit::label(*bottom, {.at = {22, BOTTOM / 2}, .anchor = {0, .5f}}, text(TEXT_HOW), style::LABEL.sized(19))
        ->shrinkTo(420);
    for (bool isDiamond : {false, true}) {
        all_[isDiamond] = addButtonForAll(*bottom, isDiamond);
        all_[isDiamond]->setEnabled(false); // until the server has told what was missed
    }
    model_.onRows = [this](const msg::ResourceRecoveryInfoRes& reply) { show(reply); };
}

vz::Button* ResourceRegainPanel::addButtonForAll(vz::Node& footer, bool isDiamond)
{
    return kit::button(
        footer, {.at = {isDiamond ? SIZE.w - 112 : SIZE.w - 326, BOTTOM / 2}},
        text(isDiamond ? TEXT_ALL_DIAMONDS : TEXT_ALL_GOLD),
        isDiamond ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, isDiamond] { recoverAll(isDiamond); },
        204);
}

/// Shows a card for each kind of missed prizes. When none is left, the page closes.
void ResourceRegainPanel::show(const msg::ResourceRecoveryInfoRes& reply)
{
    rows_.assign(reply.item_infos().begin(), reply.item_infos().end());
    for (auto button : all_)
        button->setEnabled(!rows_.empty());
    auto shown = rows_;
    // Rows without a missed day get no card. The buttons for everything recover them.
    std::erase_if(shown, [](auto& row) { return row.days() <= 0; });
    cards_->refill(shown);
    if (!rows_.empty())
        return;
    app.roleModel->setRecoveryFlag(false);
    toast(TEXT_NOTHING_LEFT);
    // The hub removes this page then. That has to wait until the page's own code has ended.
    nextFrame([] { app.events.dispatch(RESOURCE_REGAIN_FINISH); });
}

/// Asks whether to spend so much, with a picture of the money between the words.
static vz::Ptr<vz::Node> questionWith(int64_t cost, bool isDiamond)
{
    auto line = vz::make<vz::Node>(Size{420, 40});
    auto share = text(TEXT_SHARE) + (isDiamond ? "100" : "50") + text(TEXT_PER_CENT);
    float x = kit::label(*line, {.at = {0, 20}, .anchor = {0, .5f}}, text(TEXT_SPEND), style::PAPER)->size.w + 4;
    x += kit::price(*line, {.at = {x, 20}, .anchor = {0, .5f}},
                    isDiamond ? "image/configImage/resIcon/3" : "image/configImage/resIcon/1",
                    vz::formatThousands(cost), style::PAPER)
             ->size.w;
    x += kit::label(*line, {.at = {x, 20}, .anchor = {0, .5f}}, share, style::PAPER)->size.w;
    line->size.w = x;
    return line;
}

void ResourceRegainPanel::recoverAll(bool isDiamond)
{
    int64_t cost = 0;
    for (auto& row : rows_)
        cost += missedPrizesPrice(row, isDiamond);
    if (isDiamond && !diamondEnoughJudge(cost))
        return;
    if (!isDiamond && cost > app.roleModel->getGold()) {
        vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_GOLD_TITLE),
                                                .alertTxt = vz::format(text(TEXT_GOLD_SHORT), cost),
                                                .okTxt = text(TEXT_POINT_GOLD),
                                                .okFun = [] { Door::open(FUNCTION_GOLD_GIVE); }})
            ->open();
        return;
    }
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_ASK_TITLE),
                                            .alertNode = questionWith(cost, isDiamond),
                                            .okTxt = text(isDiamond ? TEXT_WITH_DIAMONDS : TEXT_WITH_GOLD),
                                            .okFun =
                                                [self = vz::Ref<ResourceRegainPanel>(this), isDiamond] {
                                                    if (self)
                                                        self->model_.recover(RecoveryModel::ALL_KINDS, isDiamond);
                                                }})
        ->open();
}

}
