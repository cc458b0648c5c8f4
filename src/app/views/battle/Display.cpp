#include "app/views/battle/Display.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/views/battle/BattleView.h"
#include "table/dragonsoul.pb.h"
#include "table/spirit.pb.h"
#include "vz/Audio.h"
#include "vz/Log.h"
#include "vz/Stage.h"

namespace battle {

using logic::Casting;
using logic::Effect;
using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using logic::Unit;
using vz::Vec2;

Display::Display(BattleView& view) : BattleEnvironment(battleResources()), view_(view) {}

void Display::logBattleError(std::string_view text)
{
    vz::logError("fight: {}", text);
}

void Display::onInitUnit(Unit* unit)
{
    unit->rid = ++lastRoleId_;
}

// --- castings

/// If a unit protects the target of a casting, moves it in front of the target.
static void showGuard(BattleField& field, const Casting& casting)
{
    constexpr double REACTION = .1;           // seconds after the attack has begun
    constexpr Vec2 IN_FRONT_OF_FRIEND{0, -1}; // whoever stands lower is drawn in front
    auto guard = field.getRole(casting.helper), target = field.getRole(casting.recipient);
    if (!guard || !target)
        return;
    guard->delay(REACTION, [guard, friendly = vz::Ref<BattleRole>(target)] {
        if (friendly)
            guard->position = friendly->position + IN_FRONT_OF_FRIEND;
    });
}

void Display::showCasting(Casting* casting)
{
    if (isSkippingWave_)
        return;
    showGuard(view_.field(), *casting);
    auto show = view_.field().layer()->add<BattleCastShow>({}, view_, *casting);
    view_.castShows_[casting] = show;
    view_.latestCasting_ = casting;
    show->startShow();
}

void Display::removeCasting(Casting* casting)
{
    auto found = view_.castShows_.find(casting);
    if (found == view_.castShows_.end())
        return;
    auto show = found->second;
    view_.castShows_.erase(found);
    show->remove();
    view_.effects().end(*casting);
}

// --- hp

void Display::showHpChangeEff(const HpChange& change)
{
    if (isSkippingWave_)
        return;
    if (change.effect && !change.is_link) // a share of somebody else's damage comes without a hit
        view_.effects().hit(*change.effect, *change.unit);
    if (auto role = view_.field().getRole(change.unit))
        showNumber(view_.field(), *role,
                   {.num = -change.num, // `change.num` is below 0 for damage, the shown number above
                    .crit = change.crit,
                    .block = change.block,
                    .isDamage = change.isDamage,
                    .isShield = change.isShield,
                    .isDodge = change.isDodge});
    if (change.isDamage && change.unit->side == SIDE_DEFENDER)
        view_.controls().countHit(-change.num);
}

/// Counts the effects of the player's skills and ultimates as a combo. The hits themselves are shown elsewhere.
void Display::showSpellApplyEffect(Effect* effect)
{
    if (isSkippingWave_ || !effect->casting || effect->casting->source->side != SIDE_ATTACKER)
        return;
    int spellClass = effect->casting->spell->clas;
    if (spellClass == logic::SPELL_CLASS_SUPER || spellClass == logic::SPELL_CLASS_SKILL)
        view_.controls().countCombo();
}

void Display::showRoleHit(Unit* unit, Casting*, Effect* effect)
{
    if (isSkippingWave_ || unit->IsYokeSource()) // who holds an enemy keeps that pose
        return;
    bool isByPlayersTeam = effect && effect->source && effect->source->side == SIDE_ATTACKER;
    if (isByPlayersTeam && effect->ei->show.hit_shock > 0) // enemies don't shake the field
        view_.field().shake(static_cast<int>(effect->ei->show.hit_shock));
    if (auto role = view_.field().getRole(unit)) {
        role->setAction(hit(effect));
        role->hitBack(effect); // pushes the figure away
    }
}

/// Shows that an effect works just now, such as a shield or a link between units: on these targets or, without any, on
/// the effect's own.
void Display::showEffect(Effect* effect, const logic::Units& targets)
{
    if (isSkippingWave_)
        return;
    if (targets.empty() && effect->target)
        view_.effects().hit(*effect, *effect->target);
    for (auto target : targets)
        view_.effects().hit(*effect, *target);
}

/// Lets the fight's handler react to a death before it is seen. In one lesson the handler even prevents the death. The
/// figure falls by itself.
void Display::showKillUnit(Unit* unit, Unit* killer, Casting*)
{
    if (isSkippingWave_) // the lesson is skipped, too
        return;
    view_.handler().onBeforeRoleDie(*unit, killer);
}

// --- attributes and buffs

/// The word for a changed attribute with an arrow up or down, and its size.
static std::pair<vz::Ptr<vz::Node>, vz::Size> attributeMark(int attribute, bool isAdd)
{
    constexpr int ARROW = 99999; // has a picture like those of the attributes
    constexpr float CLOSER = 12; // the arrow's picture has empty margins
    constexpr int DOWN = 1, UP = 2;
    int direction = isAdd ? UP : DOWN;
    auto mark = vz::make<vz::Node>();
    auto word = mark->add<vz::Sprite>({}, fmt::format("fight_attr_{}_{}.png", attribute, direction));
    vz::Size extent = word->size;
    bool hasArrowInWord = attribute == logic::UNIT_ATTR_TEAM_ANGER || attribute == logic::UNIT_ATTR_ANGER;
    if (!hasArrowInWord) {
        auto arrow = mark->add<vz::Sprite>({}, fmt::format("fight_attr_{}_{}.png", ARROW, direction));
        arrow->position.x = word->size.w / 2 - CLOSER;
        word->position.x = -arrow->size.w / 2;
        extent.w += arrow->size.w;
    }
    return {mark, extent};
}

/// Whether there is a picture for changes of this attribute.
static bool hasMark(int attribute)
{
    constexpr int WITH_PICTURE[] = {logic::UNIT_ATTR_MAX_HP,
                                    logic::UNIT_ATTR_ATTACK,
                                    logic::UNIT_ATTR_DEFENCE,
                                    logic::UNIT_ATTR_TEAM_ANGER,
                                    logic::UNIT_ATTR_CRIT_PROB,
                                    logic::UNIT_ATTR_ANTI_CRIT_PROB,
                                    logic::UNIT_ATTR_CRIT_MUL,
                                    logic::UNIT_ATTR_BLOCK_PROB,
                                    logic::UNIT_ATTR_ANTI_BLOCK_PROB,
                                    logic::UNIT_ATTR_BLOCK_MUL,
                                    logic::UNIT_ATTR_GET_DMG_MUL,
                                    logic::UNIT_ATTR_ANGER,
                                    logic::BattleEnvironment::DAMAGE_DEALT};
    return std::ranges::find(WITH_PICTURE, attribute) != std::end(WITH_PICTURE);
}

static void raiseMark(BattleField& field, const BattleRole& role, int attribute, bool isAdd)
{
    auto [marker, extent] = attributeMark(attribute, isAdd);
    auto place = vz::make<vz::Node>(); // keeps its size when the camera zooms; only the mark within it moves
    place->z = BattleField::TOP_Z;
    place->attach(marker);
    field.showText(place, extent, role.position + role.getHeadOffset() + Vec2{0, 45});
    marker->position.y = -30;
    marker->run(vz::seq(vz::moveBy({0, 30}, .25f, vz::Ease::SineOut), vz::wait(.7f), vz::fadeOut(.2f, vz::Ease::SineIn),
                        vz::call([place = place.get()] { place->remove(); })));
}

/// Shows that an attribute has risen or fallen. Several marks of a fighter are shown one after the other.
void Display::showAttrChange(Unit* unit, int attribute, bool isAdd, Effect* effect)
{
    // Spells of the whole team are cast by its leader, who isn't seen. These spells come without marks.
    bool isOfLeader = effect && effect->casting && effect->casting->source->isLeader();
    auto role = isSkippingWave_ || isOfLeader ? nullptr : view_.field().getRole(unit);
    if (!role || view_.handler().isCGMode() || !hasMark(attribute))
        return;
    bool isNew = role->markers.insert({attribute, isAdd}).second;
    if (!isNew) // the same mark is still visible
        return;
    constexpr float SHOWN = 1.15f;
    float wait = static_cast<float>(role->markers.size() - 1);
    role->delay(wait, [this, role, attribute, isAdd] { raiseMark(view_.field(), *role, attribute, isAdd); });
    role->delay(wait + SHOWN, [role, attribute, isAdd] { role->markers.erase({attribute, isAdd}); });
}

void Display::onUnitAddEffect(Unit* unit, Effect* effect)
{
    auto role = isSkippingWave_ || !effect->valid ? nullptr : view_.field().getRole(unit);
    if (role)
        role->addEffectShow(*effect);
}

/// Removes the animation of an effect that has ended. Effects that look the same share one: it stays until the last of
/// them ends, unless `alsoShared`.
void Display::onUnitRemoveEffect(Unit* unit, Effect* effect, bool alsoShared)
{
    // Also while a wave is skipped: a fighter mustn't keep the buff in the next one.
    if (auto role = view_.field().getRole(unit))
        role->removeEffectShow(*effect, alsoShared);
}

void Display::onRevive(Unit* unit, Unit*, Effect* effect)
{
    auto role = view_.field().getRole(unit);
    if (!role)
        return;
    role->stopFade();
    role->forceAction(standReady());
    if (!isSkippingWave_ && effect && effect->ei->show.hit_effect_id > 0)
        view_.effects().flash(fmt::format("effects/sh{}/skeleton", static_cast<int>(effect->ei->show.hit_effect_id)),
                              role->position, effect->casting);
}

/// Shows a summoned fighter, who comes out of the summoner or out of the ground.
void Display::callUnit(Unit* unit, Effect* effect)
{
    constexpr int OUT_OF_CALLER = 8081021;
    constexpr float SECONDS = .2f;
    constexpr const char* WHY = "summons";
    auto& field = view_.field();
    auto role = field.createRole(*unit);
    Vec2 home = field.getStartPosition(unit->side, unit->place);
    role->position = home;
    role->setAction(standReady());
    if (isSkippingWave_)
        return;
    view_.logicPauses.insert(WHY);
    auto caller = field.getRole(unit->caller);
    if (caller && effect && effect->ei->show.animation_type == OUT_OF_CALLER) {
        role->position = caller->position;
        role->playAction("shadow", vz::LOOPS);
        role->slideTo(home, SECONDS, vz::Ease::Linear, [role] { role->forceAction(standReady()); });
    } else {
        role->visible = false;
        view_.effects().flash("effects/effect_ui_what_up/skeleton", home);
    }
    field.delay(SECONDS, [this, role = vz::Ref<BattleRole>(role)] {
        if (role)
            role->visible = true;
        view_.logicPauses.erase(WHY);
    });
}

// --- the dragon's spell of a round

void Display::showDragon(int64_t attackerSpell, int64_t defenderSpell)
{
    if (isSkippingWave_)
        return;
    showBanner(attackerSpell, SIDE_ATTACKER);
    showBanner(defenderSpell, SIDE_DEFENDER);
}

void Display::showBanner(int64_t spell, int side)
{
    constexpr const char* WHY = "dragon";
    constexpr int FIRE_Z = 10000, STREAKS_Z = 99999, BANNER_Z = 100000; // above the controls, from back to front
    auto crystal = spell ? app.configUtils->getDragonCrystalSkillInfoByEntry(spell) : nullptr;
    if (!crystal)
        return;
    constexpr const char* DRAGON = "2402";
    vz::Audio::get().play(DRAGON);
    auto screen = vz::Stage::get().size;
    float sign = side == SIDE_ATTACKER ? 1 : -1;
    for (auto [action, z] : {std::pair("effect2", FIRE_Z), std::pair("effect", STREAKS_Z)}) {
        auto light = view_.add<vz::Effect>({.at = screen.center(), .z = z}, "effects/dragon/skeleton");
        light->scale.x = sign;
        light->playAndRemove(action);
    }
    auto banner =
        view_.add<vz::Node>({.at = {side == SIDE_ATTACKER ? -330 : screen.w + 330, screen.h / 2 - 50}, .z = BANNER_Z});
    banner->add<vz::Sprite>({.at = {150 * sign, 0}}, fmt::format("image/dragonSoul/skill/{}.png", crystal->image_id()))
        ->scale.x = sign;
    // The name is on a ribbon, with the dragon above it.
    auto band = banner->add<vz::NinePatch>({.at = {150 * sign, -166}}, "ui/ribbon_toast", vz::Size{500, 62});
    kit::label(*band, {.at = band->center()}, text(crystal->battle_desc_id()), style::TITLE.sized(30));
    view_.logicPauses.insert(WHY);
    Vec2 to{side == SIDE_ATTACKER ? 0 : screen.w, screen.h / 2 + 50};
    banner->run(vz::seq(vz::moveTo(to, 2 / 3.f, vz::Ease::QuadOut), vz::wait(.8f), vz::fadeOut(.3f),
                        vz::call([this] { view_.logicPauses.erase(WHY); }), vz::removeSelf()));
}

}
