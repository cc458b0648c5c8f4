/*
 * Builds the button for one draw or ten and decides whether it carries a red dot. A free offer
 * gets the dot at once; otherwise `ticketsNeedDot` compares the number held with the number
 * needed.
 */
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

// Diamonds never bring a dot. For the common ticket `amount` is ignored and ten are needed: with 9
// in the bag the result is false, with 10 it is true, even if `amount` is 1.
bool ticketsNeedDot(int64_t item, int64_t amount)
{
    constexpr int64_t TEN = 10;
    bool isTicket = item != ITEM_DIAMOND_ENTRY;
    int64_t needed = item == ITEM_TAVERN_NORMAL_TICKET ? TEN : amount;
    return isTicket && app.role().getItemNum(item) >= needed;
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
    // With common tickets for ten draws, only the button for ten gets the dot.
    bool isForOtherButton = offer.item == ITEM_TAVERN_NORMAL_TICKET && !offer.isTen;
    // `ticketsNeedDot` can't tell the two buttons apart for common tickets, so the one for a
    // single draw is ruled out beforehand.
    bool hasTicketsDot = !isForOtherButton && ticketsNeedDot(offer.item, offer.amount);
    if (offer.isFree || hasTicketsDot)
        kit::dot(*button);
    return button;
}

}
