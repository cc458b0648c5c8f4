#include "vz/unpack.h"
#include <SDL.h>
#include <SDL_image.h>
#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

/// pack LIST FOLDER: lays the pictures of the list on pages, those of one group together, and writes index.tsv.
/// A page is stored so that it opens in a few milliseconds.

namespace {

/// Small, since whoever shows one picture of a page has to wait for all of it. What every screen needs lies on one, so
/// that the card needn't change between them.
constexpr int PAGE = 1024, SHARED_PAGE = 2304;
constexpr const char* SHARED = "ui";
/// Smaller copies of a page put up to four pixels each way together: none of them may hold two pictures.
constexpr int CELL = 4;
constexpr int EDGE = 2;            // of the clear pixels round a picture, so that it's smooth when it is turned
constexpr int ALONE = 1000 * 1000; // a picture with more pixels has a page of its own

struct Picture
{
    std::string name, file, group;
    double zoom = 1;
    std::string insets;
    double beyond = 0;                     // points that its drawing reaches over its edge
    int w = 0, h = 0;                      // whole
    int left = 0, top = 0, tw = 0, th = 0; // without its clear edges
    std::vector<uint32_t> pixels;          // of the trimmed part
    int page = -1, x = 0, y = 0;
};

/// Clear pixels beside coloured ones get their colour: else an edge that is drawn between two pixels turns dark.
void colorEdges(Picture& picture)
{
    if (std::ranges::find(picture.pixels, 0u) == picture.pixels.end())
        return;
    for (int round = 0; round < EDGE; round++) {
        auto before = picture.pixels;
        for (int y = 0; y < picture.th; y++) {
            for (int x = 0; x < picture.tw; x++) {
                if (before[static_cast<size_t>(y) * picture.tw + x])
                    continue;
                std::array<uint32_t, 3> sum{};
                uint32_t colored = 0;
                for (auto [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}}) {
                    int nx = x + dx, ny = y + dy;
                    if (nx < 0 || ny < 0 || nx >= picture.tw || ny >= picture.th)
                        continue;
                    uint32_t near = before[static_cast<size_t>(ny) * picture.tw + nx];
                    if (!near)
                        continue;
                    colored++;
                    for (size_t i = 0; i < sum.size(); i++)
                        sum[i] += near >> (8 * i) & 0xff;
                }
                if (colored)
                    picture.pixels[static_cast<size_t>(y) * picture.tw + x] =
                        sum[0] / colored | sum[1] / colored << 8 | sum[2] / colored << 16;
            }
        }
    }
}

bool read(Picture& picture, bool trims)
{
    SDL_Surface* loaded = IMG_Load(picture.file.c_str());
    if (!loaded)
        return false;
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(loaded);
    picture.w = surface->w;
    picture.h = surface->h;
    auto pixel = [&](int x, int y) {
        return reinterpret_cast<const uint32_t*>(static_cast<const uint8_t*>(surface->pixels) +
                                                 static_cast<size_t>(y) * surface->pitch)[x];
    };
    int x0 = surface->w, y0 = surface->h, x1 = -1, y1 = -1;
    for (int y = 0; y < surface->h; y++) {
        for (int x = 0; x < surface->w; x++) {
            uint32_t alpha = pixel(x, y) >> 24;
            if (alpha == 0)
                continue;
            x0 = std::min(x0, x), y0 = std::min(y0, y), x1 = std::max(x1, x), y1 = std::max(y1, y);
        }
    }
    if (!trims || x1 < 0)
        x0 = y0 = 0, x1 = surface->w - 1, y1 = surface->h - 1;
    x0 = std::max(0, x0 - EDGE), x1 = std::min(surface->w - 1, x1 + EDGE);
    y0 = std::max(0, y0 - EDGE), y1 = std::min(surface->h - 1, y1 + EDGE);
    picture.left = x0, picture.top = y0, picture.tw = x1 - x0 + 1, picture.th = y1 - y0 + 1;
    int beyond = static_cast<int>(std::lround(picture.beyond * picture.zoom));
    picture.w -= 2 * beyond, picture.h -= 2 * beyond;
    picture.left -= beyond, picture.top -= beyond;
    picture.pixels.reserve(static_cast<size_t>(picture.tw) * picture.th);
    for (int y = y0; y <= y1; y++)
        for (int x = x0; x <= x1; x++)
            picture.pixels.push_back(pixel(x, y));
    SDL_FreeSurface(surface);
    colorEdges(picture);
    return true;
}

/// Calls the function for each element, on all cores.
template<class T, class Function>
void forEachInParallel(std::vector<T>& all, Function function)
{
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        workers.emplace_back([&] {
            for (size_t k = next++; k < all.size(); k = next++)
                function(all[k], k);
        });
}

struct Page
{
    int w = 0, h = 0;
    std::vector<Picture*> pictures;
};

/// Where the next picture may begin after one that ends here: a clear cell lies between them.
int nextStart(int end)
{
    return (end + CELL - 1) / CELL * CELL + CELL;
}

/// Places the pictures of a group on pages, in rows, the highest first.
void layOut(std::vector<Picture*>& group, int side, std::vector<Page>& pages)
{
    std::ranges::sort(group, [](auto a, auto b) { return a->th != b->th ? a->th > b->th : a->name < b->name; });
    int x = 0, y = 0, shelf = 0;
    Page* page = nullptr;
    for (auto picture : group) {
        if (picture->tw * picture->th > ALONE || picture->tw > side || picture->th > side) {
            pages.push_back({picture->tw, picture->th, {picture}});
            picture->page = static_cast<int>(pages.size()) - 1;
            page = nullptr;
            continue;
        }
        if (page && x + picture->tw > side) {
            x = 0;
            y = nextStart(y + shelf);
            shelf = 0;
        }
        if (!page || y + picture->th > side) {
            pages.push_back({});
            page = &pages.back();
            x = y = shelf = 0;
        }
        picture->page = static_cast<int>(page - pages.data());
        picture->x = x;
        picture->y = y;
        shelf = std::max(shelf, picture->th);
        page->w = std::max(page->w, x + picture->tw);
        x = nextStart(x + picture->tw);
        page->h = std::max(page->h, y + picture->th);
        page->pictures.push_back(picture);
    }
}

bool write(const Page& page, const std::string& file)
{
    vz::Pixels pixels{page.w, page.h, std::vector<uint8_t>(static_cast<size_t>(page.w) * page.h * 4)};
    for (auto picture : page.pictures)
        for (int y = 0; y < picture->th; y++)
            std::memcpy(&pixels.data[(static_cast<size_t>(picture->y + y) * page.w + picture->x) * 4],
                        &picture->pixels[static_cast<size_t>(y) * picture->tw], static_cast<size_t>(picture->tw) * 4);
    constexpr int EFFORT = 6;
    return vz::pack(pixels, file, EFFORT);
}

}

int main(int count, char** arguments)
{
    if (count != 3)
        return std::fprintf(stderr, "pack LIST FOLDER\n"), 2;
    std::string folder = arguments[2];
    std::vector<Picture> pictures;
    std::ifstream list(arguments[1]);
    for (std::string line; std::getline(list, line);) {
        std::istringstream fields(line);
        Picture picture;
        std::string zoom, x, y, beyond;
        std::getline(fields, picture.name, '\t');
        std::getline(fields, picture.file, '\t');
        std::getline(fields, picture.group, '\t');
        std::getline(fields, zoom, '\t');
        std::getline(fields, x, '\t');
        std::getline(fields, y, '\t');
        std::getline(fields, beyond, '\t');
        picture.zoom = std::stod(zoom);
        picture.insets = x + '\t' + y;
        picture.beyond = std::stod(beyond);
        pictures.push_back(std::move(picture));
    }
    std::atomic<bool> areAllRead = true;
    forEachInParallel(pictures, [&](Picture& picture, size_t) {
        if (read(picture, picture.insets == "0\t0"))
            return;
        std::fprintf(stderr, "%s can't be read\n", picture.file.c_str());
        areAllRead = false;
    });
    if (!areAllRead)
        return 1;
    std::map<std::string, std::vector<Picture*>> groups;
    for (auto& picture : pictures)
        groups[picture.group].push_back(&picture);
    std::vector<Page> pages;
    pages.reserve(pictures.size() + groups.size());
    for (auto& [name, group] : groups)
        layOut(group, name == SHARED ? SHARED_PAGE : PAGE, pages);
    for (auto& old : std::filesystem::directory_iterator(folder))
        if (old.path().filename().string().starts_with("page_"))
            std::filesystem::remove(old.path());
    std::atomic<bool> areAllWritten = true;
    forEachInParallel(pages, [&](const Page& page, size_t i) {
        if (!write(page, folder + "/page_" + std::to_string(i)))
            areAllWritten = false;
    });
    if (!areAllWritten)
        return 1;

    // name, page, place on it, size in points, where the trimmed part lies in that, borders
    std::ofstream index(folder + "/index.tsv");
    for (auto& p : pictures)
        index << p.name << '\t' << p.page << '\t' << p.x << '\t' << p.y << '\t' << p.tw << '\t' << p.th << '\t'
              << p.w / p.zoom << '\t' << p.h / p.zoom << '\t' << p.left / p.zoom << '\t'
              << (p.h - p.top - p.th) / p.zoom << '\t' << p.tw / p.zoom << '\t' << p.th / p.zoom << '\t' << p.insets
              << '\n';
}
