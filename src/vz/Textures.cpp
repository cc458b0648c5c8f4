#include "vz/Textures.h"
#include "vz/MemoryReserve.h"
#include "vz/Workers.h"
#include "vz/copies.h"
#include "vz/ranges.h"

namespace vz {

Textures& Textures::get()
{
    static Textures textures;
    return textures;
}

void Textures::setRenderer(SDL_Renderer* renderer)
{
    if (renderer != renderer_) {
        pages_.clear();
        preloadQueue_.clear();
    }
    renderer_ = renderer;
}

// --- reading

Textures::PixelsFuture Textures::readPage(int number)
{
    auto& page = pages_[number];
    page.lastRequest = frame_;
    if (!page.pixels.valid())
        page.pixels = Pictures::get().loadAsync(number).share();
    return page.pixels;
}

Textures::PixelsFuture Textures::makeCopy(const CopyKind& kind)
{
    auto page = readPage(kind.page);
    if (!kind.halvings && !kind.grayArea)
        return page;
    static Workers workers(2);
    auto made = workers.submitTask([page, kind] {
        auto pixels = kind.grayArea ? inGray(page.get(), *kind.grayArea) : page.get();
        for (int i = 0; i < kind.halvings; i++)
            pixels = halved(pixels);
        return pixels;
    });
    return made.share();
}

void Textures::requestPage(const Picture& picture)
{
    if (renderer_ && picture.page >= 0 && !pages_[picture.page].sizes[0].texture)
        readPage(picture.page);
}

// --- drawing

/// How often the copy is halved for a picture that is shown at this scale. Fine lines would be ragged in the full size.
static int halvingsFor(float scale)
{
    constexpr float SMALL = .4f;
    return scale >= SMALL ? 0 : scale >= SMALL / 2 ? 1 : 2;
}

/// How many pixels of the screen there are for each pixel of the picture.
static float scaleOnScreen(const Picture& picture, const Painter::State& state, float stretch)
{
    return std::hypot(state.at.a, state.at.b) * stretch * picture.shown.w / std::max(picture.area.w, 1.f);
}

std::pair<Textures::CopyKind, Rect> Textures::copyFor(const Picture& picture, bool isGray, float scale)
{
    constexpr float LARGEST_FIGURE = 1 << 19; // pixels of a page
    CopyKind kind{.page = picture.page, .grayArea = {}, .halvings = halvingsFor(scale)};
    auto area = picture.area;
    if (!isGray)
        return {kind, area};
    auto page = Pictures::get().sizeOf(picture.page);
    bool isFigure = page.w * page.h <= LARGEST_FIGURE; // a figure has a page of its own, which is small
    if (isFigure) { // all of its parts turn grey together, so the whole page is copied
        kind.grayArea = {0, 0, int(page.w), int(page.h)};
    } else { // the grey copy has only this picture
        kind.grayArea = {int(area.x), int(area.y), int(area.w), int(area.h)};
        area.x = area.y = 0;
    }
    return {kind, area};
}

/// An area of the full size, on a copy that was halved so often.
static Rect halvedArea(const Rect& area, int halvings)
{
    float part = 1 / static_cast<float>(1 << halvings);
    return {area.x * part, area.y * part, area.w * part, area.h * part};
}

Region Textures::region(const Picture& picture, const Painter::State& state, float stretch)
{
    float scale = scaleOnScreen(picture, state, stretch);
    if (!renderer_ || picture.page < 0 || scale <= 0)
        return {};
    auto [kind, area] = copyFor(picture, state.gray, scale);
    auto& page = pages_[picture.page];
    auto& sizes = kind.grayArea ? page.grays[*kind.grayArea] : page.sizes;
    if (kind.halvings > 0) {
        auto& smaller = sizes[static_cast<size_t>(kind.halvings)];
        if (ensureUploaded(smaller, kind))
            return {smaller.texture.get(), halvedArea(area, kind.halvings)};
        noteUnsharp();
    }
    auto& full = sizes[0]; // takes the place of a smaller copy until that is there
    if (!ensureUploaded(full, {.page = kind.page, .grayArea = kind.grayArea})) {
        drawn_ = FrameState::Incomplete;
        return {};
    }
    return {full.texture.get(), area};
}

bool Textures::ensureUploaded(Copy& copy, const CopyKind& kind)
{
    bool isFirstInFrame = copy.used < frame_; // several pictures can need the same copy
    bool wasInLastFrame = copy.used + 1 == frame_;
    if (isFirstInFrame)
        copy.framesInUse = wasInLastFrame ? copy.framesInUse + 1 : 1;
    copy.used = frame_;
    if (copy.texture)
        return true;
    bool waits = !kind.halvings; // the frame waits for the full size, but not for smaller copies
    // A picture that grows when it appears is small for a few frames only. That isn't worth a smaller copy.
    constexpr int FEW_FRAMES = 5;
    bool isWorthIt = waits || copy.framesInUse > FEW_FRAMES;
    if (!copy.pixels.valid() && isWorthIt)
        copy.pixels = makeCopy(kind);
    return copy.pixels.valid() && upload(copy, kind.page, waits);
}

/// Whether the copy's pixels have been read by now. `waits`: the frame needs them, and waits a moment for them.
bool Textures::hasPixels(const Copy& copy, bool waits)
{
    using namespace std::chrono;
    constexpr auto PATIENCE = milliseconds(8); // for all copies of the frame
    if (waits && !waitDeadline_)
        waitDeadline_ = steady_clock::now() + PATIENCE;
    auto state = waits ? copy.pixels.wait_until(*waitDeadline_) : copy.pixels.wait_for(seconds(0));
    return state == std::future_status::ready;
}

/// So that no frame takes too long, each sends only so many bytes to the card. `waits`: the frame needs them.
bool Textures::fitsIntoFrame(size_t bytes, bool waits) const
{
    constexpr size_t MAX_PER_FRAME = 12'000'000, MAX_FIRST_FRAME = 1'000'000;
    // Nothing was missing in the last frame, but now something is: a new screen has just opened. Building it took time.
    bool isFirstOfScreen = waits && !wasIncomplete_;
    if (isFirstOfScreen)
        return uploadedBytes_ + bytes <= MAX_FIRST_FRAME;
    bool isAlone = uploadedBytes_ == 0; // then it may be larger, or it would never get through
    return isAlone || uploadedBytes_ + bytes <= MAX_PER_FRAME;
}

void Textures::sendToCard(Copy& copy, const Pixels& pixels)
{
    int64_t lastFrame = frame_ - 1; // what it has shown stays: this frame is likely to need most of it, too
    makeRoom(pixels.data.size(), lastFrame);
    copy.texture = std::make_unique<Texture>(renderer_, pixels.w, pixels.h, pixels.data);
    uploadedBytes_ += pixels.data.size();
    lastUpload_ = frame_;
}

/// Sends a copy to the card, if its pixels have been read by now. `waits`: the frame needs the copy, and waits a moment
/// for it. False when the copy has to wait for a later frame.
bool Textures::upload(Copy& copy, int number, bool waits)
{
    if (!hasPixels(copy, waits))
        return false;
    bool isDamaged = copy.pixels.get().data.empty();
    Pixels standIn = isDamaged ? Pictures::get().load(number) : Pixels(); // `load` reports the damage
    auto& pixels = isDamaged ? standIn : copy.pixels.get();
    if (!fitsIntoFrame(pixels.data.size(), waits))
        return false;
    sendToCard(copy, pixels);
    copy.pixels = {}; // they are only needed until here
    auto& page = pages_[number];
    bool isFullSize = &copy == &page.sizes[0];
    if (isFullSize)
        page.pixels = {}; // further copies read the page again
    return true;
}

/// New screens open faster with memory from a reserve. A few frames after their last picture has come, there is time to
/// fill it up again.
void Textures::refillReserve()
{
    constexpr int64_t QUIET_FRAMES = 3;
    bool isQuietAgain = lastUpload_ && frame_ - *lastUpload_ >= QUIET_FRAMES;
    if (isQuietAgain && MemoryReserve::get().fill())
        lastUpload_.reset();
}

FrameState Textures::nextFrame()
{
    constexpr int64_t PIXEL_FRAMES = 30; // after which pixels are freed that were read but not drawn
    // While this frame was drawn, copies that only the frame before had needed were kept, even beyond the limit. Now
    // they can go.
    makeRoom(/*more=*/0, frame_);
    frame_++;
    refillReserve();
    uploadedBytes_ = 0;
    waitDeadline_.reset();
    preloadNext();
    if (frame_ % PIXEL_FRAMES == 0)
        freePixels(frame_ - PIXEL_FRAMES);
    wasIncomplete_ = drawn_ == FrameState::Incomplete;
    return std::exchange(drawn_, FrameState::Sharp);
}

/// Frees pixels that haven't been drawn since that frame. They are read again when needed.
void Textures::freePixels(int64_t since)
{
    for (auto& [number, page] : pages_)
        if (page.lastRequest < since)
            page.pixels = {};
    eachCopy([since](Copy& copy) {
        if (copy.used < since)
            copy.pixels = {};
    });
}

// --- before they are drawn

void Textures::preloadPage(const Picture& picture)
{
    if (!renderer_ || picture.page < 0)
        return;
    auto& page = pages_[picture.page].sizes[0];
    page.used = frame_;
    if (page.texture || contains(preloadQueue_, picture.page))
        return;
    if (preloadQueue_.empty())
        preloadStart_ = frame_;
    preloadQueue_.push_back(picture.page);
}

Region Textures::regionOrPreload(const Picture& picture, const Painter::State& state)
{
    preloadPage(picture);
    if (renderer_ && picture.page >= 0 && pages_[picture.page].sizes[0].texture)
        return region(picture, state);
    noteUnsharp();
    return {};
}

/// Goes on with preloading: lets threads read the next few pages, and sends those that are ready to the card. Ends for
/// this frame when the first page isn't ready, and altogether when preloaded pages take up most of the room.
void Textures::preloadNext()
{
    constexpr size_t READ_AHEAD = 6;
    for (; !preloadQueue_.empty(); preloadQueue_.pop_front()) {
        size_t taken = 0; // bytes of what was preloaded or drawn since preloading began
        eachCopy([&](Copy& copy) {
            if (copy.texture && copy.used >= preloadStart_)
                taken += copy.texture->bytes();
        });
        if (taken > MAX_BYTES * 8 / 10) // the rest is for what screens show
            return preloadQueue_.clear();
        for (size_t i = 0; i < std::min(READ_AHEAD, preloadQueue_.size()); i++)
            if (auto& page = pages_[preloadQueue_[i]].sizes[0]; !page.texture) {
                page.used = frame_;
                if (!page.pixels.valid())
                    page.pixels = readPage(preloadQueue_[i]);
            }
        auto& next = pages_[preloadQueue_.front()].sizes[0];
        if (!next.texture && !upload(next, preloadQueue_.front(), /*waits=*/false)) // no frame needs it yet
            return;
    }
}

// --- room

void Textures::eachCopy(const std::function<void(Copy&)>& call)
{
    for (auto& [number, page] : pages_) {
        std::ranges::for_each(page.sizes, call);
        for (auto& [place, sizes] : page.grays)
            std::ranges::for_each(sizes, call);
    }
}

void Textures::makeRoom(size_t more, int64_t since)
{
    if (Texture::allBytes() + more <= MAX_BYTES)
        return;
    std::vector<Copy*> unused;
    eachCopy([&](Copy& copy) {
        if (copy.texture && copy.used < since)
            unused.push_back(&copy);
    });
    std::ranges::sort(unused, {}, &Copy::used);
    for (auto copy : unused) {
        if (Texture::allBytes() + more <= MAX_BYTES)
            return;
        *copy = {};
    }
}

void Textures::dropUnused()
{
    auto isOld = [this](auto& copy) { return frame_ - copy.used > KEPT_FRAMES; };
    eachCopy([&](Copy& copy) {
        if (isOld(copy))
            copy = {};
    });
    for (auto& [number, page] : pages_)
        std::erase_if(page.grays, [&](auto& gray) { return std::ranges::all_of(gray.second, isOld); });
}

}
