#pragma once
#include "app/models/logic/Battle.h"
#include "vz/Effect.h"
#include <set>

namespace battle {

class BattleField;
class BattleRole;

/// Something that a spell leaves in the air for a moment. Lies in the layer of the fighters and is ordered, paused and
/// kept up with them every frame.
class BattleBaseEffect : public vz::Node
{
public:
    explicit BattleBaseEffect(const logic::Casting* casting) : casting(casting) {}

    const logic::Casting* const casting; // or none
    bool isBehind = false;               // all fighters
    virtual void updateShow() {}
    void setPaused(bool pauses);
};

/// An animation that plays once where it stands, or until somebody removes it.
class BattleEffectArmature : public BattleBaseEffect
{
public:
    BattleEffectArmature(const std::string& path, const logic::Casting* casting)
        : BattleBaseEffect(casting), path_(path)
    {}
    void build() override { animation = add<vz::Effect>({}, path_); }

    vz::Effect* animation = nullptr;
    int sound = 0; // ends with it
    void left() override;

private:
    std::string path_;
};

/// What a fight has in the air.
class BattleEffects
{
public:
    explicit BattleEffects(BattleField& field) : field_(field) {}

    /// Plays once, and goes.
    BattleEffectArmature* flash(const std::string& path, vz::Vec2 at, const logic::Casting* casting = nullptr);
    /// The row's hit on one target, with its sound.
    void hit(const logic::Effect& effect, const logic::Unit& target);
    /// Everything that flies and falls for one row of a casting, until all its effects have landed.
    void castRow(const logic::Casting& casting, const logic::EffectInfo& row);
    /// The casting has gone: nothing of it can land any more.
    void end(const logic::Casting& casting);

    /// Every frame. The exclusive casting's effects lie above all others; those of castings held back stand still.
    void update(const logic::Casting* exclusive, bool pausesAll, const std::set<const logic::Casting*>& paused);

    /// Everything that these fighters can do, so that no blow waits for its pictures.
    void preload(const logic::Battle& battle);

    void add(const vz::Ptr<BattleBaseEffect>& effect);

private:
    BattleField& field_;
    std::vector<vz::Ref<BattleBaseEffect>> all_;
};

/// The number or word that rises from a fighter when his health changes. Damage is positive.
struct HpNumber
{
    double num;
    bool crit, block, isDamage, isShield, isDodge;
};
void showNumber(BattleField& field, BattleRole& role, const HpNumber& number);

}
