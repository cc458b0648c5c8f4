#include "vz/Pictures.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Workers.h"
#include "vz/language.h"
#include "vz/paths.h"
#include "vz/pictureKind.h"
#include "vz/unpack.h"
#include <SDL_image.h>
#include <atomic>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace vz {

struct Pictures::Index
{
    std::string folder;
    PathMap<Picture> pictures;
    PathMap<std::string> names;          // path -> picture
    PathMap<const Picture*> found;       // by paths that were looked up in `names` before
    std::string ending;                  // of the pictures that are shown instead of others
    std::vector<std::string> added;      // pictures from other files, each of which is a page of its own
    std::unordered_map<int, Size> sizes; // of pages

    const Picture* find(std::string_view path);
    void exchange(std::string_view ending);
    Picture standIn{-1, {}, {64, 64}, {0, 0, 64, 64}, {}};

    /// Pages are delivered as small WebP files, which take long to decode. Each is decoded once, on a thread or when it
    /// is first needed, and stored in a form that loads quickly.
    std::string unpacked; // the folder of the decoded pages; empty when they were delivered decoded
    std::atomic<bool> isOver = false;
    std::future<void> unpacking;

    ~Index() { isOver = true; }
    void addPicture(std::string_view line);
    void findUnpacked(std::string_view index);
    void unpackAll();
    Pixels read(int page) const;
};

namespace {

constexpr int FIRST_ADDED = 1'000'000; // number of the first page for an added file
constexpr float DENSITY = 2;           // pixels per point

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

/// Decodes a picture file that may come from anybody: its size is checked before any memory is taken for it.
Surface decode(const std::string& file)
{
    constexpr size_t FIRST = 1 << 20; // bytes; cameras write long metadata before the size
    Surface none(nullptr, SDL_FreeSurface);
    std::unique_ptr<SDL_RWops, int (*)(SDL_RWops*)> source(SDL_RWFromFile(file.c_str(), "rb"), SDL_RWclose);
    if (!source)
        return none;
    std::string first(FIRST, '\0');
    first.resize(SDL_RWread(source.get(), first.data(), 1, first.size()));
    SDL_RWseek(source.get(), 0, RW_SEEK_SET);
    auto kind = kindOfPicture(first);
    if (!kind) // an unknown format, or too large a picture
        return none;
    auto load = *kind == PictureKind::Png    ? IMG_LoadPNG_RW
                : *kind == PictureKind::Jpeg ? IMG_LoadJPG_RW
                                             : IMG_LoadWEBP_RW;
    return {load(source.get()), SDL_FreeSurface};
}

Surface read(const std::string& file)
{
    auto decoded = decode(file);
    return {decoded ? SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr, SDL_FreeSurface};
}

Pixels pixelsOf(const Surface& surface)
{
    if (!surface)
        return {};
    Pixels pixels{surface->w, surface->h, {}};
    auto rows = static_cast<const uint8_t*>(surface->pixels);
    for (int y = 0; y < surface->h; y++)
        pixels.data.insert(pixels.data.end(), rows + y * surface->pitch, rows + y * surface->pitch + surface->w * 4);
    return pixels;
}

std::string pagePath(const std::string& folder, int page)
{
    return folder + "/page_" + std::to_string(page);
}

std::string deliveredPagePath(const std::string& folder, int page)
{
    return pagePath(folder, page) + ".webp";
}

/// Reads the next number of a line with tab-separated fields.
float number(std::string_view& line)
{
    float value = 0;
    auto end = std::from_chars(line.data(), line.data() + line.size(), value).ptr;
    line.remove_prefix(std::min(line.size(), static_cast<size_t>(end - line.data()) + 1));
    return value;
}

/// Reads a line of the index, after the picture's name.
Picture readPicture(std::string_view line)
{
    Picture picture;
    picture.page = static_cast<int>(number(line));
    for (float* value : {&picture.area.x, &picture.area.y, &picture.area.w, &picture.area.h, &picture.size.w,
                         &picture.size.h, &picture.shown.x, &picture.shown.y, &picture.shown.w, &picture.shown.h,
                         &picture.insets.left, &picture.insets.top})
        *value = number(line);
    picture.insets.right = picture.insets.left;
    picture.insets.bottom = picture.insets.top;
    return picture;
}

}

void Pictures::Index::addPicture(std::string_view line)
{
    auto name = line.substr(0, line.find('\t'));
    Picture picture = readPicture(line.substr(std::min(name.size() + 1, line.size())));
    auto& size = sizes[picture.page]; // a page reaches as far as its pictures
    size = {std::max(size.w, picture.area.x + picture.area.w), std::max(size.h, picture.area.y + picture.area.h)};
    pictures[std::string(name)] = picture;
}

/// Exchanges pictures with this ending for those without. It happens in place, because effects that were shown before
/// still point to them.
void Pictures::Index::exchange(std::string_view ending)
{
    for (auto& [name, picture] : pictures)
        if (!ending.empty() && picture.page < FIRST_ADDED && name.ends_with(ending))
            std::swap(picture, pictures.at(name.substr(0, name.size() - ending.size())));
}

const Picture* Pictures::Index::find(std::string_view path)
{
    if (ending != pictureEnding) {
        exchange(ending); // back to how they were
        exchange(ending = pictureEnding);
    }
    path = normalizedPath(path);
    if (auto known = pictures.find(path); known != pictures.end())
        return &known->second;
    if (auto known = found.find(path); known != found.end())
        return known->second;
    auto name = findPath(names, path); // a key with a star at its end stands for many paths
    auto picture = name ? pictures.find(*name) : pictures.end();
    if (picture == pictures.end())
        return nullptr;
    return found.emplace(path, &picture->second).first->second;
}

/// Finds the folder of decoded pages for this version of the pictures, removes those of other versions, and starts to
/// decode.
void Pictures::Index::findUnpacked(std::string_view index)
{
    namespace fs = std::filesystem;
    auto& cache = Files::get().cache().path();
    if (!fs::exists(deliveredPagePath(folder, 0)) || cache.empty())
        return;
    auto all = fs::path(cache) / "pictures";
    unpacked = all / md5(index);
    std::error_code error;
    for (auto& edition : fs::directory_iterator(all, error))
        if (edition.path() != unpacked)
            fs::remove_all(edition.path(), error);
    fs::create_directories(unpacked, error);
    unpacking = std::async(std::launch::async, [this] { unpackAll(); });
}

void Pictures::Index::unpackAll()
{
    for (int page = 0; !isOver && std::filesystem::exists(deliveredPagePath(folder, page)); page++)
        if (!std::filesystem::exists(pagePath(unpacked, page)))
            read(page); // also stores the decoded page
}

Pixels Pictures::Index::read(int page) const
{
    auto pixels = unpack(pagePath(unpacked.empty() ? folder : unpacked, page));
    if (!pixels.data.empty())
        return pixels;
    pixels = pixelsOf(vz::read(deliveredPagePath(folder, page)));
    if (!pixels.data.empty() && !unpacked.empty())
        pack(pixels, pagePath(unpacked, page));
    return pixels;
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
    bool isOpen = folder == index_->folder && !index_->pictures.empty();
    if (isOpen)
        return true;
    static std::vector<std::shared_ptr<Index>> earlier; // never destroyed, because nodes may still point into them
    earlier.push_back(std::exchange(index_, std::make_shared<Index>()));
    index_->folder = folder;
    std::istringstream file(readFile(folder + "/index.tsv").value_or("")); // says where each picture is
    index_->findUnpacked(file.view());
    for (std::string line; std::getline(file, line);)
        index_->addPicture(line);
    std::ifstream names(folder + "/paths.tsv"); // says which picture the game's paths mean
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

bool Pictures::add(const std::string& file)
{
    bool isKnown = index_->pictures.contains(normalizedPath(file));
    if (isKnown)
        return true;
    auto surface = read(file);
    if (!surface)
        return false;
    auto w = static_cast<float>(surface->w), h = static_cast<float>(surface->h);
    Size size{w / DENSITY, h / DENSITY};
    int page = FIRST_ADDED + static_cast<int>(index_->added.size());
    index_->added.push_back(file);
    index_->sizes[page] = {w, h};
    index_->pictures[std::string(normalizedPath(file))] = {
        .page = page, .area = {0, 0, w, h}, .size = size, .shown = {0, 0, size.w, size.h}, .insets = {}};
    return true;
}

Size Pictures::sizeOf(int page) const
{
    return index_->sizes[page];
}

Pixels Pictures::load(int page)
{
    const Pixels TRANSPARENT{1, 1, {0, 0, 0, 0}};
    if (page >= FIRST_ADDED) {
        auto pixels = pixelsOf(read(index_->added[static_cast<size_t>(page - FIRST_ADDED)]));
        return pixels.data.empty() ? TRANSPARENT : pixels; // no error: an added file can vanish at any time
    }
    auto pixels = index_->read(page);
    if (!pixels.data.empty())
        return pixels;
    logError("The page {} of pictures is damaged", page);
    return TRANSPARENT;
}

std::future<Pixels> Pictures::loadAsync(int page)
{
    static Workers readers(4);
    if (page >= FIRST_ADDED)
        return readers.submitTask(
            [file = index_->added[static_cast<size_t>(page - FIRST_ADDED)]] { return pixelsOf(vz::read(file)); });
    return readers.submitTask([index = index_, page] { return index->read(page); });
}

}
