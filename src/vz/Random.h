#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <random>

namespace vz {

inline uint64_t randomSeed()
{
    std::random_device device; // returns 32 bits at a time
    return uint64_t{device()} << 32 | device();
}

/// The random numbers of everything but fights. The same seed gives the same numbers. For a fixed sequence use a
/// separate `Random`.
class Random
{
public:
    explicit Random(uint64_t seed = randomSeed()) : engine_(seed) {}

    static Random& get()
    {
        static Random random;
        return random;
    }
    void seed(uint64_t seed) { engine_.seed(seed); }

    /// A whole number from `least` to `most`, both included.
    int64_t between(int64_t least, int64_t most)
    {
        if (most <= least)
            return least;
        uint64_t range = static_cast<uint64_t>(most) - static_cast<uint64_t>(least) + 1;
        if (range == 0) // all numbers of 64 bits: their count doesn't fit in `range`
            return static_cast<int64_t>(engine_());
        uint64_t limit = UINT64_MAX - UINT64_MAX % range; // beyond it some numbers would be more likely
        uint64_t drawn = engine_();
        while (drawn >= limit)
            drawn = engine_();
        return static_cast<int64_t>(static_cast<uint64_t>(least) + drawn % range);
    }
    /// From 0 to 1, without 1.
    double real() { return static_cast<double>(engine_() >> 11) * 0x1p-53; }
    template<class List>
    auto& oneOf(List& list)
    {
        return list[static_cast<size_t>(between(0, static_cast<int64_t>(std::size(list)) - 1))];
    }
    /// An iterator to a random entry, with probabilities in proportion to the weights; the end when all weights are 0.
    template<class List, class Weight>
    auto draw(List& list, Weight weightOf)
    {
        auto weight = [&](auto& one) { return static_cast<int64_t>(std::invoke(weightOf, one)); };
        int64_t all = 0;
        for (auto& one : list)
            all += weight(one);
        int64_t drawn = all > 0 ? between(1, all) : 0;
        // Each entry takes its weight off the drawn number. The one that brings it to 0 has been drawn.
        return std::find_if(std::begin(list), std::end(list),
                            [&](auto& one) { return all > 0 && (drawn -= weight(one)) <= 0; });
    }

private:
    std::mt19937_64 engine_;
};

}
