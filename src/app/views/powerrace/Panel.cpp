/*
 * Turns a drop into a row of prize icons for the panels; a drop of 0 draws nothing.
 */
#include "app/views/powerrace/Panel.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"

namespace powerrace {

using vz::Size;
using vz::Vec2;

void showPrizes(vz::Node& on, int64_t drop, Vec2 last, float width)
{
    if (!drop)
        return;
    auto prizes = app.role().getItemsByDropId(drop);
    // Goes backwards from `last` to the left, so the icons still read in the drop's order.
    for (auto prize = prizes.rbegin(); prize != prizes.rend(); ++prize) {
        on.add({.at = last, .anchor = {.5f, .5f}}, itemOf(*prize, width));
        last.x -= width + 5;
    }
}

}
