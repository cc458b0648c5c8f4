#pragma once
#include "vz/Painter.h"
#include <memory>
#include <string>

namespace vz {

enum class Face { Sans, Serif }; // for reading; for titles and big words

/// Letters of the game's fonts, drawn once for each size and outline and kept together in a few textures.
class Fonts
{
public:
    static Fonts& get();

    struct Glyph
    {
        Region region;
        Rect box; // in points, from the pen's place on the base line
    };

    /// How far the pen moves, in points.
    float advance(Face face, float size, char32_t letter);
    const Glyph& glyph(Face face, float size, float outline, char32_t letter);

    /// Called when the window opens or changes: letters are drawn in its pixels.
    void use(SDL_Renderer* renderer, float pixelsPerPoint);
    float pixelsPerPoint() const;

private:
    Fonts();
    struct Library;
    std::shared_ptr<Library> library_;
};

}
