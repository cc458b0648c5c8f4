#include "app/views/common/BuyDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/purchases.h"
#include "vz/Text.h"

static const vz::RegisterScreen<ResNotEnoughConfirm> registration{RES_NOT_ENOUGH_CONFIRM};

namespace {

enum Text : int64_t { TEXT_BUY_GOLD = 2034, TEXT_RESOURCE_SHORT = 2036, TEXT_SHORTAGE = 2081 };

}

const QuantityDialog::Words QuantityDialog::BUYING{WORD_BUY, WORD_BUY, WORD_BUY_QUANTITY, WORD_COST};

QuantityDialog::QuantityDialog(Item::Data good, std::vector<Price> prices, int64_t most, const Words& words)
    : BaseConfirmDialog({.titleTxt = text(words.title), .okTxt = text(words.ok), .guide = "sage"}), good_(good),
      prices_(std::move(prices)), most_(most), words_(words)
{}

void QuantityDialog::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    okBtn->onClick = [this] {
        if (auto price = unaffordablePrice())
            return toast(text(WORD_NOT_ENOUGH, {displayInfo(price->entry).name}));
        close(BY_OK);
    };
    auto& paper = *infoWarpBg;
    float top = paper.size.h;
    auto icon = paper.add<Item>({.at = {76, top - 76}}, good_, 96.f);
    icon->enableInfoDialog(false);

    constexpr float LEFT = 140;
    auto info = displayInfo(good_.entry, good_.category);
    auto left = [&](float x, float y) { return vz::Place{.at = {x, y}, .anchor = {0, .5f}}; };
    kit::label(paper, left(LEFT, top - 46), nameAndLevel(good_.entry, good_.category),
               style::PAPER.sized(23).colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(paper.size.w - LEFT - 20);
    auto caption = kit::label(paper, left(LEFT, top - 80), text(words_.quantity),
                              style::PAPER.sized(19).colored(style::INK_LABEL));
    quantityLabel_ =
        kit::label(paper, left(LEFT + caption->size.w + 8, top - 80), "1", style::PAPER.sized(23).colored(style::GAIN));
    maximumLabel_ = kit::label(paper, left(0, top - 80), "", style::PAPER.sized(19).colored(style::INK_LABEL));
    if (!prices_.empty())
        showPrices();

    picker = paper.add<QuantityPicker>({.at = {paper.size.w / 2, 56}}, most_);
    picker->onChange = [this](int64_t) { show(); };
    show();
}

void QuantityDialog::showPrices()
{
    auto& paper = *infoWarpBg;
    float x = 140, y = paper.size.h - 112;
    auto caption = kit::label(paper, {.at = {x, y}, .anchor = {0, .5f}}, text(words_.price),
                              style::PAPER.sized(19).colored(style::INK_LABEL));
    x += caption->size.w + 8;
    for (auto& price : prices_) {
        paper.add<vz::Sprite>({.at = {x + 16, y}}, displayInfo(price.entry).picture)->size = {32, 32};
        amounts.push_back(kit::label(paper, {.at = {x + 38, y}, .anchor = {0, .5f}}, "",
                                     style::PAPER.sized(22).colored(style::COST)));
        x += 38 + 90;
    }
}

void QuantityDialog::show()
{
    auto [shownQuantity, shownMaximum] = shownCounts(); // some dialogs count what is used up, not what is bought
    quantityLabel_->setText(std::to_string(shownQuantity));
    maximumLabel_->setText(text(WORD_AT_MOST, {shownMaximum}));
    maximumLabel_->position.x = quantityLabel_->position.x + quantityLabel_->size.w + 4;
    for (size_t i = 0; i < prices_.size(); i++)
        amounts[i]->setText(vz::numberText(std::floor(costOf(prices_[i], quantity()))));
    changed();
}

// --- several currencies

static int64_t maxQuantityOf(const CommonBuyDialog::Options& options)
{
    int64_t most = options.maxNum;
    for (auto& cost : options.costs)
        if (cost.num > 0)
            most =
                std::min(most, static_cast<int64_t>(static_cast<double>(app.role().getItemNum(cost.entry)) / cost.num));
    return most;
}

/// Shows at least one unit. When the player can't pay for it, OK doesn't buy anything.
CommonBuyDialog::CommonBuyDialog(Options options)
    : QuantityDialog(options.goods, options.costs, std::max<int64_t>(1, maxQuantityOf(options)))
{
    if (maxQuantityOf(options) > 0)
        buy_ = std::move(options.okFun);
}

void CommonBuyDialog::build()
{
    QuantityDialog::build();
    listen(app.events, CLOSE_COMMONBUYDIALOG_EVENT, [this] { close(); });
}

/// Whether the player can pay for at least one.
static bool canPayFor(const QuantityDialog::Price& price)
{
    return static_cast<double>(app.role().getItemNum(price.entry)) >= price.num;
}

const QuantityDialog::Price* CommonBuyDialog::unaffordablePrice() const
{
    auto found = std::ranges::find_if_not(prices_, canPayFor);
    return found == prices_.end() ? nullptr : &*found;
}

/// Shows in red what the player has too little of.
void CommonBuyDialog::changed()
{
    for (size_t i = 0; i < prices_.size(); i++)
        amounts[i]->setColor(canPayFor(prices_[i]) ? style::COST : style::NOT_ENOUGH);
}

void CommonBuyDialog::onOk()
{
    if (buy_)
        buy_(quantity());
}

// --- one currency

constexpr int64_t MOST_AT_ONCE = 9999;

/// The dialog can't show less than one unit. When not even one can be bought, OK therefore does nothing.
BuyGoodsDialog::BuyGoodsDialog(Options options)
    : QuantityDialog(options.good, {options.price}, std::clamp<int64_t>(options.max_num, 1, MOST_AT_ONCE))
{
    if (options.max_num > 0)
        buy_ = std::move(options.callBack);
}

int64_t BuyGoodsDialog::affordable() const
{
    auto& price = prices_.front();
    auto owned = static_cast<double>(app.role().getItemNum(price.entry));
    return price.num > 0 ? static_cast<int64_t>(owned / price.num) : most_;
}

/// The buttons for the quantity stop at what the player can pay for. He can still drag the slider further: then the
/// price is red, and OK refuses it.
void BuyGoodsDialog::changed()
{
    int64_t most = affordable();
    picker->stopAt(most);
    amounts.front()->setColor(quantity() <= most ? style::COST : style::NOT_ENOUGH);
}

/// This runs once the dialog has closed: what the player owns then decides. After a shortage he has to open the dialog
/// again.
void BuyGoodsDialog::onOk()
{
    if (quantity() > affordable())
        return toast(text(WORD_NOT_ENOUGH, {displayInfo(prices_.front().entry).name}));
    if (buy_)
        buy_(quantity());
}

// --- too little of something

/// Says what is missing. Gold and diamonds can be bought, so for these there is a button that leads there.
void ResNotEnoughConfirm::build()
{
    data.titleTxt = text(TEXT_SHORTAGE);
    bool isGold = resource_ == ITEM_GOLD_ENTRY, isDiamond = resource_ == ITEM_DIAMOND_ENTRY;
    data.alertTxt = text(isGold || isDiamond ? TEXT_RESOURCE_SHORT : WORD_NOT_ENOUGH, {displayInfo(resource_).name});
    BaseConfirmDialog::build();
    removeAllBtn();
    if (!isGold && !isDiamond)
        return;
    kit::button(*this, {.at = {size.w / 2, 50}}, text(isGold ? TEXT_BUY_GOLD : WORD_RECHARGE), kit::ButtonKind::Yellow,
                [this, isGold] {
                    setClosedCallback(
                        [isGold](Answer) { openSourceOf(isGold ? ITEM_GOLD_ENTRY : ITEM_DIAMOND_ENTRY); });
                    close();
                });
}
