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
    if (renderer != renderer_) {
        pages_.clear();
        coming_.clear();
    }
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
    return {&texture(picture.page), picture.area};
}

Texture& Textures::texture(int number)
{
    auto& page = pages_[number];
    page.used = frame_;
    if (!page.texture) {
        auto load = [number] { return Pictures::get().load(number); };
        auto pixels = page.pixels.valid() ? page.pixels.get() : Pixels();
        if (pixels.data.empty())
            pixels = load();
        page.texture =
            std::make_unique<Texture>(renderer_, pixels.w, pixels.h, pixels.data, [load] { return load().data; });
        loaded_ = frame_;
        makeRoom();
    }
    return *page.texture;
}

void Textures::bring(const Picture& picture)
{
    if (!renderer_ || picture.page < 0)
        return;
    auto& page = pages_[picture.page];
    page.used = frame_;
    if (page.texture || std::ranges::find(coming_, picture.page) != coming_.end())
        return;
    if (coming_.empty())
        asked_ = frame_;
    coming_.push_back(picture.page);
}

Region Textures::brought(const Picture& picture)
{
    bring(picture);
    auto page = pages_.find(picture.page);
    return page != pages_.end() && page->second.texture ? region(picture) : Region{};
}

/// Some are read aside while those before them go to the card.
void Textures::bringSome()
{
    constexpr size_t READ_AHEAD = 6, MOST_A_FRAME = 2;
    for (size_t brought = 0; !coming_.empty() && brought < MOST_A_FRAME; brought++) {
        if (bytes(asked_) > MOST_BYTES * 9 / 10)
            return coming_.clear();
        for (size_t i = 0; i < std::min(READ_AHEAD, coming_.size()); i++)
            if (auto& page = pages_[coming_[i]]; !page.texture && !page.pixels.valid())
                page.pixels = Pictures::get().loadAside(coming_[i]);
        auto& next = pages_[coming_.front()];
        if (next.pixels.valid() && next.pixels.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return;
        texture(coming_.front());
        coming_.pop_front();
    }
}

size_t Textures::bytes(int64_t since) const
{
    size_t all = 0;
    for (auto& [number, page] : pages_)
        all += page.texture && page.used >= since ? page.texture->bytes() : 0;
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
    bringSome();
}

void Textures::makeRoom()
{
    constexpr size_t BESIDE = 25'000'000; // letters, and smaller copies that are made while drawing
    size_t taken = bytes() + BESIDE;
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
