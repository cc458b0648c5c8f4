#pragma once
#include "vz/geometry.h"
#include <cstdint>
#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace vz {

/// A picture of the game: its place on a page, and its size on the screen.
struct Picture
{
    int page = -1; // several pictures share a page; -1 for the placeholder
    Rect area;     // on the page, in pixels
    Size size;     // in design points
    Rect shown;    // the part of `size` that is stored: transparent edges are cut off
    Insets insets; // of a nine-patch, in points
};

struct Pixels
{
    int w = 0;
    int h = 0;
    std::vector<uint8_t> data; // red, green, blue, alpha
};

/// The game's pictures by path. Draws nothing and needs no window.
class Pictures
{
public:
    static Pictures& get();

    /// Reads the index of a folder of built pictures. Without one every picture is a placeholder.
    bool open(const std::string& folder);

    /// The picture for a path, with or without "res/" and extension. A missing one is logged once and shown as a
    /// placeholder; `has` checks without logging.
    const Picture& find(std::string_view path);
    bool has(std::string_view path);
    /// Adds a picture file from elsewhere, such as a download, under its file name. False when it can't be read.
    bool add(const std::string& file);
    const std::string& folder() const;

    /// The size of a page, in pixels.
    Size sizeOf(int page) const;
    /// Reads a page. A damaged one becomes a single transparent pixel.
    Pixels load(int page);
    /// Reads a page on a thread. A damaged one has no pixels: call `load` then, which reports it.
    std::future<Pixels> loadAsync(int page);

private:
    struct Index;
    std::shared_ptr<Index> index_;
};

}
