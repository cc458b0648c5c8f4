#pragma once
#include "app/views/battle/BattleEffects.h"

namespace battle {

/// The projectiles for one row of a casting. Ends when every effect of the row has landed.
class SpellEffectGroup : public BattleBaseEffect
{
public:
    SpellEffectGroup(BattleField& field, BattleEffects& effects, const logic::Casting& casting,
                     const logic::EffectInfo& row);
    /// Call it after adding the node to the fighters' layer.
    void start();
    void updateShow() override;
    void left() override;
    /// Called when the casting has ended before all its effects have landed.
    void cancel() { remove(); }

    static vz::Ptr<SpellEffectGroup> create(BattleField& field, BattleEffects& effects, const logic::Casting& casting,
                                            const logic::EffectInfo& row);

protected:
    virtual void startShow();
    virtual void startEffect(const logic::Effect& effect);

    BattleEffectArmature* addFlyingEffect(vz::Vec2 at, bool loops = false);
    /// Flies from the caster's hand to a point, and disappears there.
    void fireBullet(vz::Vec2 to, float seconds);
    void fireBulletAt(const logic::Effect& effect);
    void dropSword(vz::Vec2 from, vz::Vec2 to, float fallSeconds, float fadeSeconds, const std::string& path);
    std::optional<vz::Vec2> aimedCenter(const logic::Unit& mark) const;
    const logic::Unit* onlyTarget() const;
    vz::Vec2 targetsCenter() const;
    std::optional<vz::Vec2> centerOfFlying() const;
    vz::Vec2 areaEffectPlace() const;
    BattleEffectArmature* addAreaEffect();
    void hideCaster();

    BattleField& field_;
    BattleEffects& effects_;
    const logic::Casting& casting_;
    const logic::EffectInfo& row_;
    std::vector<const logic::Effect*> flying_;
    BattleRole* caster_;
    bool hidesCaster_ = false;

private:
    int shake_ = 0;
};

}
