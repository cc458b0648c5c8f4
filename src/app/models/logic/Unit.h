#pragma once
#include "app/models/logic/Attributes.h"
#include "app/models/logic/FightInput.h"
#include "app/models/logic/SpellInfo.h"
#include <array>

namespace logic {

class Battle;
class Casting;
class Effect;
class Team;

/// What a unit did in one wave.
struct Stats
{
    double damage = 0;
    double super_damage = 0;
    double skill_damage = 0;
    double aux_damage = 0;
    double kill = 0;
    double injure = 0;
    double heal = 0;

    void countDamage(double hp, int spellClass);
};

/// Options of a hit; all are off by default.
struct Hit
{
    double stage_percent = 1;
    bool crit = false;
    bool block = false;
    bool overTime = false;
    bool skip_damage_layer = false; ///< the damage layers don't change the amount
    bool skip_absorb = false;       ///< ignores shields and similar effects
    bool is_link = false;           ///< a share that a life link passed on
    bool last_stage = false;
    bool not_show_num = false;
    bool not_show_hit = false;
};

/// Which of its bonuses change the anger that a unit gains or loses.
struct AngerBonus
{
    bool skip_mul = false;     ///< none
    bool round_action = false; ///< also the one for round actions
};
/// What the killer gets for a forced kill.
struct KillReward
{
    bool need_stats = false; ///< the kill counts in the statistics
    bool need_anger = false;
};

struct Healing
{
    bool crit = false;
    bool overTime = false;
    bool is_exact = false; ///< neither crits nor life links change the amount
    bool last_stage = false;
    bool not_show_num = false;
};

/// A unit of a wave: a hero, an npc, a summoned creature, or a team's leader, who only casts the team's spells.
class Unit
{
public:
    explicit Unit(Battle* battle);

    void Init(const FightUnitArg& unit, int side);
    void InitByNpc(int64_t entry, int place, int side);
    /// Gives the unit a hero's looks and spells. Its attributes have to be set afterwards. False when the hero has no
    /// rows.
    bool InitBySummoning(int64_t hero_entry, int place, int side, double level, double quality, double grade,
                         Unit* summoner);
    void setPlace(int place, int side);
    void ResetPos();
    /// Returns an error, or an empty text.
    std::string Validate() const;
    int OtherSide() const { return side == SIDE_ATTACKER ? SIDE_DEFENDER : SIDE_ATTACKER; }
    Team* team() const;
    std::string text() const;

    double Get(int attribute, const Casting* casting = nullptr) const;
    double GetBase(int attribute) const { return attributes_.base(attribute); }
    void Set(int attribute, double value);
    /// Changes an attribute by a share of it (`scale`) and by a fixed amount (`value`), in one of its layers. To undo
    /// the change, pass the negative amounts and the returned layer.
    Layer Update(int attribute, double value, double scale, Layer layer = 1);
    /// Begins with the values that the unit had at the end of the wave before.
    void FixAttr(const std::vector<AttributeDelta>& deltas);

    /// False when the unit refuses the effect.
    bool AddEffect(Effect* effect);
    void RemoveEffect(Effect* effect);
    /// Frees the places of effects that have ended.
    void CleanEffect();
    void ClearAllEffects();
    void ClearDebuff();
    void ClearAllEffectsWhenDied();
    void ClearAllEffectsForce();
    /// Removes effects with a duration. `kind` is one of `DURATIVE_EFFECT_*`; `most` limits their number, 0 doesn't.
    void ClearDuEffectByType(int kind, int most);
    void ClearEffectByEntryForce(int64_t entry);

    void Damage(double damage, Unit* source, Casting* casting, Effect* effect, const Hit& hit);
    void Heal(double heal, Unit* source, Casting* casting, Effect* effect, const Healing& how = {});
    void AngerUpdate(double anger, const Casting* casting, const AngerBonus& bonus = {});
    void RecoverAngerByCast(Casting* casting);
    /// Kills a living unit, whatever protects it. The killer gets only what `reward` names, and its team no energy.
    void KilledForce(Unit* source, Casting* casting, const KillReward& reward = {});
    /// Interrupts its casting, if it has one. See `INTERRUPT_STATE_*`.
    void Interrupt(int intr_state);

    bool CanAction(const SpellInfo* spell) const;
    bool CanSkill() const;
    bool CanSuper() const;
    /// Draws whether the aux spell is cast, and counts the failures in a row, on which the probability depends.
    bool CanAux();
    /// Whether a leader casts this spell in the present round.
    bool CanLeaderRound(const SpellInfo& spell) const;
    /// The spell that a leader casts in this round, or null.
    SpellInfo* roundSpell() const;
    /// Whether the unit is dead, and perhaps waits to be revived.
    bool Died() const { return isDeadForGood() || state == UNIT_STATE_ZOMBIE; }
    bool isDeadForGood() const { return state == UNIT_STATE_DEATH; }
    bool isLeader() const { return guid < 0; }
    bool IsChaos() const { return is_chaos > 0; }
    bool IsControlled() const { return is_controlled > 0; }
    bool IsFocoEnergia() const { return is_foco_energia > 0; }
    bool IsYoke() const { return is_yoke > 0; }
    bool IsYokeSource() const { return is_yoke_source > 0; }
    bool IsExile() const { return is_exile > 0; }
    bool IsBounce() const { return is_bounce > 0; } ///< has thorns
    bool IsSilence(const SpellInfo* spell) const { return !spell || silences(spell->clas) > 0; }
    /// Whether it has an effect that counts as control, whatever that does.
    bool hasControlEffect() const;
    int& silences(int spellClass);
    int silences(int spellClass) const { return const_cast<Unit*>(this)->silences(spellClass); }

    SpellInfo* spell(int slot) const { return spells[slot - 1]; }

    Battle* battle;
    int guid = 0;      ///< below 0 for a leader
    int lastRound = 0; ///< in which it had its round action
    int sround = 0;    ///< ultimates cast since the player last changed between automatic and manual play
    int super_pri = 0; ///< place in the player's order of ultimates
    int type = 0;      ///< `UNIT_TYPE_*`
    int64_t name = 0;  ///< text id
    int64_t refer = 0; ///< hero or npc entry
    int clas = 0;
    int vocation_id = 0;
    int gender = 0;
    double level = 0;
    double star = 0;
    double star_level = 0;
    double quality = 0;
    double grade = 0;
    double ability = 0;
    int side = 0;
    double team_anger_init = 0; ///< what it brings its team at the start
    int place = 0;
    int row = 0;
    int col = 0;
    double px = 0, py = 0;         ///< position; during a move it is already the destination
    double px0 = 0, py0 = 0;       ///< where the move began
    double def_px = 0, def_py = 0; ///< the unit's own place
    SpellInfo* strike = nullptr;
    SpellInfo* tran = nullptr; ///< its own one before the fight
    SpellInfo* aureole = nullptr;
    std::array<SpellInfo*, 3> spells{}; ///< by slot, from 1: `spell(SPELL_INDEX_SKILL)`
    List<SpellInfo*> bfspells;          ///< the others before the fight
    List<SpellInfo*> leader_round_spells;
    double spell1_rate = 0; ///< its weight when its team draws who casts the ultimate
    List<Effect*> effects;  ///< in the order of adding; ended ones stay, invalid, until the tick's clean-up
    bool hasEndedEffects = false;
    Casting* casting_ins = nullptr; ///< what it is casting now
    bool* is_auto;                  ///< points to the team's setting
    int state = UNIT_STATE_IDLE;
    /// How many effects keep the unit in each state.
    int is_chaos = 0, is_controlled = 0, is_foco_energia = 0, is_yoke = 0, is_yoke_source = 0, is_blind = 0,
        is_exile = 0, is_bounce = 0, is_invincible = 0;
    Unit* killer = nullptr;
    Casting* killed_by_casting = nullptr;
    Stats stats;
    int died_order = 0;
    Unit* caller = nullptr;    ///< the unit that summoned it
    int marks = 0;             ///< count of the layered mark on it
    bool ingoreStrike = false; ///< the tutorial holds back its basic attacks
    /// For the battle screen: the rows from which it was created, and the number of its figure.
    const HeroRow* hero = nullptr;
    const NpcRow* npc = nullptr; ///< npcs only
    int rid = 0;

private:
    SpellInfo* learn(const SpellPair& spell, const char* missing);
    void assignToSlot(SpellInfo* spell, int listedSlot = 0);
    void setNpcAttributes(const NpcRow& npc);
    void learnNpcSpells(const HeroSpellRow& own, const HeroUpgradeSpells* ofGrade);
    void learnExtraSpells(const HeroUpgradeSpells& ofGrade);
    void addDefaults(const std::optional<std::vector<AttrValue>>& constants, const char* setting);
    void startHpAndAnger(double extraAnger);
    bool hpAllows(const SpellInfo& spell) const;
    template<class Test>
    void removeEffects(Test test, int most = 0);
    void changeHp(double change);
    void changeAnger(double change);
    /// What happened to a hit.
    struct Outcome
    {
        bool crit = false, block = false, shield = false, dodged = false;
    };
    double modifyDamage(double damage, Unit* source, Casting* casting, Effect* effect, const Hit& hit,
                        Outcome& outcome);
    double absorb(double damage, Unit* source, Casting* casting, Effect* effect, Outcome& outcome);
    void showDamage(double damage, Casting* casting, Effect* effect, const Hit& hit, const Outcome& outcome);
    double loseHp(double damage, Unit* source, Casting* casting);
    void dieWithoutHp(Unit* source, Casting* casting, bool overTime);
    /// Gives the unit anger, and its team energy, for a kill.
    void rewardKill(Casting* casting);
    void WhenDied(Unit* source, Casting* casting, bool overTime);
    bool isMissedBy(const Effect* effect);
    /// Replaces an older effect if necessary. False when the unit already has `max_stack` effects of this type by the
    /// same source and spell.
    bool makeRoomFor(const Effect* effect, Effect*& replaced);

    Attributes attributes_;
    bool auto_ = false;
    std::array<int, 8> silence_{}; ///< by spell class; the last for basic attacks
};

}
