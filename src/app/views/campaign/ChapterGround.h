#pragma once
#include "vz/Sprite.h"

namespace campaign {

/// A chapter's landscape with its animations, wider than most screens. Its lower left corner is at the screen's.
class ChapterGround : public vz::Sprite
{
public:
    /// `background` is the chapter's field: normal chapters have their own number, the elite ones 1 to 3.
    explicit ChapterGround(int64_t background);
    void build() override;

    static constexpr float WIDTH = 1400;
    /// The positions of the stages, from the lower left corner.
    static const std::vector<vz::Vec2>& stagePositionsOn(int64_t background);

private:
    int64_t background_;
};

}
