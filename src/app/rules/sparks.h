#pragma once
#include "app/rules/dragons.h"
#include "app/rules/things.h"
#include <vector>

namespace table {
class ElementJewel;
class ElementSprite;
class ElementSpriteExtraAttr;
}

// What element spirits and their jewels are worth and what they can take, as screen and server both count it.

inline constexpr int64_t SPRITE_MAX_LEVEL = 100;

/// The grade at which each of its slots opens; 0 for one that is open.
std::vector<int64_t> slotsOf(const table::ElementSprite& sprite);

struct SpriteTalent
{
    const table::ElementSpriteExtraAttr* talent;
    int64_t needJewelGrade; // of all its jewels together
};
std::vector<SpriteTalent> talentsOf(const table::ElementSprite& sprite);

Gains gainsOf(const msg::ElementSpriteRecord& sprite);
Gains gainsOf(const msg::ElementJewelRecord& jewel);
/// The gains from a level of the book, from 1 on.
Gains bookGains(int64_t level);
/// The highest level of the book that a total of grades has reached.
int64_t bookLevel(int64_t totalGrade);

/// What is left of one that is taken apart; the same thing may stand there twice.
Prizes remainsOf(const msg::ElementSpriteRecord& sprite);
Prizes remainsOf(const msg::ElementJewelRecord& jewel);

/// What a jewel is worth to the one that swallows it.
int64_t worthOf(const msg::ElementJewelRecord& jewel);
/// How much it can take before it needs a better grade.
int64_t appetiteOf(const msg::ElementJewelRecord& jewel);
void feed(msg::ElementJewelRecord& jewel, int64_t experience);
