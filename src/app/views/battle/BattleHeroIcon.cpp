#include "app/views/battle/BattleHeroIcon.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/models/RoleBase.h"
#include "app/views/battle/BattleView.h"
#include "app/views/common/heads.h"
#include "vz/Clock.h"

namespace battle {

namespace {

constexpr float SIDE = 92;
constexpr vz::Size BAR{90, 11};
constexpr float BARS = 28; // room for the bars
constexpr const char* READY = "effects/effect_fight_icon/skeleton";

/// The player level that unlocks a place in the line-up, counted from 1; 0 when it is open from the start.
int64_t levelOfPlace(int place)
{
    for (auto& step : app.configUtils->getVariable("PLAYER_LINEUP_MAX_NUM").pairs()) {
        if (step.size() < 2)
            continue;
        double level = step[0], placesOpen = step[1]; // from that level on
        if (static_cast<int>(placesOpen) == place)
            return static_cast<int64_t>(level);
    }
    return 0;
}

void removeAll(std::initializer_list<vz::Ref<vz::Effect>> effects)
{
    for (auto& effect : effects)
        if (effect)
            effect->remove();
}
}

BattleHeroIcon::BattleHeroIcon(BattleView& view, int index)
    : Node(vz::Size{SIDE, SIDE + BARS}), view_(view), index_(index)
{
    anchor = {.5f, 0};
    touchable = true;
}

void BattleHeroIcon::build()
{
    picture_ = add<Node>({.at = {SIDE / 2, BARS + SIDE / 2}, .anchor = {.5f, .5f}}, vz::Size{SIDE, SIDE});
    constexpr int ABOVE_LIGHTS = 6;
    hpBar_ = kit::bar(*this, {.at = {SIDE / 2, BARS - 7}, .z = ABOVE_LIGHTS}, kit::Bar::Life, BAR);
    spBar_ = kit::bar(*this, {.at = {SIDE / 2, BARS - 20}, .z = ABOVE_LIGHTS}, kit::Bar::Anger, BAR);
    updateData(nullptr);
}

void BattleHeroIcon::updateData(logic::Unit* unit)
{
    unit_ = unit;
    picture_->removeChildren();
    hpBar_->visible = spBar_->visible = unit;
    removeAll({skillBack_, skillFront_, superBack_, superFront_, state_, bomb_});
    canSkill_ = false;
    shownState_ = {};
    if (!unit)
        return showLock();
    picture_->add<HeroIcon>({.at = picture_->center()},
                            HeroIcon::Data{.entry = heroOf(*unit),
                                           .quality = static_cast<int64_t>(unit->quality),
                                           .grade = static_cast<int64_t>(unit->grade)},
                            SIDE);
    picture_->opacity = 1;
    isDying_ = false;
    hpBar_->setFilling("image/common/bar/fight_icon_hp.png");
    updateShow();
}

/// Shows an empty place, with the level that opens it if it is locked.
void BattleHeroIcon::showLock()
{
    constexpr int64_t TEXT_LEVEL = 48217;
    picture_->add<vz::NinePatch>({.at = picture_->center()}, "ui/inset", picture_->size);
    picture_->opacity = .75f;
    int64_t level = levelOfPlace(index_);
    if (level <= app.role().getRoleLevel())
        return;
    picture_->add<vz::Sprite>({.at = {SIDE / 2, SIDE * .58f}}, "image/common/icon/fight_lock.png")->size = {40, 40};
    kit::label(*picture_, {.at = {SIDE / 2, SIDE * .2f}}, text(TEXT_LEVEL, {level}), style::LABEL.sized(16))
        ->shrinkTo(SIDE - 8, 10);
}

void BattleHeroIcon::updateShow()
{
    constexpr float LOW = 20; // percent
    if (!unit_)
        return;
    view_.handler().onAttackerIconUpdate(*this); // a lesson may lower the anger, to keep the hero from getting ready
    auto percentOf = [&](int attribute, int maximum) {
        double most = unit_->Get(maximum);
        return most > 0 ? static_cast<float>(std::floor(std::min(100., unit_->Get(attribute) / most * 100))) : 0;
    };
    float hp = percentOf(logic::UNIT_ATTR_HP, logic::UNIT_ATTR_MAX_HP);
    hpBar_->setPercent(hp);
    bool isDying = hp <= LOW && !unit_->Died();
    if (isDying != isDying_) {
        isDying_ = isDying;
        hpBar_->setFilling(isDying ? "image/common/bar/fight_icon_hp2.png" : "image/common/bar/fight_icon_hp.png");
    }
    spBar_->setPercent(unit_->Died() ? 0 : percentOf(logic::UNIT_ATTR_ANGER, logic::UNIT_ATTR_MAX_ANGER));
    updateState();
    updateReady();
    updateUltimate();
}

vz::Effect* BattleHeroIcon::addLightEffect(const std::string& path, int z)
{
    return add<vz::Effect>({.at = picture_->position, .z = z}, path);
}

/// Shows whether the hero can use the skill: then the portrait shines, otherwise it is dimmed. A dead hero's is grey.
void BattleHeroIcon::updateReady()
{
    bool canSkill = !unit_->Died() && unit_->spell(logic::SPELL_INDEX_SKILL) && unit_->CanSkill();
    picture_->gray = unit_->Died();
    picture_->tint = unit_->Died() ? vz::Color(0x8a8a9a) : canSkill ? vz::WHITE : vz::Color(0xdcdce6);
    if (canSkill == canSkill_)
        return;
    canSkill_ = canSkill;
    if (canSkill) {
        skillBack_ = addLightEffect(READY, -1);
        skillBack_->play("effect5", vz::LOOPS);
        skillFront_ = addLightEffect(READY, 3);
        skillFront_->play("effect4", vz::LOOPS);
        vz::playButtonSound(UI_EFFECT_MUSIC::UI_PRO_STANDBY);
    } else {
        removeAll({skillBack_, skillFront_});
    }
    view_.handler().onAttackerUnitCanSpell1Change(*this, canSkill); // "Spell1" is the skill: a lesson on it may begin
}

/// What the effect over the portrait plays while the hero is stunned, can't use the skill, or is confused.
static std::string_view stateAction(logic::Unit& unit)
{
    if (unit.Died())
        return "";
    if (unit.IsControlled())
        return "effect2";
    if (unit.IsYoke() || unit.IsExile() || unit.IsSilence(unit.spell(logic::SPELL_INDEX_SKILL)))
        return "effect3";
    return unit.IsChaos() ? "effect1" : "";
}

void BattleHeroIcon::updateState()
{
    auto action = stateAction(*unit_);
    if (std::exchange(shownState_, action) != action) {
        if (state_)
            state_->remove();
        if (!action.empty()) {
            state_ = addLightEffect("effects/effect_fight_icon_buff/skeleton", 4);
            state_->play(action, vz::LOOPS);
        }
    }
    updateBomb();
}

void BattleHeroIcon::updateBomb()
{
    constexpr int BOMB = 57;
    const logic::Effect* bomb = nullptr;
    for (const logic::Effect* effect : unit_->effects)
        if (!bomb && effect->valid && effect->ei->effect_type == BOMB)
            bomb = effect;
    if (!bomb && bomb_)
        bomb_->remove();
    if (bomb && !bomb_) {
        bomb_ = addLightEffect(fmt::format("effects/be{}/skeleton", bomb->buff_effect_id), 5);
        bomb_->scale = {.8f, .8f};
        bomb_->play("effect", vz::LOOPS);
    }
}

/// Lights up the portrait when the hero can use the ultimate: first with a flash, then with lights that stay. As the
/// ultimates of all heroes get ready together, their portraits light up one after the other, from left to right.
void BattleHeroIcon::updateUltimate()
{
    bool isReady = !hidesUltimate && !unit_->Died() && unit_->CanSuper();
    if (!isReady)
        return removeAll({superBack_, superFront_});
    if (superFront_)
        return;
    superBack_ = addLightEffect(READY, -2);
    superFront_ = addLightEffect(READY, 5);
    constexpr double BEGINNING = .5, NEXT_PORTRAIT = .07; // seconds
    superFront_->delay(BEGINNING + NEXT_PORTRAIT * index_, [this] {
        auto turnOnLights = [this] {
            superBack_->play("effect2", vz::LOOPS);
            superFront_->play("effect1", vz::LOOPS);
        };
        constexpr const char* FLASH = "effect3";
        superFront_->play(FLASH, vz::ONCE, turnOnLights);
    });
}

/// A tap uses the skill, a swipe up or down the ultimate. A touch is cancelled when the game waits for the server as
/// the finger is lifted. The fight goes on meanwhile, so the touch counts as well, only without a sound.
bool BattleHeroIcon::touched(const vz::Touch& touch)
{
    constexpr float SWIPE = 15;
    bool hasEnded = touch.phase == vz::Touch::Ended;
    if (!hasEnded && touch.phase != vz::Touch::Cancelled)
        return true;
    bool rests = vz::Clock::get().now() < readyAt_;
    if (!rests && use(std::abs(touch.at.y - touch.from.y) > SWIPE ? Ultimate : Skill) && hasEnded)
        vz::playButtonSound(UI_EFFECT_MUSIC::COMMOM_BUTTON);
    return true;
}

bool BattleHeroIcon::use(Kind kind)
{
    constexpr double REST = .5; // seconds until the next tap counts
    if (!unit_ || unit_->Died())
        return false;
    readyAt_ = vz::Clock::get().now() + REST;
    if (view_.useSpell(*this, kind))
        addLightEffect("effects/effect_fight_icon_click/skeleton", 9)->playAndRemove();
    return true;
}

}
