#include "app/views/common/footerButton.h"
#include "app/config/texts.h"

vz::Button* footerButton(vz::Node& bar, float x, const char* picture, int64_t words, std::function<void()> click)
{
    auto button = bar.add<vz::Button>({.at = {x, 44}}, vz::Button::Options{.picture = "", .size = {84, 84}});
    button->onClick = std::move(click);
    button->face()->add<vz::Sprite>({.at = {42, 52}}, picture)->size = {58, 58};
    kit::label(*button->face(), {.at = {42, 12}, .z = 1}, text(words), style::LABEL.sized(17));
    return button;
}
