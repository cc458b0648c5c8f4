#pragma once
#include "vz/Painter.h"
#include <memory>
#include <string>

namespace vz {

enum class Face { Sans, Serif }; // for running text; for titles

/// A cache of rasterised letters: one for each size and outline, together in a few textures.
class Fonts
{
public:
    static Fonts& get();

    struct Glyph
    {
        Region region;
        Rect box; // in points, from the pen's position on the base line
    };

    /// The width of a letter, in points: how far the pen moves.
    float advance(Face face, float size, char32_t letter);
    const Glyph& glyph(Face face, float size, float outline, char32_t letter);

    /// To be called when the window opens or changes its size: letters are rasterised for its pixels.
    void use(SDL_Renderer* renderer, float pixelsPerPoint);
    float pixelsPerPoint() const;

private:
    Fonts();
    struct Library;
    std::shared_ptr<Library> library_;
};

}
