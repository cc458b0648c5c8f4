#include "app/views/heroes/GrowthPanel.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/events/role.h"
#include "app/manager/screens.h"
#include "app/manager/toast.h"

namespace heroes {

using vz::Vec2;

void GrowthPanel::build()
{
    refresh();
    listen(app.events, HEROES_CHANGED, &GrowthPanel::refresh);
    listen(app.events, HERO_EQUIP_CHANGED, &GrowthPanel::refresh);
    listen(app.events, ITEM_INFO_CHANGED, &GrowthPanel::refresh);
}

void GrowthPanel::refresh()
{
    removeChildren();
    card = kit::card(*this, {.at = {SIZE.w / 2, SIZE.h - CARD.h / 2}}, CARD);
    show();
}

void GrowthPanel::showValue(int place, const std::string& name, const std::string& value, const std::string& gain)
{
    constexpr vz::Size FIELD{246, 34};
    Vec2 at{18 + 266 * static_cast<float>(place % 2), CARD.h - 34 - 42 * static_cast<float>(place / 2)};
    card->add<vz::Shade>({.at = at, .anchor = {0, .5f}}, FIELD, vz::Color(0xc99b58, 64));
    kit::label(*card, {.at = at + Vec2{12, 0}, .anchor = {0, .5f}}, name, style::PAPER.colored(style::INK_LABEL))
        ->shrinkTo(70, 12);
    kit::label(*card, {.at = at + Vec2{86, 0}, .anchor = {0, .5f}}, value, style::PAPER.sized(20));
    if (!gain.empty())
        kit::label(*card, {.at = at + Vec2{FIELD.w - 10, 0}, .anchor = {1, .5f}}, gain,
                   style::PAPER.sized(17).colored(style::GAIN));
}

void GrowthPanel::showTitle(const std::string& words)
{
    kit::label(*card, {.at = {CARD.w / 2, CARD.h - 34}}, words,
               {.size = 24, .color = style::COST, .face = vz::Face::Serif});
}

bool GrowthPanel::showCosts(const std::vector<std::pair<int64_t, int64_t>>& costs, float y)
{
    constexpr float ICON = 78, STEP = 96;
    std::vector<std::pair<int64_t, int64_t>> real;
    for (auto& cost : costs)
        if (cost.first && cost.second > 0)
            real.push_back(cost);
    bool isEnough = true;
    float x = SIZE.w / 2 - STEP * static_cast<float>(real.size() - 1) / 2;
    for (auto& [item, amount] : real) {
        auto icon = add<Item>({.at = {x, y - 36}, .anchor = {.5f, .5f}}, Item::Data{item}, ICON);
        icon->showNeed(amount);
        icon->onClick = [item = item, amount = amount](Item&) {
            app.scene->openPanel(GAIN_RESOURCE_PANEL, item, amount);
        };
        isEnough &= icon->isEnough();
        x += STEP;
    }
    return isEnough;
}

vz::Button* GrowthPanel::showAction(const std::string& title, bool isPossible, std::function<void()> act, float x,
                                    kit::ButtonKind kind)
{
    auto button = kit::button(*this, {.at = {x, 46}}, title, kind, std::move(act));
    button->gray = !isPossible;
    return button;
}

}
