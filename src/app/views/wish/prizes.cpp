#include "app/views/wish/prizes.h"
#include "app/config/numToSt.h"
#include "app/views/common/Item.h"

namespace wish {

vz::Ptr<vz::Node> prizeCell(const WishModel::WishPrize& prize, float width)
{
    auto cell = vz::make<vz::Node>(vz::Size{width, width + 26});
    cell->anchor = {.5f, .5f};
    auto icon = cell->add<Item>({.at = {width / 2, width / 2 + 24}},
                                Item::Data{.entry = prize.entry, .category = prize.category}, width);
    auto amount = numToSt(prize.amount); // in short: "2萬"
    if (prize.max_num && prize.max_num != prize.amount)
        amount += "~" + numToSt(*prize.max_num);
    kit::label(*icon, {.at = {width / 2, 12}, .z = 6}, amount, style::LABEL.sized(16))->shrinkTo(width, 11);
    if (prize.rateNum)
        kit::label(*cell, {.at = {width / 2, 10}}, fmt::format("{}%", *prize.rateNum), style::LABEL.sized(16));
    return cell;
}

}
