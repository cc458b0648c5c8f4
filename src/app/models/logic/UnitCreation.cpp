#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

/// Creates units: from a player's record, from an npc's rows, or by summoning.
namespace logic {

/// Lets the unit stand in its own place, `def_px` and `def_py`. A move leads from `px0` and `py0` to `px` and `py`, so
/// without one all are the same.
void Unit::ResetPos()
{
    constexpr double FRONT = 1500, BACK = 2500; // distances of the rows from the middle of the board
    constexpr double NEIGHBOUR = 1000;          // distance of two units in a row
    def_px = (side == SIDE_ATTACKER ? -1 : 1) * (row == 0 ? FRONT : BACK);
    def_py = (1 - col) * NEIGHBOUR;
    px = px0 = def_px;
    py = py0 = def_py;
}

/// Places 1 to 3 are the front row, 4 to 6 the back row.
void Unit::setPlace(int place, int side)
{
    this->place = place;
    this->side = side;
    row = (place - 1) / 3;
    col = (place - 1) % 3;
    ResetPos();
}

std::string Unit::Validate() const
{
    if (Get(UNIT_ATTR_MAX_HP) > 0 && Get(UNIT_ATTR_HP) > 0)
        return {};
    battle->logBattleError("unit invalid: {} max hp <= 0", refer);
    return "unit hp=0";
}

/// Null for entry 0, and for a missing spell, which is logged with the text `missing`.
SpellInfo* Unit::learn(const SpellPair& spell, const char* missing)
{
    if (spell.entry == 0)
        return nullptr;
    SpellInfo* known = battle->GetSpellInfo(spell.entry, spell.level);
    if (!known)
        battle->logBattleError(fmt::runtime(missing), spell.entry);
    return known;
}

/// The slot for players' spells of a class; 0 for a class without one, such as passive spells.
static int slotOf(int spellClass)
{
    switch (spellClass) {
    case SPELL_CLASS_SKILL:
        return SPELL_INDEX_SKILL;
    case SPELL_CLASS_SUPER:
        return SPELL_INDEX_SUPER;
    case SPELL_CLASS_AUX:
        return SPELL_INDEX_AUX;
    default:
        return 0;
    }
}

/// False for the number of an invalid row.
static bool isSpellClass(int number)
{
    switch (number) {
    case SPELL_CLASS_GOD:
    case SPELL_CLASS_SKILL:
    case SPELL_CLASS_AUX:
    case SPELL_CLASS_PAS:
    case SPELL_CLASS_SUPER:
    case SPELL_CLASS_AUREOLE:
    case SPELL_CLASS_STRIKE:
        return true;
    default:
        return false;
    }
}

/// Aux spells before the fight go to `bfspells`, others into one of the unit's three slots. An npc's row says which one
/// (`listedSlot`); for players, where this is 0, the class of the spell decides.
void Unit::assignToSlot(SpellInfo* spell, int listedSlot)
{
    if (!spell || !isSpellClass(spell->clas))
        return;
    const bool isAux = spell->clas == SPELL_CLASS_AUX;
    if (isAux && isCastBeforeFight(spell->trigger))
        return bfspells.push_back(spell);
    const int slot = listedSlot ? listedSlot : slotOf(spell->clas);
    const int fittingTrigger = isAux ? SPELL_TRIGGER_BY_ROUND : SPELL_TRIGGER_BY_ANGER;
    if (slot == 0 || spell->trigger != fittingTrigger) // the unit can't use such a spell: it is left out
        return;
    spells[slot - 1] = spell;
}

/// Adds what all units have, from a setting of the tables.
void Unit::addDefaults(const std::optional<std::vector<AttrValue>>& constants, const char* setting)
{
    if (!constants) {
        battle->logBattleError("cannot get {}", setting);
        return;
    }
    for (const AttrValue& constant : *constants)
        attributes_.setBase(constant.id, GetBase(constant.id) + constant.value);
    attributes_.setBase(UNIT_ATTR_MAX_ANGER, battle->env.res.heroAngerLimit);
}

void Unit::startHpAndAnger(double extraAnger)
{
    const double maxHp = roundHalf(Get(UNIT_ATTR_MAX_HP));
    const double anger = roundHalf(Get(UNIT_ATTR_INITIAL_ANGER));
    Set(UNIT_ATTR_MAX_HP, maxHp);
    Set(UNIT_ATTR_INITIAL_ANGER, anger);
    Set(UNIT_ATTR_HP, maxHp);
    Set(UNIT_ATTR_ANGER, anger + extraAnger);
}

/// Makes this unit a player's hero, with the data from the fight's input.
void Unit::Init(const FightUnitArg& unit, int side)
{
    hero = Resources::find(battle->env.res.heroes, unit.refer);
    if (!hero) {
        battle->logBattleError("hero info not found, entry={}", unit.refer);
        return;
    }
    battle->env.onInitUnit(this); // the screen gives its figure a number
    name = unit.name;
    refer = unit.refer;
    clas = unit.clas;
    vocation_id = unit.vocation_id;
    gender = unit.gender;
    level = unit.level;
    star = unit.star;
    star_level = unit.star_level;
    quality = unit.quality;
    grade = unit.grade;
    ability = unit.ability;
    type = UNIT_TYPE_NORMAL;
    setPlace(unit.position, side);

    strike = learn({unit.strike}, "strike spell info {} not found");
    tran = learn({unit.tran}, "tran spell info {} not found by player"); // cast before the fight
    aureole = learn({unit.aureole}, "aureole spell info {} not found by player");
    for (const SpellArg& spell : unit.spells)
        assignToSlot(learn({spell.id, spell.level}, "aux spell info {} not found"));
    spell1_rate = unit.spell1_rate;

    for (const AttributeArg& attribute : unit.attrs)
        Set(attribute.type, attribute.value);
    addDefaults(battle->env.res.fightAttrConstant, "FIGHTATTR_CONSTANT");
    const bool isFirstWave = battle->option.round == 1; // to later ones heroes bring the anger that they have
    startHpAndAnger(battle->fight_env == FIGHT_ENV_PVE && isFirstWave ? battle->env.res.pveInitAnger : 0);
}

/// Computes each attribute by its formula, from one number in the npc's row. The class of that number, such as 2001,
/// names the attribute (2) and the term of the formula for which the number stands (1). All other terms are 0.
void Unit::setNpcAttributes(const NpcRow& npc)
{
    constexpr int64_t CLASSES = 1000; // of each attribute
    const Resources& res = battle->env.res;
    const size_t count = std::min(res.fightAttrClass.size(), npc.attr_base.size());
    for (size_t i = 0; i < count; ++i) {
        const int64_t id = res.fightAttrClass[i] / CLASSES, term = res.fightAttrClass[i] % CLASSES;
        const Formula* formula = Resources::find(res.expressions, id);
        if (!formula) {
            battle->logBattleError("cannot get expression {}", id);
            continue;
        }
        std::array<double, 5> terms{};
        if (term >= 0 && term < std::ssize(terms))
            terms[term] = npc.attr_base[i];
        Set(whole(static_cast<double>(id)), (*formula)(terms)); // clamped, so that no invalid id becomes a valid one
    }
}

/// Gives an npc its own spells, at the level that the tables set for npcs of its level. An npc with a grade has the
/// spells of a hero of that grade instead. Where the hero has none, its own one counts, by the game's rules at level 0.
void Unit::learnNpcSpells(const HeroSpellRow& own, const HeroUpgradeSpells* ofGrade)
{
    const HeroUpgradeSpells none{};
    const HeroUpgradeSpells& ofHero = ofGrade ? *ofGrade : none;
    const double ownLevel = ofGrade ? 0 : battle->env.res.npcSpellLevel(npc->level);
    const auto choose = [&](const SpellPair& heroSpell, int64_t ownSpell) {
        return heroSpell.entry ? heroSpell : SpellPair{ownSpell, ownLevel};
    };
    strike = learn(choose(ofHero.strike, own.normal_attack_spell), "strike spell info {} not found");
    tran = learn(choose(ofHero.tran_spell, own.tran_spell), "tran spell info {} not found by npc");
    aureole = learn(choose(ofHero.aureole, own.aureole), "aureole spell info {} not found by npc");
    const SpellPair heroSlots[] = {ofHero.skill, ofHero.super, ofHero.aux};
    const int listed = static_cast<int>(std::min(own.spell.size(), std::size(heroSlots)));
    for (int i = 0; i < listed; ++i)
        assignToSlot(learn(choose(heroSlots[i], own.spell[i]), "aux spell info {} not found"), i + 1);
    if (ofGrade)
        learnExtraSpells(*ofGrade);
}

/// The extra spells of the npc's grade, and that of its weapon, all cast before the fight.
void Unit::learnExtraSpells(const HeroUpgradeSpells& ofGrade)
{
    const auto addBeforeFight = [this](const SpellPair& spell, const char* missing) {
        if (SpellInfo* known = learn(spell, missing))
            bfspells.push_back(known);
    };
    for (const SpellPair& extra : ofGrade.spells)
        addBeforeFight(extra, "upgrade aux spell info {} not found");
    if (!hero->equip.empty())
        if (auto awakening = battle->env.res.weaponAwaken(hero->equip[0], npc->level))
            addBeforeFight(*awakening, "awaken spell info {} not found");
}

void Unit::InitByNpc(int64_t entry, int place, int side)
{
    const Resources& res = battle->env.res;
    npc = Resources::find(res.npcs, entry);
    if (!npc)
        return battle->logBattleError("npc info not found, entry={}", entry);
    hero = Resources::find(res.heroes, npc->hero_entry);
    if (!hero)
        return battle->logBattleError("hero info not found, entry={}", npc->hero_entry);
    const HeroSpellRow* set = Resources::find(res.heroSpells, npc->hero_spell);
    if (!set)
        return battle->logBattleError("hero spell info not found, entry={}", npc->hero_spell);

    const HeroUpgradeSpells* upgrade = nullptr;
    if (hero->hasGrades()) {
        upgrade = res.heroUpgrade(npc->hero_spell, npc->upgrade);
        if (!upgrade)
            return battle->logBattleError("hero upgrade not found, hero entry={}, upgrade={}", npc->hero_entry,
                                          npc->upgrade);
    }

    battle->env.onInitUnit(this); // the screen gives its figure a number
    name = hero->name;
    refer = npc->entry;
    clas = npc->npcClass;
    vocation_id = hero->vocation_id;
    gender = hero->gender;
    level = npc->level;
    quality = npc->quality;
    grade = static_cast<double>(npc->upgrade);
    team_anger_init = npc->teamanger_init;
    type = UNIT_TYPE_NORMAL;
    setPlace(place, side);

    learnNpcSpells(*set, upgrade);
    spell1_rate = npc->spell1_rate;

    setNpcAttributes(*npc);
    addDefaults(res.fightAttrNpcConstant, "FIGHTATTR_NPC_CONSTANT");
    startHpAndAnger(battle->fight_env == FIGHT_ENV_PVE ? res.pveInitAnger : 0);
}

bool Unit::InitBySummoning(int64_t hero_entry, int place, int side, double level, double quality, double grade,
                           Unit* summoner)
{
    const Resources& res = battle->env.res;
    hero = Resources::find(res.heroes, hero_entry);
    if (!hero) {
        battle->logBattleError("hero info not found, entry={}", hero_entry);
        return false;
    }
    const HeroSpellRow* set = Resources::find(res.heroSpells, hero_entry);
    if (!set) {
        battle->logBattleError("hero spell info not found, entry={}", hero_entry);
        return false;
    }
    battle->env.onInitUnit(this); // the screen gives its figure a number
    name = hero->name;
    refer = hero_entry;
    clas = hero->heroClass;
    vocation_id = hero->vocation_id;
    gender = hero->gender;
    this->level = level;
    this->quality = quality;
    this->grade = grade;
    type = UNIT_TYPE_SUMMONING;
    caller = summoner;
    setPlace(place, side);

    const double spellLevel = res.npcSpellLevel(level);
    strike = learn({set->normal_attack_spell, spellLevel}, "strike spell info {} not found");
    tran = learn({set->tran_spell, spellLevel}, "tran spell info {} not found by summoning");
    const int listed = static_cast<int>(std::min(set->spell.size(), spells.size()));
    for (int i = 0; i < listed; ++i)
        assignToSlot(learn({set->spell[i], spellLevel}, "aux spell info {} not found"), i + 1);
    Set(UNIT_ATTR_HP, 0); // until its attributes are set
    Set(UNIT_ATTR_ANGER, 0);
    return true;
}

}
