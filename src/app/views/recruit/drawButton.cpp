/*
 * Builds the button for one draw or ten, with a price or a free text above it. The paying item is
 * counted once, while the button is built, and that result serves both the price and the dot.
 */
#include "app/views/recruit/drawButton.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/texts.h"
#include "app/manager/things.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"

namespace recruit {

constexpr int64_t TEXT_FREE = 1082;

vz::Button* drawButton(vz::Node& on, const DrawOffer& offer)
{
    float x = on.size.w / 2 + (offer.isTen ? 140.f : -140.f);
    auto button = kit::button(on, {.at = {x, 60}}, offer.title,
                              offer.isTen ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue, offer.draw, 208);
    bool hasEnough = app.role().getItemNum(offer.item) >= offer.amount;
    if (offer.isFree)
        kit::label(on, {.at = {x, 110}}, text(TEXT_FREE), style::LABEL.sized(22).colored(colors::GREEN4));
    else
        kit::price(on, {.at = {x, 110}}, thingOf(offer.item).picture, vz::thousands(offer.amount),
                   style::LABEL.sized(22), hasEnough);
    // Diamonds alone never bring a dot, however many there are, since they are not tickets; a free
    // draw brings one whatever pays.
    if (offer.isFree || (hasEnough && offer.item != ITEM_DIAMOND_ENTRY))
        kit::dot(*button);
    return button;
}

}
