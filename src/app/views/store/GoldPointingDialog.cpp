/*
 * Lets the player trade diamonds for gold up to a daily limit, with two pages that share one price
 * area. The numbers used and allowed come first from the role's stored data, then from the answer
 * to a query, and later from the reply to each purchase. They all pass through update, which
 * resets the quantity picker; the picker's change callback then redraws the price. A purchase
 * reply also adds rows to a list at the side and opens a short message. Both pages must be built
 * before the first update, which writes to their widgets.
 */
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/colors.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/store/DiamondSwitchModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "message/login.pb.h"
#include "vz/GridView.h"
#include "vz/Stage.h"

namespace store {

namespace {

enum Text : int64_t {
    TEXT_TODAY = 2176,
    TEXT_OVER = 2177,
    TEXT_TITLE = 2179,
    TEXT_OFFER = 2180,
    TEXT_VIP = 2181,
    TEXT_ONCE = 2182,
    TEXT_SEVERAL = 2183,
    TEXT_HOW_OFTEN = 2184,
};

const char* const GOLD = "image/configImage/resIcon/1";
const char* const DIAMOND = "image/configImage/resIcon/3";

/// The gold of one purchase, and its multiplier.
class GoldPointingItem : public vz::Node
{
public:
    GoldPointingItem(const msg::BuyGoldResult& result, float width) : Node(vz::Size{width, 44}), result_(result) {}
    void build() override
    {
        // A multiplier of 1 is an ordinary purchase, with a plain row and nothing on the right.
        // With 3, the row is golden and shows the 3.
        bool isLucky = result_.ratio() > 1;
        kit::row(*this, {.at = center()}, {size.w, 42}, isLucky ? kit::Row::Gold : kit::Row::Plain);
        kit::price(*this, {.at = {16, size.h / 2}, .anchor = {0, .5f}}, GOLD,
                   vz::numberSwitch(static_cast<double>(result_.gold())), style::PAPER.sized(20));
        if (isLucky)
            kit::label(*this, {.at = {size.w - 16, size.h / 2}, .anchor = {1, .5f}},
                       text(WORD_CRITICAL) + text(WORD_TIMES_SIGN) + std::to_string(result_.ratio()),
                       style::PAPER.sized(20).colored(style::COST));
    }

private:
    // Held by value, so a row does not depend on the lifetime of the reply it came from.
    msg::BuyGoldResult result_;
};

/// A message with the gold that was bought; for a single purchase also with its multiplier.
vz::Ptr<vz::Node> gainToast(const msg::BuyGoldRes& reply)
{
    bool isOne = reply.results_size() == 1;
    // The multiplier is read only if there is exactly one result. With none or several it stays 0,
    // which also skips the large text below.
    int64_t gold = 0, ratio = isOne ? reply.results(0).ratio() : 0;
    // The gold is summed as it was sent. The multiplier is only displayed, not applied here.
    for (auto& result : reply.results())
        gold += result.gold();
    auto toast = vz::make<vz::Node>(vz::Size{360, 56});
    toast->anchor = {.5f, .5f};
    toast->add<vz::NinePatch>({.at = toast->center()}, "ui/ribbon_toast", toast->size);
    kit::price(*toast, {.at = toast->center()}, GOLD, "+" + vz::numberSwitch(static_cast<double>(gold)),
               style::LABEL.sized(26).colored(isOne ? style::CREAM : colors::YELLOW));
    if (ratio > 1) {
        auto look = style::TITLE.sized(44).colored(vz::Color(0xfff27a));
        look.lowerColor = vz::Color(0xff5a1f);
        auto words = kit::label(*toast, {.at = toast->center() + vz::Vec2{0, 62}},
                                text(WORD_CRITICAL) + text(WORD_TIMES_SIGN) + std::to_string(ratio), look);
        words->scale = {2, 2};
        words->run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    }
    toast->run(seq(vz::wait(1.6f), vz::fadeOut(.6f), vz::removeSelf()));
    return toast;
}

}

/// Buys gold for diamonds, with a daily limit: once, or several times in one request. The results are listed beside the
/// dialog.
class GoldPointingDialog : public BaseConfirmDialog
{
public:
    GoldPointingDialog() : BaseConfirmDialog({.titleTxt = text(TEXT_TITLE), .guide = "frog"}) {}
    void build() override;

private:
    void buildPageForOne();
    void buildPageForSeveral();
    void turnTo(const vz::Node* page);
    void showPrice(int64_t times);
    void update(int64_t used, int64_t most);
    void onBought(const msg::BuyGoldRes& reply);
    void buy(int64_t times);
    void openResults();

    static constexpr vz::Size RESULTS{330, 290};

    DiamondSwitchModel model_;
    // Purchases made today, as last passed to update. The role's own count can run ahead of it,
    // which buy checks.
    int64_t used_ = 0;
    // Since this is the limit minus used_, adding the two gives the limit back without a field of
    // its own.
    int64_t left_ = 0;
    bool isOver_ = false;
    // Lies on the parchment and not on a page, so it stays in view when the pages change.
    vz::Node* price_ = nullptr;
    vz::Node* once_ = nullptr;    // the page with the offer, which buys once
    vz::Node* several_ = nullptr; // the page on which the player chooses how often to buy
    vz::Button* buyOne_ = nullptr;
    vz::Button* buySeveral_ = nullptr;
    vz::Label* today_ = nullptr;
    vz::Label* count_ = nullptr;
    QuantityPicker* picker_ = nullptr;
    // Null until the first purchase is answered. openResults takes that as the sign that the list
    // has yet to be made.
    vz::GridView<msg::BuyGoldResult>* results_ = nullptr;
};

static const vz::RegisterScreen<GoldPointingDialog> registration{GOLD_POINTING_DIALOG};

void GoldPointingDialog::build()
{
    BaseConfirmDialog::build();
    // The buttons of the base class go, because each page brings its own pair.
    removeAllBtn();
    auto& parchment = *infoWarpBg;
    price_ = parchment.add<vz::Node>({.at = {0, 92}}, vz::Size{parchment.size.w, 60});
    buildPageForOne();
    buildPageForSeveral();
    // Fills the dialog from stored numbers at once, without waiting for the answer to the query
    // below.
    update(app.role().getDailyStats().buy_gold_times(), app.role().getVipTimes(GOLD_POINT_VIP_ENTRY));
    listen(app.events, QUERY_BUY_GOLD_RES,
           [this](const msg::QueryBuyGoldRes& reply) { update(reply.used(), reply.max()); });
    listen(app.events, BUY_GOLD_RES, &GoldPointingDialog::onBought);
    model_.queryGold();
}

/// The page with which the dialog opens. It buys once, or leads to the other page.
void GoldPointingDialog::buildPageForOne()
{
    once_ = add<vz::Node>({.z = 1}, size);
    // The page is as large as the dialog, so the parchment's upper edge is worked out in the
    // dialog's coordinates and the texts hang down from it.
    float top = infoWarpBg->position.y + infoWarpBg->size.h / 2, middle = size.w / 2;
    kit::label(*once_, {.at = {middle, top - 52}}, text(TEXT_OFFER), style::PAPER.sized(22));
    today_ = kit::label(*once_, {.at = {middle, top - 172}}, "", style::PAPER.sized(19));
    kit::label(*once_, {.at = {middle, top - 202}}, text(TEXT_VIP), style::PAPER.sized(17).colored(style::COST));
    buyOne_ = kit::button(
        *once_, {.at = {middle - 106, 50}}, text(TEXT_ONCE), kit::ButtonKind::Yellow, [this] { buy(1); }, 184);
    kit::button(
        *once_, {.at = {middle + 106, 50}}, text(TEXT_SEVERAL), kit::ButtonKind::Blue,
        [this] { isOver_ ? toast(TEXT_OVER) : turnTo(several_); }, 184);
}

/// The page for several purchases at once, hidden at first.
void GoldPointingDialog::buildPageForSeveral()
{
    several_ = add<vz::Node>({.z = 1}, size);
    several_->visible = false;
    float top = infoWarpBg->position.y + infoWarpBg->size.h / 2, middle = size.w / 2;
    kit::label(*several_, {.at = {middle - 20, top - 52}}, text(TEXT_HOW_OFTEN), style::PAPER.sized(22));
    count_ = kit::label(*several_, {.at = {middle + 66, top - 52}, .anchor = {0, .5f}}, "1",
                        style::PAPER.sized(28).colored(style::GAIN));
    // left_ is still 0 here, as the pages are built before the first update; that call gives the
    // picker its real maximum.
    picker_ = several_->add<QuantityPicker>({.at = {middle, top - 190}}, left_);
    picker_->onChange = [this](int64_t times) {
        count_->setText(std::to_string(times));
        showPrice(times);
    };
    kit::button(
        *several_, {.at = {middle - 106, 50}}, text(WORD_CANCEL), kit::ButtonKind::Blue, [this] { turnTo(once_); },
        184);
    buySeveral_ = kit::button(
        *several_, {.at = {middle + 106, 50}}, text(WORD_CONFIRM), kit::ButtonKind::Yellow,
        [this] { buy(picker_->quantity()); }, 184);
}

// Expects once_ or several_; another pointer would hide both pages.
void GoldPointingDialog::turnTo(const vz::Node* page)
{
    once_->visible = page == once_;
    several_->visible = page == several_;
    // The price area serves both pages, so a larger quantity must not linger when the player goes
    // back to the page that buys once.
    picker_->choose(1);
}

// Cost and gain depend on the purchases already made today as well as on the number wanted, so
// used_ must be current. Both buy buttons must exist, since each is given the cost even when the
// limit is reached.
void GoldPointingDialog::showPrice(int64_t times)
{
    auto cost = std::to_string(DiamondSwitchModel::goldCost(used_, times));
    for (auto button : {buyOne_, buySeveral_})
        button->about = cost; // it rises with each purchase
    price_->removeChildren();
    vz::Vec2 middle = price_->center();
    if (isOver_) {
        kit::label(*price_, {.at = middle}, text(TEXT_OVER), style::PAPER.sized(22).colored(style::COST));
        return;
    }
    kit::field(*price_, {.at = middle}, {380, 52});
    auto gold = vz::numberSwitch(std::round(DiamondSwitchModel::goldGain(used_, times))); // short, such as 123萬
    kit::price(*price_, {.at = middle - vz::Vec2{100, 0}}, DIAMOND, cost, style::LABEL.sized(23));
    price_->add<vz::Sprite>({.at = middle}, "ui/arrow")->scale = {.5f, .5f};
    kit::price(*price_, {.at = middle + vz::Vec2{96, 0}}, GOLD, gold, style::LABEL.sized(gold.size() > 9 ? 18 : 23));
}

void GoldPointingDialog::update(int64_t used, int64_t most)
{
    // These three are set before the picker is touched, because its callback runs showPrice, which
    // reads used_ and isOver_.
    used_ = used;
    left_ = most - used;
    isOver_ = used >= most;
    today_->setText(text(TEXT_TODAY, {used, most}));
    picker_->setMaxQuantity(left_); // returns to one purchase, and so shows its new price
}

void GoldPointingDialog::buy(int64_t times)
{
    int64_t used = app.role().getDailyStats().buy_gold_times();
    // Nothing is bought in this case: the dialog only catches up, and the player taps again after
    // seeing the new price. With used_ 3, left_ 7 and a role count of 5, update gets 5 and 10,
    // which leaves 5.
    if (used > used_) // bought on another device while this one was offline
        return update(used, used_ + left_);
    isOver_ ? toast(TEXT_OVER) : model_.buyGold(times);
}

void GoldPointingDialog::onBought(const msg::BuyGoldRes& reply)
{
    // Comes first, since it creates the list that the loop fills.
    openResults();
    for (auto& result : reply.results())
        results_->insert(result);
    app.toasts->open(gainToast(reply));
    update(reply.used(), reply.max());
}

/// The dialog moves to the right, to make room for the list.
void GoldPointingDialog::openResults()
{
    // Later purchases add to the same list, and the dialog does not move again.
    if (results_)
        return;
    auto panel = kit::row(*this, {.at = {-size.w, size.h / 2}, .z = -4}, RESULTS, kit::Row::Blue);
    panel->touchable = true;
    panel->onTouch = [](const vz::Touch&) { return true; };
    // This gives 286 by 258. Five rows of 44 with gaps of 4 take 236, so part of a sixth shows as
    // well.
    vz::Size view{RESULTS.w - 44, RESULTS.h - 32};
    results_ = panel->add<vz::GridView<msg::BuyGoldResult>>(
        {.at = {18, 16}, .anchor = {0, 0}}, vz::GridOptions{.view = view, .cell = {view.w, 44}, .gap = {0, 4}},
        [view](const msg::BuyGoldResult& result, int) { return vz::make<GoldPointingItem>(result, view.w); });
    constexpr float END = 100; // percent
    results_->onFilled = [this] { results_->scrollTo(END, .1f); };
    // The panel's centre goes to -205 and then back to -153. With a width of 330 its right edge
    // ends at 12, tucked behind the dialog's left edge by the negative z.
    panel->run(
        seq(vz::moveTo({-RESULTS.w / 2 - 40, size.h / 2}, .1f), vz::moveTo({-RESULTS.w / 2 + 12, size.h / 2}, .2f)));
    run(vz::moveTo(vz::Stage::get().center() + vz::Vec2{RESULTS.w / 2, 0}, .3f));
}

}
