#pragma once
#include "app/views/common/kit.h"

namespace relic {

/// A relic cut into as many sectors as it has pieces: those that the player has shine, the others are a shadow.
class RelicPicture : public vz::Sprite
{
public:
    RelicPicture(int64_t relic, std::vector<bool> has, float width);
    void draw(vz::Painter& painter) override;

    /// Where the middle of a sector lies, in radians clockwise from the top. None lies at the very bottom.
    static float angleOf(size_t piece, size_t count);

private:
    std::vector<bool> has_;
};

}
