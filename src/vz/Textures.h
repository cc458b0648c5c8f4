#pragma once
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include <deque>
#include <unordered_map>

namespace vz {

/// The pages of pictures that the card holds. A page gets there when one of its pictures is first drawn.
class Textures
{
public:
    static Textures& get();

    /// Begins to read its page, while the screen is being built.
    void expect(const Picture& picture);
    Region region(const Picture& picture);
    /// Brings its page to the card before it is drawn: a few in each frame, as long as there is room beside what is
    /// shown. Who needs it most comes first.
    void bring(const Picture& picture);
    /// The picture once its page is there; until then it is being brought.
    Region brought(const Picture& picture);
    /// Drops what hasn't been drawn for a while. Called after each change of screens.
    void dropUnused();

    void use(SDL_Renderer* renderer);
    void nextFrame();

private:
    struct Page
    {
        std::future<Pixels> pixels; // until it is drawn
        std::unique_ptr<Texture> texture;
        int64_t used = 0;
    };
    static constexpr int64_t KEPT_FRAMES = 300;
    static constexpr size_t MOST_BYTES = 140'000'000; // cheap phones end what takes more, and letters come on top

    Texture& texture(int number);
    /// What the pages take that were needed since that frame.
    size_t bytes(int64_t since = 0) const;
    /// Drops the longest unused until the rest fits; never what the last picture showed.
    void makeRoom();
    void bringSome();

    SDL_Renderer* renderer_ = nullptr;
    std::unordered_map<int, Page> pages_;
    int64_t frame_ = 0;
    int64_t loaded_ = 0; // the last frame with a new page
    std::deque<int> coming_;
    int64_t asked_ = 0; // the frame in which the first of them was asked for
};

}
