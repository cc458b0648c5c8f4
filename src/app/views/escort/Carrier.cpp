#include "app/views/escort/Carrier.h"

namespace escort {

static constexpr float FAR_WING = 30; // degrees by which the wing behind the dragon is turned

using vz::Vec2;

Carrier::Carrier(int64_t quality, float zoom) : Node(vz::Size{0, 0}), quality_(std::clamp<int64_t>(quality, 1, 4))
{
    scale = {zoom, zoom};
}

void Carrier::build()
{
    constexpr Vec2 SADDLE{122, 96};               // in the dragon's picture, from its upper left corner
    constexpr Vec2 ROOT{130.f / 160, 16.f / 140}; // in a wing's picture, from its lower left corner
    auto wing = [&](Vec2 at, int z, float turned) {
        auto made = add<vz::Sprite>({.at = at, .anchor = ROOT, .z = z}, fmt::format("ui/escort_wing_{}", quality_));
        made->rotation = turned;
        return made;
    };
    wings_[0] = wing({148 - SADDLE.x, SADDLE.y - 88}, -1, FAR_WING);
    add<vz::Sprite>({.at = {-SADDLE.x, SADDLE.y}, .anchor = {0, 1}}, fmt::format("ui/escort_dragon_{}", quality_));
    wings_[1] = wing({114 - SADDLE.x, SADDLE.y - 90}, 1, 0);
    flapWings(.5f);
}

void Carrier::flapSlowly()
{
    flapWings(1);
}

void Carrier::flapWings(float secondsPerBeat)
{
    constexpr float REACH = 20;
    constexpr int BEATING = 1;
    for (auto wing : wings_) {
        float middle = wing == wings_[0] ? FAR_WING : 0;
        wing->stop(BEATING);
        wing->run(vz::forever(vz::seq(vz::rotateTo(middle - REACH / 2, secondsPerBeat),
                                      vz::rotateTo(middle + REACH / 2, secondsPerBeat))),
                  BEATING);
    }
}

}
