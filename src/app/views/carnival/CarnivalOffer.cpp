#include "app/views/carnival/CarnivalOffer.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/carnival/CarnivalTask.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "table/tasks.pb.h"

namespace carnival {

namespace {

enum Text : int64_t {
    TEXT_VIP_TOO_LOW = 2533,
    TEXT_HAVE_IT = 4292,
    TEXT_TOMORROW = 48304,
    TEXT_ASK = 48305,
    TEXT_FOR_VIP = 48306,
    TEXT_OVER = 48307,
    TEXT_BOUGHT = 48308,
    TEXT_VIP_SHORT = 48310,
    TEXT_FORMER = 48311,
    TEXT_NOW = 48312,
};

}

CarnivalOffer::CarnivalOffer(const table::CarnivalInfo& row, int64_t day) : Node(SIZE), row_(row), day_(day) {}

static void showWares(vz::Node& on, int64_t drops)
{
    constexpr auto SIZE = CarnivalOffer::SIZE;
    float middle = SIZE.w / 2;
    auto prizes = app.role().getItemsByDropId(drops);
    float width = prizes.size() > 1 ? 80.f : 120.f, step = width + 10;
    showPrizes(on, {middle - (step * static_cast<float>(prizes.size()) - 10) / 2, SIZE.h - 108}, drops, width, step);
    float y = SIZE.h - 194;
    for (auto& prize : prizes) {
        auto info = displayInfo(prize);
        kit::label(on, {.at = {middle, y}},
                   fmt::format("{} ×{}", nameAndLevel(prize.refer(), prize.category()), prize.amount()),
                   style::PAPER.sized(19).colored(style::qualityInk(static_cast<int>(info.quality))))
            ->shrinkTo(SIZE.w - 30, 12);
        y -= 24;
    }
}

void CarnivalOffer::build()
{
    bool isIncomplete = row_.arg_size() < OFFER_ARGUMENTS; // a row without prices can't be sold
    if (isIncomplete)
        return;
    float middle = SIZE.w / 2;
    kit::card(*this, {.at = center()}, SIZE);
    bool isForVip = row_.arg(OFFER_VIP) > 0;
    if (isForVip)
        kit::tag(*this, {.at = {middle, SIZE.h - 8}, .z = 2}, vz::format(text(TEXT_FOR_VIP), row_.arg(OFFER_VIP)),
                 "violet");
    showWares(*this, row_.drops());
    showPrice(146, TEXT_FORMER, row_.arg(OFFER_FORMER_PRICE));
    showPrice(108, TEXT_NOW, row_.arg(OFFER_PRICE));
    auto why = refusal();
    buy_ =
        add<vz::Button>({.at = {middle, 50}}, vz::Button::Options{.picture = "ui/btn_yellow",
                                                                  .size = {190, 68},
                                                                  .title = text(why.title ? why.title : WORD_PURCHASE),
                                                                  .style = style::YELLOW_BUTTON.sized(25),
                                                                  .sound = UI_EFFECT_MUSIC::DIAMOND});
    buy_->onClick = [this] { buy(); };
    buy_->gray = why.title; // a tap still says why
}

/// The former price is crossed out.
void CarnivalOffer::showPrice(float y, int64_t title, int64_t price)
{
    bool isFormer = title == TEXT_FORMER;
    auto line = add<Node>({.at = {SIZE.w / 2, y}, .anchor = {.5f, .5f}}, vz::Size{190, 34});
    auto look = style::PAPER.sized(20).colored(isFormer ? style::INK_LABEL : style::COST);
    kit::label(*line, {.at = {0, 17}, .anchor = {0, .5f}}, text(title), look);
    auto amount = kit::price(*line, {.at = {72, 17}, .anchor = {0, .5f}}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
                             vz::formatThousands(price), look);
    if (!isFormer)
        return;
    constexpr float START = 68, BEYOND = 6;
    float width = amount->position.x + amount->size.w - START + BEYOND;
    line->add<vz::ColorRect>({.at = {START + width / 2, 17}, .z = 2, .turn = -4}, vz::Size{width, 3}, style::NOT_ENOUGH)
        ->anchor = {.5f, .5f};
}

CarnivalOffer::Refusal CarnivalOffer::refusal() const
{
    if (CarnivalModel::get().getCarnivelState() != CarnivalModel::TASKS)
        return {.title = TEXT_OVER, .message = WORD_EVENT_ENDED};
    if (day_ > CarnivalModel::today())
        return {.title = TEXT_TOMORROW, .message = TEXT_TOMORROW};
    if (CarnivalModel::statusOf(row_) == TASK_CLAIMED)
        return {.title = TEXT_BOUGHT, .message = TEXT_HAVE_IT};
    if (app.role().getVip() < row_.arg(OFFER_VIP))
        return {.title = TEXT_VIP_SHORT, .message = TEXT_VIP_TOO_LOW};
    return {};
}

/// The names and amounts of all prizes in one line.
static std::string listOf(const Prizes& prizes)
{
    std::string names;
    for (auto& prize : prizes)
        names += fmt::format("{}{}×{}", names.empty() ? "" : "、", displayInfo(prize).name, prize.amount());
    return names;
}

void CarnivalOffer::buy()
{
    if (auto why = refusal(); why.title)
        return toast(why.message);
    int64_t price = row_.arg(OFFER_PRICE);
    if (!diamondEnoughJudge(price))
        return;
    auto prizes = app.role().getItemsByDropId(row_.drops());
    auto pay = [self = vz::Ref<CarnivalOffer>(this), &row = row_, price, prizes] {
        if (!diamondEnoughJudge(price)) // meanwhile the player may have spent some on another device
            return;
        CarnivalModel::get().buyItemsReq(row);
        // They are shown without waiting for the reply: it doesn't name them, and what could make the server refuse has
        // been checked above.
        RewardsPanel::show(prizes);
        if (self)
            self->buy_->gray = true;
    };
    vz::make<BaseConfirmDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_PLEASE_CONFIRM),
                          .alertTxt = vz::format(text(TEXT_ASK), std::to_string(price), listOf(prizes)),
                          .cancelTxt = text(WORD_CANCEL),
                          .okFun = pay})
        ->open();
}

}
