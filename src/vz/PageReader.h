#pragma once
#include "vz/Pictures.h"
#include <future>
#include <map>
#include <set>

namespace vz {

/// Reads the pages of pictures while a screen is being built, so that they are there when it is first drawn.
class PageReader
{
public:
    /// Pages with a higher number are files that came from elsewhere.
    static constexpr int LAST = 999'999;

    static PageReader& get();

    /// Without a window nothing is read before it is asked for.
    void begin(bool hasWindow);
    void expect(int page);
    /// Waits for it where that is still needed. No pixels when it is damaged.
    Pixels take(int page);
    /// The window has it no longer.
    void drop(int page) { taken_.erase(page); }
    /// What nobody has taken.
    void dropExpected() { expected_.clear(); }

private:
    bool hasWindow_ = false;
    std::map<int, std::future<Pixels>> expected_;
    std::set<int> taken_;
};

}
