#include "vz/Fonts.h"
#include "vz/Log.h"
#include <ft2build.h>
#include FT_ADVANCES_H
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <future>
#ifdef __linux__
#include <sys/mman.h>
#endif

namespace vz {

namespace {

constexpr int PAGE = 1024; // a new one has to come between two frames
constexpr const char* FILES[] = {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc",
                                 "/usr/share/fonts/opentype/noto/NotoSerifCJK-Bold.ttc"};
constexpr int TRADITIONAL_CHINESE = 3; // the face of the collection whose shapes Taiwan uses

uint64_t key(Face face, int size, int outline, char32_t letter)
{
    return uint64_t(letter) << 40 | uint64_t(face) << 32 | uint64_t(size) << 12 | uint64_t(outline);
}

/// The files are mapped, and nearly every letter lies on a page of its own, whose first touch takes longer than its
/// drawing.
void readAhead([[maybe_unused]] FT_Stream font)
{
#ifdef MADV_POPULATE_READ
    madvise(font->base, font->size, MADV_POPULATE_READ);
#endif
}

}

struct Fonts::Library
{
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    FT_Face faces[2]{};
    int sizes[2]{};
    SDL_Renderer* renderer = nullptr;
    float pixels = 1;

    std::vector<std::unique_ptr<Texture>> pages;
    int x = 0, y = 0, row = 0; // next free place on the last page
    std::unordered_map<uint64_t, Glyph> glyphs;
    std::unordered_map<uint64_t, float> advances; // at size 1
    std::future<void> readings[2];

    Library()
    {
        FT_Init_FreeType(&library);
        FT_Stroker_New(library, &stroker);
        for (int i = 0; i < 2; i++)
            if (FT_New_Face(library, FILES[i], TRADITIONAL_CHINESE, &faces[i]))
                logError("The font {} can't be opened", FILES[i]);
            else
                readings[i] = std::async(std::launch::async, readAhead, faces[i]->stream);
    }
    ~Library()
    {
        for (auto& reading : readings)
            if (reading.valid())
                reading.wait();
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }

    /// Sizes count in 64ths of a pixel.
    FT_Face sized(Face face, int size)
    {
        int i = static_cast<int>(face);
        if (faces[i] && sizes[i] != size) {
            FT_Set_Char_Size(faces[i], 0, size, 72, 72);
            sizes[i] = size;
        }
        return faces[i];
    }

    Region place(const FT_Bitmap& bitmap)
    {
        int w = static_cast<int>(bitmap.width), h = static_cast<int>(bitmap.rows);
        if (!renderer || !w || !h || w + 2 > PAGE || h + 2 > PAGE)
            return {};
        if (x + w + 2 > PAGE) {
            x = 0;
            y += row;
            row = 0;
        }
        if (pages.empty() || y + h + 2 > PAGE) {
            pages.push_back(std::make_unique<Texture>(renderer, PAGE, PAGE));
            x = y = row = 0;
        }
        auto pixels = pages.back()->change({x + 1, y + 1, w, h}); // with a clear edge around it
        for (int line = 0; line < h; line++, pixels += PAGE * 4)
            for (int i = 0; i < w; i++) {
                pixels[i * 4] = pixels[i * 4 + 1] = pixels[i * 4 + 2] = 255;
                pixels[i * 4 + 3] = bitmap.buffer[line * bitmap.pitch + i];
            }
        Region region{pages.back().get(), {float(x + 1), float(y + 1), float(w), float(h)}};
        x += w + 2;
        row = std::max(row, h + 2);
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
    version_++;
}

float Fonts::advance(Face face, float size, char32_t letter)
{
    auto [found, isNew] = library_->advances.try_emplace(key(face, 0, 0, letter), 1);
    if (isNew) {
        auto font = library_->faces[static_cast<int>(face)];
        FT_Fixed units = 0;
        if (font && !FT_Get_Advance(font, FT_Get_Char_Index(font, letter), FT_LOAD_NO_SCALE, &units))
            found->second = static_cast<float>(units) / font->units_per_EM;
    }
    return found->second * size;
}

const Fonts::Glyph& Fonts::glyph(Face face, float size, float outline, char32_t letter)
{
    auto& library = *library_;
    int fine = static_cast<int>(std::lround(size * library.pixels * 64));
    int width = static_cast<int>(std::lround(outline * library.pixels * 64));
    auto [found, isNew] = library.glyphs.try_emplace(key(face, fine, width, letter));
    Glyph& made = found->second;
    if (!isNew)
        return made;
    auto font = library.sized(face, fine);
    if (!font || FT_Load_Char(font, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP))
        return made;
    FT_Glyph glyph;
    if (FT_Get_Glyph(font->glyph, &glyph))
        return made;
    if (width > 0) {
        FT_Stroker_Set(library.stroker, width, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&glyph, library.stroker, false, true);
    }
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        auto drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        made.region = library.place(drawn->bitmap);
        float k = 1 / library.pixels;
        auto w = static_cast<float>(drawn->bitmap.width), h = static_cast<float>(drawn->bitmap.rows);
        made.box = {static_cast<float>(drawn->left) * k, (static_cast<float>(drawn->top) - h) * k, w * k, h * k};
    }
    FT_Done_Glyph(glyph);
    return made;
}

}
