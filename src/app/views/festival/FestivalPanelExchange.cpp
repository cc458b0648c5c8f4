/*
 * Shows activities that trade items, as a grid of cards, and activities that only have a
 * description, as a calendar or as text. The exchange panel builds each card and leaves the price,
 * the button's title and the click to virtual methods, which the discount panel overrides to open
 * a dialog for the quantity first. Both end in claimOrBuy, which picks the event by the activity's
 * type. Each new state arrives by updateUI, which stores the detail in detail_ and then refills
 * the list or rebuilds the children from it. The panels are registered by name at the end of their
 * code.
 */
#include "app/config/texts.h"
#include "app/manager/areEqual.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/roundCorners.h"
#include "app/views/festival/FestivalPanel.h"
#include "vz/GridView.h"
#include "vz/Screens.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_LIMIT = 48810;

constexpr Size CARD{196, 252};

/// Exchanges items for others: a card for each exchange, with the price below.
class FestivalPanelExchange : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

protected:
    // cardOf calls these three for each card, so a derived panel changes the trade without
    // touching the layout. An override of confirmExchange has to end in claimOrBuy, or nothing is
    // requested.
    virtual void showPrice(Node& card, const GMActivityTask& row);
    virtual std::string claimTitle() const { return text(WORD_EXCHANGE); }
    virtual void confirmExchange(const GMActivityTask& row) { claimOrBuy(row); }

private:
    vz::Ptr<Node> cardOf(const GMActivityTask& row, bool isFirst);

    vz::GridView<GMActivityTask>* list_ = nullptr;
};

void FestivalPanelExchange::build()
{
    // The list has to exist before updateUI, which refills it. The callback runs for the cards
    // later and reads the index to find the first one.
    list_ = add<vz::GridView<GMActivityTask>>(
        {.anchor = {0, 0}},
        vz::GridOptions{.view = size, .cell = CARD, .columns = 3, .gap = {6, 8}, .margin = {10, 12, 10, 12}},
        [this](const GMActivityTask& row, int index) { return cardOf(row, index == 0); });
    updateUI(detail_);
}

/// In the operators' order; what is used up comes last.
void FestivalPanelExchange::updateUI(const GMActivityDetail& detail)
{
    // The base stores its own copy first; sorting then works on that copy and leaves the caller's
    // detail as it was.
    FestivalPanel::updateUI(detail);
    // False sorts before true, so (false, 7) precedes (true, 1). Unlike sortByState this does not
    // move claimable rows up.
    std::ranges::stable_sort(detail_.tasks, {},
                             [](auto& row) { return std::pair(row.state == GMActivityTask::Done, row.sortIndex); });
    list_->refill(detail_.tasks);
}

/// The first card is highlighted when the player can exchange it: it leads the eye to what comes next.
vz::Ptr<vz::Node> FestivalPanelExchange::cardOf(const GMActivityTask& row, bool isFirst)
{
    bool isGone = row.state == GMActivityTask::Done;
    auto card = vz::make<Node>(CARD);
    kit::row(*card, {.at = card->center()}, CARD,
             isGone                                          ? kit::Row::Done
             : isFirst && row.state == GMActivityTask::Ready ? kit::Row::Gold
                                                             : kit::Row::Plain);
    if (!row.prizes.empty()) {
        auto info = displayInfo(row.prizes[0]);
        constexpr float MAXIMUM = 84, ROOM = 180;
        auto count = static_cast<float>(row.prizes.size());
        // One or two prizes get the full 84, since 180 / 2 - 4 = 86. Three get 180 / 3 - 4 = 56,
        // and with the step of 60 they fill the room exactly.
        float width = std::min(MAXIMUM, ROOM / count - 4);
        showPrizes(*card, {.at = {98, 196}, .anchor = {.5f, .5f}}, row.prizes, width, width + 4);
        // The name only fits under a single prize; several would need one each.
        if (row.prizes.size() == 1)
            kit::label(*card, {.at = {98, 136}}, info.name,
                       style::PAPER.sized(18).colored(style::qualityInk(static_cast<int>(info.quality))))
                ->shrinkTo(176, 12);
    }
    showPrice(*card, row);
    // With a total of 5 and 2 times used, the tag gets 3. A card that is used up has no tag.
    if (!isGone)
        kit::tag(*card, {.at = {-1, 228}, .anchor = {0, .5f}, .z = 2}, text(TEXT_LIMIT, {row.total - row.times}),
                 "violet");
    // The click comes long after this call, so it keeps its own copy of the row. claimButton
    // enables the button only for a Ready row.
    claimButton(*card, {.at = {98, 38}}, isGone ? text(WORD_ALL_EXCHANGED) : claimTitle(), row, isFirst, 160,
                [this, row] { confirmExchange(row); })
        ->about = std::to_string(row.entry);
    return card;
}

void FestivalPanelExchange::showPrice(Node& card, const GMActivityTask& row)
{
    constexpr float STEP = 86, WIDEST = 184;
    Size all{STEP * static_cast<float>(row.costs.size()), 52};
    // Two costs take 172 and keep their size; three take 258 and shrink by 184 / 258, about 0.71.
    // The inner maximum avoids a division by zero when there are no costs.
    auto line = card.add<Node>(
        {.at = {98, 96}, .anchor = {.5f, .5f}, .scale = std::min(1.f, WIDEST / std::max(1.f, all.w))}, all);
    float x = STEP / 2, y = all.h / 2;
    for (auto& cost : row.costs) {
        // Artifacts are counted apart from ordinary items, so the category decides which count to
        // ask for.
        int64_t held = cost.category() == TYPE_ARTIFACT ? app.roleModel->getArtifactCount(cost.refer())
                                                        : app.roleModel->getItemNum(cost.refer());
        line->add<vz::Sprite>({.at = {x - 22, y}}, displayInfo(cost).picture)->size = {42, 42};
        auto number = [&](float higher, const std::string& words, vz::Color color) {
            kit::label(*line, {.at = {x + 22, y + higher}}, words, style::PAPER.sized(17).colored(color))
                ->shrinkTo(46, 11);
        };
        // The colour compares the exact numbers, not the shortened ones shown: holding just as
        // much as the cost is enough.
        number(10, vz::numberSwitch(static_cast<double>(held)),
               held >= cost.amount() ? style::GAIN : style::NOT_ENOUGH);
        number(-10, "/" + vz::numberSwitch(static_cast<double>(cost.amount())), style::INK_LABEL);
        x += STEP;
    }
}

/// Goods at half their price. More than one can be bought at once.
class FestivalPanelDiscount : public FestivalPanelExchange
{
public:
    using FestivalPanelExchange::FestivalPanelExchange;

private:
    std::string claimTitle() const override { return text(WORD_BUY); }

    void showPrice(Node& card, const GMActivityTask& row) override
    {
        // The first cost is the price, so each discount row needs at least one. confirmExchange
        // relies on the same.
        auto& price = row.costs.at(0);
        auto picture = displayInfo(price).picture;
        auto was = kit::label(card, {.at = {46, 96}}, std::to_string(row.prime_cost),
                              style::PAPER.sized(18).colored(style::INK_LABEL));
        // Strikes out the old price: the line is centred on it and 8 wider than the label, 4 on
        // each side.
        card.add<vz::ColorRect>({.at = {46, 96}, .anchor = {.5f, .5f}}, Size{was->size.w + 8, 2}, style::COST);
        kit::price(card, {.at = {122, 96}}, picture, std::to_string(price.amount()), style::PAPER.sized(23),
                   {price.refer(), price.amount()});
    }

    void confirmExchange(const GMActivityTask& row) override
    {
        if (row.prizes.empty())
            return;
        auto& price = row.costs.at(0);
        auto& good = row.prizes[0];
        // The dialog offers at most what is left of the limit, as on the card's tag: total 5 and
        // times 2 allow 3. Nothing is requested until it calls back with a quantity.
        vz::make<BuyGoodsDialog>(
            BuyGoodsDialog::Options{.good = {good.refer(), good.amount(), good.category()},
                                    .price = {price.refer(), static_cast<double>(price.amount())},
                                    .max_num = row.total - row.times,
                                    .callBack =
                                        [self = vz::Ref<FestivalPanelDiscount>(this), row](int64_t quantity) {
                                            // The host may have replaced this panel while the
                                            // dialog was open, so the reference is checked before
                                            // use.
                                            if (self)
                                                self->buy(row, quantity);
                                        }})
            ->open();
    }

    /// The operators may have changed the goods or their price while the dialog was open.
    void buy(const GMActivityTask& row, int64_t quantity)
    {
        constexpr int64_t TEXT_CHANGED = 14142;
        // The row is the copy from the click, while detail_ holds the latest state. The entry, all
        // costs and all prizes must match, in the same order. Other fields, such as times, are not
        // compared, so progress alone does not stop a purchase.
        bool isStillThere = std::ranges::any_of(detail_.tasks, [&](auto& now) {
            return now.entry == row.entry && std::ranges::equal(now.costs, row.costs, areEqual) &&
                   std::ranges::equal(now.prizes, row.prizes, areEqual);
        });
        isStillThere ? claimOrBuy(row, quantity) : toast(TEXT_CHANGED);
    }
};

// The names must equal those that panelOf returns, as makeFestivalPanel finds the panels by them.
const vz::RegisterScreen<FestivalPanelExchange> registration{
    vz::Screen<FestivalPanel::Options>{"FestivalPanelExchange"}};
const vz::RegisterScreen<FestivalPanelDiscount> discount{vz::Screen<FestivalPanel::Options>{"FestivalPanelDiscount"}};

/// For activities that are only described. A year of festivals is shown as a calendar.
class FestivalPanelDesc : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;

    void build() override { updateUI(detail_); }

    void updateUI(const GMActivityDetail& detail) override
    {
        FestivalPanel::updateUI(detail);
        // Everything is built anew from the description; no pointer to a child is kept between
        // updates.
        removeChildren();
        auto year = feastsIn(detail.desc);
        // Only a full set of 12 makes a calendar. With 11 the whole description is shown as text.
        year.size() == MONTHS ? showYear(year) : showWords();
    }

private:
    static constexpr size_t MONTHS = 12;
    struct Feast
    {
        std::string month, name;
    };

    /// Parses "一月換芯節 二月點燈夜", which can have several lines.
    static std::vector<Feast> feastsIn(const std::string& words)
    {
        // The gap is the full-width space; an ordinary space does not separate two feasts.
        constexpr std::string_view MONTH = "月", GAP = "　";
        std::vector<Feast> feasts;
        // Parts without the month sign are skipped, as are those after the twelfth. The cut lies
        // behind the sign: "一月換芯節" gives "一月" and "換芯節". Adding MONTH.size() is needed because
        // positions count bytes and the sign takes several.
        for (auto& line : vz::split(words, "|"))
            for (auto& feast : vz::split(line, GAP))
                if (auto end = feast.find(MONTH); end != std::string::npos && feasts.size() < MONTHS)
                    feasts.push_back({feast.substr(0, end + MONTH.size()), feast.substr(end + MONTH.size())});
        return feasts;
    }

    /// The months as leaves on a board, four in a row, and below them the last line of the description.
    void showYear(const std::vector<Feast>& year)
    {
        constexpr Size LEAF{150, 144};
        constexpr int IN_A_ROW = 4;
        constexpr float SIDE = 7, BEYOND = 12; // up to the frame
        add<vz::Sprite>({.at = {(size.w + SIDE) / 2, size.h / 2}}, "ui/calendar_board")->size = {size.w + SIDE,
                                                                                                 size.h + BEYOND};
        auto thisMonth = static_cast<size_t>(app.timeUtils.getDateBySec().month);
        // The 9 stands for three gaps of 3 between four leaves. A width of 620 leaves (620 - 600 -
        // 9) / 2 = 5.5 on each side.
        float left = (size.w - IN_A_ROW * LEAF.w - 9) / 2;
        for (size_t i = 0; i < year.size(); i++) {
            auto column = static_cast<float>(i % IN_A_ROW), row = static_cast<float>(i / IN_A_ROW);
            // Rows go downwards from the top. In a panel of 620 by 538, index 5 is column 1, row
            // 1, with its centre at 5.5 + 75 + 153 = 233.5 and 538 - 10 - 72 - 148 = 308.
            Vec2 at{left + LEAF.w / 2 + (LEAF.w + 3) * column, size.h - 10 - LEAF.h / 2 - (LEAF.h + 4) * row};
            // The position in the description decides the month, not the parsed text, so the
            // feasts must be listed from the first month to the twelfth.
            size_t month = i + 1;
            showMonth(year[i], at, month, month == thisMonth);
        }
        auto footer = kit::card(*this, {.at = {size.w / 2, 33}}, {size.w - 18, 48});
        // Without a '|' rfind gives npos, and adding 1 wraps to 0, so the whole description is
        // used.
        auto lastLine = detail_.desc.substr(detail_.desc.rfind('|') + 1);
        kit::label(*footer, {.at = footer->center()}, lastLine, style::PAPER.sized(20))
            ->shrinkTo(footer->size.w - 30, 13);
    }

    void showMonth(const Feast& feast, Vec2 at, size_t number, bool isNow)
    {
        // The leaves are only 3 apart, so the present month is drawn above its neighbours,
        // together with its glow.
        auto leaf =
            add<vz::Sprite>({.at = at, .z = isNow ? 1 : 0}, isNow ? "ui/calendar_leaf_now" : "ui/calendar_leaf_plain");
        leaf->size = {150, 144};
        if (isNow)
            kit::glow(*leaf, leaf->size);
        auto picture = leaf->add<Node>({.at = {6, 50}, .anchor = {0, 0}}, Size{138, 88});
        // The picture is 160 wide in a frame of 138, so clipping cuts 11 from each side.
        picture->clips = true;
        picture->add<vz::Sprite>({.at = picture->center()}, fmt::format("ui/year_{}", number))->size = {160, 88};
        constexpr vz::Color FRAME{0x2a1330}; // the colour in the picture
        roundCorners(*picture, FRAME);
        kit::tag(*leaf, {.at = {0, 126}, .anchor = {0, .5f}, .z = 1}, feast.month, isNow ? "gold" : "red");
        kit::label(*leaf, {.at = {75, 26}}, feast.name, style::PAPER.sized(23))->shrinkTo(136, 13);
    }

    void showWords()
    {
        std::string words = detail_.desc;
        std::ranges::replace(words, '|', '\n');
        constexpr float BESIDE = 34, ABOVE = 28;
        // The label is made before it is placed because the card's height depends on the wrapped
        // text.
        auto label = vz::make<vz::Label>(words, style::PAPER.sized(22).wrapped(size.w - 2 * BESIDE));
        // In a height of 538, a text of 100 gives a card of 156. One of 600 is limited to 514, and
        // the text scrolls in the remaining 458.
        float height = std::min(size.h - 24, label->size.h + 2 * ABOVE);
        kit::card(*this, {.at = {size.w / 2, size.h - 12}, .anchor = {.5f, 1}}, {size.w - 24, height});
        auto view = add<vz::ScrollView>({.at = {BESIDE, size.h - 12 - height + ABOVE}, .anchor = {0, 0}},
                                        Size{size.w - 2 * BESIDE, height - 2 * ABOVE});
        // The content is at least as high as the view, so that a short text, fixed to the
        // content's top, starts at the top of the card.
        view->setContentSize({view->size.w, std::max(view->size.h, label->size.h)});
        view->content()->add({.at = {0, view->content()->size.h}, .anchor = {0, 1}}, label);
    }
};

const vz::RegisterScreen<FestivalPanelDesc> desc{vz::Screen<FestivalPanel::Options>{"FestivalPanelDesc"}};

}
