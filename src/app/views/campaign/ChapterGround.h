#pragma once
#include "vz/Sprite.h"

namespace campaign {

/// The country of a chapter, wider than most screens, with what moves in it. Its lower left corner is the screen's.
class ChapterGround : public vz::Sprite
{
public:
    /// By the chapter's background: a country of the road has the number of its chapter, the three of the dreams 1
    /// to 3.
    explicit ChapterGround(int64_t background);
    void build() override;

    static constexpr float WIDTH = 1400;
    /// Where the stages lie on it, from the lower left corner.
    static const std::vector<vz::Vec2>& placesOn(int64_t background);

private:
    int64_t background_;
};

}
