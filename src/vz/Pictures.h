#pragma once
#include "vz/geometry.h"
#include <cstdint>
#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace vz {

/// Where a picture lies and how large it is shown.
struct Picture
{
    int page = -1; // several pictures share a page; a stand-in has none
    Rect area;     // on the page, in pixels
    Size size;     // in design points
    Rect shown;    // where the drawn part lies in that size: clear edges aren't stored
    Insets insets; // of a nine-patch, in points
};

struct Pixels
{
    int w = 0;
    int h = 0;
    std::vector<uint8_t> data; // red, green, blue, alpha
};

/// The game's pictures by the paths under which they are asked for. Draws nothing and needs no window.
class Pictures
{
public:
    static Pictures& get();

    /// Opens the index of a folder that the art build has made. Without one every picture is a stand-in.
    bool open(const std::string& folder);

    /// The picture that stands for the path, with or without "res/" and ending. What is missing is logged once
    /// and gives a plain stand-in; `has` only asks.
    const Picture& find(std::string_view path);
    bool has(std::string_view path);
    /// A picture that came from elsewhere: shown under the name of its file from now on. False when it can't be read.
    bool add(const std::string& file);
    const std::string& folder() const;

    /// The size of a page, in pixels.
    Size sizeOf(int page) const;
    /// Reads a page; an empty picture of one pixel if it is damaged.
    Pixels load(int page);
    /// Reads it aside; without pixels if it is damaged.
    std::future<Pixels> loadAside(int page);

private:
    struct Index;
    std::shared_ptr<Index> index_;
};

}
