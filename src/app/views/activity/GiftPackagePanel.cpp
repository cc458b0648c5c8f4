#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/store/GiftPackageModel.h"
#include "app/models/store/RechargeModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/GridView.h"
#include "vz/Storage.h"

namespace activity {

namespace {

enum Text : int64_t { TEXT_CONFIRM = 48164, TEXT_BOUGHT = 48165, TEXT_TITLE = 48166, TEXT_TIMED = 500000071 };

constexpr vz::Size CELL{212, 424};

int64_t now()
{
    return vz::Clock::get().serverTime();
}

}

/// One pack: content, price, number of purchases, and time left.
class GiftPackageCell : public vz::Node
{
public:
    GiftPackageCell(GiftPackageModel::Pack pack, GiftPackageModel& model)
        : Node(CELL), pack_(std::move(pack)), model_(model)
    {}
    void build() override;

private:
    void showPrizes();
    void countDown();
    void confirmPurchase();

    GiftPackageModel::Pack pack_;
    GiftPackageModel& model_;
    vz::Label* timeLeft_ = nullptr;
    vz::Timer timer_;
};

void GiftPackageCell::build()
{
    int64_t bought = model_.bought(pack_.product_id);
    bool isSoldOut = bought >= pack_.limit;
    float middle = CELL.w / 2;
    kit::row(*this, {.at = center()}, CELL, isSoldOut ? kit::Row::Done : pack_.end ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*this, {.at = {middle, CELL.h - 36}}, pack_.description, style::PAPER.sized(22))->shrinkTo(CELL.w - 24);
    showPrizes();
    auto look = style::PAPER.sized(17).colored(style::INK_LABEL);
    kit::label(*this, {.at = {middle, 80}}, fmt::format("{}{}/{}", text(TEXT_BOUGHT), bought, pack_.limit), look);
    if (pack_.end) {
        kit::tag(*this, {.at = {-4, CELL.h - 66}, .anchor = {0, .5f}, .z = 3}, text(TEXT_TIMED));
        timeLeft_ = kit::label(*this, {.at = {middle, 106}}, "", look.sized(15));
        timer_ = every(1, [this] { countDown(); });
        countDown();
    }
    auto buy = kit::button(
        *this, {.at = {middle, 40}}, "¥" + vz::numberText(pack_.price), kit::ButtonKind::Small,
        [this] { confirmPurchase(); }, CELL.w - 36);
    buy->setEnabled(!isSoldOut);
    if (pack_.discount < 100)
        kit::tag(*this, {.at = {CELL.w - 6, CELL.h - 66}, .anchor = {1, .5f}, .z = 3},
                 text(WORD_DISCOUNT, {static_cast<double>(pack_.discount) / 10}), "green");
    if (isSoldOut)
        kit::tag(*this, {.at = {middle, 236}, .anchor = {.5f, .5f}, .z = 5, .scale = 1.6f, .turn = -14},
                 text(WORD_SOLD_OUT));
}

void GiftPackageCell::showPrizes()
{
    size_t count = pack_.prizes.size(), columns = count > 2 ? 2 : 1, rows = (count + columns - 1) / columns;
    float side = rows > 2 ? 76 : 88, step = side + 8;
    for (size_t i = 0; i < count; i++) {
        float x = CELL.w / 2 + (static_cast<float>(i % columns) - static_cast<float>(columns - 1) / 2) * step;
        float y = 236 - (static_cast<float>(i / columns) - static_cast<float>(rows - 1) / 2) * step;
        add({.at = {x, y}, .z = 1}, itemOf(pack_.prizes[i], side));
    }
}

void GiftPackageCell::countDown()
{
    int64_t left = pack_.end - now();
    if (left < 0) {
        timer_.stop();
        timeLeft_->visible = false;
        model_.requireMainData(); // the pack has expired
        return;
    }
    timeLeft_->setText(text(WORD_REMAINING_TIME) + vz::format(text(WORD_DAYS_AND_TIME), left / vz::DAY,
                                                              left % vz::DAY / vz::HOUR, left % vz::HOUR / vz::MINUTE,
                                                              left % vz::MINUTE));
    timeLeft_->shrinkTo(CELL.w - 12, 10);
}

void GiftPackageCell::confirmPurchase()
{
    auto question = text(TEXT_CONFIRM);
    auto buy = [price = pack_.price, product = pack_.product_id] { RechargeModel::buyProduct(price, product); };
    if (BaseConfirmDialog::isSilencedToday(question))
        return buy();
    auto dialog = vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = question, .okFun = buy});
    dialog->showSwitch(question);
    dialog->open();
}

/// All packs side by side.
class GiftPackagePanel : public vz::Node
{
public:
    GiftPackagePanel() : Node(HUB_PAGE) {}
    void build() override;

private:
    void showPacks();
    void showArrows();

    GiftPackageModel model_;
    vz::GridView<GiftPackageModel::Pack>* packs_ = nullptr;
};

static const vz::RegisterScreen<GiftPackagePanel> registration{GIFT_PACKAGE_PANEL};
const Door door{FUNCTION_GIFT_PACK, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_GIFT_PACK}};

void GiftPackagePanel::build()
{
    kit::label(*this, {.at = {size.w / 2, size.h - 32}}, text(TEXT_TITLE), style::TITLE.sized(34));
    packs_ = add<vz::GridView<GiftPackageModel::Pack>>(
        {.at = {0, 6}, .anchor = {0, 0}},
        vz::GridOptions{.view = {size.w, CELL.h + 12},
                        .cell = CELL,
                        .gap = {10, 0},
                        .margin = {.left = 6, .right = 6, .top = 6},
                        .way = vz::ScrollView::Way::Sideways},
        [this](const GiftPackageModel::Pack& pack, int) { return vz::make<GiftPackageCell>(pack, model_); });
    listen(app.events, UPDATE_GIFT_PANEL, &GiftPackagePanel::showPacks);
    listen(app.events, GIFT_PACK_SHOW_PRIZE, [](const Prizes& prizes) { RewardsPanel::show(prizes); });
    requestNowAndAfterReconnect(*this, [this] { model_.requireMainData(); });

    // Hides the red dot until tomorrow.
    vz::Storage::get().setItem("__f_gift_pack_redpot__", vz::dateText("%x", vz::localDate(now())));
    app.events.dispatch(RED_POINT_CHANGED);
}

/// Packs without an end are always on sale, the others for a time, to players from a level on.
static bool isOnSale(const GiftPackageModel::Pack& pack)
{
    if (pack.end == 0)
        return true;
    bool isInTime = pack.start <= now() && now() <= pack.end;
    return isInTime && app.roleModel->getRoleLevel() >= pack.level;
}

void GiftPackagePanel::showPacks()
{
    constexpr size_t FIT = 4; // side by side, without scrolling
    std::vector<GiftPackageModel::Pack> shown;
    std::ranges::copy_if(model_.packs(), std::back_inserter(shown), isOnSale);
    packs_->refill(shown);
    packs_->scrolls = shown.size() > 2; // one or two packs stay where they are
    if (shown.size() > FIT)
        showArrows();
}

/// Shows for a moment that there are more packs on both sides.
void GiftPackagePanel::showArrows()
{
    auto holder = add<vz::Node>({.z = 5}, size);
    for (float way : {-1.f, 1.f}) {
        auto arrow = holder->add<vz::Sprite>({.at = {way < 0 ? 130 : size.w - 130, 220}}, "ui/arrow");
        arrow->scale.x = way;
        arrow->run(vz::forever(seq(vz::moveBy({100 * way, 0}, 1), vz::moveBy({-100 * way, 0}, 1))));
    }
    holder->run(seq(vz::wait(4), vz::fadeOut(1), vz::removeSelf()));
}

}
