#include "app/views/common/battleground.h"
#include "vz/Sprite.h"
#include <fmt/format.h>

void addBattleground(vz::Node& on, std::string_view place)
{
    constexpr int BEHIND = -5;
    constexpr float NARROWEST = 1300; // layer; they grow to fill wider screens
    float zoom = std::max(1.f, on.size.w / NARROWEST);
    // Where their upper left corners lie, from the middle of the screen's upper edge.
    for (auto [layer, x, y] : {std::tuple("far", -650.f, 100.f), {"mid", -800.f, 130.f}, {"near", -1136.f, 160.f}})
        on.add<vz::Sprite>(
            {.at = {on.size.w / 2 + x * zoom, on.size.h + y}, .anchor = {0, 1}, .z = BEHIND, .scale = zoom},
            fmt::format("{}{}", place, layer));
}
