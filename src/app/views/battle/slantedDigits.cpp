#include "app/views/battle/slantedDigits.h"
#include "vz/Sprite.h"
#include <fmt/format.h>

vz::Ptr<vz::Node> slantedDigits(const std::string& style, int64_t number)
{
    constexpr float STEP = .68f; // of a digit's width
    auto line = vz::make<vz::Node>();
    line->anchor = {.5f, .5f};
    for (char digit : std::to_string(number)) {
        auto picture = vz::make<vz::Sprite>(fmt::format("number/{}/{}", style, digit));
        float step = picture->pictureSize().w * STEP;
        line->add({.at = {line->size.w + step / 2, 0}}, picture);
        line->size.w += step;
    }
    return line;
}
