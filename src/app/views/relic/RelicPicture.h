#pragma once
#include "app/views/common/kit.h"

namespace relic {

/// A relic, divided into a sector for each piece. Sectors of missing pieces are dark.
class RelicPicture : public vz::Sprite
{
public:
    /// `has` tells for each piece whether it is there.
    RelicPicture(int64_t relic, std::vector<bool> has, float width);
    /// A whole relic.
    RelicPicture(int64_t relic, float width) : RelicPicture(relic, {}, width) {}
    void draw(vz::Painter& painter) override;

    /// The angle of a sector's middle, in radians clockwise from the top. No sector lies exactly at the bottom.
    static float angleOf(size_t piece, size_t count);

private:
    std::vector<bool> has_;
};

}
