#include "app/views/battle/BattleEffects.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/battle/SpellEffectGroup.h"
#include "app/views/battle/slantedDigits.h"
#include "vz/Audio.h"
#include "vz/Random.h"
#include "vz/Textures.h"

namespace battle {

using logic::SIDE_ATTACKER;
using vz::Ease;
using vz::Vec2;

/// Pauses the effect with all its parts: `paused` holds up only a node's own animation, not its children's.
void BattleBaseEffect::setPaused(bool pauses)
{
    paused = pauses;
    for (auto& child : children())
        child->paused = pauses;
}

void BattleEffectArmature::left()
{
    vz::Audio::get().stop(sound);
}

// --- effects

void BattleEffects::add(const vz::Ptr<BattleBaseEffect>& effect)
{
    effect->z = BattleField::GROUND_Z;
    field_.layer()->attach(effect);
    all_.push_back(effect);
}

BattleEffectArmature* BattleEffects::flash(const std::string& path, Vec2 at, const logic::Casting* casting)
{
    auto made = vz::make<BattleEffectArmature>(path, casting);
    made->position = at;
    add(made);
    made->animation->play("effect", vz::ONCE, [effect = made.get()] { effect->remove(); });
    return made.get();
}

void BattleEffects::hit(const logic::Effect& effect, const logic::Unit& target)
{
    auto& show = effect.ei->show;
    if (show.hit_sound_id > 0)
        field_.delay(show.hit_sound_delay / logic::LOGIC_FPS,
                     [name = std::to_string(static_cast<int>(show.hit_sound_id))] { vz::Audio::get().play(name); });
    if (show.hit_effect_id <= 0)
        return;
    enum Position { BODY = 0, HEAD = 2 };
    auto position = static_cast<int>(show.hit_effect_position);
    auto role = field_.getRole(&target);
    Vec2 at = role ? role->position : field_.getStartPosition(target.side, target.place);
    if (position == HEAD)
        at = at + (role ? role->getHeadOffset() : Vec2{0, 180});
    else if (position == BODY)
        at = at + (role ? role->getCenterOffset() : Vec2{0, 90});

    constexpr int SPREADS = 302131; // many blades, each at a random position
    if (show.hit_effect_id == SPREADS) {
        auto& random = vz::Random::get();
        at = at + Vec2{static_cast<float>(random.between(-40, 40)), static_cast<float>(random.between(-80, 80))};
    }
    auto hit = flash(fmt::format("effects/sh{}/skeleton", static_cast<int>(show.hit_effect_id)), at, effect.casting);
    float zoom = show.hit_effect_zoom > 0 ? static_cast<float>(show.hit_effect_zoom) : 1;
    hit->scale = {target.side == SIDE_ATTACKER ? -zoom : zoom, zoom};
}

void BattleEffects::showProjectiles(const logic::Casting& casting, const logic::EffectInfo& row)
{
    auto group = SpellEffectGroup::create(field_, *this, casting, row);
    add(group);
    group->start();
}

void BattleEffects::end(const logic::Casting& casting)
{
    for (auto& effect : all_)
        if (auto group = dynamic_cast<SpellEffectGroup*>(effect.get()); group && group->casting == &casting)
            group->cancel();
}

/// The depth of an effect. During an ultimate, a backdrop or darkness hides the effects of all other spells.
static int depthOf(const BattleBaseEffect& effect, const logic::Casting* ultimate, bool isAllPaused)
{
    constexpr int BEHIND_FIGHTERS = -1000, BEFORE_FIGHTERS = 2; // added to the fighters' depth
    constexpr int UNDER_BACKDROP = BattleField::GROUND_Z - 1;
    int side = effect.isBehind ? BEHIND_FIGHTERS : BEFORE_FIGHTERS;
    if (!ultimate)
        return BattleField::GROUND_Z + side;
    if (effect.casting != ultimate)
        return UNDER_BACKDROP;
    // While the camera is on its way, or a film or a question covers the fight, the ultimate needn't stand out.
    return (isAllPaused ? BattleField::GROUND_Z : BattleField::TOP_Z) + side;
}

void BattleEffects::update(const logic::Casting* ultimate, bool isAllPaused,
                           const std::set<const logic::Casting*>& paused)
{
    std::erase_if(all_, [](auto& effect) { return !effect || !effect->parent(); });
    for (size_t i = 0; i < all_.size(); i++) { // by index: updates can add effects
        auto effect = all_[i].get();
        effect->updateShow();
        if (!effect->parent())
            continue;
        effect->z = depthOf(*effect, ultimate, isAllPaused);
        effect->setPaused(isAllPaused || paused.contains(effect->casting));
    }
}

void BattleEffects::preload(const logic::Battle& battle)
{
    auto load = [](const char* kind, double id) {
        if (id > 0)
            vz::Effect::preload(fmt::format("effects/{}{}/skeleton", kind, static_cast<int>(id)));
    };
    auto loadSpell = [load](const logic::SpellInfo* spell) {
        if (!spell)
            return;
        for (auto row : spell->effect_infos) {
            load("se", row->show.fly_effect_id);
            load("sh", row->show.hit_effect_id);
            load("be", row->show.buff_effect_id);
        }
    };
    // What is needed first comes first.
    vz::Textures::get().preloadPage(vz::Pictures::get().find("number/hit/0")); // all digits are on the same page
    for (auto unit : battle.warriors.list)
        loadSpell(unit->strike);
    for (int slot : {logic::SPELL_INDEX_SKILL, logic::SPELL_INDEX_SUPER, logic::SPELL_INDEX_AUX})
        for (auto unit : battle.warriors.list)
            loadSpell(unit->spell(slot));
}

// --- numbers

namespace {

/// What rises from a fighter: a number or a word.
struct RisingText
{
    vz::Ptr<vz::Node> node; // null when there is nothing to show
    bool isWord = false;
};

}

static RisingText word(const std::string& path)
{
    return {.node = vz::make<vz::Sprite>(path), .isWord = true};
}

/// The additional sound for the result of a strike.
static const char* soundOf(const HpNumber& number)
{
    constexpr const char *CRITICAL = "2007", *BLOCKED = "2011", *DODGED = "2012", *ABSORBED = "2013", *IMMUNE = "2014";
    if (number.isDodge)
        return DODGED;
    if (!number.isDamage)
        return nullptr;
    if (std::abs(std::floor(number.num)) < 1)
        return number.isShield ? ABSORBED : IMMUNE;
    return number.crit ? CRITICAL : number.block ? BLOCKED : nullptr;
}

static RisingText textFor(const HpNumber& number)
{
    auto amount = static_cast<int64_t>(std::abs(std::floor(number.num)));
    if (number.isDodge)
        return word("shanbi.png");
    if (number.isDamage && amount == 0)
        return word(number.isShield ? "xishou.png" : "mianyi.png"); // absorbed, or immune
    if (amount == 0)
        return {};
    return {slantedDigits(!number.isDamage ? "heal" : number.crit ? "crit" : number.block ? "block" : "hit", amount)};
}

constexpr float SMALL = .9f, LARGE = 1.15f; // scales of numbers while they can be read

/// A critical hit bursts out and trembles.
static void burst(vz::Node& shown, vz::ActionPtr then)
{
    auto trembles = [](vz::Node& node, float) {
        auto& random = vz::Random::get();
        node.position = {random.between(0, 1) ? 4.f : -4.f, random.between(0, 1) ? 4.f : -4.f};
    };
    shown.scale = {.1f, .1f};
    shown.run(vz::seq(
        vz::scaleTo(2.2f, .1f, Ease::BackOut), vz::scaleTo(LARGE, .1f, Ease::SineIn),
        vz::spawn(vz::tween(.374f, trembles), vz::seq(vz::wait(.37f), vz::spawn(vz::fadeOut(1), vz::scaleTo(1, .5f)))),
        std::move(then)));
}

static void rise(vz::Node& shown, vz::ActionPtr then)
{
    shown.scale = {1.5f, 1.5f};
    shown.run(vz::seq(vz::scaleTo(SMALL, .25f), vz::wait(.07f),
                      vz::spawn(vz::moveBy({0, 30}, .7f, Ease::SineOut), vz::fadeOut(1, Ease::SineOut)),
                      std::move(then)));
}

/// Where the next number appears, seen from the head. Numbers that come together are placed around the head, not on top
/// of each other: first above it, then in turn behind the fighter's back and in front.
static Vec2 nextSlot(BattleRole& role)
{
    constexpr Vec2 ABOVE{15, 45}, UPPER_LEFT{-50, 88}, UPPER_RIGHT{80, 88}, LEFT{-65, 4}, RIGHT{95, 4};
    constexpr Vec2 OF_ATTACKERS[]{ABOVE, UPPER_LEFT, UPPER_RIGHT, LEFT, RIGHT}; // they look to the right
    constexpr Vec2 OF_DEFENDERS[]{ABOVE, UPPER_RIGHT, UPPER_LEFT, RIGHT, LEFT};
    constexpr float TOGETHER = .35f; // seconds
    role.numbersTimer = role.after(TOGETHER, [&role] { role.numbers = 0; });
    size_t next = role.numbers++ % std::size(OF_ATTACKERS);
    return role.unit()->side == SIDE_ATTACKER ? OF_ATTACKERS[next] : OF_DEFENDERS[next];
}

/// Puts a text into two more nodes, because each of the three is scaled for another reason: the text by its animation,
/// the middle node to make it fit, and the outer one, which is returned, to keep its size when the camera zooms.
static vz::Ptr<vz::Node> wrap(const vz::Ptr<vz::Node>& text, float fits)
{
    auto outer = vz::make<vz::Node>(), middle = vz::make<vz::Node>();
    middle->scale = {fits, fits};
    middle->attach(text);
    outer->attach(middle);
    return outer;
}

void showNumber(BattleField& field, BattleRole& role, const HpNumber& number)
{
    if (auto sound = soundOf(number))
        vz::Audio::get().play(sound);
    Vec2 slot = nextSlot(role);
    auto text = textFor(number);
    if (!text.node)
        return;
    constexpr int WORDS_Z = 80000, DIGITS_Z = 90000;
    constexpr float HEIGHT = 42;
    constexpr float WIDEST = 150; // any wider, and numbers of neighbours would overlap
    float width = text.node->size.w;
    float fits = !text.isWord && width > WIDEST ? WIDEST / width : 1;
    auto place = wrap(text.node, fits);
    place->z = text.isWord ? WORDS_Z : DIGITS_Z;
    float scale = fits * (number.crit ? LARGE : SMALL); // while it can be read
    // Shows it near the head, where no other text takes the room.
    field.showText(place, vz::Size{width, HEIGHT} * scale, role.position + role.getHeadOffset() + slot);
    (number.crit ? burst : rise)(*text.node, vz::call([node = place.get()] { node->remove(); }));
}

}
