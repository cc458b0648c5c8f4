#include "app/views/battle/BattleCastShow.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/rules/displayInfo.h"
#include "app/views/battle/BattleView.h"
#include "app/views/common/kit.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace battle {

using logic::SIDE_ATTACKER;
using vz::Vec2;

namespace {

// The films of two spells don't begin with the casting.
constexpr int64_t LATE_FILM_SPELL = 401403; // begins at this tick of the casting:
constexpr int LATE_FILM_TICK = 58;
constexpr int64_t WAVE_ENDING_SPELL = 706103; // with which the boss wins the very first fight: it ends after the film
constexpr int MODEL_WITHOUT_FILM = 7061;      // that boss: his film is never shown
constexpr int64_t TUTORIAL_STAGE = 1000;

constexpr float CAMERA_SECONDS = BattleField::CAMERA_SECONDS;

/// The events except those with these names.
FrameEvents without(FrameEvents events, std::initializer_list<std::string_view> names)
{
    for (auto& [frame, all] : events)
        std::erase_if(all, [&](const FrameEvent& event) { return std::ranges::find(names, event[0]) != names.end(); });
    return events;
}

/// The part of the field that some units take up.
struct Extent
{
    float left = 1e6f, right = -1e6f, low = 1e6f, high = -1e6f;

    void add(Vec2 at)
    {
        *this = {std::min(left, at.x), std::max(right, at.x), std::min(low, at.y), std::max(high, at.y)};
    }
};

/// The extent of the caster and all possible targets.
Extent extentOf(const logic::Casting& casting, const BattleField& field)
{
    Extent all;
    for (auto& [rid, role] : field.getAllRoles())
        if (role->unit() == casting.source || casting.IsProbableTarget(role->unit()))
            all.add(role->position);
    return all;
}

/// The extent of the places of all living units.
Extent extentOfAll(const BattleField& field)
{
    Extent all;
    for (auto& [rid, role] : field.getAllRoles())
        if (auto unit = role->unit(); !unit->Died())
            all.add(field.getStartPosition(unit->side, unit->place));
    return all;
}

/// Whether the caster walks to its target, instead of sliding.
bool walks(const logic::Casting& casting)
{
    return casting.spell->show.cast_action == "1";
}

bool isSound(const std::string& name)
{
    return !name.empty() && name != "0";
}

}

BattleRole* BattleCastShow::caster() const
{
    return view_.field().getRole(casting.source);
}

bool BattleCastShow::isShowAoyi() const
{
    // The fight waits for such a show, which a live fight against another player can't do.
    bool isLive = view_.model().battle()->fight_env == logic::FIGHT_ENV_RT;
    bool isAllowed = view_.handler().showAoyiMovie(casting); // by the rules of this kind of fight
    return isUltimate() && !isLive && isAllowed;
}

/// Begins the show: for a skill the camera moves at once, for an ultimate after its film.
void BattleCastShow::startShow()
{
    if (isShowBiSha())
        return showBiShaFocusAction();
    bool hasLaterFilm = casting.spell->entry == LATE_FILM_SPELL || casting.spell->entry == WAVE_ENDING_SPELL;
    if (hasLaterFilm)
        showAoyiFocusAction();
    else
        showFilm([this] { showAoyiFocusAction(); });
}

void BattleCastShow::pauseForCamera()
{
    view_.ultimatePauses.insert(casting.guid);
    delay(CAMERA_SECONDS, [this] { view_.ultimatePauses.erase(casting.guid); });
}

void BattleCastShow::playVoice(int image)
{
    auto model = app.configUtils->getModelHeight(image);
    if (model && isSound(model->skill3_sound_effect()))
        delay(static_cast<double>(model->skill3_sound_effect_delay()) / logic::LOGIC_FPS,
              [name = model->skill3_sound_effect()] { vz::Audio::get().play(name); });
}

void BattleCastShow::showFilm(const std::function<void()>& next)
{
    auto role = caster();
    int image = casting.source->hero ? static_cast<int>(casting.source->hero->image_id) : 0;
    auto film = fmt::format("effects/sp{}1/skeleton", image);
    if (!role || image == MODEL_WITHOUT_FILM || !isShowAoyi() || !vz::Effect::exists(film))
        return next();
    playVoice(image);
    bool skipsFilms = vz::Storage::get().getNumber("SKIP_AOYI_FLAG") != 0;
    if (skipsFilms)
        return next();
    playFilm(film, next);
}

/// Up to this scale a film shows whole faces.
static constexpr float WHOLE_FACES = 1.2f;

/// The scale at which a film fills the screen. On wide screens that would cut off faces: there only the film's
/// backdrop, which is wider than the film, reaches the edges.
static float filmScale(vz::Size screen)
{
    constexpr vz::Size FILM{960, 640};
    constexpr float BACKDROP_WIDTH = FILM.w * 1.2f;
    constexpr float SPARE = 10; // points, so that no gap is seen at the edges
    float filmFills = std::max((screen.w + SPARE) / FILM.w, (screen.h + SPARE) / FILM.h);
    if (filmFills <= WHOLE_FACES)
        return filmFills;
    float backdropFills = (screen.w + SPARE) / BACKDROP_WIDTH;
    return std::max(WHOLE_FACES, backdropFills);
}

vz::Effect* BattleCastShow::addFilm(const std::string& film)
{
    constexpr int FILM_Z = 90002;
    auto screen = vz::Stage::get().size;
    float scale = filmScale(screen);
    // A film that is scaled up further moves up, so that chins stay in the picture.
    constexpr float CHINS = 170; // points of the film below its middle
    float higher = std::max(0.f, scale - WHOLE_FACES) * CHINS;
    auto shown = view_.add<vz::Effect>({.at = screen.center() + Vec2{0, higher}, .z = FILM_Z}, film);
    shown->scale = {scale, scale};

    auto addName = [&](Vec2 onScreen, const std::string& words, float height, float wait) {
        auto name =
            kit::label(*shown, {.at = (onScreen - shown->position) * (1 / scale)}, words, style::TITLE.sized(height));
        name->opacity = 0;
        name->run(vz::seq(vz::wait(wait), vz::fadeIn(.15f)));
    };
    addName({screen.w * .185f, 42}, displayInfo(heroOf(*casting.source), TYPE_HERO).name, 34, .2f);
    addName({screen.w * .8f, 80}, text(casting.spell->name), 54, .35f);
    return shown;
}

/// Plays the film of an ultimate, then calls `next`. Meanwhile the fight waits, and its controls are hidden.
void BattleCastShow::playFilm(const std::string& film, const std::function<void()>& next)
{
    isFilmPlaying_ = true;
    view_.ultimatePauses.insert(casting.guid);
    view_.showControls(false);
    hidesControls_ = true;

    auto shown = addFilm(film);
    constexpr double COVERS_ALL = .5; // by then the film covers everything, so the backdrop can be prepared behind it
    delay(COVERS_ALL, [this] { showBackdrop(); });
    shown->play("skill3", vz::ONCE, [this, owner = ownerRef(), shown, next] {
        shown->remove();
        if (owner.expired()) // the casting has been ended meanwhile
            return;
        view_.ultimatePauses.erase(casting.guid);
        isFilmPlaying_ = false;
        next();
    });
}

// --- the camera

/// Keeps the middle of the camera's view near the present wave, since a fighter can be far away from the others.
/// `steps` says how often the fight has moved on to the right, each time by half a screen.
static float keepNearWave(float x, int steps)
{
    constexpr float STEP = 1.13f; // half screens: with each step the camera may go a little farther than the fight
    constexpr float AHEAD = .26f; // half screens
    float halfScreen = vz::Stage::get().center().x;
    float wavesPlace = halfScreen + halfScreen * STEP * static_cast<float>(steps);
    float leftmost = std::max(halfScreen, wavesPlace - 2 * halfScreen); // a screen back, but not beyond the first wave
    float rightmost = wavesPlace + halfScreen * AHEAD;
    return std::clamp(x, leftmost, rightmost);
}

/// The centre between the caster and all possible targets, near the present wave.
Vec2 BattleCastShow::middleOfSpell() const
{
    constexpr float BODY = 60; // from the feet to the middle of a figure
    auto [left, right, low, high] = extentOf(casting, view_.field());
    return {keepNearWave((left + right) / 2, view_.field().screenIndex), (low + high) / 2 + BODY};
}

/// Zooms in on the caster and the targets, by at most `zoom` percent. Several ultimates at once are in different places
/// of the field, so then the camera shows all of it.
void BattleCastShow::focusOnSpell(float zoom, float seconds)
{
    auto& field = view_.field();
    if (view_.activeUltimates() > 1)
        return field.focusAt(field.getCenterPosition(), field.baseZoom, seconds);
    float nearest = field.baseZoom + std::max(0.f, zoom) / 100;
    if (field.ignoresCameraLimits) // a backdrop hides the other fighters
        focusOnTargets(nearest, seconds);
    else
        focusOnAllFighters(nearest, seconds);
}

/// Zooms in as far as the caster and all targets fit on the screen.
void BattleCastShow::focusOnTargets(float nearest, float seconds)
{
    constexpr float BESIDE = 110;
    auto& field = view_.field();
    Vec2 middle = middleOfSpell();
    auto seen = extentOf(casting, field);
    float fits = field.center().x / (std::max(middle.x - seen.left, seen.right - middle.x) + BESIDE);
    // The backdrop hides where the background ends.
    field.focusAt(middle, std::clamp(fits, field.baseZoom, nearest), seconds, {}, /*ignoresLimits=*/true);
}

/// Zooms in as far as all fighters fit on the screen. The spell is as near to its middle as they allow.
void BattleCastShow::focusOnAllFighters(float nearest, float seconds)
{
    constexpr float BESIDE = 64; // half the width of a unit at the edge
    auto& field = view_.field();
    Vec2 middle = middleOfSpell();
    auto all = extentOfAll(field);
    float half = field.center().x, fits = half / ((all.right - all.left) / 2 + BESIDE);
    float scale = std::clamp(fits, field.baseZoom, nearest);
    float reach = half / scale - BESIDE; // how far from the middle of the view a fighter is still seen
    // The middle of the view must be within reach of the outermost fighters on both sides.
    float leftmostMiddle = all.right - reach, rightmostMiddle = all.left + reach;
    bool canSeeAll = leftmostMiddle < rightmostMiddle;
    middle.x = canSeeAll ? std::clamp(middle.x, leftmostMiddle, rightmostMiddle) : (all.left + all.right) / 2;
    field.focusAt(middle, scale, seconds);
}

/// Keeps targets in view that an ultimate pushes away.
void BattleCastShow::followTargets()
{
    constexpr float BESIDE = 70;
    auto& field = view_.field();
    // Without a backdrop the camera keeps all fighters in view; at the base zoom it already shows as much as it can.
    bool isCloseUp = backdrop_ && field.focusScale() > field.baseZoom;
    if (!isCloseUp || casting.state != logic::UNIT_STATE_CAST)
        return;
    auto all = extentOf(casting, field);
    float middle = field.focus().x, reach = std::max(middle - all.left, all.right - middle) + BESIDE;
    if (reach * field.focusScale() > field.center().x)
        focusOnSpell(static_cast<float>(casting.spell->show.screen_scale), CAMERA_SECONDS);
}

/// Moves the camera to a skill ("bi sha"). The fight doesn't wait for it, as it does for an ultimate.
void BattleCastShow::showBiShaFocusAction()
{
    constexpr float DEFAULT_ZOOM = 15; // percent
    if (!isShowBiSha() || !caster())
        return;
    auto zoom = static_cast<float>(casting.spell->show.screen_scale);
    focusOnSpell(zoom > 0 ? zoom : DEFAULT_ZOOM, .3f);
}

/// Shows a backdrop that hides all units without a part in the ultimate. Only the player's ultimates have one.
void BattleCastShow::showBackdrop()
{
    if (casting.source->side != SIDE_ATTACKER || backdrop_)
        return;
    auto& field = view_.field();
    auto screen = vz::Stage::get().size;
    auto backdrop = field.layer()->add<vz::Sprite>(
        {.z = BattleField::GROUND_Z},
        fmt::format("image/configImage/bg/{}.jpg", static_cast<int>(casting.spell->show.magic_type)));
    auto picture = backdrop->pictureSize();
    if (picture.w > 0) {
        // It covers the screen however far the camera goes in or out.
        float scale = std::max(screen.w / picture.w, screen.h / picture.h) * 1.2f *
                      (view_.model().stage().entry == TUTORIAL_STAGE ? 1.2f : 1); // its camera goes out further
        backdrop->scale = {scale, scale};
    }
    backdrop->everyFrame([backdrop, layer = field.layer()](float) {
        backdrop->position = layer->fromScreen(vz::Stage::get().center());
    });
    backdrop->position = field.layer()->fromScreen(screen.center());
    backdrop_ = backdrop;
    field.ignoresCameraLimits = true;
    field.texts()->removeChildren(); // numbers of other units
}

void BattleCastShow::showAoyiFocusAction()
{
    if (!isShowAoyi() || !caster())
        return;
    showBackdrop();
    view_.showControls(false);
    hidesControls_ = true;
    focusOnSpell(static_cast<float>(casting.spell->show.screen_scale), CAMERA_SECONDS);
    pauseForCamera();
}

/// Removes the backdrop. It goes behind all fighters at once, and fades out when the camera is back.
void BattleCastShow::hideBackdrop()
{
    if (!backdrop_)
        return;
    constexpr int BEHIND_ALL = 1;
    auto& field = view_.field();
    field.ignoresCameraLimits = false;
    field.focusFightMode();
    backdrop_->z = BEHIND_ALL;
    backdrop_->run(vz::seq(vz::wait(CAMERA_SECONDS), vz::fadeOut(.2f), vz::removeSelf()));
    backdrop_ = {};
}

// --- progress of the casting: the run to the target (sprint), the strike (bar), the projectiles (cast), a moment of
// rest (AAR), the way back (reset), and the end (idle)

void BattleCastShow::updateShow()
{
    bool isTimeForLateFilm = casting.spell->entry == LATE_FILM_SPELL && casting.state == logic::UNIT_STATE_CAST &&
                             casting.cast_tick == LATE_FILM_TICK;
    if (isTimeForLateFilm)
        showFilm([] {});
    followTargets();
    if (isFilmPlaying_)
        return;
    constexpr int TICKS_TO_HIDE = 5; // so that the backdrop is gone when the next fighter begins
    bool isRestEnding = casting.state == logic::UNIT_STATE_AAR && casting.delay <= TICKS_TO_HIDE;
    if (isRestEnding)
        hideBackdrop();
    if (std::exchange(lastState_, casting.state) != casting.state)
        showState();
}

void BattleCastShow::showState()
{
    switch (casting.state) {
    case logic::UNIT_STATE_SPRINT:
        return showSprint();
    case logic::UNIT_STATE_BAR:
        return showBar();
    case logic::UNIT_STATE_CAST:
        return showCast();
    case logic::UNIT_STATE_RESET:
        return showReset();
    case logic::UNIT_STATE_IDLE:
        return showIdle();
    default:
        return;
    }
}

void BattleCastShow::showSprint()
{
    auto role = caster();
    if (!role || !isCurrent()) // the fighter is busy with another spell
        return;
    auto [at, side] = role->getSpiritPos(casting);
    constexpr Vec2 IN_FRONT_OF_TARGET{0, -1}; // whoever stands lower is drawn in front
    role->setAction(transfer({.to = at + IN_FRONT_OF_TARGET,
                              .time = static_cast<float>(casting.journey) / logic::LOGIC_FPS,
                              .face = side,
                              .walks = walks(casting),
                              .casting = &casting,
                              .events = frameEvents(casting.spell->show.spirit)}));
}

void BattleCastShow::showName()
{
    constexpr int NAMES_Z = 91000;
    constexpr float ABOVE = 78;          // above the marks of changed attributes
    constexpr double READ_SECONDS = 1.1; // afterwards other texts may cover it
    auto role = caster();
    auto place = vz::make<vz::Node>(); // keeps its size when the camera zooms; only the label within it is animated
    auto label =
        kit::label(*place, {.scale = 1.7f}, text(casting.spell->name), style::TITLE.sized(32).colored(colors::BLUE4));
    place->z = NAMES_Z;
    view_.field().showText(place, label->size, role->position + role->getHeadOffset() + Vec2{0, ABOVE}, READ_SECONDS);
    label->run(vz::seq(vz::scaleTo(1, .14f, vz::Ease::BackOut), vz::wait(.86f), vz::fadeOut(1),
                       vz::call([node = place.get()] { node->remove(); })));
}

void BattleCastShow::showBar()
{
    auto role = caster();
    if (!role)
        return;
    view_.handler().onRoleSpellStart(*this);
    if (isShowBiSha())
        showName();
    if (!isCurrent()) // the fighter is busy with another spell
        return;
    auto events = frameEvents(casting.spell->show.action_style);
    if (casting.spell->clas == logic::SPELL_CLASS_SUPER && !isShowAoyi()) // the camera stays
        events = without(std::move(events), {"focus", "focusRole"});
    role->setAction(skill(casting, std::move(events)));
    if (casting.source->side != SIDE_ATTACKER) // opponents strike without these sounds
        return;
    if (isSound(casting.spell->show.play_sound))
        delay(casting.spell->show.play_sound_delay / logic::LOGIC_FPS,
              [name = casting.spell->show.play_sound] { vz::Audio::get().play(name); });
    else if (casting.spell->clas == logic::SPELL_CLASS_AUX)
        role->playBattleCry();
}

void BattleCastShow::showCast()
{
    for (auto row : casting.effect_infos)
        view_.effects().showProjectiles(casting, *row);
    bool endsFirstFight = casting.spell->entry == WAVE_ENDING_SPELL && view_.handler().isCGMode();
    if (endsFirstFight) // in later fights this boss is an enemy like others
        showFilm([this] { delay(1, [this] { view_.loseWave(); }); });
}

void BattleCastShow::showReset()
{
    hideBackdrop();
    resetHelper();
    auto role = caster();
    if (!role || !isCurrent()) // the fighter is busy with another spell
        return;
    float seconds = static_cast<float>(casting.journey) / logic::LOGIC_FPS;
    role->setAction(transferBack(*role, &casting, seconds, walks(casting)));
}

void BattleCastShow::showIdle()
{
    auto& field = view_.field();
    if (isUltimate() && !field.isCameraReset()) {
        field.focusFightMode();
        pauseForCamera();
    }
    auto role = caster();
    if (!role || !isCurrent()) // the fighter is busy with another spell
        return;
    view_.handler().onRoleActionComplete(*role, *this);
    role->setAction(transferBack(*role, &casting));
}

/// Sends a unit that protected another one back to its place.
void BattleCastShow::resetHelper()
{
    auto role = casting.helper ? view_.field().getRole(casting.helper) : nullptr;
    if (hasResetHelper_ || !role || casting.helper->Died())
        return;
    bool isStriking = role->curAction() && !role->curAction()->canHelpBack(); // or on the way to or from a strike
    if (isStriking)
        return;
    hasResetHelper_ = true;
    role->stopMove();
    role->heightInAir = 0;
    role->body().position.y = 0;
    role->position = view_.field().getStartPosition(casting.helper->side, casting.helper->place);
}

/// Puts back camera, controls and fighters when the show is removed. The fight may have ended in the middle of it.
void BattleCastShow::left()
{
    resetHelper();
    view_.ultimatePauses.erase(casting.guid);
    hideBackdrop();
    bool wasUltimate = hidesControls_;
    if (wasUltimate)
        view_.showControls(true);
    bool hasMovedCamera = wasUltimate || isShowBiSha();
    bool isLeavingFight = !view_.field().isInScene();
    if (hasMovedCamera && !isLeavingFight)
        view_.field().focusFightMode();
}

}
