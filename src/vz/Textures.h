#pragma once
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include <unordered_map>

namespace vz {

/// The pages of pictures that the card holds. A page is loaded when one of its pictures is first drawn.
class Textures
{
public:
    static Textures& get();

    Region region(const Picture& picture);
    /// Drops what hasn't been drawn for a while. Called after each change of screens.
    void dropUnused();

    void use(SDL_Renderer* renderer);
    void nextFrame() { frame_++; }

private:
    struct Page
    {
        std::unique_ptr<Texture> texture;
        int64_t used = 0;
    };
    static constexpr int64_t KEPT_FRAMES = 300;

    SDL_Renderer* renderer_ = nullptr;
    std::unordered_map<int, Page> pages_;
    int64_t frame_ = 0;
};

}
