#pragma once
#include "vz/Action.h"

/// The repeated animation of a box that can be opened. `rest`: seconds between repetitions.
inline vz::ActionPtr wiggle(float rest = .5f)
{
    constexpr float TURN = 15, QUICK = .08f;
    return vz::forever(vz::seq(vz::repeat(3, vz::seq(vz::rotateTo(TURN, QUICK), vz::rotateTo(-TURN, QUICK))),
                               vz::rotateTo(0, .1f), vz::wait(rest)));
}
