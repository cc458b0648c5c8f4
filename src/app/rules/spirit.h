#pragma once
#include "app/rules/displayInfo.h"
#include "app/rules/dragonsoul.h"
#include <vector>

namespace table {
class ElementJewel;
class ElementSprite;
class ElementSpriteExtraAttr;
}

// Rules of element spirits and their jewels that client and server share.

inline constexpr int64_t SPRITE_MAX_LEVEL = 100;
inline constexpr int SPIRIT_HOLES = 8; // for jewels

/// The grade at which each slot opens; 0 for slots that are always open.
std::vector<int64_t> slotsOf(const table::ElementSprite& spirit);

struct SpiritTalent
{
    const table::ElementSpriteExtraAttr* talent;
    int64_t needJewelGrade; // the sum of its jewels' grades
};
std::vector<SpiritTalent> talentsOf(const table::ElementSprite& spirit);

AttributeBonuses bonusesOf(const msg::ElementSpriteRecord& spirit);
AttributeBonuses bonusesOf(const msg::ElementJewelRecord& jewel);
/// The bonuses of a level of the spirit book, from 1.
AttributeBonuses bookBonuses(int64_t level);
int64_t bookLevel(int64_t totalGrade);

/// What the player gets for taking one apart. The same item may be listed twice.
Prizes refundFor(const msg::ElementSpriteRecord& spirit);
Prizes refundFor(const msg::ElementJewelRecord& jewel);

/// The experience that another jewel gains when this one is used up for it.
int64_t experienceFrom(const msg::ElementJewelRecord& jewel);
/// How much experience it can take before it needs a better grade.
int64_t experienceRoom(const msg::ElementJewelRecord& jewel);
void addExperience(msg::ElementJewelRecord& jewel, int64_t experience);
