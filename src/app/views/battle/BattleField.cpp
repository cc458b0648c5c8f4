#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include "vz/Painter.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using vz::Vec2;

namespace {

constexpr int CAMERA = 1; // tags of actions
constexpr int SHAKE = 2;

float numberAt(const FrameEvent& event, size_t place, float fallback = 0)
{
    if (place >= event.size())
        return fallback;
    char* end = nullptr;
    float value = std::strtof(event[place].c_str(), &end);
    return end == event[place].c_str() ? fallback : value;
}

}

FrameEvents frameEvents(const std::string& text)
{
    FrameEvents events;
    for (auto& part : vz::split(text, "|")) {
        FrameEvent event = vz::split(part, ",");
        bool hasName = !event[0].empty() && event[0] != "0"; // the data tables write 0 for nothing
        int frame = static_cast<int>(numberAt(event, 1));
        if (hasName && frame > 0)
            events[frame].push_back(std::move(event));
    }
    return events;
}

/// Reflections of the fighters on still water.
class Reflections : public vz::Node
{
public:
    explicit Reflections(const BattleField& field) : field_(field) {}

    void draw(vz::Painter& painter) override
    {
        constexpr float STRENGTH = .28f;
        constexpr vz::Affine DOWNWARDS{1, 0, 0, -1, 0, 0};
        auto before = painter.state;
        for (auto& [rid, role] : field_.getAllRoles()) {
            if (!role->visible)
                continue;
            painter.state.at = before.at * role->toParent() * DOWNWARDS;
            painter.state.color.a = static_cast<uint8_t>(static_cast<float>(before.color.a) * role->opacity * STRENGTH);
            role->body().paint(painter);
        }
        painter.state = before;
    }

private:
    const BattleField& field_;
};

BattleField::BattleField() : Node(vz::Stage::get().size) {}

void BattleField::build()
{
    constexpr int TEXTS_Z = 99500;
    constexpr int MASK_Z = 70001;
    container_ = add<Node>({});              // a shake moves it
    sceneLayer_ = container_->add<Node>({}); // the camera moves and scales it
    textContainer_ = sceneLayer_->add<Node>({.z = TEXTS_Z});
    mask_ = sceneLayer_->add<vz::NinePatch>({.at = center(), .z = MASK_Z}, "image/common/border/black_rect.png",
                                            vz::Size{size.w + 100, size.h + 100});
    mask_->visible = false; // until an ultimate dims the units without a part in it
    focus_ = center();
}

void BattleField::showBackground(const BackgroundOptions& options)
{
    if (bgPanel_)
        bgPanel_->remove();
    bgPanel_ = sceneLayer_->attach(BattleBGBase::create(options, *this)); // it positions itself
    constexpr int64_t LAKE = 100111;
    constexpr int ON_THE_GROUND = 4; // above the background's layers
    if (options.id == LAKE || options.name == "battle_mirror")
        bgPanel_->add<Reflections>({.anchor = {0, 0}, .z = ON_THE_GROUND}, *this);
    focusAt(getCenterPosition(), baseZoom);
}

// --- places

/// Places 1 to 3 are the front row, 4 to 6 the back row, each from the top down.
Vec2 BattleField::slotOf(int side, int place)
{
    auto screen = vz::Stage::get().size;
    auto row = static_cast<float>((place - 1) / 3), column = static_cast<float>((place - 1) % 3);
    float fromMiddle = screen.w / 9 + 30;
    fromMiddle += row * (screen.w / 5.7f + 5);
    fromMiddle += column * screen.w / 30;            // both rows are slanted: their lower places are farther out
    float y = screen.h / 2 - 20 - 90 * column + row; // the back row is a point higher, so that it is drawn behind
    return {screen.w / 2 + (side == SIDE_ATTACKER ? -fromMiddle : fromMiddle), y};
}

/// The place of a fighter in the present wave: each wave can be half a screen further to the right.
Vec2 BattleField::getStartPosition(int side, int place) const
{
    return slotOf(side, place) + Vec2{static_cast<float>(screenIndex) * size.w / 2, 0};
}

Vec2 BattleField::getSideCenterPosition(int side) const
{
    return (getStartPosition(side, 2) + getStartPosition(side, 5)) * .5f;
}

Vec2 BattleField::getCenterPosition(int screen)
{
    return (slotOf(SIDE_ATTACKER, 2) + slotOf(SIDE_DEFENDER, 2)) * .5f +
           Vec2{static_cast<float>(screen) * vz::Stage::get().size.w / 2, 0};
}

/// Calls `hasRoom` for positions in growing circles until one is free. Positions above are preferred to those beside,
/// and these to those below.
static void findFreeSpot(const std::function<bool(Vec2 steps)>& hasRoom)
{
    constexpr int FARTHEST = 3, ASIDE[]{0, -1, 1, -2, 2, -3, 3};
    for (int round = 0; round <= FARTHEST; round++)
        for (int up = round; up >= -round; up--)
            for (int aside : ASIDE)
                if (std::max(std::abs(up), std::abs(aside)) == round &&
                    hasRoom({static_cast<float>(aside), static_cast<float>(up)}))
                    return;
}

static constexpr float TEXT_GAP = 14; // otherwise two numbers would look like one

/// Whether a text would touch the combo counter or the number of the wave.
bool BattleField::isBehindControls(Vec2 place, vz::Size extent) const
{
    constexpr vz::Size COMBO{190, 150}; // in the upper right corner
    constexpr vz::Size WAVE{60, 92};    // in the middle, under the clock
    float right = place.x + extent.w / 2, top = place.y + extent.h / 2;
    bool touchesCombo = right > size.w - COMBO.w && top > size.h - COMBO.h;
    bool touchesWave = std::abs(place.x - size.w / 2) < (extent.w + WAVE.w) / 2 && top > size.h - WAVE.h;
    return touchesCombo || touchesWave;
}

/// Whether a text can be read at this place on the screen: not behind the controls, and not on another recent text.
bool BattleField::isFreeForText(Vec2 place, vz::Size extent) const
{
    if (isBehindControls(place, extent))
        return false;
    return std::ranges::none_of(recentTexts_, [&](const Text& other) {
        // The least distances are a little smaller than the steps of `placeForText`, so that its next place is free.
        Vec2 apart = other.at - place;
        return other.node && std::abs(apart.x) < (other.size.w + extent.w) * .5f + TEXT_GAP - 1 &&
               std::abs(apart.y) < (other.size.h + extent.h) * .46f;
    });
}

/// The place on the screen where a text can be read, as near to `at` as possible.
Vec2 BattleField::placeForText(Vec2 at, vz::Size extent) const
{
    constexpr float BELOW_BARS = 66, BEFORE_BUTTONS = 80;
    Vec2 step{extent.w + TEXT_GAP, extent.h * 1.02f}, half = Vec2{extent.w, extent.h} * .5f;
    auto inside = [&](Vec2 place) -> Vec2 {
        return {std::clamp(place.x, half.x, size.w - BEFORE_BUTTONS - half.x),
                std::clamp(place.y, half.y, size.h - BELOW_BARS - half.y)};
    };
    Vec2 wanted = inside(at), found = wanted;
    findFreeSpot([&](Vec2 steps) {
        Vec2 place = inside(wanted + steps * step);
        // Never over the other team, which would seem to be hit.
        bool isFound = isFreeForText(place, extent) && (place.x < size.w / 2) == (wanted.x < size.w / 2);
        if (isFound)
            found = place;
        return isFound;
    });
    return found;
}

/// Keeps a text of the field as large on the screen as it was. Once the camera has zoomed, the text also keeps its
/// place on the screen; before, it moves with the field.
static void keepReadable(vz::Node& text, const vz::Node& field, Vec2 placeOnScreen, float zoomBefore)
{
    float zoom = field.scale.x;
    text.scale = {1 / zoom, 1 / zoom};
    bool hasZoomed = std::abs(zoom - zoomBefore) > .001f;
    if (hasZoomed)
        text.position = (placeOnScreen - field.position) * (1 / zoom);
}

void BattleField::showText(const vz::Ptr<Node>& text, vz::Size extent, Vec2 at, double readSeconds)
{
    // The camera may still be moving. The text's place is chosen for the moment when it has arrived.
    Vec2 pointOnScreen = cameraTarget_ + at * focusScale_;
    Vec2 place = placeForText(pointOnScreen, extent);
    recentTexts_.push_back({text, extent, place});
    delay(readSeconds, [this, id = text.get()] {
        std::erase_if(recentTexts_, [id](const Text& other) { return !other.node || other.node.get() == id; });
    });
    text->position = (place - cameraTarget_) * (1 / focusScale_); // from the screen to the field

    auto adjust = [node = text.get(), layer = sceneLayer_, place, zoomBefore = focusScale_](float) {
        keepReadable(*node, *layer, place, zoomBefore);
    };
    adjust(0);
    text->everyFrame(adjust);
    textContainer_->attach(text);
}

// --- roles

BattleRole* BattleField::createRole(logic::Unit& unit)
{
    auto role = vz::make<BattleRole>(*this);
    role->initByData(unit);
    addRole(role);
    return role.get();
}

void BattleField::addRole(const vz::Ptr<BattleRole>& role)
{
    sceneLayer_->attach(role);
    roles_[role->unit()->rid] = role.get();
}

void BattleField::removeRole(int rid)
{
    if (auto gone = roles_.extract(rid))
        gone.mapped()->remove();
}

BattleRole* BattleField::getRole(const logic::Unit* unit) const
{
    auto found = unit ? roles_.find(unit->rid) : roles_.end();
    return found == roles_.end() ? nullptr : found->second;
}

void BattleField::changeRoleId(int from, int to)
{
    auto moved = roles_.extract(from);
    if (!moved)
        return;
    moved.key() = to;
    roles_.insert(std::move(moved));
}

BattleRole* BattleField::getRoleBySideAndPlace(int side, int place) const
{
    for (auto& [rid, role] : roles_)
        if (role->unit()->side == side && role->unit()->place == place)
            return role;
    return nullptr;
}

BattleRole* BattleField::getRoleByStoryId(const std::string& id) const
{
    bool isPlace =
        id.size() == 5 && id.starts_with("npc") && (id[3] == '1' || id[3] == '2') && id[4] >= '1' && id[4] <= '6';
    if (isPlace)
        return getRoleBySideAndPlace(id[3] - '0', id[4] - '0');
    for (auto& [rid, role] : roles_)
        if (role->storyId == id)
            return role;
    return nullptr;
}

// --- camera

/// What the camera may show: the background or, without one, the screen.
BattleBGBase::Range BattleField::backgroundRange() const
{
    return bgPanel_ ? bgPanel_->getRect() : BattleBGBase::Range{0, 0, size.w, size.h};
}

/// The same, as large as the camera's zoom shows it.
BattleBGBase::Range BattleField::zoomedRange() const
{
    auto range = backgroundRange();
    return {range.left * focusScale_, range.bottom * focusScale_, range.right * focusScale_, range.top * focusScale_};
}

void BattleField::focusAt(Vec2 at, float scale, float seconds, std::function<void()> done, bool ignoresLimits)
{
    focusScale_ = std::abs(scale); // a negative one, as a story can give it, would turn everything over
    focus_ = ignoresLimits ? at : nearBackground(at);
    Vec2 layerPlace = center() - focus_ * focusScale_;
    if (!ignoresLimits)
        layerPlace = {fillScreen(layerPlace.x), 0}; // only sideways: most backgrounds are just as high as the screen
    moveCamera(layerPlace, seconds, std::move(done));
}

/// Keeps the camera's focus from going far beyond the background. These are only rough limits, which grow with the
/// zoom: what the camera really shows is limited by `fillScreen`.
Vec2 BattleField::nearBackground(Vec2 at) const
{
    auto range = zoomedRange();
    return {std::clamp(at.x, range.left, std::max(range.left, range.right)),
            std::clamp(at.y, range.bottom, std::max(range.bottom, range.top))};
}

/// The place for the layer with the fighters, as near to `x` as possible, at which no edge of the background is seen.
float BattleField::fillScreen(float x) const
{
    auto range = zoomedRange();
    float rightmost = -range.left, leftmost = size.w - range.right;
    return std::min(rightmost, std::max(x, leftmost));
}

/// Moves the layer with the fighters to this place, and scales it to `focusScale_`.
void BattleField::moveCamera(Vec2 to, float seconds, std::function<void()> done)
{
    cameraTarget_ = to;
    sceneLayer_->stop(CAMERA);
    if (seconds > 0) {
        sceneLayer_->run(vz::seq(vz::spawn(vz::moveTo(to, seconds, vz::Ease::SineOut),
                                           vz::scaleTo(focusScale_, seconds, vz::Ease::SineOut)),
                                 vz::call([done = std::move(done)] {
                                     if (done)
                                         done();
                                 })),
                         CAMERA);
    } else {
        sceneLayer_->position = to;
        sceneLayer_->scale = {focusScale_, focusScale_};
        if (done)
            done();
    }
    if (bgPanel_)
        bgPanel_->onMoveSceneLayer(to, seconds);
}

Vec2 BattleField::clampToView(Vec2 at, float scale) const
{
    auto keepInside = [](float middle, float half, float from, float to) {
        return std::clamp(middle, from + half, std::max(from + half, to - half));
    };
    auto range = backgroundRange();
    Vec2 half = center() * (1 / scale); // of what the camera sees
    // Every background is at least as high as the screen.
    return {keepInside(at.x, half.x, range.left, range.right), keepInside(at.y, half.y, 0, size.h)};
}

bool BattleField::isCameraReset() const
{
    Vec2 off = focus_ - getCenterPosition();
    return std::abs(off.x) <= 3 && std::abs(off.y) <= 3 && std::abs(focusScale_ - baseZoom) < .001f;
}

// --- shakes

/// Starts a shake of style 1 to 4. 0 frames: the style's usual duration.
int BattleField::shake(int style, int frames)
{
    constexpr int DEFAULT_FRAMES[] = {3, 3, 3, 5, 7};
    if (frames <= 0)
        frames = style >= 1 && style <= 4 ? DEFAULT_FRAMES[style] : DEFAULT_FRAMES[0];
    shakes_.push_back({++lastShakeId_, style, frames});
    updateShakeShow();
    return lastShakeId_;
}

void BattleField::stopShake(int id)
{
    if (std::erase_if(shakes_, [&](const Shake& shake) { return shake.id == id; }) == 0)
        return;
    if (shownShakeId_ == id) {
        shownShakeId_ = 0;
        container_->stop(SHAKE);
    }
    updateShakeShow();
}

void BattleField::clearShake()
{
    shakes_.clear();
    updateShakeShow();
}

/// Chooses the shake that is shown. A later one replaces an earlier one if it is at least as strong, or lasts longer.
void BattleField::updateShakeShow()
{
    std::erase_if(shakes_, [](const Shake& shake) { return shake.frames <= 0; });
    const Shake* chosen = nullptr;
    for (auto& shake : shakes_)
        if (!chosen || shake.style >= chosen->style || shake.frames > chosen->frames)
            chosen = &shake;
    if (!chosen) {
        shownShakeId_ = 0;
        container_->stop(SHAKE);
        container_->position = {};
        container_->scale = {1, 1};
    } else if (chosen->id != shownShakeId_) {
        shownShakeId_ = chosen->id;
        shakeStep();
    }
}

/// Moves the field a little. Each step begins the next one, until the shake is over.
void BattleField::shakeStep()
{
    static const std::vector<Vec2> WAYS[] = {
        {{8, 0}, {-8, 0}, {0, 0}, {4, 0}, {-4, 0}},
        {{0, 5}, {0, -5}, {0, 0}, {0, 3}, {0, -3}},
        {{6, 0}, {0, 6}, {6, 6}, {0, 0}, {-6, 0}, {0, -6}, {-6, -6}},
        {{8, 0}, {0, 8}, {8, 8}, {0, 0}, {-8, 0}, {0, -8}, {-8, -8}},
    };
    static const std::vector<float> ZOOMS{1.01f, .99f, 1};
    constexpr float STEP = .034f;

    for (auto& shake : shakes_)
        shake.frames--;
    auto shown = std::ranges::find(shakes_, shownShakeId_, &Shake::id);
    if (shown == shakes_.end() || shown->frames <= 0)
        return updateShakeShow();
    int style = std::clamp(shown->style, 1, 4);
    auto& random = vz::Random::get();
    float zoom = style == 4 ? random.oneOf(ZOOMS) : 1;
    container_->run(vz::seq(vz::spawn(vz::moveTo(random.oneOf(WAYS[style - 1]), STEP), vz::scaleTo(zoom, STEP)),
                            vz::call([this] { shakeStep(); })),
                    SHAKE); // replaces the running step, if a stronger shake takes over from a weaker one
}

// --- camera events of spells

/// The fighter whom a spell's event names: "npc10" is the caster, "npc20" the target.
BattleRole* BattleField::roleInEvent(const std::string& id, BattleRole& caster) const
{
    if (id == "npc10")
        return &caster;
    if (id != "npc20")
        return getRoleByStoryId(id);
    auto casting = caster.unit()->casting_ins;
    return getRole(casting ? casting->mark : nullptr);
}

void BattleField::runFrameEvent(const FrameEvent& event, BattleRole& role)
{
    constexpr float FRAME = 1.f / logic::LOGIC_FPS;
    auto& name = event[0];
    if (name == "shake") { // frame, style, duration
        shake(static_cast<int>(numberAt(event, 2, 1)), static_cast<int>(numberAt(event, 3)));
    } else if (name == "focus") { // frame, x (forwards), y, zoom, duration, and the point from which x and y count
        float sign = role.getFaceSide() == SIDE_DEFENDER ? 1 : -1;
        Vec2 at{numberAt(event, 2) * sign + numberAt(event, 6, focus_.x),
                numberAt(event, 3) + numberAt(event, 7, focus_.y)};
        focusAt(at, baseZoom + numberAt(event, 4), numberAt(event, 5) * FRAME, {}, ignoresCameraLimits);
    } else if (name == "focusRole" && event.size() > 2) { // frame, who, x (to the right), y, zoom, duration
        if (auto seen = roleInEvent(event[2], role))
            focusAt(seen->position + seen->getCenterOffset() + Vec2{numberAt(event, 3), numberAt(event, 4)},
                    baseZoom + numberAt(event, 5), numberAt(event, 6) * FRAME, {}, ignoresCameraLimits);
    } else if (name == "focusBack") { // frame, duration
        focusAt(getCenterPosition(), baseZoom, numberAt(event, 2) * FRAME, {}, ignoresCameraLimits);
    }
}

}
