#include "vz/unpack.h"
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>
#include <webp/encode.h>

namespace fs = std::filesystem;

/// A page as small as it looks well: edges and skies stay soft, and what is clear stays clear.
static bool shrink(const fs::path& page, const fs::path& target)
{
    constexpr float QUALITY = 85;
    auto pixels = vz::unpack(page);
    if (pixels.data.empty())
        return false;
    uint8_t* bytes = nullptr;
    size_t size = WebPEncodeRGBA(pixels.data.data(), pixels.w, pixels.h, pixels.w * 4, QUALITY, &bytes);
    std::ofstream file(target, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes), static_cast<std::streamsize>(size));
    file.close();
    WebPFree(bytes);
    return size > 0 && file;
}

/// deliver ART FOLDER: the pictures that the build has made, as players download them.
int main(int count, char** arguments)
{
    if (count != 3)
        return std::fprintf(stderr, "deliver ART FOLDER\n"), 2;
    fs::path art = arguments[1], folder = arguments[2];
    fs::create_directories(folder);
    std::vector<fs::path> pages;
    for (auto& file : fs::directory_iterator(art)) {
        auto name = file.path().filename().string();
        if (name.starts_with("page_"))
            pages.push_back(file.path());
        else if (name == "index.tsv" || name == "paths.tsv" || name == "effects.tsv" || name == "rigs")
            fs::copy(file.path(), folder / name, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
    std::atomic<size_t> next = 0;
    std::atomic<bool> isDone = true;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        workers.emplace_back([&] {
            for (size_t k = next++; k < pages.size(); k = next++)
                if (!shrink(pages[k], folder / (pages[k].filename().string() + ".webp"))) {
                    std::fprintf(stderr, "%s can't be delivered\n", pages[k].c_str());
                    isDone = false;
                }
        });
    workers.clear();
    return isDone ? 0 : 1;
}
