#include "app/views/recruit/addDrawButton.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"

namespace recruit {

/// Common tickets are frequent: they only count when there are enough for ten draws.
bool hasTickets(int64_t item, int64_t amount)
{
    constexpr int64_t TEN = 10;
    return item != ITEM_DIAMOND_ENTRY &&
           app.role().getItemNum(item) >= (item == ITEM_TAVERN_NORMAL_TICKET ? TEN : amount);
}

vz::Button* addDrawButton(vz::Node& on, const DrawOffer& offer)
{
    float x = on.size.w / 2 + (offer.isTen ? 140.f : -140.f);
    auto button = kit::button(on, {.at = {x, 60}}, offer.title,
                              offer.isTen ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue, offer.draw, 208);
    if (offer.isFree)
        kit::label(on, {.at = {x, 110}}, text(WORD_DRAW_FREE), style::LABEL.sized(22).colored(colors::GREEN4));
    else
        kit::price(on, {.at = {x, 110}}, displayInfo(offer.item).picture, vz::formatThousands(offer.amount),
                   style::LABEL.sized(22), {offer.item, offer.amount});
    // Common tickets only count when there are enough for ten draws, so the button for one draw has no dot for them.
    bool countsTickets = offer.isTen || offer.item != ITEM_TAVERN_NORMAL_TICKET;
    bool canUseTickets = countsTickets && hasTickets(offer.item, offer.amount);
    if (offer.isFree || canUseTickets)
        kit::dot(*button);
    return button;
}

}
