#include "app/views/rebirth/ExchangePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/rules/amounts.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/rebirth/confirmations.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/GridView.h"

namespace rebirth {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_STONES_HINT = 990514,
    TEXT_NO_STONES = 990515,
    TEXT_LACKING = 990606,
    TEXT_SEVERAL = 990607,
    TEXT_STORE = 990608,
    TEXT_ASK_NEW_HERO = 993005,
};
constexpr float STONE = 96;

/// What the exchange of one soul stone brings.
int64_t yieldOf(int64_t stone)
{
    auto row = app.configUtils->getItemInfoByEntry(stone);
    return row && !row->arg().empty() ? row->arg(0) : 0;
}

/// Chooses how many soul stones of a kind to exchange.
class ExchangeDialog : public BaseConfirmDialog
{
public:
    ExchangeDialog(Model model, int64_t stone, int64_t owned);
    void build() override;

private:
    void onOk() override;

    Model model_;
    int64_t stone_;
    int64_t most_;
    QuantityPicker* picker_ = nullptr;
};

ExchangeDialog::ExchangeDialog(Model model, int64_t stone, int64_t owned)
    : BaseConfirmDialog({}), model_(std::move(model)), stone_(stone), most_(std::min(owned, MAX_AT_ONCE))
{}

/// A line that says what the exchange brings. Returns the label for the number.
vz::Label* addYield(vz::Node& on, float x, float y)
{
    auto caption = kit::label(on, {.at = {x, y}, .anchor = {0, .5f}}, text(WORD_YIELDS), style::PAPER.sized(19));
    x += caption->size.w;
    on.add<vz::Sprite>({.at = {x + 22, y}}, displayInfo(ITEM_REBORN_STONE).picture)->size = {32, 32};
    return kit::label(on, {.at = {x + 44, y}, .anchor = {0, .5f}}, "", style::PAPER.sized(21).colored(style::GAIN));
}

void ExchangeDialog::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    auto& sheet = *infoWarpBg;
    float top = sheet.size.h;
    sheet.add<Item>({.at = {80, top - 76}}, Item::Data{.entry = stone_}, 96.f)->enableInfoDialog(false);
    auto info = displayInfo(stone_);
    constexpr float LEFT = 146; // of the texts beside the stone
    kit::label(sheet, {.at = {LEFT, top - 44}, .anchor = {0, .5f}}, info.name,
               style::PAPER.sized(21).colored(style::qualityInk(static_cast<int>(info.quality))))
        ->shrinkTo(265);
    auto amount = kit::label(sheet, {.at = {LEFT, top - 78}, .anchor = {0, .5f}}, "", style::PAPER.sized(19));
    auto yield = addYield(sheet, LEFT, top - 112);
    int64_t each = yieldOf(stone_);
    picker_ = sheet.add<QuantityPicker>({.at = {sheet.size.w / 2, 56}}, most_);
    picker_->onChange = [=, this](int64_t quantity) {
        amount->setText(fmt::format("{}{} {}", text(WORD_QUANTITY), quantity, text(WORD_AT_MOST, {most_})));
        yield->setText(std::to_string(quantity * each));
    };
    picker_->onChange(picker_->quantity());
}

void ExchangeDialog::onOk()
{
    model_->sendExhange({{stone_, picker_->quantity()}});
}

}

ExchangePanel::ExchangePanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_EXCHANGE_SUCCESS, [this] {
        chosen_.clear();
        refresh();
    });
}

void ExchangePanel::show()
{
    auto& stones = model->getSoulStoneList();
    kit::label(*paper, {.at = {28, SIZE.h - 34}, .anchor = {0, .5f}}, text(TEXT_STONES_HINT),
               style::PAPER.sized(19).colored(style::INK_LABEL));
    kit::price(*paper, {.at = {SIZE.w - 28, SIZE.h - 34}, .anchor = {1, .5f}}, displayInfo(ITEM_REBORN_STONE).picture,
               std::to_string(app.roleModel->getItemNum(ITEM_REBORN_STONE)), style::PAPER.sized(22));
    addHelpButton({SIZE.w - 160, SIZE.h - 33}, OPEN_HERO_EXCHANGE_HELP, {"help/exchange"});
    auto ground = kit::field(*paper, {.at = {SIZE.w / 2, 96}, .anchor = {.5f, 0}}, {SIZE.w - 40, SIZE.h - 154}, .9f);
    if (stones.empty())
        kit::label(*ground, {.at = ground->center()}, text(TEXT_NO_STONES));
    auto grid = ground->add<vz::GridView<RenascenceModel::SoulStone>>(
        {.at = ground->center(), .anchor = {.5f, .5f}},
        vz::GridOptions{.view = {ground->size.w - 20, ground->size.h - 12},
                        .cell = {STONE, STONE},
                        .columns = 8,
                        .gap = {5, 10},
                        .margin = {8, 8, 8, 8}},
        [this](const RenascenceModel::SoulStone& stone, int) { return makeStone(stone); });
    grid->fill(stones);
    kit::check(*paper, {.at = {28, 50}}, text(TEXT_SEVERAL), takesSeveral_, [this](bool several) {
        takesSeveral_ = several;
        chosen_.clear();
        refresh();
    });
    shopBtn = kit::button(*paper, {.at = {takesSeveral_ ? 330.f : SIZE.w - 130, 50}}, text(TEXT_STORE),
                          kit::ButtonKind::Blue, [] { app.scene->pushView(STORE_VIEW, STORE_JIANG_HUN_ENTRY); });
    sum_ = paper->add<Node>({.anchor = {0, 0}}, Size{SIZE.w, 96});
    showSum();
}

/// A soul stone with a mark: whether its hero is in the line-up, owned, can be called, or is missing.
vz::Ptr<vz::Node> ExchangePanel::makeStone(const RenascenceModel::SoulStone& stone)
{
    using Stone = RenascenceModel::SoulStone;
    struct Mark
    {
        int64_t words;
        const char* colour;
    };
    static const std::map<Stone::Style, Mark> MARKS{{Stone::Owned, {WORD_OWNED, "blue"}},
                                                    {Stone::CanCall, {WORD_CAN_CALL, "gold"}},
                                                    {Stone::Lacking, {TEXT_LACKING, "violet"}},
                                                    {Stone::InLine, {WORD_IN_LINE_UP, "green"}}};
    auto item = vz::make<Item>(Item::Data{stone.entry, stone.amount}, STONE);
    auto& mark = MARKS.at(stone.style);
    kit::tag(*item, {.at = {32, STONE - 10}, .z = 6, .scale = .72f}, text(mark.words), mark.colour);
    item->setSelected(chosen_.contains(stone.entry));
    item->onClick = [this, stone](Item& tapped) {
        if (!takesSeveral_) {
            vz::make<ExchangeDialog>(model, stone.entry, stone.amount)->open();
            return;
        }
        bool isNew = chosen_.insert(stone.entry).second;
        if (!isNew)
            chosen_.erase(stone.entry);
        tapped.setSelected(isNew);
        showSum();
    };
    return item;
}

/// An exchange of several kinds of soul stones.
struct Exchange
{
    std::vector<RenascenceModel::Stones> stones;
    int64_t yield = 0;
    bool hasMissingHero = false; // some stones could call a hero whom the player doesn't have
};

/// Takes all stones of the chosen kinds, or as many of each as can be exchanged at once.
static Exchange exchangeOf(const std::set<int64_t>& kinds, const std::vector<RenascenceModel::SoulStone>& owned)
{
    using Stone = RenascenceModel::SoulStone;
    Exchange exchange;
    for (auto& stone : owned) {
        if (!kinds.contains(stone.entry))
            continue;
        int64_t amount = std::min(stone.amount, MAX_AT_ONCE);
        exchange.stones.push_back({stone.entry, amount});
        exchange.yield += yieldOf(stone.entry) * amount;
        exchange.hasMissingHero |= stone.style == Stone::CanCall || stone.style == Stone::Lacking;
    }
    return exchange;
}

void ExchangePanel::showSum()
{
    sum_->removeChildren();
    if (!takesSeveral_) // a tap on a stone opens a dialog then
        return;
    auto exchange = exchangeOf(chosen_, model->getSoulStoneList());
    kit::price(*sum_, {.at = {SIZE.w - 240, 50}, .anchor = {1, .5f}}, displayInfo(ITEM_REBORN_STONE).picture,
               fmt::format("+{}", exchange.yield), style::PAPER.sized(23).colored(style::GAIN));
    kit::button(*sum_, {.at = {SIZE.w - 130, 50}}, wordFor(Action::Exchange), kit::ButtonKind::Yellow,
                [this, exchange] {
                    auto send = [this, stones = exchange.stones] { model->sendExhange(stones); };
                    exchange.hasMissingHero ? confirmLoss(*this, TEXT_ASK_NEW_HERO, send) : send();
                })
        ->setEnabled(!exchange.stones.empty());
}

}
