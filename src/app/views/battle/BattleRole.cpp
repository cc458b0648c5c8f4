#include "app/views/battle/BattleRole.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BuffShow.h"
#include "app/views/battle/developer.h"
#include "app/views/common/Role.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using vz::Ease;
using vz::Vec2;

namespace {

constexpr int PUSH = 38769; // tags of actions
constexpr int SLIDE = 78465;
constexpr int SHUDDER = 89763;
constexpr int FADE = 7659;
constexpr int SIZE = 34876;
constexpr int WALK = 38770;
constexpr int VOICE = 38771;
constexpr int HP_FLASH = 1;

constexpr float PACE = 260; // points a second
constexpr vz::Size HP_BAR{76, 9};
constexpr float DEFAULT_HEIGHT = 150; // for a figure whose model has no height

}

BattleRole::BattleRole(BattleField& field) : Node(vz::Size{60, 150}), field(field)
{
    anchor = {.5f, 0};
}

BattleRole::~BattleRole() = default;

void BattleRole::build()
{
    shadow_ = add<vz::Sprite>({.at = {size.w / 2, 0}, .z = 1}, "ui/shadow");
    body_ = add<Node>({.at = {size.w / 2, 0}, .z = 2});
    constexpr int ABOVE_BUFFS = 89999;
    hpBar_ = kit::bar(*this, {.at = {size.w / 2, 180}, .z = ABOVE_BUFFS}, kit::Bar::Life, HP_BAR);
    hpBar_->setPercent(100);
    hpBar_->opacity = 0;
    if (isDeveloper()) {
        touchable = true;
        onTouch = [this](const vz::Touch& touch) {
            if (touch.phase == vz::Touch::Ended && touch.isTap())
                app.events.dispatch(ON_BATTLE_ROLE_CLICKED, this);
            return true;
        };
    }
}

void BattleRole::initByData(logic::Unit& unit)
{
    unit_ = &unit;
    if (unit.side == SIDE_DEFENDER)
        hpBar_->setFilling("ui/bar_foe");
    if (unit.hero)
        changeModel(*unit.hero);
    faceAt(unit.OtherSide());
    updateHpChangeShow(/*isInit=*/true); // doesn't flash the bar
    placeHpBar();
}

std::string BattleRole::getNameStr() const
{
    if (!storyName.empty())
        return storyName;
    return unit_ && unit_->name ? text(unit_->name) : "";
}

void BattleRole::changeModel(const logic::HeroRow& hero)
{
    int image = static_cast<int>(hero.image_id);
    auto zoom = static_cast<float>(hero.image_zoom_rate > 0 ? hero.image_zoom_rate : 1);
    if (unit_->npc && unit_->npc->image_zoom_rate > 0)
        zoom *= static_cast<float>(unit_->npc->image_zoom_rate);
    model_ = app.configUtils->getModelHeight(image);
    setFigure(std::to_string(image), zoom);
}

void BattleRole::setFigure(const std::string& figure, float zoom)
{
    if (figure_ && figure == image_ && zoom == zoom_)
        return;
    image_ = figure;
    zoom_ = zoom;
    if (figure_)
        figure_->remove();
    figure_ = body_->add<vz::Figure>({.scale = zoom_}, image_);
    figure_->play("fidle"); // stands ready to fight
    figure_->paused = isPause();
    float shadow = zoom_ * shadowWidth(static_cast<int64_t>(vz::toNumber(image_).value_or(0)));
    shadow_->scale = {shadow, shadow};
}

// --- places

float BattleRole::modelScale() const
{
    return zoom_ * std::abs(body_->scale.y);
}

/// Converts a point of the model's table, which counts from the feet of an unscaled figure.
Vec2 BattleRole::inside(Vec2 pointOfModel) const
{
    return pointOfModel * Vec2{zoom_ * body_->scale.x, modelScale()} + Vec2{0, body_->position.y};
}

Vec2 BattleRole::centerInside() const
{
    return inside(model_ ? Vec2{static_cast<float>(model_->body_x()), static_cast<float>(model_->body_y())}
                         : Vec2{0, DEFAULT_HEIGHT * .55f});
}

Vec2 BattleRole::headInside() const
{
    return inside({0, model_ ? static_cast<float>(model_->height_y()) : DEFAULT_HEIGHT});
}

Vec2 BattleRole::getTriggerOffset(const logic::SpellInfo& spell, const logic::EffectInfo* row) const
{
    Vec2 at{80, 80};
    if (row) {
        at = {static_cast<float>(row->show.fly_effect_x), static_cast<float>(row->show.fly_effect_y)};
    } else if (model_) {
        int64_t points[][2] = {{model_->skill0_effect_x(), model_->skill0_effect_y()},
                               {model_->skill1_effect_x(), model_->skill1_effect_y()},
                               {model_->skill2_effect_x(), model_->skill2_effect_y()},
                               {model_->skill3_effect_x(), model_->skill3_effect_y()}};
        auto& point = points[std::clamp(static_cast<int>(spell.show.action_name), 0, 3)];
        at = {static_cast<float>(point[0]), static_cast<float>(point[1])};
    }
    return at * modelScale() * Vec2{std::abs(scale.x), std::abs(scale.y)};
}

Vec2 BattleRole::getDestPos() const
{
    auto destination = action_ ? action_->destination() : std::nullopt;
    return destination.value_or(position);
}

/// Where a spell takes its caster, by the column `cast_style`. All others: in front of the target.
enum CastStyle {
    HOME = 1,
    MIDDLE_AT_TARGET = 12,    // at the target's height on the screen
    OWN_FRONT_AT_TARGET = 13, // the same
    TARGET_SIDE = 21,
    MIDDLE = 22,
    OWN_SIDE = 23,
    TARGET_FRONT = 24,
    OWN_FRONT = 25,
    STRAIGHT_AHEAD = 26, // as far as the target
    TARGET_ROW = 31
};

/// Whether the target decides where the caster strikes, or at least how high on the screen.
static bool dependsOnTarget(int castStyle)
{
    return castStyle != HOME && castStyle != MIDDLE && castStyle != OWN_SIDE && castStyle != OWN_FRONT;
}

BattleRole::Spot BattleRole::getSpiritPos(const logic::Casting& casting) const
{
    auto mark = casting.mark; // the unit at which the spell aims
    if (!mark)
        return {position, unit_->OtherSide()};
    if (auto target = pushedTarget(casting))
        return {target->position + Vec2{reachToBody(casting), 0}, mark->side};
    return {strikingPlace(casting), mark->side};
}

/// The spell's only target, if hits have pushed it off its place and the caster follows it there. Null if the caster
/// goes to the spell's usual place.
const BattleRole* BattleRole::pushedTarget(const logic::Casting& casting) const
{
    bool hasOneTarget = !casting.targets_group.empty() && casting.targets_group[0].size() == 1;
    if (!dependsOnTarget(casting.spell->cast_style) || !hasOneTarget || casting.mark == unit_)
        return nullptr;
    auto target = field.getRole(casting.mark);
    return target && target->isPushedAway() ? target : nullptr;
}

/// How far in front of the target the caster stops to strike, as a way along the x axis: to the right of an attacker,
/// to the left of a defender.
float BattleRole::reachToFeet(const logic::Casting& casting) const
{
    float distance = std::abs(getTriggerOffset(*casting.spell).x);
    return casting.mark->side == SIDE_ATTACKER ? distance : -distance;
}

/// The same, but counted from the middle of the target's body, which can be in front of its feet.
float BattleRole::reachToBody(const logic::Casting& casting) const
{
    auto target = field.getRole(casting.mark);
    float body = target ? std::abs(target->getCenterOffset().x) : 0;
    return reachToFeet(casting) + (casting.mark->side == SIDE_ATTACKER ? body : -body);
}

/// The usual place for a spell's strike, at a target that stands on its own place.
Vec2 BattleRole::strikingPlace(const logic::Casting& casting) const
{
    constexpr int FRONT = BattleField::FRONT_ROW, CENTER = BattleField::MIDDLE_COLUMN;
    auto placeOf = [this](int side, int row, int column) {
        return field.getStartPosition(side, BattleField::placeAt(row, column));
    };
    auto& mark = *casting.mark;
    Vec2 target = field.getStartPosition(mark.side, mark.place);
    // A strike begins some way in front of the caster. So that it begins at a point, he stands as far before it.
    auto toStrikeAt = [reach = reachToFeet(casting)](Vec2 point) { return point + Vec2{reach, 0}; };
    switch (casting.spell->cast_style) {
    case HOME:
        return field.getStartPosition(unit_->side, unit_->place);
    case MIDDLE_AT_TARGET:
        return {field.getCenterPosition().x, target.y};
    case OWN_FRONT_AT_TARGET:
        return toStrikeAt({placeOf(unit_->side, FRONT, unit_->col).x, target.y});
    case TARGET_SIDE:
        return field.getSideCenterPosition(mark.side);
    case MIDDLE:
        return field.getCenterPosition();
    case OWN_SIDE:
        return field.getSideCenterPosition(unit_->side);
    case TARGET_FRONT:
        return toStrikeAt(placeOf(mark.side, FRONT, CENTER));
    case OWN_FRONT:
        return toStrikeAt(placeOf(unit_->side, FRONT, CENTER));
    case STRAIGHT_AHEAD:
        return toStrikeAt({target.x, position.y});
    case TARGET_ROW:
        return placeOf(mark.side, mark.row, CENTER);
    default:
        return target + Vec2{reachToBody(casting), 0};
    }
}

/// Whether hits have pushed the fighter off its place. One on a run of its own will be back before the strike.
bool BattleRole::isPushedAway() const
{
    constexpr float NEAR = 5;
    bool isOnRun = action_ && (action_->type == RoleAction::Skill || action_->type == RoleAction::Transfer ||
                               action_->type == RoleAction::Transback);
    Vec2 off = position - field.getStartPosition(unit_->side, unit_->place);
    return !isOnRun && (std::abs(off.x) > NEAR || std::abs(off.y) > NEAR);
}

// --- every frame

void BattleRole::updateShow()
{
    dropGround();
    if (!unit_)
        return;
    if (!field.isFirstFight) // which has no health bars
        updateHpChangeShow();
    if (auto action = action_)
        action->updateAction(*this);
    for (auto& [key, show] : buffs_)
        show->updateShow();
}

void BattleRole::setPauseFlag(const std::string& reason, bool pauses)
{
    if (pauses)
        pauseFlags_.insert(reason);
    else
        pauseFlags_.erase(reason);
    if (figure_)
        figure_->paused = isPause();
}

void BattleRole::updateHpChangeShow(bool isInit)
{
    int percent = static_cast<int>(unit_->Get(logic::UNIT_ATTR_HP_PERCENT) * 100);
    if (percent == hpPercent_)
        return;
    hpPercent_ = percent;
    hpBar_->setPercent(static_cast<float>(percent));
    if (!isInit)
        flashHpBar();
}

/// Shows the bar for a moment, a shorter one for the fallen.
void BattleRole::flashHpBar()
{
    hpBar_->opacity = 1;
    hpBar_->run(vz::seq(vz::wait(hpPercent_ > 0 ? 1 : .2f), vz::fadeOut(.5f)), HP_FLASH);
}

void BattleRole::placeHpBar()
{
    hpBar_->position = {size.w / 2, headInside().y + 10};
}

void BattleRole::faceAt(int side)
{
    bool changes = side != faceSide_;
    faceSide_ = side;
    float sign = side == SIDE_DEFENDER ? 1 : -1;
    body_->scale.x = std::abs(body_->scale.x) * sign;
    if (!changes)
        return;
    for (auto& [key, show] : buffs_)
        show->faceChange(sign);
    align3Buff();
}

// --- figure

std::string BattleRole::getActionName(double action)
{
    return fmt::format("skill{}", static_cast<int>(action));
}

void BattleRole::playAction(const std::string& name, bool loops, std::function<void()> ended, FrameEvents events)
{
    playWithoutSound(name, loops, std::move(ended), std::move(events));
    if (figure_)
        playActionSound(name);
}

/// Plays an action without its sound. The first one after a revival also brings back the buffs, which death has hidden.
void BattleRole::playWithoutSound(const std::string& name, bool loops, std::function<void()> ended, FrameEvents events)
{
    if (hidesBuffs_)
        showAllBuffs();
    if (!figure_)
        return;
    figure_->play(name, loops, std::move(ended));
    figure_->onFrame = nullptr;
    if (!events.empty())
        figure_->onFrame = [this, events = std::move(events)](int frame) {
            auto found = events.find(frame);
            if (found != events.end())
                for (auto& event : found->second)
                    field.runFrameEvent(event, *this);
        };
}

/// Plays a sound after a delay in ticks.
void BattleRole::playSound(const std::string& name, double delay)
{
    field.delay(delay / logic::LOGIC_FPS, [name] { vz::Audio::get().play(name); });
}

void BattleRole::playActionSound(const std::string& action)
{
    if (!model_)
        return;
    if (action == "skill0")
        playSound(model_->skill0_sound(), static_cast<double>(model_->skill0_sound_delay()));
    else if (action == "skill1")
        playSound(model_->skill1_sound(), static_cast<double>(model_->skill1_sound_delay()));
    else if (action == "skill2")
        playSound(model_->skill2_sound(), static_cast<double>(model_->skill2_sound_delay()));
    else if (action == "skill3")
        playSound(model_->skill3_sound(), static_cast<double>(model_->skill3_sound_delay()));
    else if (action == "hit" || action == "hit2")
        playHitVoice();
    else if (action == "die") {
        playSound(model_->die_sound(), 0);
        playSound(model_->die_sound_effect(), 0);
    }
}

void BattleRole::playBattleCry()
{
    // The battle cry is the voice of his skill; the skill's noise is another sound, `skill1_sound`.
    if (model_)
        playSound(model_->skill1_sound_effect(), 0);
}

/// Plays a cry of pain, but not at every hit and not of several fighters at once.
void BattleRole::playHitVoice()
{
    constexpr float OWN_REST = 2.5f, OTHERS_REST = .4f;
    if (isRunning(VOICE) || field.isRunning(VOICE))
        return;
    run(vz::wait(OWN_REST), VOICE);
    field.run(vz::wait(OTHERS_REST), VOICE);
    playSound(model_->hit_sound_effect(), 0);
}

bool BattleRole::canShudder() const
{
    return !model_ || model_->weight_coefficient() > 0;
}

void BattleRole::leaveAfterimage()
{
    if (!figure_)
        return;
    constexpr float TAKES_POSE = .25f; // seconds: a new figure stands upright at first
    auto image = vz::make<vz::Figure>(image_);
    image->play(actionName());
    image->step(TAKES_POSE);
    image->paused = true;
    auto holder = vz::make<Node>();
    holder->attach(image);
    holder->position = position;
    holder->scale = scale * body_->scale * zoom_;
    holder->opacity = .5f;
    holder->z = z - 1;
    field.layer()->attach(holder);
    holder->run(vz::seq(vz::fadeOut(.3f), vz::removeSelf()));
}

// --- motion

float BattleRole::walkTo(Vec2 to, std::function<void()> done, float speed)
{
    stop(PUSH);
    walkTarget_ = to;
    pace_ = speed > 0 ? speed : PACE;
    float seconds = (to - position).length() / pace_;
    playAction("move", vz::LOOPS);
    run(vz::seq(vz::moveTo(to, seconds), vz::call([done = std::move(done)] {
                    if (done)
                        done();
                })),
        WALK);
    return seconds;
}

void BattleRole::stopMove()
{
    stop(WALK);
}

void BattleRole::skipLastSteps()
{
    // On a slow device the fighter may not have arrived when the next action begins.
    constexpr float LATE = .5f; // seconds
    if (isRunning(WALK) && (walkTarget_ - position).length() <= pace_ * LATE)
        position = walkTarget_;
}

void BattleRole::slideTo(Vec2 to, float seconds, Ease ease, std::function<void()> done)
{
    run(vz::seq(vz::moveTo(to, seconds, ease), vz::call(std::move(done))), SLIDE);
}

void BattleRole::stopSlide()
{
    stop(SLIDE);
}

/// Whether hits have already pushed the fighter out of the screen, behind its own team.
bool BattleRole::isBehindScreen() const
{
    constexpr float BEYOND = 80;
    float middle = field.getCenterPosition().x, reach = vz::Stage::get().center().x;
    return unit_->side == SIDE_ATTACKER ? position.x <= middle - reach - BEYOND : position.x >= middle + reach + BEYOND;
}

/// Pushes the figure away from the attacker and into the air. A fighter who has left the screen isn't pushed farther.
void BattleRole::hitBack(const logic::Effect* effect)
{
    if (unit_->IsBounce() || !effect) // whoever has thorns stands firm
        return;
    float share = model_ ? static_cast<float>(model_->weight_coefficient()) / 100 : 1; // less for heavy figures
    Vec2 by =
        Vec2{static_cast<float>(effect->ei->show.repel_distance), static_cast<float>(effect->ei->show.repel_height)} *
        share;
    if (isBehindScreen())
        by.x = 0;
    else if (faceSide_ != SIDE_ATTACKER) // the figure faces right, so its back is on the left
        by.x = -by.x;
    bool standsAboveScreen = position.y >= field.getCenterPosition().y + vz::Stage::get().center().y + 20;
    if (standsAboveScreen)
        by.y = 0;
    float seconds = std::min(.15f, by.length() / 200);
    if (by.x != 0)
        run(vz::moveBy({by.x, 0}, seconds, Ease::SineOut), PUSH);
    if (by.y != 0) {
        heightInAir += by.y;
        body_->run(vz::moveTo({body_->position.x, heightInAir}, seconds, Ease::SineOut), PUSH);
    }
}

/// Lets the figure fall back to the ground, unless more hits follow.
void BattleRole::dropGround()
{
    if (standStiff || isPause() || body_->isRunning(PUSH) || std::abs(body_->position.y) <= 3)
        return;
    heightInAir = 0;
    body_->run(vz::moveTo({body_->position.x, 0}, .09f, Ease::SineOut), PUSH);
}

/// Makes the figure larger or smaller by this part; 0 is its own size.
void BattleRole::changeScale(float delta)
{
    float sign = body_->scale.x < 0 ? -1 : 1;
    body_->run(vz::seq(vz::scaleTo({(1 + delta) * sign, 1 + delta}, .3f), vz::call([this] { placeHpBar(); })), SIZE);
}

void BattleRole::shudder()
{
    if (body_->isRunning(SHUDDER))
        return;
    body_->position.y = heightInAir;
    body_->run(vz::forever(vz::seq(vz::moveBy({0, 4}, .15f), vz::moveBy({0, -4}, .06f))), SHUDDER);
}

void BattleRole::stopShudder()
{
    body_->stop(SHUDDER);
}

void BattleRole::fadeOut(std::function<void()> done)
{
    constexpr float SECONDS = 2;
    shadow_->run(vz::fadeOut(SECONDS), FADE);
    body_->run(vz::seq(vz::fadeOut(SECONDS), vz::call([done = std::move(done)] {
                           if (done)
                               done();
                       })),
               FADE);
}

void BattleRole::stopFade()
{
    for (auto part : {static_cast<Node*>(shadow_), body_}) {
        part->stop(FADE);
        part->opacity = 1;
    }
}

// --- actions

void BattleRole::setAction(std::shared_ptr<RoleAction> action)
{
    if (!action_ || action->canReplace(*action_))
        forceAction(std::move(action));
}

void BattleRole::forceAction(std::shared_ptr<RoleAction> action)
{
    auto old = std::exchange(action_, nullptr);
    if (old)
        old->dispose(*this);
    action_ = std::move(action);
    auto running = action_; // keeps it alive: it may set the next action itself
    running->exe(*this);
}

void BattleRole::setDefaultAction()
{
    constexpr float NEAR_HOME = 40;
    Vec2 home = field.getStartPosition(unit_->side, unit_->place);
    float behind = (position.x - home.x) * (unit_->side == SIDE_ATTACKER ? -1 : 1);
    if (!standStiff && !unit_->Died() && behind >= NEAR_HOME)
        setAction(walk(home));
    else
        setAction(standReady());
}

// --- buffs

/// Effects of one kind with the same picture in the same place are shown only once.
static std::string buffKey(const logic::Effect& effect)
{
    return fmt::format("{}_{}_{}", effect.ei->effect_type, effect.buff_effect_id, effect.ei->show.buff_effect_position);
}

void BattleRole::addEffectShow(const logic::Effect& effect)
{
    if (effect.ei->duration < 1 || buffs_.contains(buffKey(effect)))
        return;
    auto show = createBuffEffect(effect, *this);
    if (!show)
        return;
    show->visible = !unit_->isDeadForGood();
    buffs_[buffKey(effect)] = show;
    attach(show);
    show->show();
    show->faceChange(faceSide_ == SIDE_ATTACKER ? -1 : 1);
    align3Buff();
}

/// Ends the picture of an effect. Several effects can share a picture: then it stays until the last of them ends,
/// unless `alsoShared`.
void BattleRole::removeEffectShow(const logic::Effect& effect, bool alsoShared)
{
    auto found = buffs_.find(buffKey(effect));
    if (found == buffs_.end())
        return;
    if (!alsoShared)
        for (auto other : unit_->effects)
            if (other->valid && buffKey(*other) == found->first)
                return;
    auto show = found->second;
    buffs_.erase(found);
    show->dispose();
    align3Buff();
}

void BattleRole::align3Buff()
{
    std::vector<BuffShow*> row;
    for (auto& [key, show] : buffs_)
        if (show->effect().ei->show.buff_effect_position == BESIDE_HEAD)
            row.push_back(show.get());
    std::ranges::sort(row, {}, [](BuffShow* show) { return show->effect().ei->entry; });
    float x = 40;
    for (auto show : row) {
        show->position.x = size.w / 2 + (faceSide_ == SIDE_DEFENDER ? -x : x);
        x += 30;
    }
}

void BattleRole::hideAllBuffs()
{
    hidesBuffs_ = true;
    for (auto& [key, show] : buffs_)
        if (!show->effect().IsShowWhenDied())
            show->visible = false;
}

void BattleRole::showAllBuffs()
{
    hidesBuffs_ = false;
    for (auto& [key, show] : buffs_)
        show->visible = true;
}

}
