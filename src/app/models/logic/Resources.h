#pragma once
#include "app/config/rows/TextTable.h"
#include "app/models/logic/Formula.h"
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace logic {

/// A stage of a hit: the delay before it in ticks, and its share of the damage. An incomplete one ends the hit.
struct DamageStage
{
    double delay = 0;
    bool hasDelay = true;
    double share = 0;
    bool hasShare = true;
};

/// What an effect does, to whom and for how long. Every effect of a fight copies it.
struct EffectFields
{
    int64_t entry = 0;
    int64_t spell_id = 0;
    int effect_type = 0;
    int target = 0;        // target code
    int live_by_giver = 0; // 1: lost on the way when its source is interrupted
    int duration = 0;
    int duration_end_type = 0; // `EFFECT_DURATION_END_*`
    int delay = 0;
    int debuff = 0;
    int control = 0;
    int can_cleanup = 0;
    int dead_keep = 0;
    int remove_by_giverdeath = 0;
    double speed = 0;
    double chance = 0;
    double max_stack = 0;

    /// Whether it counts as control, such as a stun or a silence.
    bool isControl() const { return control == 1; }
};

struct EffectRow : EffectFields
{
    std::array<double, 13> arg{};
    std::array<double, 4> arg_add{}; // what each level adds to the last four
    std::vector<DamageStage> stages;

    /// For the battle screen only; the fight never uses it.
    struct Show
    {
        double animation_type = 0;
        double hit_effect_id = 0, hit_effect_zoom = 1, hit_shock = 0, hit_effect_position = 0;
        double hit_sound_id = 0, hit_sound_delay = 0;
        double fly_effect_id = 0, fly_effect_zoom = 1, fly_effect_x = 0, fly_effect_y = 0;
        double fly_sound_id = 0, fly_sound_delay = 0;
        double effect_shock = 0;
        double buff_effect_id = 0, buff_effect_position = 0;
        double repel_distance = 0, repel_height = 0, many_hit = 0;
        std::vector<std::string> enemy_hit_action;
    } show;
};

struct SpellRow
{
    int64_t entry = 0;
    int64_t name = 0;
    int spellClass = 0;
    int trigger = 0;
    double energy = 0;
    double bar = 0;        // ticks before the strike
    double aar = 0;        // ticks from the strike to the way back
    double cast_style = 0; // where the caster runs to
    double speed = 0;
    double offset = 0; // first round
    double duration = 0;
    double hp_under = 0;
    int can_change = 0;
    int64_t chance = 0; // tier in `spellRates`, from 1; 0: never by chance
    std::vector<EffectRow*> effects;

    struct Show
    {
        double action_name = 0;
        std::string cast_action, play_sound, spirit, action_style;
        double play_sound_delay = 0, ghost = 0, screen_scale = 0, magic_type = 0, strokes_words = 0;
    } show;
};

struct SpellPair
{
    int64_t entry = 0; // 0 = none
    double level = 0;
};

/// The spells that one variant of a hero has at one grade.
struct HeroUpgradeSpells
{
    SpellPair tran_spell, strike, aux, skill, super, aureole;
    std::vector<SpellPair> spells;
};

struct HeroSpellRow
{
    int64_t normal_attack_spell = 0;
    int64_t tran_spell = 0;
    int64_t aureole = 0;
    std::vector<int64_t> spell;
};

struct HeroRow
{
    int64_t entry = 0;
    int64_t name = 0;
    int heroClass = 0;
    /// Npcs of such a hero have the spells that it has at their grade.
    bool hasGrades() const { return heroClass == 1; }
    int vocation_id = 0;
    int gender = 0;
    std::vector<int64_t> equip;
    double image_id = 0, head_icon_id = 0, image_zoom_rate = 1; // for the battle screen
};

struct NpcRow
{
    int64_t entry = 0;
    int64_t hero_entry = 0;
    int64_t hero_spell = 0;
    double level = 0;
    int npcClass = 0;
    double quality = 0;
    int64_t upgrade = 0;
    double teamanger_init = 0;
    double spell1_rate = 0;
    std::vector<double> attr_base;
    double body_y = 0, height_y = 0, image_zoom_rate = 1; // for the battle screen
};

struct NpcGroupRow
{
    std::vector<int64_t> npc;
    double ability = 0;
    int64_t name = 0;
    std::vector<int64_t> spells;
};

struct AttrValue
{
    int id = 0;
    double value = 0;
};

struct RateStep
{
    double failures = 0; // up to so many failures in a row
    double probability = 0;
};

/// All data of the tables that fights need. Loaded once, then never changed. Client and server load it from the same
/// tables in the same way.
class Resources
{
public:
    /// Returns a table by name; empty when it doesn't exist.
    using Source = std::function<std::optional<rows::TextTable>(const std::string& name)>;
    using Report = std::function<void(const std::string& line)>;

    void load(const Source& table, double revision, const Report& report);

    /// The same from a folder of table files. False when it has none.
    bool loadFolder(const std::string& folder, const Report& report);

    /// Reports every inconsistency between spells, effects, monsters and groups, one a line.
    void check(const Report& report) const;

    double revision = 0;
    std::unordered_map<int64_t, std::unique_ptr<SpellRow>> spells;
    std::unordered_map<int64_t, std::unique_ptr<EffectRow>> effects;
    std::unordered_map<int64_t, HeroSpellRow> heroSpells;
    std::unordered_map<int64_t, HeroRow> heroes;
    std::unordered_map<int64_t, std::unordered_map<int64_t, HeroUpgradeSpells>> heroUpgrades;
    std::unordered_map<int64_t, NpcRow> npcs;
    std::unordered_map<int64_t, NpcGroupRow> npcGroups;
    std::unordered_map<int64_t, Formula> expressions;
    std::unordered_map<int64_t, std::unordered_map<int64_t, SpellPair>> weaponAwakens;
    std::unordered_map<int64_t, double> npcSpellLevels;

    // The settings of fights.
    std::optional<std::vector<AttrValue>> fightAttrConstant, fightAttrNpcConstant;
    std::vector<std::vector<RateStep>> spellRates; // by tier
    std::vector<int64_t> fightAttrClass;
    std::vector<double> teamAngerTimes{1, 1, 1, 1, 1, 1};
    std::vector<double> teamskillDamage{0.5, 0.4, 0.05};
    std::vector<double> teamskillNumber{3, 4, 4.5, 5, 5.5, 6};
    std::vector<std::pair<double, int64_t>> npcWeaponAwaken;
    double teamAngerLimit = 1000;
    double teamAngerInit = 0;
    double heroAngerLimit = 1000;
    double teamAngerEndturn = 0;
    double pveInitAnger = 0;

    template<class Map, class Key>
    static auto* find(Map& map, const Key& key)
    {
        auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
    const SpellRow* spell(int64_t entry) const
    {
        auto found = find(spells, entry);
        return found ? found->get() : nullptr;
    }
    const EffectRow* effect(int64_t entry) const
    {
        auto found = find(effects, entry);
        return found ? found->get() : nullptr;
    }
    const HeroUpgradeSpells* heroUpgrade(int64_t hero, int64_t grade) const
    {
        auto grades = find(heroUpgrades, hero);
        return grades ? find(*grades, grade) : nullptr;
    }
    const SpellPair* weaponAwaken(int64_t weapon, double npcLevel) const;
    double npcSpellLevel(double level) const;

private:
    void loadSettings(const Source& table, const Report& report);
    void loadSpells(const Source& table, const Report& report);
    void loadHeroes(const Source& table);
    void loadNpcs(const Source& table);
    void loadFormulas(const Source& table, const Report& report);
    void loadNpcSpells(const Source& table);

    std::vector<std::unique_ptr<EffectRow>> replaced_;
};

}
