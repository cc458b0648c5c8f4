#include "app/views/common/smallFooterButton.h"

vz::Button* smallFooterButton(vz::Node& footer, float x, std::string_view picture, const std::string& name,
                              std::function<void()> click)
{
    auto button = footer.add<vz::Button>({.at = {x, 42}}, vz::Button::Options{.picture = "", .size = {72, 76}});
    button->face()->add<vz::Sprite>({.at = {36, 46}}, picture)->size = {50, 50};
    kit::label(*button->face(), {.at = {36, 12}}, name, style::LABEL.sized(16));
    button->onClick = std::move(click);
    return button;
}
