#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <functional>

/// Selects units by target code. The order of the units and of the random draws must not change: it is part of the
/// fight.
namespace logic {
namespace {

constexpr int FRONT = 0, BACK = 1; // rows

/// The order in which a unit looks for its opponents, by its column.
constexpr int FRONT_FIRST[3][6] = {{1, 2, 3, 4, 5, 6}, {2, 1, 3, 5, 4, 6}, {3, 2, 1, 6, 5, 4}};
constexpr int BACK_FIRST[3][6] = {{4, 1, 5, 2, 6, 3}, {5, 2, 4, 1, 6, 3}, {6, 3, 4, 1, 5, 2}};

/// Selects units of one team for one caster.
class TargetSelector
{
public:
    TargetSelector(Battle& battle, Team& team, Unit* source) : battle_(battle), team_(team), source_(source) {}

    Units choose(int kind);

private:
    template<class Test>
    Units living(Test test) const
    {
        Units found;
        for (Unit* unit : team_.units)
            if (unit && !unit->Died() && test(unit))
                found.push_back(unit);
        return found;
    }
    Units living() const
    {
        return living([](Unit*) { return true; });
    }
    Units livingOthers() const
    {
        return living([&](Unit* unit) { return unit != source_; });
    }
    Units livingInRow(int row) const
    {
        return living([&](Unit* unit) { return unit->row == row; });
    }
    Units rowOrOther(int row) const
    {
        Units found = livingInRow(row);
        return found.empty() ? livingInRow(1 - row) : found;
    }
    Units rowOrOtherWithoutSource(int row) const
    {
        const auto others = [&](int row) {
            return living([&](Unit* unit) { return unit->row == row && unit != source_; });
        };
        Units found = others(row);
        return found.empty() ? others(1 - row) : found;
    }
    Units column(int column) const
    {
        return living([&](Unit* unit) { return unit->col == column; });
    }

    Units first(const int (&places)[6]) const
    {
        for (int place : places)
            if (Unit* unit = team_.at(place); unit && !unit->Died())
                return {unit};
        return {};
    }
    Units selfOrOpposite() const;

    /// Up to so many living units. Those that pass the test come before the others.
    template<class Test>
    Units preferring(size_t count, Test test) const
    {
        Units found = living(test);
        for (Unit* other : living(std::not_fn(test)))
            found.push_back(other);
        found.keepFirst(count);
        return found;
    }

    /// Sorts the living units and keeps the first, or the last, of them.
    template<class Before>
    Units firstOf(size_t count, Before before) const
    {
        Units sorted = living();
        std::sort(sorted.begin(), sorted.end(), before);
        sorted.keepFirst(count);
        return sorted;
    }
    template<class Before>
    Units lastOf(size_t count, Before before) const
    {
        Units sorted = living();
        std::sort(sorted.begin(), sorted.end(), before);
        while (sorted.size() > count)
            sorted.take(0);
        return sorted;
    }

    /// The unit of greatest value in the front row, or in the back row when that is empty.
    template<class Value>
    Units greatestInFront(Value value) const
    {
        Units best;
        for (Unit* unit : rowOrOther(FRONT))
            if (best.empty() || value(unit) > value(best.front()))
                best = {unit};
        return best;
    }

    /// A random number from `least` to `most`.
    size_t countBetween(int least, int most)
    {
        const int drawn = whole(battle_.althm.Intn(most - least + 1)); // below 0 only with invalid random numbers
        return static_cast<size_t>(least + std::max(0, drawn));
    }
    Units drawSet(Units from, size_t count);
    Units sample(Units from, size_t count);
    Units mostAngerBackFirst(size_t count) const;
    Units drawColumn();
    Units facingColumn() const;
    Units withPartner();
    Units drawColumnOfOthers();
    Units besideMainTarget();

    static constexpr int RANDOM_COLUMN = 220;

    Battle& battle_;
    Team& team_;
    Unit* source_;
};

bool isMan(const Unit* unit)
{
    return unit->gender == GENDER_MAN;
}

double hp(const Unit* unit)
{
    return unit->Get(UNIT_ATTR_HP);
}

bool hasLessHp(const Unit* a, const Unit* b)
{
    const double shareA = a->Get(UNIT_ATTR_HP_PERCENT), shareB = b->Get(UNIT_ATTR_HP_PERCENT);
    if (shareA != shareB)
        return shareA < shareB;
    return hp(a) != hp(b) ? hp(a) < hp(b) : a->place < b->place;
}

bool hasMoreAttack(const Unit* a, const Unit* b)
{
    const double attackA = a->Get(UNIT_ATTR_ATTACK), attackB = b->Get(UNIT_ATTR_ATTACK);
    return attackA != attackB ? attackA > attackB : a->place < b->place;
}

bool hasMoreAnger(const Unit* a, const Unit* b)
{
    const double angerA = a->Get(UNIT_ATTR_ANGER), angerB = b->Get(UNIT_ATTR_ANGER);
    return angerA != angerB ? angerA > angerB : a->place < b->place;
}

/// Units without a skill have no use for anger, so they stand apart when units are sorted by it.
constexpr bool SKILLED_FIRST = true, SKILLED_LAST = false;

/// An order for sorting units. Those with a skill come first, or last, and are sorted by `before`. Those without one
/// are sorted by place.
template<class Before>
auto amongSkilled(bool skilledFirst, Before before)
{
    return [=](const Unit* a, const Unit* b) {
        const bool skilledA = a->spell(SPELL_INDEX_SKILL), skilledB = b->spell(SPELL_INDEX_SKILL);
        if (skilledA != skilledB)
            return skilledA == skilledFirst;
        return skilledA ? before(a, b) : a->place < b->place;
    };
}

bool isInBackWithMoreAnger(const Unit* a, const Unit* b)
{
    return a->row != b->row ? a->row > b->row : hasMoreAnger(a, b);
}

/// In the caster's own team, the caster itself. In the other team, the unit on the same place; if nobody lives there,
/// the first living one.
Units TargetSelector::selfOrOpposite() const
{
    if (source_->side == team_.side)
        return {source_};
    if (Unit* opposite = team_.at(source_->place); opposite && !opposite->Died())
        return {opposite};
    Units others = living();
    others.keepFirst(1);
    return others;
}

/// Draws units one after the other. Even when all are taken, their order is random.
Units TargetSelector::sample(Units from, size_t count)
{
    Units picked;
    while (picked.size() < count && !from.empty())
        picked.push_back(battle_.althm.Sample(from)); // takes a random unit out of `from`
    return picked;
}

/// Draws so many units. When there are no more than that, all stay in their order, and nothing is drawn.
Units TargetSelector::drawSet(Units from, size_t count)
{
    return from.size() <= count ? from : sample(from, count);
}

/// The units with the most anger, all from one row: from the back row if somebody there has a skill.
Units TargetSelector::mostAngerBackFirst(size_t count) const
{
    const Units sorted = firstOf(count, amongSkilled(SKILLED_FIRST, isInBackWithMoreAnger));
    Units sameRow;
    for (Unit* unit : sorted)
        if (unit->row == sorted.front()->row)
            sameRow.push_back(unit);
    return sameRow;
}

/// The first of these units in each column.
Units oneOfEachColumn(const Units& units)
{
    Units found;
    for (int col = 0; col < 3; ++col)
        if (const auto first = std::ranges::find(units, col, &Unit::col); first != units.end())
            found.push_back(*first);
    return found;
}

Units TargetSelector::drawColumn()
{
    Units columns = oneOfEachColumn(living());
    if (columns.empty()) {
        battle_.logBattleError("aim code {} sample error", RANDOM_COLUMN);
        return {};
    }
    return column(battle_.althm.Sample(columns)->col);
}

/// The whole column of the first unit that stands in the caster's way.
Units TargetSelector::facingColumn() const
{
    const Units facing = first(FRONT_FIRST[source_->col]);
    return facing.empty() ? facing : column(facing.front()->col);
}

/// The caster and a partner: the other unit of the caster's column, or a random one if the caster stands alone there.
/// Nobody if the caster is dead or has no partner.
Units TargetSelector::withPartner()
{
    const Units others = livingOthers();
    const auto beside = std::ranges::find(others, source_->col, &Unit::col);
    Unit* partner = beside != others.end() ? *beside : nullptr;
    if (!partner && !others.empty())
        partner = others[battle_.althm.index(others.size())];
    if (!partner || source_->Died())
        return {};
    return {partner, source_};
}

/// The living units of a random column, without the caster.
Units TargetSelector::drawColumnOfOthers()
{
    const Units columns = oneOfEachColumn(livingOthers());
    if (columns.empty())
        return {};
    // By the game's rules this uses a random number even if there is only one column, unlike `drawColumn`.
    const int col = columns[battle_.althm.index(columns.size())]->col;
    return living([&](Unit* unit) { return unit->col == col && unit != source_; });
}

/// Two random units that aren't the main target.
Units TargetSelector::besideMainTarget()
{
    constexpr int MAIN_TARGET = 1105;
    const Units main = battle_.Select(MAIN_TARGET, source_);
    if (main.size() != 1)
        return {};
    return drawSet(living([&](Unit* unit) { return unit != main.front(); }), 2);
}

/// `kind` is the last three digits of a target code from the data tables.
Units TargetSelector::choose(int kind)
{
    const size_t count = kind / 100; // where kinds differ only in the hundreds, these are the number of units
    switch (kind) {
    case 0:
        return {team_.leader};
    case 7:
        return living(isMan);
    case 8:
        return living([](Unit* unit) { return unit->gender == GENDER_WOMAN; });
    case 104:
        return selfOrOpposite();
    case 105:
        return first(FRONT_FIRST[source_->col]);
    case 106:
        return first(BACK_FIRST[source_->col]);
    case 111:
    case 211:
        return sample(rowOrOther(FRONT), count);
    case 113:
        return sample(rowOrOther(BACK), count);
    case 150:
    case 250:
    case 350:
        return firstOf(count, hasLessHp);
    case 151:
    case 251:
    case 351:
        return lastOf(count, hasLessHp);
    case 157:
    case 257:
    case 357:
        return preferring(count, isMan);
    case 158:
    case 258:
    case 358:
        return preferring(count, std::not_fn(isMan)); // women, and units whose input names no gender
    case 160:
    case 260:
    case 360:
        return firstOf(count, hasMoreAttack);
    case 162:
        return greatestInFront([](Unit* unit) { return unit->Get(UNIT_ATTR_ATTACK); });
    case 170:
        return greatestInFront([](Unit* unit) { return -hp(unit); });
    case 171:
        return greatestInFront(hp);
    case 180:
    case 280:
    case 380:
        return firstOf(count, amongSkilled(SKILLED_FIRST, hasMoreAnger));
    case 181:
    case 281:
    case 381:
        return lastOf(count, amongSkilled(SKILLED_LAST, hasMoreAnger));
    case 182:
    case 282:
    case 382:
        return mostAngerBackFirst(count);
    case 190:
    case 290:
    case 390:
        return drawSet(living(), count);
    case 191:
        return drawSet(living(), countBetween(1, 3));
    case 291:
        return drawSet(living(), countBetween(1, 2));
    case 391:
        return drawSet(living(), countBetween(2, 3));
    case 192:
    case 292:
    case 392:
        return drawSet(livingOthers(), count);
    case RANDOM_COLUMN:
        return drawColumn();
    case 224:
    case 324:
        return facingColumn();
    case 225:
        return withPartner();
    case 228:
        return drawColumnOfOthers();
    case 256:
        return besideMainTarget();
    case 311:
        return rowOrOther(FRONT);
    case 313:
        return rowOrOther(BACK);
    case 317:
        return rowOrOtherWithoutSource(FRONT);
    case 318:
        return rowOrOtherWithoutSource(BACK);
    case 998:
        return livingOthers();
    case 999:
        return living();
    default:
        battle_.logBattleError("target code {} not support", kind);
        return {};
    }
}

}

Units Battle::Select(int target_code, Unit* source)
{
    // A code such as 2104 consists of the side (2) and the kind (104).
    constexpr int KINDS = 1000, OWN_SIDE = 2, RANDOM_SIDE = 3; // all others mean the opponents
    const int kind = (target_code % KINDS + KINDS) % KINDS;    // positive for the negative codes of invalid rows, too
    const int sideCode = target_code / KINDS;
    int side = source->OtherSide();
    if (sideCode == OWN_SIDE) {
        side = source->side;
    } else if (sideCode == RANDOM_SIDE) {
        side = team_list[althm.index(2)]->side;
        const auto isOther = [&](Unit* unit) { return unit && unit != source && !unit->Died(); };
        if (side == source->side && std::ranges::none_of(team(side).units, isOther)) // it stands alone
            side = source->OtherSide();
    }
    return TargetSelector(*this, team(side), source).choose(kind);
}

}
