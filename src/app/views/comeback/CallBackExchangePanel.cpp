#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/Item.h"
#include "app/views/festival/FestivalPanel.h"
#include "vz/GridView.h"
#include "vz/Screens.h"

using vz::Size;

namespace {

enum Text : int64_t { TEXT_REST = 9115, TEXT_LEVEL = 500000685, TEXT_COINS = 500000708, TEXT_VIP = 500000989 };

constexpr int64_t COIN = 48;

/// Prizes for returning players: for their VIP level, for their level, or in exchange for coins.
class CallBackExchangePanel : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

private:
    bool isExchange() const { return detail_.ac_type == FestivalDefine::TYPE_EXCHANGE; }
    void showOwned();
    vz::Ptr<Node> cellOf(const GMActivityTask& row, bool isFirst);

    Node* owned_ = nullptr;
    vz::GridView<GMActivityTask>* list_ = nullptr;
};

const vz::RegisterScreen<CallBackExchangePanel> registration{
    vz::Screen<FestivalPanel::Options>{"CallBackExchangePanel"}};

constexpr Size ROW{596, 102};
constexpr float HEAD = 54;

void CallBackExchangePanel::build()
{
    owned_ = add<Node>({.at = {size.w / 2, size.h - HEAD / 2}, .anchor = {.5f, .5f}}, Size{592, 44});
    list_ = add<vz::GridView<GMActivityTask>>(
        {.anchor = {0, 0}},
        vz::GridOptions{.view = {size.w, size.h - HEAD}, .cell = ROW, .gap = {0, 6}, .margin = {12, 12, 4, 8}},
        [this](const GMActivityTask& row, int index) { return cellOf(row, index == 0); });
    listen(app.events, ITEM_INFO_CHANGED, &CallBackExchangePanel::showOwned);
    updateUI(detail_);
}

void CallBackExchangePanel::updateUI(const GMActivityDetail& detail)
{
    FestivalPanel::updateUI(detail);
    sortByState(detail_.tasks);
    showOwned();
    list_->refill(detail_.tasks);
}

/// Shows the value on which the rows below depend.
void CallBackExchangePanel::showOwned()
{
    auto& role = *app.roleModel;
    bool isVip = detail_.funId == FestivalDefine::MARK_RETURN_VIP;
    owned_->removeChildren();
    kit::field(*owned_, {.at = owned_->center()}, owned_->size);
    kit::label(*owned_, {.at = {18, 22}, .anchor = {0, .5f}},
               text(isExchange() ? TEXT_COINS
                    : isVip      ? TEXT_VIP
                                 : TEXT_LEVEL),
               style::LABEL.sized(20).colored(vz::Color(0xd4deff)));
    auto gold = style::LABEL.sized(24).colored(vz::Color(0xffe98a));
    if (isExchange())
        kit::price(*owned_, {.at = {576, 22}, .anchor = {1, .5f}}, displayInfo(COIN).picture,
                   std::to_string(role.getItemNum(COIN)), gold);
    else
        kit::label(*owned_, {.at = {576, 22}, .anchor = {1, .5f}},
                   isVip ? std::to_string(role.getVip()) : std::to_string(role.getRoleLevel()) + text(WORD_LEVEL_UNIT),
                   gold);
}

constexpr float ACTION = ROW.w - 92; // the middle of a row's button

/// What the player gives, an arrow, what he gets for it, and how often he still can.
void showExchange(vz::Node& cell, const GMActivityTask& row)
{
    constexpr float ICON = 74, STEP = 82;
    float x = 20 + ICON / 2;
    for (auto& cost : row.costs) {
        auto icon = itemOf(cost, ICON);
        if (row.state != GMActivityTask::Ready && row.state != GMActivityTask::Done)
            icon->numLabel()->setColor(style::NOT_ENOUGH_DARK);
        cell.add({.at = {x, ROW.h / 2}, .anchor = {.5f, .5f}}, icon);
        x += STEP;
    }
    cell.add<vz::Sprite>({.at = {x + 4, ROW.h / 2}}, "ui/arrow")->size = {44, 44};
    showPrizes(cell, {.at = {x + 44, ROW.h / 2}, .anchor = {0, .5f}}, row.prizes, ICON, STEP);
    kit::label(cell, {.at = {ACTION, 80}}, text(TEXT_REST, {std::max<int64_t>(0, row.total - row.times), row.total}),
               style::PAPER.sized(17).colored(style::INK_LABEL));
}

/// A row with its prizes and the button to claim them or to exchange coins for them. In the first row that button is
/// yellow while it can be used, to lead the eye there.
vz::Ptr<vz::Node> CallBackExchangePanel::cellOf(const GMActivityTask& row, bool isFirst)
{
    bool isDone = row.state == GMActivityTask::Done, isReady = row.state == GMActivityTask::Ready;
    auto cell = vz::make<Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW, isReady ? kit::Row::Gold : isDone ? kit::Row::Done : kit::Row::Plain);
    if (isExchange()) {
        showExchange(*cell, row);
    } else {
        kit::label(*cell, {.at = {22, 82}, .anchor = {0, .5f}}, row.task_memo, style::PAPER.sized(20));
        showPrizes(*cell, {.at = {20, 38}, .anchor = {0, .5f}}, row.prizes, 58, 66);
    }
    int64_t title = isDone ? WORD_CLAIMED : WORD_CLAIM;
    if (isExchange())
        title = isDone ? WORD_ALL_EXCHANGED : WORD_EXCHANGE;
    float y = isExchange() ? 38 : ROW.h / 2; // above the button of an exchange stands how often it is possible
    constexpr float WIDTH = 146;
    auto button =
        claimButton(*cell, {.at = {ACTION, y}}, text(title), row, isFirst, WIDTH, [this, row] { claimOrBuy(row); });
    if (isExchange())
        button->about = std::to_string(row.entry);
    if (isReady)
        kit::dot(*button);
    return cell;
}
}
