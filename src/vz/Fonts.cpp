#include "vz/Fonts.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/Workers.h"
#include "vz/ranges.h"
#include <ft2build.h>
#include FT_ADVANCES_H
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <condition_variable>
#include <future>
#include <mutex>
#include <span>
#ifdef __linux__
#include <sys/mman.h>
#endif

namespace vz {

namespace {

constexpr int PAGE = 1024; // pixels a side; small enough to be created between two frames
constexpr const char* FILES[] = {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc",
                                 "/usr/share/fonts/opentype/noto/NotoSerifCJK-Bold.ttc"};
constexpr int TRADITIONAL_CHINESE = 3; // index of the font in these files that has Taiwan's letter shapes

uint64_t key(Face face, int size, int outline, char32_t letter)
{
    return uint64_t(letter) << 40 | uint64_t(face) << 32 | uint64_t(size) << 12 | uint64_t(outline);
}

uint64_t sizeKey(Face face, int size)
{
    return key(face, size, 0, 0);
}

/// Reads a font file into memory ahead of time. The files are mapped, and the page fault for a new letter takes longer
/// than drawing it.
void readAhead([[maybe_unused]] FT_Stream font)
{
#ifdef MADV_POPULATE_READ
    madvise(font->base, font->size, MADV_POPULATE_READ);
#endif
}

/// A rasterised letter: the opacity of each pixel.
struct RasterGlyph
{
    int left = 0, top = 0; // from the pen's position
    int w = 0, h = 0;
    std::vector<uint8_t> pixels;
};

/// Fills the gaps that an outline leaves between the dense strokes of a small letter, where the background would shine
/// through: all pixels with strokes near them on all four sides. `height` is the letter's, in pixels.
void closeGaps(RasterGlyph& drawn, int height)
{
    constexpr int SMALL = 48; // larger letters have no such gaps
    if (height >= SMALL)
        return;
    constexpr uint8_t STROKE = 200; // opacity
    // A stroke is near if it is no farther away than a twelfth of the letter's height.
    int reach = std::max(1, static_cast<int>(std::lround(height / 12.)));
    auto before = drawn.pixels;
    auto isNear = [&](int x, int y, int dx, int dy) {
        for (int step = 1; step <= reach; step++) {
            x += dx, y += dy;
            if (x < 0 || y < 0 || x >= drawn.w || y >= drawn.h)
                return false;
            if (before[static_cast<size_t>(y * drawn.w + x)] >= STROKE)
                return true;
        }
        return false;
    };
    for (int y = 0; y < drawn.h; y++)
        for (int x = 0; x < drawn.w; x++)
            if (auto& pixel = drawn.pixels[static_cast<size_t>(y * drawn.w + x)];
                pixel < STROKE && isNear(x, y, -1, 0) && isNear(x, y, 1, 0) && isNear(x, y, 0, -1) &&
                isNear(x, y, 0, 1))
                pixel = 255;
}

/// Rasterises letters. Sizes and outlines are in 64ths of a pixel.
class GlyphRasterizer
{
public:
    GlyphRasterizer()
    {
        FT_Init_FreeType(&library_);
        FT_Stroker_New(library_, &stroker_);
        for (int i = 0; i < 2; i++)
            if (FT_New_Face(library_, FILES[i], TRADITIONAL_CHINESE, &faces_[i]))
                logError("The font {} can't be opened", FILES[i]);
    }
    ~GlyphRasterizer()
    {
        FT_Stroker_Done(stroker_);
        FT_Done_FreeType(library_);
    }
    GlyphRasterizer(const GlyphRasterizer&) = delete;
    GlyphRasterizer& operator=(const GlyphRasterizer&) = delete;

    FT_Face face(Face face) const { return faces_[static_cast<int>(face)]; }

    RasterGlyph draw(Face face, int size, int outline, char32_t letter)
    {
        FT_Glyph glyph;
        auto font = sized(face, size);
        if (!font || FT_Load_Char(font, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
            FT_Get_Glyph(font->glyph, &glyph))
            return {};
        if (outline > 0) {
            FT_Stroker_Set(stroker_, outline, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            FT_Glyph_StrokeBorder(&glyph, stroker_, false, true); // the letter grows by the outline
        }
        RasterGlyph drawn;
        if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
            auto made = reinterpret_cast<FT_BitmapGlyph>(glyph);
            auto& bitmap = made->bitmap;
            drawn = {made->left, made->top, static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), {}};
            for (int line = 0; line < drawn.h; line++)
                drawn.pixels.insert(drawn.pixels.end(), bitmap.buffer + line * bitmap.pitch,
                                    bitmap.buffer + line * bitmap.pitch + drawn.w);
        }
        FT_Done_Glyph(glyph);
        if (outline > 0)
            closeGaps(drawn, size / 64);
        return drawn;
    }

private:
    /// The font, set to a size. Null when its file couldn't be opened.
    FT_Face sized(Face face, int size)
    {
        int i = static_cast<int>(face);
        if (faces_[i] && sizes_[i] != size) {
            FT_Set_Char_Size(faces_[i], 0, size, 72, 72);
            sizes_[i] = size;
        }
        return faces_[i];
    }

    FT_Library library_ = nullptr;
    FT_Stroker stroker_ = nullptr;
    FT_Face faces_[2]{};
    int sizes_[2]{};
};

/// Rasterises letters on threads while the screen that shows them is being built. If a letter is needed before its turn
/// has come, the caller draws it itself.
class GlyphWorkers
{
public:
    /// Lets a thread draw a letter that a screen will soon need. `take` then fetches it.
    void drawAhead(Face face, int size, int outline, char32_t letter)
    {
        constexpr size_t MAXIMUM = 4000;
        std::lock_guard lock(mutex_);
        if (letters_.size() > MAXIMUM) // drops finished letters, as some are never fetched
            std::erase_if(letters_, [](auto& entry) { return entry.second.state == State::Done; });
        if (letters_.try_emplace(key(face, size, outline, letter)).second)
            workers_.add([=, this] { draw(face, size, outline, letter); });
    }

    /// Returns a letter that was drawn ahead, and waits for one that is being drawn. Empty when none of the threads has
    /// begun with it.
    std::optional<RasterGlyph> take(uint64_t letter)
    {
        std::unique_lock lock(mutex_);
        auto found = letters_.find(letter);
        if (found == letters_.end())
            return {};
        done_.wait(lock, [&] { return found->second.state != State::Begun; });
        std::optional<RasterGlyph> drawn;
        if (found->second.state == State::Done)
            drawn = std::move(found->second.drawn);
        letters_.erase(found);
        return drawn;
    }

private:
    enum class State { Waits, Begun, Done };
    struct Letter
    {
        State state = State::Waits;
        RasterGlyph drawn;
    };

    void draw(Face face, int size, int outline, char32_t letter)
    {
        static thread_local GlyphRasterizer rasterizer;
        std::unique_lock lock(mutex_);
        auto found = letters_.find(key(face, size, outline, letter));
        if (found == letters_.end() || found->second.state != State::Waits)
            return;
        auto& begun = found->second; // the reference stays valid: `take` waits for letters that are begun
        begun.state = State::Begun;
        lock.unlock();
        auto drawn = rasterizer.draw(face, size, outline, letter);
        lock.lock();
        begun.drawn = std::move(drawn);
        begun.state = State::Done;
        done_.notify_all();
    }

    std::mutex mutex_;
    std::condition_variable done_;
    std::unordered_map<uint64_t, Letter> letters_;
    Workers workers_{3}; // declared last, so that the threads end before the rest is destroyed
};

}

struct Fonts::Library
{
    GlyphRasterizer rasterizer;
    SDL_Renderer* renderer = nullptr;
    float pixels = 1;

    struct Page
    {
        std::unique_ptr<Texture> texture;
        double used; // when one of its letters was last on the screen
    };
    std::vector<Page> pages;
    int x = 0, y = 0, row = 0; // the next free place on the last page, and the height of its row
    std::unordered_map<uint64_t, Glyph> glyphs;
    std::unordered_map<uint64_t, float> advances;            // at size 1
    std::unordered_map<uint64_t, std::vector<int>> outlines; // by `sizeKey`: those used so far
    std::future<void> fontReads[2];
    GlyphWorkers glyphWorkers;

    Library()
    {
        for (auto face : {Face::Sans, Face::Serif})
            if (auto font = rasterizer.face(face))
                fontReads[static_cast<int>(face)] = std::async(std::launch::async, readAhead, font->stream);
    }

    int toFontUnits(float points) const { return static_cast<int>(std::lround(points * pixels * 64)); }

    /// Lets a thread draw a letter ahead of time, when a text is laid out. Its outline isn't known yet, so the letter
    /// is drawn with each outline that letters of this size have had so far. A new size gets the usual ones: none, and
    /// that of the most common style.
    void drawAhead(Face face, float size, char32_t letter)
    {
        if (!renderer)
            return;
        float common = face == Face::Serif ? 4.5f * size / 28 : 3 * size / 18; // 4.5 points at size 28, 3 at size 18
        const int usual[]{0, toFontUnits(common)};
        auto known = outlines.find(sizeKey(face, toFontUnits(size)));
        bool isNewSize = known == outlines.end();
        for (int outline : isNewSize ? std::span(usual) : std::span<const int>(known->second))
            if (!glyphs.contains(key(face, toFontUnits(size), outline, letter)))
                glyphWorkers.drawAhead(face, toFontUnits(size), outline, letter);
    }

    void markUsed(const Glyph& shown)
    {
        for (auto& page : pages)
            if (page.texture.get() == shown.region.texture)
                page.used = Clock::get().now();
    }

    /// Drops the least recently used page with its letters, when there are too many.
    void makeRoom()
    {
        constexpr size_t MAXIMUM = 6; // pages, of 4 MB each
        auto oldest = std::ranges::min_element(pages, {}, &Page::used);
        if (pages.size() < MAXIMUM || oldest->used >= Clock::get().now()) // or this frame still needs it
            return;
        std::erase_if(glyphs, [&](auto& glyph) { return glyph.second.region.texture == oldest->texture.get(); });
        pages.erase(oldest);
    }

    /// Moves `x` and `y` to a free place of this size. Letters fill a page row by row.
    void findPlace(int width, int height)
    {
        bool isRowFull = x + width > PAGE;
        if (isRowFull) {
            x = 0;
            y += row;
            row = 0;
        }
        bool isPageFull = pages.empty() || y + height > PAGE;
        if (isPageFull) {
            makeRoom();
            pages.push_back({std::make_unique<Texture>(renderer, PAGE, PAGE), Clock::get().now()});
            x = y = row = 0;
        }
    }

    /// Copies a letter to the last page, in white. Empty for a letter without pixels, such as a blank.
    Region addToPage(const RasterGlyph& drawn)
    {
        constexpr int EDGE = 1; // transparent pixels around each letter
        int w = drawn.w, h = drawn.h;
        int fullWidth = w + 2 * EDGE, fullHeight = h + 2 * EDGE;
        if (!renderer || !w || !h || fullWidth > PAGE || fullHeight > PAGE)
            return {};
        findPlace(fullWidth, fullHeight);
        auto pixels = pages.back().texture->pixelsToWrite({x + EDGE, y + EDGE, w, h});
        for (int line = 0; line < h; line++, pixels += PAGE * 4)
            for (int i = 0; i < w; i++) {
                pixels[i * 4] = pixels[i * 4 + 1] = pixels[i * 4 + 2] = 255;
                pixels[i * 4 + 3] = drawn.pixels[static_cast<size_t>(line * w + i)];
            }
        Region region{pages.back().texture.get(), {float(x + EDGE), float(y + EDGE), float(w), float(h)}};
        x += fullWidth;
        row = std::max(row, fullHeight);
        return region;
    }
};

Fonts& Fonts::get()
{
    static Fonts fonts;
    return fonts;
}

Fonts::Fonts() : library_(std::make_shared<Library>()) {}

void Fonts::use(SDL_Renderer* renderer, float pixelsPerPoint)
{
    library_->renderer = renderer;
    library_->pixels = pixelsPerPoint;
    library_->glyphs.clear();
    library_->pages.clear();
}

float Fonts::pixelsPerPoint() const
{
    return library_->pixels;
}

float Fonts::advance(Face face, float size, char32_t letter)
{
    constexpr float WITHOUT_FONT = 1; // widths are kept in font sizes: then a letter is as wide as it is high
    auto [found, isNew] = library_->advances.try_emplace(key(face, 0, 0, letter), WITHOUT_FONT);
    if (isNew) {
        auto font = library_->rasterizer.face(face);
        FT_Fixed units = 0;
        if (font && !FT_Get_Advance(font, FT_Get_Char_Index(font, letter), FT_LOAD_NO_SCALE, &units))
            found->second = static_cast<float>(units) / font->units_per_EM;
    }
    library_->drawAhead(face, size, letter); // whoever asks for the width lays out a text, and will soon draw it
    return found->second * size;
}

const Fonts::Glyph& Fonts::glyph(Face face, float size, float outline, char32_t letter)
{
    auto& library = *library_;
    int height = library.toFontUnits(size), border = library.toFontUnits(outline);
    auto [found, isNew] = library.glyphs.try_emplace(key(face, height, border, letter));
    Glyph& made = found->second;
    if (!isNew) {
        library.markUsed(made);
        return made;
    }
    if (auto& known = library.outlines[sizeKey(face, height)]; !contains(known, border))
        known.push_back(border);
    auto ahead = library.glyphWorkers.take(found->first);
    auto drawn = ahead ? std::move(*ahead) : library.rasterizer.draw(face, height, border, letter);
    made.region = library.addToPage(drawn);
    float k = 1 / library.pixels;
    auto w = static_cast<float>(drawn.w), h = static_cast<float>(drawn.h);
    made.box = {static_cast<float>(drawn.left) * k, (static_cast<float>(drawn.top) - h) * k, w * k, h * k};
    return made;
}

}
