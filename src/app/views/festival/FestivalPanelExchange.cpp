#include "app/config/texts.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/Item.h"
#include "app/views/festival/FestivalPanel.h"
#include "vz/GridView.h"
#include "vz/Screens.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_EXCHANGE = 9117, TEXT_GONE = 500000967, TEXT_LIMIT = 48810, TEXT_BUY = 2033 };

constexpr Size CARD{196, 252};

/// What can be had for other things: a card each, large what one gets, below it what it costs.
class FestivalPanelExchange : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

protected:
    virtual void showPrice(Node& card, const GMActivityTask& row);
    virtual std::string verb() const { return text(TEXT_EXCHANGE); }
    virtual void take(const GMActivityTask& row) { ask(row); }

private:
    vz::Ptr<Node> cardOf(const GMActivityTask& row, bool isFirst);

    vz::GridView<GMActivityTask>* list_ = nullptr;
};

void FestivalPanelExchange::build()
{
    list_ = add<vz::GridView<GMActivityTask>>(
        {.anchor = {0, 0}},
        vz::GridOptions{.view = size, .cell = CARD, .columns = 3, .gap = {6, 8}, .margin = {10, 12, 10, 12}},
        [this](const GMActivityTask& row, int index) { return cardOf(row, index == 0); });
    updateUI(detail_);
}

void FestivalPanelExchange::updateUI(const GMActivityDetail& detail)
{
    FestivalPanel::updateUI(detail);
    putInOrder(detail_.tasks);
    list_->refill(detail_.tasks);
}

vz::Ptr<vz::Node> FestivalPanelExchange::cardOf(const GMActivityTask& row, bool isFirst)
{
    bool isGone = row.state == GMActivityTask::Done;
    auto card = vz::make<Node>(CARD);
    kit::row(*card, {.at = card->center()}, CARD,
             isGone                                          ? kit::Row::Done
             : isFirst && row.state == GMActivityTask::Ready ? kit::Row::Mine
                                                             : kit::Row::Plain);
    if (!row.prizes.empty()) {
        auto thing = thingOf(row.prizes[0]);
        card->add({.at = {98, 196}, .anchor = {.5f, .5f}}, itemOf(row.prizes[0], 84));
        kit::label(*card, {.at = {98, 136}}, thing.name,
                   style::PAPER.sized(18).colored(style::qualityInk(static_cast<int>(thing.quality))))
            ->shrinkTo(176, 12);
    }
    showPrice(*card, row);
    if (!isGone)
        kit::tag(*card, {.at = {-1, 228}, .anchor = {0, .5f}, .z = 2}, text(TEXT_LIMIT, {row.total - row.times}),
                 "violet");
    claimButton(*card, {.at = {98, 38}}, isGone ? text(TEXT_GONE) : verb(), row, isFirst, 160,
                [this, row] { take(row); });
    return card;
}

/// Owned against needed, under each other, for each thing.
void FestivalPanelExchange::showPrice(Node& card, const GMActivityTask& row)
{
    constexpr float STEP = 86, WIDEST = 184;
    Size all{STEP * static_cast<float>(row.costs.size()), 52};
    auto line = card.add<Node>(
        {.at = {98, 96}, .anchor = {.5f, .5f}, .scale = std::min(1.f, WIDEST / std::max(1.f, all.w))}, all);
    float x = STEP / 2, y = all.h / 2;
    for (auto& cost : row.costs) {
        int64_t held = cost.category() == TYPE_ARTIFACT ? app.roleModel->getArtifactCount(cost.refer())
                                                        : app.roleModel->getItemNum(cost.refer());
        line->add<vz::Sprite>({.at = {x - 22, y}}, thingOf(cost).picture)->size = {42, 42};
        auto number = [&](float higher, const std::string& words, vz::Color color) {
            kit::label(*line, {.at = {x + 22, y + higher}}, words, style::PAPER.sized(17).colored(color))
                ->shrinkTo(46, 11);
        };
        number(10, vz::numberSwitch(static_cast<double>(held)), held >= cost.amount() ? style::GAIN : style::SHORT);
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
    std::string verb() const override { return text(TEXT_BUY); }

    void showPrice(Node& card, const GMActivityTask& row) override
    {
        auto& price = row.costs.at(0);
        auto picture = thingOf(price).picture;
        auto was = kit::label(card, {.at = {46, 96}}, std::to_string(row.prime_cost),
                              style::PAPER.sized(18).colored(style::INK_LABEL));
        card.add<vz::Shade>({.at = {46, 96}, .anchor = {.5f, .5f}}, Size{was->size.w + 8, 2}, style::COST);
        bool isEnough = app.roleModel->getItemNum(price.refer()) >= price.amount();
        kit::price(card, {.at = {122, 96}}, picture, std::to_string(price.amount()), style::PAPER.sized(23), isEnough);
    }

    void take(const GMActivityTask& row) override
    {
        if (row.prizes.empty())
            return;
        auto& price = row.costs.at(0);
        auto& good = row.prizes[0];
        vz::make<BuyGoodsDialog>(
            BuyGoodsDialog::Options{.good = {good.refer(), good.amount(), good.category()},
                                    .price = {price.refer(), static_cast<double>(price.amount())},
                                    .max_num = row.total - row.times,
                                    .callBack =
                                        [self = vz::Ref<FestivalPanelDiscount>(this), row](int64_t quantity) {
                                            if (self)
                                                self->ask(row, quantity);
                                        }})
            ->open();
    }
};

const vz::Shows<FestivalPanelExchange> shows{vz::Screen<FestivalPanel::Options>{"FestivalPanelExchange"}};
const vz::Shows<FestivalPanelDiscount> discount{vz::Screen<FestivalPanel::Options>{"FestivalPanelDiscount"}};

/// What is on at the moment and nothing more to do about it.
class FestivalPanelDesc : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;

    void build() override
    {
        kit::card(*this, {.at = center()}, {size.w - 24, size.h - 24});
        view_ = add<vz::ScrollView>({.at = {34, 32}, .anchor = {0, 0}}, Size{size.w - 68, size.h - 64});
        updateUI(detail_);
    }

    void updateUI(const GMActivityDetail& detail) override
    {
        FestivalPanel::updateUI(detail);
        std::string words = detail.desc;
        std::ranges::replace(words, '|', '\n');
        view_->content()->removeChildren();
        auto label = vz::make<vz::Label>(words, style::PAPER.sized(22).wrapped(view_->size.w));
        view_->setContentSize({view_->size.w, std::max(view_->size.h, label->size.h)});
        view_->content()->add({.at = {0, view_->content()->size.h}, .anchor = {0, 1}}, label);
    }

private:
    vz::ScrollView* view_ = nullptr;
};

const vz::Shows<FestivalPanelDesc> desc{vz::Screen<FestivalPanel::Options>{"FestivalPanelDesc"}};

}
