#pragma once
#include "app/models/logic/Units.h"
#include <array>
#include <cmath>
#include <span>

namespace logic {

/// The only source of chance in a fight: it replays the table of 64 values that came with the fight's input.
class Alogrithm
{
public:
    static constexpr int URANDOM_MAX_SIZE = 64;
    static constexpr double URANDOM_SCALE = 10000;

    /// False when a table was given that can't be used. Then, and without one, the clock fills it.
    bool Init(std::span<const double> table);

    /// From 0 up to, not including, 1. Values 1 to 63 come round and round; the 64th is never read.
    double random()
    {
        if (++current_ >= URANDOM_MAX_SIZE)
            current_ = 1;
        return urandom[current_ - 1] / URANDOM_SCALE;
    }
    /// A whole number from 0 to n - 1.
    double Intn(double n) { return std::floor(random() * n); }
    /// True with the given probability. Certain outcomes draw nothing.
    bool Happen(double chance)
    {
        if (chance >= 1)
            return true;
        if (chance <= 0)
            return false;
        return Intn(URANDOM_SCALE) + 1 <= URANDOM_SCALE * chance;
    }
    /// Takes one out of the list; a single one without a draw, none out of an empty list.
    Unit* Sample(Units& units);
    /// An index below n, whatever the table holds.
    size_t index(size_t n);

    int position() const { return current_; }

    std::array<double, URANDOM_MAX_SIZE> urandom{};

private:
    int current_ = 0;
};

}
