#include "app/views/common/priceButton.h"

vz::Button* priceButton(vz::Node& on, const vz::Place& place, const std::string& words, const ButtonPrice& price,
                        kit::ButtonKind kind, std::function<void()> click, float width)
{
    constexpr float GAP = 5, EDGE = 12;
    if (price.cost <= 0)
        return kit::button(on, place, words, kind, std::move(click), width);
    auto button = kit::button(on, place, "", kind, std::move(click), width);
    bool isSmall = kind == kit::ButtonKind::Small || kind == kit::ButtonKind::SmallYellow;
    bool isYellow = kind == kit::ButtonKind::Yellow || kind == kit::ButtonKind::SmallYellow;
    auto style = (isYellow ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(isSmall ? 19 : 23);
    auto line = button->face()->add<vz::Node>({.at = button->center(), .anchor = {.5f, .5f}}, vz::Size{0, style.size});
    auto cost = kit::price(*line, {.at = {0, style.size / 2}, .anchor = {0, .5f}}, price.icon,
                           std::to_string(price.cost), style, kit::Cost{price.item, price.cost}); // red if too dear
    auto title = kit::label(*line, {.at = {cost->size.w + GAP, style.size / 2}, .anchor = {0, .5f}}, words, style);
    line->size.w = title->position.x + title->size.w;
    float zoom = std::min(1.f, (width - 2 * EDGE) / line->size.w);
    line->scale = {zoom, zoom};
    return button;
}
