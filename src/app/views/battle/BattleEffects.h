#pragma once
#include "app/models/logic/Battle.h"
#include "vz/Effect.h"
#include <set>

namespace battle {

class BattleField;
class BattleRole;

/// A short-lived effect of a spell. It lies in the layer of the fighters; `BattleEffects` sorts, pauses and updates it
/// every frame.
class BattleBaseEffect : public vz::Node
{
public:
    explicit BattleBaseEffect(const logic::Casting* casting) : casting(casting) {}

    const logic::Casting* const casting; // may be null
    bool isBehind = false;               // drawn behind all fighters
    virtual void updateShow() {}
    void setPaused(bool pauses);
};

/// An animation that plays once, or until it is removed.
class BattleEffectArmature : public BattleBaseEffect
{
public:
    BattleEffectArmature(const std::string& path, const logic::Casting* casting)
        : BattleBaseEffect(casting), path_(path)
    {}
    void build() override { animation = add<vz::Effect>({}, path_); }

    vz::Effect* animation = nullptr;
    int sound = -1; // ends with it; -1: none
    void left() override;

private:
    std::string path_;
};

/// All visible effects of a fight.
class BattleEffects
{
public:
    explicit BattleEffects(BattleField& field) : field_(field) {}

    /// Plays an animation once, then removes it.
    BattleEffectArmature* flash(const std::string& path, vz::Vec2 at, const logic::Casting* casting = nullptr);
    /// Shows the hit of an effect on one target, with its sound.
    void hit(const logic::Effect& effect, const logic::Unit& target);
    /// Shows the projectiles for one row of a casting, until all its effects have landed.
    void showProjectiles(const logic::Casting& casting, const logic::EffectInfo& row);
    /// Removes the effects of a casting that has ended.
    void end(const logic::Casting& casting);

    /// Call it every frame. The effects of an ultimate lie above all others; those of paused castings stand still.
    void update(const logic::Casting* ultimate, bool isAllPaused, const std::set<const logic::Casting*>& paused);

    /// Loads the pictures for all spells of these fighters, so that none has to be waited for.
    void preload(const logic::Battle& battle);

    void add(const vz::Ptr<BattleBaseEffect>& effect);

private:
    BattleField& field_;
    std::vector<vz::Ref<BattleBaseEffect>> all_;
};

/// The number or word that rises from a fighter when its health changes. Damage is positive.
struct HpNumber
{
    double num;
    bool crit, block, isDamage, isShield, isDodge;
};
void showNumber(BattleField& field, BattleRole& role, const HpNumber& number);

}
