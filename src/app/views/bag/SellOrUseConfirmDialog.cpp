#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/bag/dialogs.h"
#include "app/views/common/Item.h"
#include "vz/Text.h"

namespace bag {

SellOrUseConfirmDialog::SellOrUseConfirmDialog(Options options)
    : BaseConfirmDialog({.titleTxt = text(options.title), .okTxt = text(WORD_CONFIRM), .okFun = options.okFun}),
      options_(std::move(options))
{}

void SellOrUseConfirmDialog::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    float middle = infoWarpBg->size.h / 2;
    if (!options_.confirmTxt.empty())
        kit::label(*infoWarpBg, {.at = {infoWarpBg->size.w / 2, infoWarpBg->size.h - 44}}, options_.confirmTxt,
                   style::PAPER.sized(22));
    if (options_.item)
        showRow(options_.getData ? middle + 36 : middle, "", *options_.item);
    if (options_.getData)
        showRow(options_.item ? middle - 44 : middle, text(WORD_GAINS), *options_.getData);
}

void SellOrUseConfirmDialog::showRow(float y, const std::string& caption, const Thing& thing)
{
    constexpr float ICON = 56, COIN = 40, GAP = 10;
    auto kind = displayInfo(thing.entry, thing.category.value_or(TYPE_ITEM));
    auto look = style::PAPER.sized(22);
    std::vector<vz::Node*> pieces;
    if (!caption.empty())
        pieces.push_back(kit::label(*infoWarpBg, {}, caption, look));
    if (thing.category) {
        pieces.push_back(infoWarpBg->add<Item>({}, Item::Data{thing.entry, {}, *thing.category}, ICON));
    } else {
        pieces.push_back(infoWarpBg->add<vz::Sprite>({}, kind.picture));
        pieces.back()->size = {COIN, COIN};
    }
    auto ink = style::qualityInk(static_cast<int>(kind.quality));
    pieces.push_back(kit::label(*infoWarpBg, {}, kind.name, look.colored(ink)));
    pieces.push_back(kit::label(*infoWarpBg, {},
                                text(WORD_TIMES_SIGN) + vz::numberSwitch(static_cast<double>(thing.amount)),
                                look.colored(style::COST)));
    float width = -GAP;
    for (auto piece : pieces)
        width += piece->size.w + GAP;
    float x = (infoWarpBg->size.w - width) / 2;
    for (auto piece : pieces) {
        piece->anchor = {0, .5f};
        piece->position = {x, y};
        x += piece->size.w + GAP;
    }
}

}
