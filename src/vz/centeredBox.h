#pragma once
#include "vz/Pictures.h"

namespace vz {

/// Where to draw a picture so that its middle lies at 0, 0. The box is smaller than the whole picture: transparent
/// edges aren't stored.
inline Rect centeredBox(const Picture& picture)
{
    return {picture.shown.x - picture.size.w / 2, picture.shown.y - picture.size.h / 2, picture.shown.w,
            picture.shown.h};
}

}
