#include "vz/copies.h"
#include <algorithm>

namespace vz {

/// Mixes four pixels into one. The colour of each is weighed by its opacity, so that edges keep their colour.
static void mixPixels(const uint8_t* const (&four)[4], uint8_t* to)
{
    int cover = 0, sums[3]{}, plain[3]{}; // opacity; colours with their weights, and without
    for (auto pixel : four) {
        cover += pixel[3];
        for (int i = 0; i < 3; i++) {
            sums[i] += pixel[i] * pixel[3];
            plain[i] += pixel[i];
        }
    }
    for (int i = 0; i < 3; i++)
        // Where nothing is visible, the plain average.
        to[i] = static_cast<uint8_t>(cover ? (sums[i] + cover / 2) / cover : plain[i] / 4);
    to[3] = static_cast<uint8_t>((cover + 2) / 4);
}

Pixels halved(const Pixels& whole)
{
    // Each pixel is mixed from two in the upper and two in the lower row. At an odd edge the last ones count twice.
    Pixels half{(whole.w + 1) / 2, (whole.h + 1) / 2, {}};
    half.data.resize(static_cast<size_t>(half.w) * static_cast<size_t>(half.h) * 4);
    auto to = half.data.data();
    for (int y = 0; y < half.h; y++) {
        auto upper = whole.data.data() + static_cast<size_t>(y * 2) * static_cast<size_t>(whole.w) * 4;
        auto lower = y * 2 + 1 < whole.h ? upper + static_cast<size_t>(whole.w) * 4 : upper;
        for (int x = 0; x < half.w; x++, to += 4, upper += 8, lower += 8) {
            int right = x * 2 + 1 < whole.w ? 4 : 0;
            const uint8_t* const four[]{upper, upper + right, lower, lower + right};
            mixPixels(four, to);
        }
    }
    return half;
}

Pixels inGray(const Pixels& whole, const std::array<int, 4>& part)
{
    auto [left, top, w, h] = part;
    if (left < 0 || top < 0 || left + w > whole.w || top + h > whole.h)
        return {};
    Pixels gray{w, h, {}};
    gray.data.reserve(static_cast<size_t>(w) * static_cast<size_t>(h) * 4);
    for (int y = top; y < top + h; y++) {
        auto pixel =
            whole.data.data() + (static_cast<size_t>(y) * static_cast<size_t>(whole.w) + static_cast<size_t>(left)) * 4;
        for (int x = 0; x < w; x++, pixel += 4) {
            // The eye sees green as brightest, blue as darkest.
            int light = (pixel[0] * 77 + pixel[1] * 150 + pixel[2] * 29) >> 8;
            auto value = static_cast<uint8_t>(light * 4 / 5 + 20); // with less contrast
            gray.data.insert(gray.data.end(), {value, value, value, pixel[3]});
        }
    }
    return gray;
}

}
