#include "app/views/dungeon/DungeonRightShopPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"
#include "vz/Figure.h"

namespace dungeon {

namespace {

enum Text : int64_t { TEXT_DISCOUNT = 990238, TEXT_SOLD_OUT = 990239, TEXT_BUY = 990240, TEXT_FREE = 990241 };

}

void DungeonRightShopPanel::build()
{
    DungeonRightPanel::build();
    model.queryBuyData();
}

void DungeonRightShopPanel::show()
{
    constexpr const char* PEDLAR = "8071"; // figure
    showKitchenBackground({.potX = 744, .glowAt = {244, 128}});
    stage->add<vz::Sprite>({.at = {204, STAGE.h - 6}, .anchor = {0, 1}, .z = 1, .scale = .9f}, "ui/dungeon_cart");
    stage->add<vz::Sprite>({.at = {136, 22}, .z = 3}, "ui/shadow")->size = {130, 26};
    auto pedlar = stage->add<vz::Figure>({.at = {136, 22}, .z = 3, .scale = 1.5f}, PEDLAR);
    auto offer = model.getStoreInfo();
    pedlar->play(offer ? "idle" : "asleep");
    if (offer)
        showOffer(*offer);
    else
        kit::label(*footer, {.at = {24, 50}, .anchor = {0, .5f}}, text(TEXT_SOLD_OUT), style::LABEL.sized(22));
    addButton(WORD_DUNGEON_GO_ON, [this] { model.reqBuyComplete(); });
}

void DungeonRightShopPanel::showOffer(const DungeonOffer& offer)
{
    constexpr vz::Vec2 COUNTER{403, 182};
    auto info = displayInfo(offer.item_id, offer.category);
    auto rays = stage->add<vz::Sprite>({.at = COUNTER, .z = 2}, "ui/fx_rays");
    rays->size = {140, 140};
    rays->run(vz::forever(vz::rotateBy(360, 16)));
    stage->add<vz::Sprite>({.at = COUNTER, .z = 2}, info.picture)->size = {66, 66};

    auto ware = footer->add<Item>({.at = {56, 50}, .anchor = {.5f, .5f}},
                                  Item::Data{.entry = offer.item_id, .category = offer.category}, 76);
    constexpr double FULL_PRICE = 10; // tenths
    if (offer.discount > 0 && offer.discount < FULL_PRICE)
        kit::tag(*ware, {.at = {14, 78}, .z = 9}, text(TEXT_DISCOUNT, {fmt::format("{:g}", offer.discount)}));
    kit::label(*footer, {.at = {112, 64}, .anchor = {0, .5f}}, info.name, style::LABEL.sized(23))->shrinkTo(158, 14);
    auto amount = fmt::format("×{} ~ {}", offer.min_num, offer.max_num); // drawn at random when the player buys
    kit::label(*footer, {.at = {112, 32}, .anchor = {0, .5f}}, amount,
               style::LABEL.sized(19).colored(vz::Color(0xb9c8ff)));
    if (offer.cost_num > 0)
        kit::price(*footer, {.at = {352, 50}, .anchor = {.5f, .5f}}, "ui/res_diamond", std::to_string(offer.cost_num),
                   style::LABEL.sized(26), {ITEM_DIAMOND_ENTRY, offer.cost_num});
    else
        kit::label(*footer, {.at = {312, 50}}, text(TEXT_FREE), style::LABEL.sized(32).colored(vz::Color(0xa8f090)));
    addButton(TEXT_BUY, [this, cost = offer.cost_num] {
        if (diamondEnoughJudge(cost))
            model.reqBuyItem();
    });
}

}
