#include "app/views/dungeon/DungeonRightShopPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"

namespace dungeon {

namespace {

enum Text : int64_t {
    TEXT_GO_ON = 990235,
    TEXT_DISCOUNT = 990238,
    TEXT_SOLD_OUT = 990239,
    TEXT_BUY = 990240,
    TEXT_FREE = 990241
};

}

void DungeonRightShopPanel::build()
{
    DungeonRightPanel::build();
    model.queryBuyData();
}

void DungeonRightShopPanel::show()
{
    float middle = STAGE.w / 2;
    auto offer = model.getStoreInfo();
    if (!offer) {
        kit::label(*stage, {.at = stage->center()}, text(TEXT_SOLD_OUT), style::LABEL.sized(22));
        addButton(TEXT_GO_ON, [this] { model.reqBuyComplete(); });
        return;
    }
    constexpr float STALL = 170; // beside the card, both in the middle
    auto card = kit::card(*stage, {.at = stage->center() + vz::Vec2{(STALL + 16) / 2, 0}}, {420, 226});
    card->add<Item>({.at = {100, 126}, .anchor = {.5f, .5f}},
                    Item::Data{.entry = offer->item_id, .category = offer->category}, 120);
    kit::label(*card, {.at = {184, 158}, .anchor = {0, .5f}}, thingOf(offer->item_id, offer->category).name,
               style::PAPER.sized(24))
        ->shrinkTo(210, 14);
    kit::label(*card, {.at = {184, 122}, .anchor = {0, .5f}}, fmt::format("x{} ~ {}", offer->min_num, offer->max_num),
               style::PAPER.sized(21).colored(style::INK_LABEL));
    if (offer->cost_num > 0)
        kit::price(*card, {.at = {184, 82}, .anchor = {0, .5f}}, "ui/res_diamond", std::to_string(offer->cost_num),
                   style::PAPER.sized(24), app.role().getDiamond() >= offer->cost_num);
    else
        kit::label(*card, {.at = {184, 82}, .anchor = {0, .5f}}, text(TEXT_FREE),
                   style::PAPER.sized(24).colored(style::GAIN));
    constexpr double FULL_PRICE = 10;
    if (offer->discount > 0 && offer->discount < FULL_PRICE)
        kit::tag(*card, {.at = {44, 204}, .z = 3}, text(TEXT_DISCOUNT, {fmt::format("{:g}", offer->discount)}));
    stage->add<vz::Sprite>({.at = {middle - 218, 126}}, "ui/func_shop")->size = {STALL, STALL};

    addButton(TEXT_BUY, [this, cost = offer->cost_num] {
        if (diamondEnoughJudge(cost))
            model.reqBuyItem();
    });
    addButton(TEXT_GO_ON, [this] { model.reqBuyComplete(); });
}

}
