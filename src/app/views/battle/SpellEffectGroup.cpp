#include "app/views/battle/SpellEffectGroup.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include "vz/Audio.h"
#include "vz/Random.h"
#include "vz/Stage.h"

namespace battle {

using logic::LOGIC_FPS;
using logic::SIDE_ATTACKER;
using vz::Vec2;

namespace {

float seconds(double ticks)
{
    return static_cast<float>(ticks) / LOGIC_FPS;
}

/// The rotation for a picture that is drawn flying to the right.
float rotationTowards(Vec2 way)
{
    return -std::atan2(way.y, way.x) * 180 / 3.14159265f;
}

float between(int least, int most)
{
    return static_cast<float>(vz::Random::get().between(least, most));
}

constexpr Vec2 IN_FRONT{0, -1}; // whoever stands a point lower is drawn in front of the others

/// What a row aims at. `Unknown`: only the targets themselves tell where they stand.
enum class Aim { Unit, Row, Column, Side, Unknown };

/// Codes with the same aim differ in which unit, row or column they choose, or in how many units of a side.
Aim aimOf(int targetCode)
{
    switch (targetCode % 1000) { // without the thousands, which tell the side
    case 104:
    case 106:
    case 111:
    case 112:
    case 113:
    case 121:
    case 122:
    case 123:
        return Aim::Unit;
    case 310:
    case 311:
    case 313:
    case 314:
        return Aim::Row;
    case 220:
    case 224:
    case 321:
    case 322:
    case 323:
    case 324:
        return Aim::Column;
    case 190:
    case 290:
    case 390:
    case 999:
        return Aim::Side;
    default:
        return Aim::Unknown;
    }
}

}

SpellEffectGroup::SpellEffectGroup(BattleField& field, BattleEffects& effects, const logic::Casting& casting,
                                   const logic::EffectInfo& row)
    : BattleBaseEffect(&casting), field_(field), effects_(effects), casting_(casting), row_(row),
      caster_(field.getRole(casting.source))
{
    for (auto effect : casting.effects)
        if (effect->ei->entry == row.entry)
            flying_.push_back(effect);
}

void SpellEffectGroup::start()
{
    constexpr int UNTIL_STOPPED = 999;
    bool isOfPlayersTeam = casting_.source->side == SIDE_ATTACKER;
    if (row_.show.effect_shock > 0 && isOfPlayersTeam) // enemies don't shake the field
        shake_ = field_.shake(static_cast<int>(row_.show.effect_shock), UNTIL_STOPPED);
    startShow();
}

/// Starts a projectile for each of the row's effects. Some kinds of projectiles have one for all instead.
void SpellEffectGroup::startShow()
{
    for (auto effect : flying_)
        startEffect(*effect);
}

/// A row without any kind of projectile only has a sound.
void SpellEffectGroup::startEffect(const logic::Effect&)
{
    if (row_.show.fly_sound_id > 0)
        vz::Audio::get().play(std::to_string(static_cast<int>(row_.show.fly_sound_id)));
}

void SpellEffectGroup::updateShow()
{
    std::erase_if(flying_, [](const logic::Effect* effect) { return effect->delay <= 0; });
    if (flying_.empty())
        remove();
}

/// The group has left the scene: ends the shake, and shows the caster again.
void SpellEffectGroup::left()
{
    if (shake_)
        field_.stopShake(shake_);
    if (hidesCaster_)
        if (auto caster = field_.getRole(casting_.source)) // not `caster_`, which may have been removed meanwhile
            caster->visible = true;
}

/// Hides the caster until all effects have landed.
void SpellEffectGroup::hideCaster()
{
    hidesCaster_ = true;
    caster_->visible = false;
}

// --- projectiles

/// Adds the row's animation with its sound. Null when the row has none.
BattleEffectArmature* SpellEffectGroup::addFlyingEffect(Vec2 at, bool loops)
{
    auto& show = row_.show;
    if (show.fly_effect_id <= 0)
        return nullptr;
    auto made = vz::make<BattleEffectArmature>(
        fmt::format("effects/se{}/skeleton", static_cast<int>(show.fly_effect_id)), &casting_);
    made->position = at;
    if (show.fly_effect_zoom > 0)
        made->animation->scale = made->animation->scale * static_cast<float>(show.fly_effect_zoom);
    effects_.add(made);
    auto effect = made.get();
    if (show.fly_sound_id > 0)
        made->delay(seconds(show.fly_sound_delay),
                    [effect, loops, name = std::to_string(static_cast<int>(show.fly_sound_id))] {
                        int sound = vz::Audio::get().play(name, loops);
                        if (loops) // ends with the animation; other sounds play to their end
                            effect->sound = sound;
                    });
    made->animation->play("effect", loops, [effect] { effect->remove(); });
    return effect;
}

void SpellEffectGroup::fireBullet(Vec2 to, float time)
{
    if (!caster_)
        return;
    // The effect's row can say where the bullet starts; else it's the point of the caster's model for this spell.
    bool rowHasStart = row_.show.fly_effect_x != 0 || row_.show.fly_effect_y != 0;
    Vec2 hand = caster_->getTriggerOffset(*casting_.spell, rowHasStart ? &row_ : nullptr);
    bool looksLeft = caster_->getFaceSide() == SIDE_ATTACKER; // towards the attackers
    float forward = std::abs(hand.x);
    Vec2 from = caster_->position + Vec2{looksLeft ? -forward : forward, hand.y};
    if (auto made = addFlyingEffect(from, vz::LOOPS)) {
        made->rotation = rotationTowards(to - from);
        made->run(vz::seq(vz::moveTo(to, time), vz::removeSelf()));
    }
}

void SpellEffectGroup::fireBulletAt(const logic::Effect& effect)
{
    if (auto target = field_.getRole(effect.target))
        fireBullet(target->getDestPos() + target->getCenterOffset(), seconds(effect.journey));
}

void SpellEffectGroup::dropSword(Vec2 from, Vec2 to, float fallSeconds, float fadeSeconds, const std::string& path)
{
    auto made = vz::make<BattleEffectArmature>(path, &casting_);
    made->position = from;
    made->rotation = rotationTowards(to - from);
    effects_.add(made);
    made->animation->play("effect", vz::LOOPS);
    made->run(vz::seq(vz::moveTo(to, fallSeconds), vz::fadeOut(fadeSeconds), vz::removeSelf()));
}

/// The centre of what the row aims at by its target code, whoever stands there.
std::optional<Vec2> SpellEffectGroup::aimedCenter(const logic::Unit& mark) const
{
    auto placeAt = [&](int row, int column) {
        return field_.getStartPosition(mark.side, BattleField::placeAt(row, column));
    };
    switch (aimOf(row_.target)) {
    case Aim::Unit: {
        auto role = field_.getRole(&mark);
        return role ? role->getDestPos() : field_.getStartPosition(mark.side, mark.place);
    }
    case Aim::Row:
        return placeAt(mark.row, BattleField::MIDDLE_COLUMN);
    case Aim::Column: {
        Vec2 front = placeAt(BattleField::FRONT_ROW, mark.col), back = placeAt(BattleField::BACK_ROW, mark.col);
        return Vec2{(front.x + back.x) / 2, back.y}; // both are at the same height, but for a point
    }
    case Aim::Side:
        return field_.getSideCenterPosition(mark.side);
    case Aim::Unknown:
        break;
    }
    return {};
}

/// The spell's only target; null if it has several, or only its caster. The spell's first row decides that: the effects
/// of this row may all have missed, and then `flying_` is empty.
const logic::Unit* SpellEffectGroup::onlyTarget() const
{
    auto& targetsOfRows = casting_.targets_group;
    bool hasOneTarget = !targetsOfRows.empty() && targetsOfRows[0].size() == 1;
    if (!hasOneTarget || targetsOfRows[0][0] == casting_.source) // other rows may aim at somebody else than the caster
        return nullptr;
    return targetsOfRows[0][0];
}

/// The centre of the spell's targets. For a single target that is where it stands; for several it is the centre of the
/// places at which the row aims, or else the middle between the row's targets.
Vec2 SpellEffectGroup::targetsCenter() const
{
    if (auto role = field_.getRole(onlyTarget()))
        return role->getDestPos();
    auto mark = casting_.mark; // the unit at which the spell aims
    if (!mark)
        return field_.getCenterPosition();
    if (auto center = aimedCenter(*mark))
        return *center;
    return centerOfFlying().value_or(field_.getSideCenterPosition(mark->side));
}

/// The middle between the targets of all effects that haven't landed, if these targets are on the field.
std::optional<Vec2> SpellEffectGroup::centerOfFlying() const
{
    Vec2 least{99999, 99999}, most{-99999, -99999};
    for (auto effect : flying_)
        if (auto role = field_.getRole(effect->target)) {
            Vec2 at = role->getDestPos();
            least = {std::min(least.x, at.x), std::min(least.y, at.y)};
            most = {std::max(most.x, at.x), std::max(most.y, at.y)};
        }
    bool hasAny = least.x <= most.x;
    return hasAny ? std::optional((least + most) * .5f) : std::nullopt;
}

static constexpr int RISING_SUN = 440103; // an animation

/// Where the animation for a whole row begins.
enum class AreaPlace { Targets, InPlaceOfCaster, TargetsSide, Middle, MiddleAtTarget, Caster };

/// Most animations begin at the targets. This lists the others by their numbers.
static AreaPlace areaPlaceOf(int animation)
{
    static const std::map<int, AreaPlace> OTHERS{{203131, AreaPlace::Middle},      {425131, AreaPlace::Middle},
                                                 {301121, AreaPlace::Caster},      {301131, AreaPlace::Caster},
                                                 {RISING_SUN, AreaPlace::Caster},  {314101, AreaPlace::InPlaceOfCaster},
                                                 {313121, AreaPlace::TargetsSide}, {201111, AreaPlace::MiddleAtTarget}};
    auto found = OTHERS.find(animation);
    return found == OTHERS.end() ? AreaPlace::Targets : found->second;
}

/// The place of the animation for the whole row, as a point of the field.
Vec2 SpellEffectGroup::areaEffectPlace() const
{
    auto mark = casting_.mark; // the unit at which the spell aims
    Vec2 targets = targetsCenter(), middle = field_.getCenterPosition();
    switch (areaPlaceOf(static_cast<int>(row_.show.fly_effect_id))) {
    case AreaPlace::Targets:
        break;
    case AreaPlace::InPlaceOfCaster: // who is hidden meanwhile: at the targets, as high as the caster's body
        return targets + caster_->getCenterOffset();
    case AreaPlace::TargetsSide:
        return mark ? field_.getSideCenterPosition(mark->side) : targets;
    case AreaPlace::Middle:
        return middle + IN_FRONT; // exactly where a fighter stands who strikes from the middle
    case AreaPlace::MiddleAtTarget:
        return {middle.x, mark ? field_.getStartPosition(mark->side, mark->place).y : targets.y};
    case AreaPlace::Caster: // the row only says at which height, so there is nothing to mirror for the other side
        return caster_->position + caster_->getTriggerOffset(*casting_.spell, &row_);
    }
    return targets;
}

/// Adds one animation for all targets of the row. It is mirrored if these are on the left. Null when the row has none.
BattleEffectArmature* SpellEffectGroup::addAreaEffect()
{
    auto made = caster_ ? addFlyingEffect(areaEffectPlace()) : nullptr;
    if (!made)
        return nullptr;
    made->isBehind = static_cast<int>(row_.show.fly_effect_id) == RISING_SUN;
    auto mark = casting_.mark;
    if (mark && mark->side == SIDE_ATTACKER)
        made->scale.x = -1;
    return made;
}

// --- kinds of projectiles

namespace {

/// One animation on each target.
class OnEach : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startEffect(const logic::Effect& effect) override
    {
        constexpr int AT_THE_BODY = 302121;
        auto target = field_.getRole(effect.target);
        if (!target)
            return;
        Vec2 at = target->position;
        if (static_cast<int>(row_.show.fly_effect_id) == AT_THE_BODY)
            at = at + target->getCenterOffset();
        if (auto made = addFlyingEffect(at); made && effect.target->side == SIDE_ATTACKER)
            made->scale.x = -1;
    }
};

/// One animation for all targets.
class OnAll : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startShow() override
    {
        constexpr int CONTAINS_CASTER = 314101;
        if (caster_ && row_.show.animation_type == CONTAINS_CASTER)
            hideCaster();
        addAreaEffect();
    }
};

class BulletToEach : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startEffect(const logic::Effect& effect) override { fireBulletAt(effect); }
};

/// One projectile for every part of the damage.
class BulletsToEach : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startEffect(const logic::Effect& effect) override
    {
        double ticks = 0;
        for (auto& stage : row_.perdamage_delay) {
            ticks += stage.delay;
            delay(seconds(ticks), [this, &effect] { fireBulletAt(effect); });
        }
        if (row_.perdamage_delay.empty())
            fireBulletAt(effect);
    }
};

/// One projectile to the middle of all targets.
class BulletToAll : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startShow() override
    {
        constexpr int AT_THE_GROUND = 329131; // all others fly at the average height of the targets' bodies
        if (flying_.empty())
            return;
        float ticks = 0, height = 0;
        for (auto effect : flying_) {
            ticks += static_cast<float>(effect->journey);
            if (auto target = field_.getRole(effect->target))
                height += target->getCenterOffset().y;
        }
        auto count = static_cast<float>(flying_.size());
        float averageTicks = std::floor(ticks / count + .5f), averageHeight = height / count;
        Vec2 to = targetsCenter();
        if (static_cast<int>(row_.show.fly_effect_id) != AT_THE_GROUND)
            to.y += averageHeight;
        fireBullet(to, seconds(averageTicks));
    }
};

/// The caster vanishes, and twelve swords come down instead.
class TwelveSwords : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startShow() override
    {
        addAreaEffect();
        if (!caster_ || !casting_.mark)
            return;
        hideCaster();
        for (int i = 1; i <= 12; i++)
            delay(between(1, 12) / 15, [this, i, side = casting_.mark->side] { dropOne(i, side); });
    }

private:
    /// The swords begin side by side above the screen, and fall at a slant into that side's half of the field.
    void dropOne(int number, int side)
    {
        constexpr float GAP = 30, FIRST = -445, SLANT = 250;
        constexpr float FALLS = .4f, FADES = .5f; // seconds
        Vec2 middle = field_.getSideCenterPosition(side);
        float sign = side == SIDE_ATTACKER ? -1 : 1;
        Vec2 from{middle.x + (GAP * static_cast<float>(number) + FIRST) * sign, vz::Stage::get().size.h + 50};
        Vec2 to{from.x + SLANT * sign, middle.y + between(-190, 30)};
        dropSword(from, to, FALLS, FADES, "effects/se203132/skeleton");
    }
};

/// The caster runs to the middle and takes the animation with him.
class Dash : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startShow() override
    {
        if (flying_.empty() || !caster_)
            return;
        constexpr float TIME = .2f;
        int side = logic::aimsAtEnemies(row_.target) ? casting_.source->OtherSide() : casting_.source->side;
        int frontPlace = BattleField::placeAt(BattleField::FRONT_ROW, flying_[0]->target->col);
        float line = field_.getStartPosition(side, frontPlace).y; // on which the first target stands
        Vec2 to = Vec2{field_.getCenterPosition().x, line} + IN_FRONT;
        caster_->setAction(transfer({.to = to, .time = TIME, .keepsPose = true, .stays = true}));
        if (auto made = addAreaEffect())
            made->run(vz::moveTo(to + caster_->getTriggerOffset(*casting_.spell, &row_), TIME));
    }
};

/// The stronger the caster, the more swords.
class SwordRain : public SpellEffectGroup
{
public:
    using SpellEffectGroup::SpellEffectGroup;

protected:
    void startShow() override
    {
        if (!caster_ || !casting_.mark)
            return;
        float count = std::min(60.f, 16 + 16 * std::sqrt(static_cast<float>(casting_.source->star_level)));
        // The swords are spread evenly over the time until the caster goes back, but for a short rest at the end.
        constexpr float REST = .1f; // seconds
        float interval = (seconds(casting_.journey) - REST) / count;
        constexpr float EARLIER = .09f; // each starts a little early, because it has to fall
        for (int i = 1; i <= static_cast<int>(count); i++)
            delay(std::max(0.f, static_cast<float>(i) * interval - EARLIER),
                  [this, side = casting_.mark->side, x = caster_->position.x] { dropOne(x, side); });
    }

private:
    /// A sword falls from above the caster, who stands at `casterX`, into that side's half of the field.
    void dropOne(float casterX, int side)
    {
        constexpr float FALLS = .3f, FADES = .1f; // seconds
        Vec2 middle = field_.getSideCenterPosition(side);
        float aside = side == SIDE_ATTACKER ? between(-220, 130) : between(-130, 220);
        dropSword({casterX + between(-20, 20), vz::Stage::get().size.h + 250},
                  {middle.x + aside, middle.y + between(-120, 120)}, FALLS, FADES,
                  fmt::format("effects/se{}/skeleton", static_cast<int>(row_.show.fly_effect_id)));
    }
};

template<class Group>
vz::Ptr<SpellEffectGroup> made(BattleField& field, BattleEffects& effects, const logic::Casting& casting,
                               const logic::EffectInfo& row)
{
    return vz::make<Group>(field, effects, casting, row);
}

}

vz::Ptr<SpellEffectGroup> SpellEffectGroup::create(BattleField& field, BattleEffects& effects,
                                                   const logic::Casting& casting, const logic::EffectInfo& row)
{
    // By the row's `animation_type`. The large numbers are those of single spells.
    static const std::map<int, decltype(&made<OnEach>)> KINDS{
        {1, made<OnEach>},        {2, made<OnAll>},         {3, made<BulletToEach>}, {4, made<BulletToAll>},
        {5, made<BulletsToEach>}, {201101, made<OnAll>},    {314101, made<OnAll>},   {203131, made<TwelveSwords>},
        {301131, made<Dash>},     {302131, made<SwordRain>}};
    auto kind = KINDS.find(static_cast<int>(row.show.animation_type));
    return (kind == KINDS.end() ? made<SpellEffectGroup> : kind->second)(field, effects, casting, row);
}

}
