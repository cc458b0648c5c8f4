/*
 * Shows a last question before an action, with up to two rows: the item concerned and what the
 * player gains. The constructor passes the title and the action on to the base class and keeps the
 * options, from which build() decides which rows to draw and where. showRow creates the parts of a
 * row first and arranges them at the end.
 */
#include "app/views/bag/SellOrUseConfirmDialog.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/centerInRow.h"
#include "vz/Text.h"

namespace bag {

// The base class is initialized before options_, so title and okFun are read, and okFun copied,
// before the options are moved away.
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
    auto &item = options_.item, &gain = options_.getData;
    if (item)
        showRow(gain ? middle + 36 : middle, "", *item);
    if (gain)
        showRow(item ? middle - 44 : middle, text(WORD_GAINS), *gain);
}

/// Shows a row of caption, picture, name and amount. A currency has no category: it is shown without an item's frame.
void SellOrUseConfirmDialog::showRow(float y, const std::string& caption, const ItemAmount& item)
{
    constexpr float ICON = 56, COIN = 40, GAP = 10;
    auto kind = displayInfo(item.entry, item.category.value_or(TYPE_ITEM));
    auto look = style::PAPER.sized(22);
    // The parts are created without a position and collected from left to right. Their widths are
    // needed for centering the row, so centerInRow places them once all exist.
    std::vector<vz::Node*> parts;
    if (!caption.empty())
        parts.push_back(kit::label(*infoWarpBg, {}, caption, look));
    if (item.category) {
        parts.push_back(infoWarpBg->add<Item>({}, Item::Data{.entry = item.entry, .category = *item.category}, ICON));
    } else {
        parts.push_back(infoWarpBg->add<vz::Sprite>({}, kind.picture));
        parts.back()->size = {COIN, COIN};
    }
    auto ink = style::qualityInk(static_cast<int>(kind.quality));
    parts.push_back(kit::label(*infoWarpBg, {}, kind.name, look.colored(ink)));
    parts.push_back(kit::label(*infoWarpBg, {},
                               text(WORD_TIMES_SIGN) + vz::numberSwitch(static_cast<double>(item.amount)),
                               look.colored(style::COST)));
    centerInRow(parts, {infoWarpBg->size.w / 2, y}, GAP);
}

}
