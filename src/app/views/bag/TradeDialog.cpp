#include "app/views/bag/TradeDialog.h"
#include "app/config/texts.h"
#include "vz/Text.h"

namespace bag {

namespace {

enum Text { TEXT_CONSUMES = 3122, TEXT_MAKES = 48207, TEXT_OWNED = 500000501 };

}

TradeDialog::TradeDialog(Options options)
    : BaseConfirmDialog({.titleTxt = options.title, .okTxt = options.button, .guide = "sage"}),
      trade(std::move(options))
{}

void TradeDialog::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    okBtn->setEnabled(trade.most > 0);
    auto& paper = *infoWarpBg;
    float middle = paper.size.w / 2;
    showSide(middle - 116, trade.from);
    paper.add<vz::Sprite>({.at = {middle, paper.size.h - 56}, .scale = .7f}, "ui/arrow");
    showSide(middle + 116, trade.to);
    bool makesOnlyOne = !trade.hint.empty(); // then the hint is shown instead of the choice how many to make
    if (makesOnlyOne) {
        kit::label(paper, {.at = {middle, 48}}, trade.hint, style::PAPER.sized(19).colored(style::INK_LABEL))
            ->shrinkTo(paper.size.w - 30);
        return;
    }
    auto count = [&](float x, int64_t caption, vz::Color color) {
        auto words = kit::label(paper, {.at = {x, 88}, .anchor = {1, .5f}}, text(caption), style::PAPER.sized(19));
        return kit::label(paper, {.at = words->position + vz::Vec2{4, 0}, .anchor = {0, .5f}}, "",
                          style::PAPER.sized(22).colored(color));
    };
    consumed_ = count(middle - 116, TEXT_CONSUMES, style::INK_RED);
    made_ = count(middle + 116, TEXT_MAKES, style::GAIN);
    picker_ = paper.add<QuantityPicker>({.at = {middle, 42}}, trade.most);
    picker_->onChange = [this](int64_t) { showCounts(); };
    showCounts();
}

void TradeDialog::showSide(float x, const Side& side)
{
    float top = infoWarpBg->size.h;
    auto item = displayInfo(side.item.entry, side.item.category);
    infoWarpBg->add<Item>({.at = {x, top - 54}}, side.item, 80.f);
    kit::label(*infoWarpBg, {.at = {x, top - 110}}, item.name,
               style::PAPER.sized(20).colored(style::qualityInk(static_cast<int>(item.quality))))
        ->shrinkTo(210);
    kit::label(*infoWarpBg, {.at = {x, top - 134}}, vz::format(text(TEXT_OWNED), std::to_string(side.owned)),
               style::PAPER.sized(17).colored(style::INK_LABEL));
}

void TradeDialog::showCounts()
{
    consumed_->setText(std::to_string(quantity() * trade.cost));
    made_->setText(std::to_string(quantity()));
}

}
