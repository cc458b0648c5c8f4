#include "app/views/battle/BuffShow.h"
#include "app/rules/engine.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include <fmt/format.h>

namespace battle {

using vz::Vec2;

namespace {

constexpr const char* RAYS = "effects/effect_ui_what_up/skeleton"; // covers a figure that changes, comes or goes

void flash(BattleRole& role, const std::string& path)
{
    role.field.layer()->add<vz::Effect>({.at = role.position, .z = role.z + 1}, path)->playAndRemove();
}

class ArmatureShow : public BuffShow
{
public:
    using BuffShow::BuffShow;

    void show() override
    {
        constexpr int BEHIND_FIGHTER = -5000, BEFORE_FIGHTER = 59999;
        auto at = static_cast<int>(effect_.ei->show.buff_effect_position);
        z = at == BEHIND ? BEHIND_FIGHTER : BEFORE_FIGHTER;
        art_ = add<vz::Effect>({}, fmt::format("effects/be{}/skeleton", effect_.buff_effect_id));
        art_->play("effect", vz::LOOPS);
        if (at == ABOVE_HEAD || at == BESIDE_HEAD)
            art_->scale = {.55f, .55f}; // so that it doesn't cover the face
        if (effect_.buff_effect_id == STATUE)
            replaceFigure();
        updateShow();
    }
    void updateShow() override
    {
        position = place(); // follows a fighter who changes size or is pushed up
        art_->visible = effect_.isBuffVisible() && !role_.field.playsStory;
    }
    void faceChange(float side) override
    {
        constexpr int FIRST_FIXED = 100200, LAST_FIXED = 100204; // look the same on both sides
        if (effect_.buff_effect_id < FIRST_FIXED || effect_.buff_effect_id > LAST_FIXED)
            scale.x = std::abs(scale.x) * side;
    }
    void dispose() override
    {
        if (effect_.buff_effect_id == STATUE) // it has replaced the figure
            role_.body().visible = true;
        BuffShow::dispose();
    }

private:
    static constexpr int STATUE = 100060; // shown instead of the figure

    /// Hides the figure, and gives the animation the figure's height.
    void replaceFigure()
    {
        constexpr float USUAL_HEIGHT = 180; // of a fighter
        float size = role_.getHeadOffset().y / USUAL_HEIGHT;
        art_->scale = {size, size};
        role_.body().visible = false;
    }

    Vec2 place() const
    {
        Vec2 feet{role_.size.w / 2, 0};
        switch (static_cast<int>(effect_.ei->show.buff_effect_position)) {
        case AT_BODY:
            return feet + role_.centerInside();
        case ABOVE_HEAD:
            return feet + role_.headInside() + Vec2{0, 14};
        case BESIDE_HEAD:
            return {position.x, role_.headInside().y}; // the fighter arranges them in a row
        default:
            return feet;
        }
    }

    vz::Effect* art_ = nullptr;
};

/// Replaces the figure by an animal for a while.
class TransformedShow : public BuffShow
{
public:
    using BuffShow::BuffShow;

    void show() override
    {
        auto animal = logic::Resources::find(battleResources().heroes, static_cast<int64_t>(effect_.args[0]));
        if (!animal)
            return;
        if (effect_.buff_effect_id > 0)
            flash(role_, fmt::format("effects/be{}/skeleton", effect_.buff_effect_id));
        flash(role_, RAYS);
        role_.changeModel(*animal);
    }
    void dispose() override
    {
        if (auto ownHero = role_.unit()->hero)
            role_.changeModel(*ownHero);
        flash(role_, RAYS);
        BuffShow::dispose();
    }
};

/// Hides a fighter who has been sent away from the field for a while.
class ExileShow : public BuffShow
{
public:
    using BuffShow::BuffShow;

    void show() override
    {
        flash(role_, RAYS); // the fighter vanishes in them
        role_.visible = false;
    }
    void dispose() override
    {
        role_.visible = true;
        flash(role_, RAYS); // the fighter comes back out of them
        BuffShow::dispose();
    }
};

/// Makes the fighter larger or smaller.
class ScaleShow : public BuffShow
{
public:
    using BuffShow::BuffShow;

    void show() override { updateShow(); }
    void updateShow() override
    {
        auto size = static_cast<float>(effect_.modelSize());
        if (size != shown_)
            role_.changeScale(shown_ = size);
    }
    void dispose() override
    {
        constexpr float OWN_SIZE = 0;
        role_.changeScale(OWN_SIZE);
        BuffShow::dispose();
    }

private:
    float shown_ = 0;
};

}

vz::Ptr<BuffShow> createBuffEffect(const logic::Effect& effect, BattleRole& role)
{
    enum EffectType { TRANSFORMED = 25, SIZE = 52, EXILE = 92 };
    switch (effect.ei->effect_type) {
    case EXILE:
        return vz::make<ExileShow>(effect, role);
    case SIZE:
        return vz::make<ScaleShow>(effect, role);
    case TRANSFORMED:
        return vz::make<TransformedShow>(effect, role);
    default:
        return effect.buff_effect_id > 0 ? vz::make<ArmatureShow>(effect, role) : nullptr;
    }
}

}
