#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/dragonsoul/steps.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/protocol.h"
#include "app/rules/spirit.h"
#include "table/dragonsoul.pb.h"
#include "table/spirit.pb.h"

namespace {

/// `operation` is the number of the field that says what has happened.
bool isRemoved(const FieldValues& fields, int operation)
{
    auto found = fields.find(operation);
    return found != fields.end() && found->second == OPTION::REMOVE;
}

/// Changes, adds or removes a record, depending on the operation field.
template<class Record, size_t COUNT>
void applyDelta(std::map<int64_t, Record>& records, const msg::NotificationDelta& delta,
                void (Record::*const (&setters)[COUNT])(int64_t), int operation)
{
    if (isRemoved(readFields(delta, COUNT), operation)) {
        records.erase(delta.refer());
        return;
    }
    auto& record = records[delta.refer()];
    record.set_id(delta.refer());
    copyFields(delta, record, setters);
}

}

/// Called before each change of a spirit. Keeps in `spiritsBefore` a copy of all spirits as they are before it, so that
/// after an upgrade the screen can show what the spirit has gained.
void RoleModel::updateSpiritsBefore(int64_t spiritToChange)
{
    auto lastChanged = std::exchange(state_.lastChangedSpirit, spiritToChange);
    if (!lastChanged) { // the first change since all spirits were loaded
        state_.spiritsBefore = state_.spirits;
        return;
    }
    // The copy only lacks the last change, so copying that one spirit brings it up to date.
    if (auto changed = state_.spirits.find(*lastChanged); changed != state_.spirits.end())
        state_.spiritsBefore[*lastChanged] = changed->second;
    else
        state_.spiritsBefore.erase(*lastChanged);
}

static void setFields(msg::ElementSpriteRecord& spirit, const FieldValues& fields)
{
    for (auto& [field, value] : fields) {
        if (field == proto::ELEMENT_SPRITE_ENTRY)
            spirit.set_entry(value);
        else if (field == proto::ELEMENT_SPRITE_HERO)
            spirit.set_hero_entry(value);
        else if (field == proto::ELEMENT_SPRITE_LEVEL)
            spirit.set_level(value);
        else if (field >= proto::ELEMENT_SPRITE_HOLE1) {
            while (spirit.holes_size() < SPIRIT_HOLES)
                spirit.add_holes(0);
            spirit.set_holes(field - proto::ELEMENT_SPRITE_HOLE1, value);
        }
    }
}

/// Adds, changes or removes a spirit. `heroSpirits` lists the spirits of each hero, and is kept up to date.
void RoleModel::elementSpriteChanged(const Delta& delta)
{
    int64_t id = delta.refer();
    updateSpiritsBefore(id);
    auto fields = readFields(delta, proto::ELEMENT_SPRITE_HOLE8 + 1);
    auto takeFrom = [&](int64_t hero) {
        if (auto spirits = state_.heroSpirits.find(hero); spirits != state_.heroSpirits.end())
            std::erase(spirits->second, id);
    };
    if (isRemoved(fields, proto::ELEMENT_SPRITE_OP)) {
        if (auto gone = state_.spirits.extract(id))
            takeFrom(gone.mapped().hero_entry());
        return;
    }
    auto& spirit = state_.spirits[id];
    spirit.set_id(id);
    int64_t heroBefore = spirit.hero_entry();
    setFields(spirit, fields);
    if (spirit.hero_entry() == heroBefore)
        return;
    takeFrom(heroBefore);
    if (spirit.hero_entry())
        state_.heroSpirits[spirit.hero_entry()].push_back(id);
}

/// The setters are in the order of the fields. The first two are the operation and the id.
void RoleModel::elementJewelChanged(const Delta& delta)
{
    using Jewel = msg::ElementJewelRecord;
    constexpr void (Jewel::*SETTERS[])(int64_t) = {nullptr,
                                                   nullptr,
                                                   &Jewel::set_entry,
                                                   &Jewel::set_hero_entry,
                                                   &Jewel::set_position,
                                                   &Jewel::set_exp,
                                                   &Jewel::set_sprite_id};
    applyDelta(state_.jewels, delta, SETTERS, proto::ELEMENT_JEWEL_OP);
}

/// The setters are in the order of the fields. The first two are the operation and the id.
void RoleModel::dragonCrystalChanged(const Delta& delta)
{
    using Crystal = msg::DragonCrystalRecord;
    constexpr void (Crystal::*SETTERS[])(int64_t) = {nullptr,
                                                     nullptr,
                                                     &Crystal::set_entry,
                                                     &Crystal::set_position,
                                                     &Crystal::set_level_exp,
                                                     &Crystal::set_level,
                                                     &Crystal::set_star_exp,
                                                     &Crystal::set_star_level};
    applyDelta(state_.crystals, delta, SETTERS, proto::DRAGON_CRYSTAL_OP);
}

std::vector<const msg::ElementSpriteRecord*> RoleModel::getHeroElementSprites(int64_t hero) const
{
    std::vector<const msg::ElementSpriteRecord*> carried;
    if (auto ids = state_.heroSpirits.find(hero); ids != state_.heroSpirits.end())
        for (int64_t id : ids->second)
            carried.push_back(&state_.spirits.at(id));
    return carried;
}

std::map<int64_t, const msg::ElementJewelRecord*> RoleModel::getSpriteElementJewels(int64_t spirit) const
{
    std::map<int64_t, const msg::ElementJewelRecord*> holes;
    for (auto& [id, jewel] : state_.jewels)
        if (spirit && jewel.sprite_id() == spirit && jewel.position())
            holes[jewel.position()] = &jewel;
    return holes;
}

int64_t RoleModel::getSpriteAbility(const msg::ElementSpriteRecord& spirit) const
{
    auto base = app.configUtils->getSpiritInfoById(spirit.entry());
    if (!base)
        return 0;
    auto level = app.configUtils->getSpiritLevelInfo(base->kind(), base->quality(), spirit.level());
    return static_cast<int64_t>(base->suggest_ability_grade_part()) +
           (level ? static_cast<int64_t>(level->suggest_ability_level_part()) : 0);
}

/// Notes in which hole of the dragon soul a crystal is now; 0: in none.
void RoleModel::setDragonCrystalChanged(int64_t hole, int64_t crystal)
{
    auto found = state_.crystals.find(crystal);
    if (found != state_.crystals.end()) // there is no crystal 0, which stands for an empty hole
        found->second.set_position(hole);
}

/// Whether the dragon soul's icon wears a red dot ("red pot"): a soul can be upgraded, or a crystal that lies in a
/// hole.
bool RoleModel::getDragonSoulRedPot() const
{
    if (state_.dragonSouls.empty())
        return false; // there are no holes, whatever a faulty server says about the crystals
    auto canUpgradeCrystal = [&](auto& each) {
        auto& crystal = each.second;
        bool isInHole = crystal.position() != 0;
        return isInHole && (canLevelUpCrystal(*this, crystal) || canStarUpCrystal(*this, crystal));
    };
    return std::ranges::any_of(state_.dragonSouls, [&](auto& each) { return canUpgradeSoul(*this, each.second); }) ||
           std::ranges::any_of(state_.crystals, canUpgradeCrystal);
}
