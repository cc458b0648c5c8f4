#pragma once
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include <array>
#include <chrono>
#include <deque>
#include <future>
#include <map>
#include <unordered_map>

namespace vz {

/// How complete a frame was. An incomplete one isn't shown. When it is complete, some pictures may still get a sharper
/// copy.
enum class FrameState { Incomplete, Complete, Sharp };

/// Streams pictures to the graphics card. They are read in pages, on threads: while a page that a frame needs is
/// missing, the last complete frame stays on the screen. For pictures that are shown small or grey it keeps scaled or
/// grey copies.
class Textures
{
public:
    static Textures& get();

    /// Begins to read the picture's page. Called while a screen is being built.
    void requestPage(const Picture& picture);
    /// The picture's place on the card, in the copy that suits `state`; `stretch` is its scale against its own size.
    /// Empty while it is being read.
    Region region(const Picture& picture, const Painter::State& state, float stretch = 1);
    /// Preloads the picture's page, as long as there is room beside what is shown. Call it for the most important
    /// pictures first.
    void preloadPage(const Picture& picture);
    /// Like `region`, but preloads the page instead of making the frame wait for it.
    Region regionOrPreload(const Picture& picture, const Painter::State& state);
    /// Drops what hasn't been drawn for a while. Called after each change of screens.
    void dropUnused();

    void setRenderer(SDL_Renderer* renderer);
    FrameState nextFrame();

private:
    using PixelsFuture = std::shared_future<Pixels>;
    struct Copy
    {
        std::unique_ptr<Texture> texture;
        PixelsFuture pixels; // until they are on the card
        int64_t used = 0;    // the last frame that needed it
        int framesInUse = 0; // for how many frames in a row it was needed
    };
    /// Full, half and quarter size: any smaller, and neighbours on the page would run into each other.
    using Sizes = std::array<Copy, 3>;
    using Place = std::array<int, 4>;
    struct Page
    {
        PixelsFuture pixels;
        int64_t lastRequest = 0; // the last frame that requested them
        Sizes sizes;
        std::map<Place, Sizes> grays;
    };
    static constexpr int64_t KEPT_FRAMES = 300;      // after which `dropUnused` drops a copy
    static constexpr size_t MAX_BYTES = 140'000'000; // the system of cheap phones ends apps that take more

    /// Which copy of a page.
    struct CopyKind
    {
        int page;
        std::optional<Place> grayArea; // which part of the page is copied in grey; none: all of it, in colour
        int halvings = 0;
    };
    /// The copy that suits a picture at this scale, and the picture's area on it, as long as it isn't halved.
    static std::pair<CopyKind, Rect> copyFor(const Picture& picture, bool isGray, float scale);
    PixelsFuture readPage(int number);
    PixelsFuture makeCopy(const CopyKind& kind);
    /// Whether the copy is on the card. If not it is requested, and uploaded as soon as possible.
    bool ensureUploaded(Copy& copy, const CopyKind& kind);
    /// The frame can be shown, but a better picture is still to come.
    void noteUnsharp() { drawn_ = std::min(drawn_, FrameState::Complete); }
    bool upload(Copy& copy, int number, bool waits);
    bool hasPixels(const Copy& copy, bool waits);
    bool fitsIntoFrame(size_t bytes, bool waits) const;
    void sendToCard(Copy& copy, const Pixels& pixels);
    void refillReserve();
    void preloadNext();
    void freePixels(int64_t since);
    /// Drops the least recently used copies until so much more fits, but none that was used since that frame.
    void makeRoom(size_t more, int64_t since);
    void eachCopy(const std::function<void(Copy&)>& call);

    SDL_Renderer* renderer_ = nullptr;
    std::unordered_map<int, Page> pages_;
    int64_t frame_ = 0;
    FrameState drawn_ = FrameState::Sharp;
    bool wasIncomplete_ = false;                                        // the last frame
    size_t uploadedBytes_ = 0;                                          // bytes in this frame
    std::optional<std::chrono::steady_clock::time_point> waitDeadline_; // how long this frame waits for pages
    std::optional<int64_t> lastUpload_;                                 // the last frame with something new
    std::deque<int> preloadQueue_;
    int64_t preloadStart_ = 0; // the frame in which the first of them was added
};

}
