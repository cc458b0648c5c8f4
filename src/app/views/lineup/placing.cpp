#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/toast.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/HeroInfoTip.h"
#include "app/views/lineup/LineView.h"
#include "vz/Random.h"

/// Adding heroes to the line-up, moving and removing them, by taps and drags. The model calls the heroes of the line-up
/// "right", and all from whom the player can choose "left".
namespace lineup {

using vz::Vec2;

namespace {

constexpr int ROWS = 2, COLUMNS = 3;
constexpr float GRID = .85f;                            // compared with the original drawing
constexpr float WIDTH = 270 * GRID, HEIGHT = 85 * GRID; // of a place
constexpr float SLANT = HEIGHT * 110 / 85; // each place is shifted left by this, compared with the one above
constexpr float FIGURE_ZOOM = .95f;        // of the drawing; a dragged figure is scaled as a whole
constexpr int GLIDE = 11;                  // tag
constexpr float SCROLL_HEIGHT = 150;       // below it, on the lower part of the cards, fingers only scroll the list

float walkingSpeed()
{
    return static_cast<float>(750 + vz::Random::get().between(-75, 75));
}

}

// --- geometry

/// The upper right corner of the places. From there the rows follow each other to the left.
static Vec2 gridCorner(Vec2 screenCenter)
{
    return screenCenter + Vec2{100 + WIDTH + 1.5f * SLANT - 5, 1.5f * HEIGHT + 40};
}

Vec2 LineView::slotPoint(int place) const
{
    Vec2 origin = gridCorner(center());
    float row = static_cast<float>((place - 1) / COLUMNS) + .5f,
          column = static_cast<float>((place - 1) % COLUMNS) + .5f;
    return origin - Vec2{row * WIDTH + column * SLANT, column * HEIGHT};
}

int LineView::slotAt(Vec2 point) const
{
    Vec2 origin = gridCorner(center());
    float down = origin.y - point.y;         // from the grid's upper edge
    float slant = down / HEIGHT * SLANT;     // how far left of `origin` the right edge is at this height
    float left = origin.x - point.x - slant; // from the right edge
    int column = static_cast<int>(std::floor(down / HEIGHT)), row = static_cast<int>(std::floor(left / WIDTH));
    bool isOnGrid = row >= 0 && row < ROWS && column >= 0 && column < COLUMNS;
    return isOnGrid ? row * COLUMNS + column + 1 : 0;
}

bool LineView::isInBottom(Vec2 screenPoint) const
{
    return list_->fromScreen(screenPoint).y <= list_->size.h;
}

void LineView::highlightPlace(int place)
{
    hover_->visible = place > 0;
    if (place)
        hover_->position = slotPoint(place);
}

void LineView::createLineTeamPanel()
{
    field_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    for (int place = 1; place <= LineModel::PLACES; place++) {
        auto at = slotPoint(place);
        field_->add<vz::Sprite>({.at = at, .z = -3}, "ui/stage_slot_off");
        kit::label(*field_, {.at = at + Vec2{44, -20}, .z = -2}, std::to_string(place), style::LABEL.sized(15));
    }
    hover_ = field_->add<vz::Sprite>({.z = -1, .scale = 1.2f}, "ui/stage_slot_on");
    hover_->visible = false;
}

// --- figures

Role* LineView::createLineRole(const LineHero& hero)
{
    auto model = app.role().getHeroByHeroEntry(hero.entry);
    if (!model)
        return nullptr;
    auto role = field_->add<Role>({}, *model, FIGURE_ZOOM);
    role->onTouch = [this, role](const vz::Touch& touch) {
        onTouchRole(*role, touch);
        return true;
    };
    return roles_[hero.entry] = role;
}

void LineView::removeRole(int64_t hero)
{
    if (auto role = roles_.extract(hero))
        role.mapped()->remove();
}

void LineView::walkOff(int64_t hero)
{
    constexpr float OUTSIDE = 120;
    auto found = roles_.find(hero);
    if (found == roles_.end())
        return;
    auto role = found->second;
    role->touchable = false;
    role->stop(GLIDE);
    role->moveTo({-OUTSIDE, role->position.y}, walkingSpeed(), [this, hero] { removeRole(hero); });
}

/// Lets the heroes of the saved line-up walk to their places. The order of their ultimates stays as it was saved.
void LineView::initLineupHeroes()
{
    auto saved = model_->getRightHeroes(); // a copy, since `addToLineup` changes them
    for (int place = 1; place <= LineModel::PLACES; place++)
        if (auto hero = model_->getLeftHeroInfoByEntry(saved[static_cast<size_t>(place - 1)]))
            addToLineup(*hero, {.place = place, .refresh = false, .farther = true, .isFirst = true});
}

bool LineView::canUpHero(const LineHero& hero, bool saysWhyNot, int64_t leaving)
{
    constexpr int64_t TEXT_FULL = 3017;
    auto refusal = model_->canUpHero(hero, leaving);
    if (saysWhyNot && refusal == LineModel::Full)
        toast(text(TEXT_FULL), colors::ITEM_NAME_ORGIN_COLOR);
    return refusal == LineModel::None;
}

int LineView::addToLineup(const LineHero& hero, const Way& way)
{
    constexpr float OUTSIDE = 150, FARTHER = 270;
    int place = way.place ? way.place : model_->getFirstEmptyPos(hero.entry);
    if (!place)
        return 0;
    if (int64_t there = model_->heroAt(place))
        removeFromLineup(there, {.refresh = false, .isFirst = way.isFirst});
    auto at = slotPoint(place);
    auto known = roles_.find(hero.entry);
    bool isNewFigure = known == roles_.end();
    auto role = isNewFigure ? createLineRole(hero) : known->second;
    if (!role)
        return 0;
    if (isNewFigure && way.walks) {
        bool isInBackRow = place > COLUMNS; // nearer to the left edge: with `farther`, both rows arrive together
        role->position = {way.farther && isInBackRow ? -FARTHER : -OUTSIDE, at.y};
    }
    role->visible = true;
    model_->lineupHero(place, hero.entry, way.isFirst);
    placeFigure(*role, at, way.walks);
    updateHeroListIcon(hero.entry);
    if (way.refresh)
        refreshPower();
    return place;
}

/// The figure walks there, or stands there at once. Then it looks to the right.
void LineView::placeFigure(Role& role, Vec2 at, bool walks)
{
    role.stop(GLIDE);
    if (walks) {
        role.touchable = false;
        role.moveTo(at, walkingSpeed(), [&role] {
            role.touchable = true;
            role.faceAt(role.position.x + 1);
        });
    } else {
        role.stopMove();
        role.position = at;
        role.faceAt(at.x + 1);
        role.touchable = true;
    }
}

/// Shows the power that can be computed here, and asks the server for the exact one.
void LineView::refreshPower()
{
    updatePowerAndAuras();
    model_->getServerAbility();
}

int LineView::removeFromLineup(int64_t hero, const Way& way)
{
    constexpr int64_t NOBODY = 0;
    int place = model_->getHeroRightPos(hero);
    if (place) {
        way.walks ? walkOff(hero) : removeRole(hero);
        model_->lineupHero(place, NOBODY, way.isFirst);
    }
    updateHeroListIcon(hero);
    if (way.refresh)
        refreshPower();
    return place;
}

/// Exchanges the heroes of two places, one of which can be empty. This changes neither power nor auras.
void LineView::exchangeHero(int one, int other)
{
    int64_t first = model_->heroAt(one), second = model_->heroAt(other);
    model_->lineupHero(other, first, /*keepsOrder=*/true);
    model_->lineupHero(one, second, /*keepsOrder=*/true);
    glide(first, other);
    glide(second, one);
    // The server may still be computing the power for the former places. That answer will be ignored: asks again.
    model_->getServerAbility();
}

void LineView::glide(int64_t hero, int place)
{
    constexpr float SPEED = 2000;
    auto found = roles_.find(hero);
    if (found == roles_.end())
        return;
    auto to = slotPoint(place);
    found->second->run(vz::moveTo(to, (to - found->second->position).length() / SPEED), GLIDE);
}

/// Fills the line-up with the strongest heroes.
void LineView::oneKeyUp()
{
    bool isFull = model_->getLineupNum() >= model_->getCanLineUpNum().now;
    if (isFull)
        return;
    for (auto& hero : model_->getLeftHeroes())     // the strongest first
        if (canUpHero(hero, /*saysWhyNot=*/false)) // until the line-up is full
            addToLineup(hero, {.refresh = false, .farther = true});
    updatePowerAndAuras(); // once for all. The server computes the exact power when the line-up is saved
}

void LineView::showDragged(Role& role, bool isDragged)
{
    role.opacity = isDragged ? .5f : 1;
    role.scale = isDragged ? Vec2{1.1f, 1.1f} : Vec2{1, 1};
}

// --- touches on a figure

/// A resting finger trembles a little, which is no drag yet.
static bool isTrembling(const vz::Touch& touch)
{
    return touch.phase == vz::Touch::Moved && touch.isTap();
}

/// Shows the hero's details when a finger rests on the figure or card for half a second. Returns true from then on: the
/// caller must not take this touch for a tap or a drag.
bool LineView::showsDetailsWhenHeld(int64_t hero, vz::Node& shown, const vz::Touch& touch)
{
    constexpr double LONG = .5;
    auto& held = holding_[touch.finger];
    if (touch.phase == vz::Touch::Began) {
        held.hasShownDetails = false;
        held.timer = after(LONG, [this, hero, finger = touch.finger, shown = vz::Ref<vz::Node>(&shown)] {
            if (!shown)
                return;
            holding_[finger].hasShownDetails = true;
            vz::make<HeroInfoTip>(hero, *shown)->open();
        });
    }
    bool isResting = touch.phase == vz::Touch::Began || isTrembling(touch);
    if (!isResting) // the finger has let go, or drags
        held.timer.stop();
    return held.hasShownDetails;
}

/// A tap on a figure takes the hero out of the line-up. A drag moves the figure, and lights up the place below it.
void LineView::onTouchRole(Role& role, const vz::Touch& touch)
{
    constexpr int NO_PLACE = 0;
    if (showsDetailsWhenHeld(role.hero_entry, role, touch) || isTrembling(touch))
        return;
    auto finger = field_->fromScreen(touch.at);
    if (touch.phase == vz::Touch::Began) {
        grabbed_ = finger - role.position;
        role.stop(GLIDE);
        role.stopMove();
        return;
    }
    if (touch.phase == vz::Touch::Moved) {
        showDragged(role, /*isDragged=*/true);
        role.position = finger - grabbed_;
        return highlightPlace(slotAt(role.position));
    }
    highlightPlace(NO_PLACE);
    showDragged(role, /*isDragged=*/false);
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        removeFromLineup(role.hero_entry);
    else
        dropRole(role, touch.at);
}

/// On the cards the hero leaves the line-up; on the field the hero changes places, or returns.
void LineView::dropRole(Role& role, Vec2 finger)
{
    if (isInBottom(finger)) {
        removeFromLineup(role.hero_entry, {.walks = false});
        return;
    }
    int own = model_->getHeroRightPos(role.hero_entry), target = slotAt(role.position);
    if (!own)
        return; // another finger has taken the hero out meanwhile
    moveWithin(role.hero_entry, target ? target : own);
}

void LineView::moveWithin(int64_t hero, int place)
{
    if (int own = model_->getHeroRightPos(hero); own != place)
        exchangeHero(own, place);
    else
        glide(hero, own);
}

// --- touches on a card

void LineView::onTouchCard(LineHeroIcon& icon, const vz::Touch& touch)
{
    auto hero = icon.hero();
    if (showsDetailsWhenHeld(hero.entry, icon, touch) || isTrembling(touch))
        return;
    bool isDragging = touch.phase == vz::Touch::Moved, isTap = touch.phase == vz::Touch::Ended && touch.isTap();
    if (touch.phase == vz::Touch::Began)
        removeDraggedCard(); // of another finger
    else if (isDragging && touch.at.y < SCROLL_HEIGHT)
        removeDraggedCard(); // here the finger scrolls the list
    else if (isDragging)
        dragCard(hero, touch.at);
    else if (isTap)
        tapCard(hero);
    else
        dropCard(hero, touch.at);
}

void LineView::tapCard(const LineHero& hero)
{
    showDragEnd(); // the finger may have been on the field, and come back
    onTouchHeadEnd(hero);
    removeUnusedFigure(); // last, since a hero who joins uses the figure that was dragged
}

/// On the upper part of the cards, a copy of the card follows the finger. Above the cards it turns into the hero's
/// figure.
void LineView::dragCard(const LineHero& hero, Vec2 finger)
{
    if (!dragIcon_)
        dragIcon_ = add({.z = 30}, createHeroIcon(hero, {}));
    auto at = fromScreen(finger);
    bool isOnCards = isInBottom(finger);
    dragIcon_->position = at;
    dragIcon_->visible = isOnCards;
    list_->scrolls = isOnCards;
    highlightPlace(slotAt(at));
    if (isOnCards) {
        if (dragRole_)
            dragRole_->visible = false;
    } else if (auto figure = figureToDrag(hero)) {
        figure->visible = true;
        figure->position = at;
        showDragged(*figure, /*isDragged=*/true);
    }
}

/// The figure that follows the finger: the hero's own one on the field, or a new one.
Role* LineView::figureToDrag(const LineHero& hero)
{
    if (dragRole_)
        return dragRole_.get();
    auto known = roles_.find(hero.entry);
    auto figure = known == roles_.end() ? createLineRole(hero) : known->second;
    if (!figure)
        return nullptr;
    figure->stop(GLIDE);
    figure->stopMove();
    figure->touchable = false;
    dragRole_ = figure;
    return figure;
}

void LineView::removeDraggedCard()
{
    if (dragIcon_)
        dragIcon_->remove();
}

/// Shows everything as it was before the drag. Only the dragged figure is still there.
void LineView::showDragEnd()
{
    list_->scrolls = true;
    highlightPlace(0);
    if (dragRole_)
        showDragged(*dragRole_, /*isDragged=*/false);
    removeDraggedCard();
}

/// Removes the figure that was dragged, unless its hero is in the line-up.
void LineView::removeUnusedFigure()
{
    if (dragRole_ && !model_->getHeroRightPos(dragRole_->hero_entry))
        removeRole(dragRole_->hero_entry);
    dragRole_ = nullptr;
}

/// Ends the drag of a card. On the field the hero takes a place.
void LineView::dropCard(const LineHero& hero, Vec2 finger)
{
    showDragEnd();
    bool wasOnField = dragRole_.get();
    if (!isInBottom(finger))
        dropOnField(hero, finger);
    else if (wasOnField)
        returnToCards(hero);
    dragRole_ = nullptr;
}

/// Removes the dragged figure. A hero of the line-up gets a new one on his own place.
void LineView::returnToCards(const LineHero& hero)
{
    removeRole(hero.entry);
    if (int own = model_->getHeroRightPos(hero.entry))
        addToLineup(hero, {.place = own, .walks = false}); // first takes him out, so his ultimate comes last now
}

/// A hero's card was dropped on a place, or beside all places; then the best free one counts. A hero who is in the
/// line-up changes places with the one there. A new hero replaces the one there, or can't join.
void LineView::dropOnField(const LineHero& hero, Vec2 finger)
{
    int target = slotAt(field_->fromScreen(finger));
    if (!target)
        target = model_->getFirstEmptyPos(hero.entry); // for a hero of the line-up, this is the own place
    bool isInLineup = model_->getHeroRightPos(hero.entry);
    if (isInLineup) {
        if (dragRole_)
            dragRole_->touchable = true; // `figureToDrag` has turned that off
        return moveWithin(hero.entry, target);
    }
    int64_t there = target ? model_->heroAt(target) : 0;
    if (!target || !canUpHero(hero, /*saysWhyNot=*/true, there))
        return removeRole(hero.entry);
    if (there)
        removeFromLineup(there); // already here: the power on the screen first falls, then rises with the new hero
    addToLineup(hero, {.place = target, .walks = false});
}

/// The player has tapped a hero's card: adds the hero, or takes out one who is in the line-up.
void LineView::onTouchHeadEnd(const LineHero& hero)
{
    bool isInLineup = model_->getHeroRightPos(hero.entry);
    if (isInLineup)
        removeFromLineup(hero.entry);
    else if (canUpHero(hero, /*saysWhyNot=*/true))
        addToLineup(hero);
}

}
