/*
 * Lays out merged prizes as one row of icons, and builds a box's button with its price in
 * diamonds; the parent node and the opening action come from the caller.
 */
#include "app/views/pagoda/prizes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"

namespace pagoda {

using vz::Vec2;

namespace {

constexpr int64_t TEXT_OPEN_AGAIN = 1625;

}

void showRow(vz::Node& on, Vec2 middle, const Prizes& prizes, float width, float room)
{
    constexpr float GAP = 12;
    auto sums = RoleBase::merged(prizes);
    auto count = static_cast<float>(sums.size());
    // Five kinds of prize in a room of 400 get (400 - 60) / 5 = 68 each, even if 80 was asked for.
    // The max keeps an empty list from dividing by zero.
    width = std::min(width, (room - GAP * count) / std::max(1.f, count));
    float x = middle.x - (width + GAP) * (count - 1) / 2;
    for (auto& prize : sums) {
        on.add({.at = {x, middle.y}, .anchor = {.5f, .5f}}, itemOf(prize, width));
        x += width + GAP;
    }
}

void addOpenButton(vz::Node& on, Vec2 at, int64_t price, std::function<void()> open)
{
    kit::button(
        on, {.at = at}, text(price > 0 ? TEXT_OPEN_AGAIN : WORD_PAGODA_OPEN_BOX), kit::ButtonKind::Blue,
        [price, open = std::move(open)] {
            if (diamondEnoughJudge(price)) // if not, this offers to buy diamonds
                open();
        },
        200)
        ->about = std::to_string(price); // it rises with each box
    // A free box ends here, with the button alone and no price above it.
    if (price <= 0)
        return;
    kit::price(on, {.at = at + Vec2{0, 48}, .z = 1}, "ui/res_diamond", std::to_string(price), style::LABEL.sized(20),
               kit::Cost{ITEM_DIAMOND_ENTRY, price}); // red while the player has less
}

}
