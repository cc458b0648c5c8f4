#include "vz/Textures.h"
#include "vz/Reserve.h"

namespace vz {

Textures& Textures::get()
{
    static Textures textures;
    return textures;
}

void Textures::use(SDL_Renderer* renderer)
{
    if (renderer != renderer_)
        pages_.clear();
    renderer_ = renderer;
}

void Textures::expect(const Picture& picture)
{
    if (!renderer_ || picture.page < 0)
        return;
    auto& page = pages_[picture.page];
    page.used = frame_;
    if (!page.texture && !page.pixels.valid())
        page.pixels = Pictures::get().loadAside(picture.page);
}

Region Textures::region(const Picture& picture)
{
    if (!renderer_ || picture.page < 0)
        return {};
    auto& page = pages_[picture.page];
    page.used = frame_;
    if (!page.texture) {
        auto load = [number = picture.page] { return Pictures::get().load(number); };
        auto pixels = page.pixels.valid() ? page.pixels.get() : Pixels();
        if (pixels.data.empty())
            pixels = load();
        page.texture =
            std::make_unique<Texture>(renderer_, pixels.w, pixels.h, pixels.data, [load] { return load().data; });
        loaded_ = frame_;
        makeRoom();
    }
    return {page.texture.get(), picture.area};
}

void Textures::bring(const Picture& picture)
{
    constexpr size_t CROWDED = MOST_BYTES * 6 / 10;
    auto page = pages_.find(picture.page);
    bool isThere = page != pages_.end() && page->second.texture;
    if (isThere || bytes() < CROWDED)
        region(picture);
}

size_t Textures::bytes() const
{
    size_t all = 0;
    for (auto& [number, page] : pages_)
        all += page.texture ? page.texture->bytes() : 0;
    return all;
}

void Textures::nextFrame()
{
    constexpr int64_t SHOWN_ALONE = 2, QUIET_FRAMES = 3;
    int64_t since = ++frame_ - loaded_;
    if (since == SHOWN_ALONE)
        makeRoom(); // the screen before the new pages has gone
    else if (since == QUIET_FRAMES)
        Reserve::get().fill();
}

void Textures::makeRoom()
{
    size_t taken = bytes();
    std::vector<std::pair<int64_t, int>> unused;
    for (auto& [number, page] : pages_)
        if (page.texture && page.used + 1 < frame_)
            unused.emplace_back(page.used, number);
    std::ranges::sort(unused);
    for (auto& [used, number] : unused) {
        if (taken <= MOST_BYTES)
            return;
        taken -= pages_[number].texture->bytes();
        pages_.erase(number);
    }
}

void Textures::dropUnused()
{
    std::erase_if(pages_, [this](auto& page) { return frame_ - page.second.used > KEPT_FRAMES; });
}

}
