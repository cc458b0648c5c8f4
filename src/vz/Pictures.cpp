#include "vz/Pictures.h"
#include "vz/Log.h"
#include <SDL.h>
#include <SDL_image.h>
#include <charconv>
#include <fstream>
#include <lz4.h>

namespace vz {

struct Pictures::Index
{
    struct Hash
    {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    template<class T>
    using Map = std::unordered_map<std::string, T, Hash, std::equal_to<>>;

    std::string folder;
    Map<Picture> pictures;
    Map<std::string> names; // path -> picture; a star at the end of a path stands for whatever follows

    const Picture* find(std::string_view path);
    Picture standIn{-1, {}, {64, 64}, {0, 0, 64, 64}, {}};
};

namespace {

constexpr int LARGEST_PAGE = 8192;

/// "res/image/common/btn/close.png" and "image/common/btn/close" mean one picture.
std::string_view bare(std::string_view path)
{
    if (path.starts_with("res/"))
        path.remove_prefix(4);
    for (std::string_view ending : {".png", ".jpg"})
        if (path.ends_with(ending))
            path.remove_suffix(ending.size());
    return path;
}

/// The next number of a line whose fields are parted by tabs.
float number(std::string_view& line)
{
    float value = 0;
    auto end = std::from_chars(line.data(), line.data() + line.size(), value).ptr;
    line.remove_prefix(std::min(line.size(), static_cast<size_t>(end - line.data()) + 1));
    return value;
}

}

const Picture* Pictures::Index::find(std::string_view path)
{
    path = bare(path);
    if (auto known = pictures.find(path); known != pictures.end())
        return &known->second;
    auto name = names.find(path);
    std::string start(path);
    while (name == names.end() && !start.empty()) {
        name = names.find(start + '*');
        start.pop_back();
    }
    if (name == names.end())
        return nullptr;
    auto picture = pictures.find(name->second);
    if (picture == pictures.end())
        return nullptr;
    return &pictures.emplace(path, Picture(picture->second)).first->second;
}

Pictures& Pictures::get()
{
    static Pictures pictures;
    if (!pictures.index_)
        pictures.index_ = std::make_shared<Index>();
    return pictures;
}

bool Pictures::open(const std::string& folder)
{
    index_->folder = folder;
    std::ifstream file(folder + "/index.tsv");
    for (std::string whole; std::getline(file, whole);) {
        std::string_view line = whole;
        auto tab = std::min(line.find('\t'), line.size());
        std::string name(line.substr(0, tab));
        line.remove_prefix(std::min(tab + 1, line.size()));
        Picture picture;
        picture.page = static_cast<int>(number(line));
        for (float* value : {&picture.area.x, &picture.area.y, &picture.area.w, &picture.area.h, &picture.size.w,
                             &picture.size.h, &picture.shown.x, &picture.shown.y, &picture.shown.w, &picture.shown.h,
                             &picture.insets.left, &picture.insets.top})
            *value = number(line);
        picture.insets.right = picture.insets.left;
        picture.insets.bottom = picture.insets.top;
        index_->pictures[std::move(name)] = picture;
    }
    std::ifstream names(folder + "/paths.tsv");
    for (std::string line; std::getline(names, line);)
        if (auto tab = line.find('\t'); tab != std::string::npos)
            index_->names[line.substr(0, tab)] = line.substr(tab + 1);
    if (index_->pictures.empty())
        logError("No pictures in {}", folder);
    return !index_->pictures.empty();
}

const std::string& Pictures::folder() const
{
    return index_->folder;
}

bool Pictures::has(std::string_view path)
{
    return index_->find(path);
}

const Picture& Pictures::find(std::string_view path)
{
    if (auto found = index_->find(path))
        return *found;
    logOnce(fmt::format("No picture {}", path));
    return index_->standIn;
}

Pixels Pictures::load(int page)
{
    const Pixels damaged{1, 1, {0, 0, 0, 0}};
    std::string path = index_->folder + "/page_" + std::to_string(page);
    if (std::ifstream packed(path + ".lz4", std::ios::binary); packed) {
        std::string bytes{std::istreambuf_iterator<char>(packed), {}};
        int32_t size[2]{};
        if (bytes.size() > sizeof size)
            std::memcpy(size, bytes.data(), sizeof size);
        if (size[0] <= 0 || size[1] <= 0 || size[0] > LARGEST_PAGE || size[1] > LARGEST_PAGE) {
            logError("The page {} of pictures is damaged", page);
            return damaged;
        }
        Pixels pixels{size[0], size[1], std::vector<uint8_t>(static_cast<size_t>(size[0]) * size[1] * 4)};
        int length =
            LZ4_decompress_safe(bytes.data() + sizeof size, reinterpret_cast<char*>(pixels.data.data()),
                                static_cast<int>(bytes.size() - sizeof size), static_cast<int>(pixels.data.size()));
        if (length != static_cast<int>(pixels.data.size())) {
            logError("The page {} of pictures is damaged", page);
            return damaged;
        }
        return pixels;
    }
    SDL_Surface* loaded = IMG_Load((path + ".jpg").c_str());
    SDL_Surface* surface = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
    SDL_FreeSurface(loaded);
    if (!surface) {
        logError("The page {} of pictures can't be read", page);
        return damaged;
    }
    Pixels pixels{surface->w, surface->h, {}};
    pixels.data.resize(static_cast<size_t>(surface->w) * surface->h * 4);
    for (int y = 0; y < surface->h; y++)
        std::copy_n(static_cast<const uint8_t*>(surface->pixels) + static_cast<size_t>(y) * surface->pitch,
                    surface->w * 4, &pixels.data[static_cast<size_t>(y) * surface->w * 4]);
    SDL_FreeSurface(surface);
    return pixels;
}

}
