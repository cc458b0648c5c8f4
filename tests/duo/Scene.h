#pragma once
#include "Evening.h"
#include <map>

namespace duo {

/// Something that both friends do together. It is defined in its feature's file in this folder, begins and ends at the
/// home screen, and calls `evening.trouble()` once, at the worst moment:
///
///     static const Scene ladder{"ladder", [](Evening& evening) {...}};
///
/// Afterwards both games and the server must agree, whatever the trouble was.
struct Scene
{
    using Play = void (*)(Evening& evening);

    Scene(const char* name, Play play) { all()[name] = play; }

    static std::map<std::string, Play>& all()
    {
        static std::map<std::string, Play> all;
        return all;
    }
};

}
