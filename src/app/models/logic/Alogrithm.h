#pragma once
#include "app/models/logic/Units.h"
#include <array>
#include <cmath>
#include <span>

namespace logic {

/// The random numbers of a fight. They come from a table of 64 values in the fight's input, so that everybody computes
/// the same fight.
class Alogrithm
{
public:
    static constexpr int URANDOM_MAX_SIZE = 64;
    static constexpr double URANDOM_SCALE = 10000;

    /// Draws new numbers if the table is empty or invalid. Returns false only for an invalid one.
    bool Init(std::span<const double> table);

    /// A number from 0 to 1, without 1. Runs through the values 1 to 63 again and again. The 64th is never used: with
    /// it, stored fights would go on differently when they are watched again.
    double random()
    {
        if (++current_ >= URANDOM_MAX_SIZE)
            current_ = 1;
        return urandom[current_ - 1] / URANDOM_SCALE;
    }
    /// A whole number from 0 to n - 1.
    double Intn(double n) { return std::floor(random() * n); }
    /// True with the given probability. A certain outcome uses no random number.
    bool Happen(double chance)
    {
        if (chance >= 1)
            return true;
        if (chance <= 0)
            return false;
        return Intn(URANDOM_SCALE) + 1 <= URANDOM_SCALE * chance;
    }
    /// Takes a random unit out of the list; null for an empty one.
    Unit* Sample(Units& units);
    /// A random index, always below n, even with an unusual table.
    size_t index(size_t n);

    int position() const { return current_; }

    std::array<double, URANDOM_MAX_SIZE> urandom{};

private:
    int current_ = 0;
};

}
