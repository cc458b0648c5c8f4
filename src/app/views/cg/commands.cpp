#include "app/rules/engine.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/battle/FightHandlerBase.h"
#include "app/views/cg/ChatBubble.h"
#include "app/views/cg/StoryScript.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/Text.h"

/// The commands of stories. A missing figure, picture or stage is skipped.
namespace cg {

/// How long a command takes, if the end of the story has to wait for it.
using Seconds = float;

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using vz::Vec2;

namespace {

constexpr int MIDDLE = 3; // value of `side` for the middle

float number(const StoryStep& step, const char* key, float fallback = 0)
{
    return static_cast<float>(vz::numberIn(step, key, fallback));
}

std::string words(const StoryStep& step, const char* key)
{
    return vz::textIn(step, key);
}

int whole(const StoryStep& step, const char* key, int fallback = 0)
{
    return static_cast<int>(vz::numberIn(step, key, fallback));
}

ActorPtr actorOf(StoryScript& story, const StoryStep& step)
{
    auto id = words(step, "id");
    return id.empty() ? nullptr : story.host().find(id);
}

/// The point that two fields name, on this screen: stories are written for the narrowest one.
Vec2 pointOf(StoryScript& story, const StoryStep& step, const char* x = "x", const char* y = "y")
{
    return story.host().toScreen({number(step, x), number(step, y)});
}

/// The step's point. A coordinate that is missing or 0 stays that of `from`.
Vec2 placed(StoryScript& story, const StoryStep& step, Vec2 from)
{
    Vec2 given = pointOf(story, step);
    return {number(step, "x") != 0 ? given.x : from.x, number(step, "y") != 0 ? given.y : from.y};
}

Vec2 offset(const StoryStep& step)
{
    return {number(step, "offx"), number(step, "offy")};
}

/// The position of a place on the battlefield, if the step names side and place and the stage has them.
std::optional<Vec2> slot(StoryScript& story, const StoryStep& step, const char* sideField = "side",
                         const char* placeField = "pos")
{
    int side = whole(step, sideField), place = whole(step, placeField);
    if (side <= 0 || place <= 0)
        return {};
    if (side == MIDDLE) // stored stories mean the defenders by it, except for effects: see `placeOr`
        side = SIDE_DEFENDER;
    auto field = story.host().field();
    return field ? std::optional(field->getStartPosition(side, place)) : std::nullopt;
}

// --- people

/// Gives the part to a living fighter with this figure who has no part yet. Returns false if there is none.
bool castExistingFighter(StoryScript& story, const std::string& id, const std::string& figure)
{
    for (auto& [rid, role] : story.host().field()->getAllRoles()) {
        bool hasPart = !role->storyId.empty();
        if (!hasPart && !role->unit()->Died() && role->figureName() == figure) {
            story.cast(id, *role);
            return true;
        }
    }
    return false;
}

/// Creates the monster `npc` of the table. With a `figure`, the id of a hero, it creates somebody who looks like that
/// hero but has no abilities.
std::unique_ptr<logic::Unit> createUnit(logic::Battle& battle, int64_t npc, const std::string& figure, int place,
                                        int side)
{
    auto unit = std::make_unique<logic::Unit>(&battle);
    if (figure.empty()) {
        unit->InitByNpc(npc, place, side);
    } else {
        unit->hero =
            logic::Resources::find(battleResources().heroes, static_cast<int64_t>(vz::toNumber(figure).value_or(0)));
        battle.env.onInitUnit(unit.get()); // gives it its id
        unit->setPlace(place, side);
        unit->Set(logic::UNIT_ATTR_MAX_HP, 1); // without life it would count as dead
        unit->Set(logic::UNIT_ATTR_HP, 1);
    }
    if (unit->hero)
        unit->name = unit->hero->name;
    return unit;
}

/// Gives a new actor its figure, name, position and light.
void showNewActor(StoryScript& story, const StoryStep& step, battle::BattleRole& role, Vec2 home)
{
    constexpr float FULL_SIZE = 1;
    role.storyName = storyText(vz::partOf(step, "name"));
    // Heroes and monsters have their figures already; others, such as dragons, are named in `url`.
    if (!role.unit()->hero)
        role.setFigure(words(step, "url"), FULL_SIZE);
    role.storyId = words(step, "id");
    role.forceAction(battle::doNothing()); // from now on only the story moves it
    role.playAction("idle", vz::LOOPS);
    role.faceAt(whole(step, "face", role.unit()->OtherSide()));
    role.position = placed(story, step, home) + offset(step);
    role.z = battle::BattleField::getZOrderByY(role.position.y);
    if (vz::partOf(step, "shines") == true)
        story.keepBright(role.storyId);
    else
        role.tint = story.light();
}

/// Fills a part of the story: with a fighter who has the step's figure or, without one, with a new actor.
Seconds defNpc(StoryScript& story, const StoryStep& step)
{
    auto field = story.host().field();
    auto battle = story.host().battle();
    auto id = words(step, "id"), figure = words(step, "url");
    auto npc = static_cast<int64_t>(number(step, "npcid"));
    bool isFilled = story.host().find(id) != nullptr;
    if (!field || !battle || isFilled)
        return 0;
    if (figure.empty()) {
        bool isKnownMonster = logic::Resources::find(battleResources().npcs, npc) != nullptr;
        if (!isKnownMonster)
            return 0;
    } else {
        bool isOnlyForFighter = whole(step, "roletype") == FIGHTER;
        if (castExistingFighter(story, id, figure) || isOnlyForFighter)
            return 0;
    }

    int side = whole(step, "side") == SIDE_DEFENDER ? SIDE_DEFENDER : SIDE_ATTACKER,
        place = std::clamp(whole(step, "pos", 1), 1, 6);
    auto unit = createUnit(*battle, npc, figure, place, side);
    showNewActor(story, step, *field->createRole(*unit), field->getStartPosition(side, place));
    story.addActor(id, std::move(unit));
    return 0;
}

/// Only a few old stories have this step; it has never shown anybody.
Seconds creatNpc(StoryScript&, const StoryStep&)
{
    return 0;
}

/// Shows or hides an actor. If the step names a place or coordinates, the actor is put there. Unlike in most steps, a
/// coordinate of 0 counts as given.
Seconds showOrHide(StoryScript& story, const StoryStep& step, bool shows)
{
    auto actor = actorOf(story, step);
    if (!actor)
        return 0;
    auto& node = actor->node();
    setShown(node, shows, number(step, "fade"));
    auto place = slot(story, step);
    bool hasX = step.contains("x"), hasY = step.contains("y");
    if (!place && !hasX && !hasY)
        return 0;
    actor->beginStoryControl();
    Vec2 given = pointOf(story, step);
    if (place)
        node.position = *place;
    else
        node.position = {hasX ? given.x : node.position.x, hasY ? given.y : node.position.y};
    return 0;
}

Seconds showNpc(StoryScript& story, const StoryStep& step)
{
    return showOrHide(story, step, true);
}

Seconds hideNpc(StoryScript& story, const StoryStep& step)
{
    return showOrHide(story, step, false);
}

/// Whether it is the id of a place in a line-up: npc11 to npc16 for the attackers, npc21 to npc26 for the defenders.
bool isFighterId(const std::string& id)
{
    return id.size() == 5 && (id.starts_with("npc1") || id.starts_with("npc2")) && id[4] >= '1' && id[4] <= '6';
}

/// Removes an actor that the story has created. Fighters stay.
Seconds deleteNpc(StoryScript& story, const StoryStep& step)
{
    auto id = words(step, "id");
    auto field = story.host().field();
    // A fighter's id always means the fighter at that place, even if the story has created an actor with the same id.
    if (!field || isFighterId(id) || !story.hasCreated(id))
        return 0;
    if (auto role = field->getRoleByStoryId(id))
        field->removeRole(role->unit()->rid);
    return 0;
}

/// Lets an actor walk to a place in the line-up, to a point, or a certain way from where he is.
Seconds moveTo(StoryScript& story, const StoryStep& step)
{
    auto actor = actorOf(story, step);
    if (!actor)
        return 0;
    Vec2 place = slot(story, step).value_or(actor->node().position);
    Vec2 goal = placed(story, step, place) + offset(step);
    std::optional<int> side; // to face at the end
    if (int face = whole(step, "face"))
        side = face == SIDE_ATTACKER ? SIDE_ATTACKER : SIDE_DEFENDER;
    actor->walk(goal, number(step, "speed"), words(step, "action"), side);
    return 0;
}

/// The side to face. Stories use either of two fields for it.
Seconds faceTo(StoryScript& story, const StoryStep& step)
{
    if (auto actor = actorOf(story, step))
        actor->faceAt(whole(step, "side", whole(step, "face", SIDE_DEFENDER)));
    return 0;
}

Seconds action(StoryScript& story, const StoryStep& step)
{
    auto actor = actorOf(story, step);
    if (auto name = words(step, "actionName"); actor && !name.empty())
        actor->act(name, loops(step));
    return 0;
}

/// Lets a fighter walk back to his place, where he is ready to fight again. If he is nearly there, he is put on it at
/// once.
void walkHome(battle::BattleRole& role, Vec2 home, float pace)
{
    constexpr float NEARLY = 3, AT_ONCE = .01f;
    constexpr const logic::Casting* NO_CASTING = nullptr; // he hasn't left his place to cast a spell
    Vec2 way = home - role.position;
    bool isThere = std::abs(way.x) < NEARLY && std::abs(way.y) < NEARLY;
    if (isThere)
        role.position = home;
    // Also if he is there already: this ends the story's control, and turns him to the enemy.
    bool walks = !isThere;
    role.forceAction(battle::transferBack(role, NO_CASTING, isThere ? AT_ONCE : way.length() / pace, walks));
}

/// Sends the living fighters home, or those of one side.
Seconds standBy(StoryScript& story, const StoryStep& step)
{
    constexpr float PACE = 350;
    auto field = story.host().field();
    if (!field)
        return 0;
    auto roles = field->getAllRoles();
    for (auto& [rid, role] : roles) {
        auto unit = role->unit();
        if (unit->Died() || (step.contains("side") && unit->side != whole(step, "side")))
            continue;
        walkHome(*role, field->getStartPosition(unit->side, unit->place), number(step, "speed", PACE));
    }
    return 0;
}

// --- words

Seconds sayStep(StoryScript& story, const StoryStep& step)
{
    if (auto actor = actorOf(story, step)) {
        if (step.contains("face"))
            actor->faceAt(whole(step, "face"));
        say(story.host().view, *actor, storyText(vz::partOf(step, "talk")), whole(step, "frame", ChatBubble::Thought));
    }
    return 0;
}

Seconds addTalks(StoryScript& story, const StoryStep& step)
{
    for (auto& talk : vz::partOf(step, "talks"))
        sayStep(story, talk);
    return 0;
}

/// Lets a random fighter of a side say something.
Seconds say3(StoryScript& story, const StoryStep& step)
{
    auto field = story.host().field();
    std::vector<battle::BattleRole*> side;
    if (field)
        for (auto& [rid, role] : field->getAllRoles())
            if (role->unit()->side == whole(step, "side") && !role->unit()->Died())
                side.push_back(role);
    if (side.empty())
        return 0;
    auto unit = vz::Random::get().oneOf(side)->unit();
    auto talk = step;
    talk["id"] = fmt::format("npc{}{}", unit->side, unit->place);
    return sayStep(story, talk);
}

// --- the stage

Seconds place(StoryScript& story, const StoryStep& step)
{
    story.host().showPlace(words(step, "url"), whole(step, "decoration"));
    story.clearObjects();
    story.lightUp(vz::WHITE);
    return 0;
}

/// Puts an object on the ground, where it covers the actors behind it. Its name is that of an effect, which moves, or
/// else of a picture.
Seconds addObject(StoryScript& story, const StoryStep& step)
{
    constexpr int ABOVE_PEOPLE = battle::BattleField::TOP_Z;
    auto field = story.host().field();
    auto name = words(step, "url");
    if (!field || name.empty())
        return 0;
    Vec2 at = pointOf(story, step);
    vz::Place place{.at = at,
                    .z = vz::partOf(step, "front") == true ? ABOVE_PEOPLE : battle::BattleField::getZOrderByY(at.y),
                    .scale = number(step, "scale", 1)};
    bool staysBright = vz::partOf(step, "shines") == true; // such as a lamp in the dark
    auto moving = fmt::format("effects/{}/skeleton", name);
    if (vz::Effect::exists(moving)) {
        auto effect = field->layer()->add<vz::Effect>(place, moving);
        effect->play("effect", vz::LOOPS);
        story.addObject(words(step, "id"), *effect, staysBright);
        return 0;
    }
    auto picture = field->layer()->add<vz::Sprite>(place, "ui/" + name);
    picture->anchor = {.5f, 0}; // it stands on the point
    story.addObject(words(step, "id"), *picture, staysBright);
    return 0;
}

Seconds removeObject(StoryScript& story, const StoryStep& step)
{
    story.removeObject(words(step, "id"), number(step, "time"));
    return 0;
}

/// Sets the light of the time of day, as a colour for the place and everybody in it.
Seconds light(StoryScript& story, const StoryStep& step)
{
    float seconds = number(step, "time");
    story.lightUp(colorOf(step, "color", vz::WHITE), seconds);
    return seconds;
}

/// The point that shows an actor's middle or, if his head wouldn't be in sight then, a point further up. `halfView` is
/// half the height that the camera shows.
Vec2 pointToShow(const Actor& actor, float halfView)
{
    constexpr float ABOVE_HEAD = 45;
    Vec2 feet = actor.node().position, middle = feet + actor.middle();
    float highest = feet.y + actor.head().y + ABOVE_HEAD;
    return {middle.x, std::max(middle.y, highest - halfView)};
}

/// Where the camera looks: at a screen of the battlefield, at an actor, at a point, or beside one of these. Each field
/// of the step overrides those before it.
std::optional<Vec2> cameraTarget(StoryScript& story, const StoryStep& step, const battle::BattleField& field,
                                 float scale)
{
    std::optional<float> x, y;
    if (int screen = whole(step, "idx"); screen > 0) {
        // The step counts from the screen that the fight has reached, and from 1.
        Vec2 middle = battle::BattleField::getCenterPosition(story.host().screensAhead() + screen - 1);
        x = middle.x, y = middle.y;
    }
    if (auto actor = actorOf(story, step)) {
        Vec2 point = pointToShow(*actor, field.center().y / std::max(scale, .1f));
        x = point.x, y = point.y;
    }
    Vec2 given = pointOf(story, step);
    if (number(step, "x") != 0)
        x = given.x;
    if (number(step, "y") != 0)
        y = given.y;
    if (step.contains("offx"))
        x = x.value_or(0) + number(step, "offx");
    if (step.contains("offy"))
        y = y.value_or(0) + number(step, "offy");
    // A coordinate of 0 counts as missing. Unless both are known, the camera doesn't move.
    bool hasBoth = x.value_or(0) != 0 && y.value_or(0) != 0;
    return hasBoth ? std::optional(Vec2{*x, *y}) : std::nullopt;
}

/// Moves the camera. With `inRect` it shows nothing beyond the edge of the background.
Seconds camera(StoryScript& story, const StoryStep& step)
{
    auto field = story.host().field();
    if (!field)
        return 0;
    float scale = number(step, "scale", field->focusScale());
    auto target = cameraTarget(story, step, *field, scale);
    if (!target)
        return 0;
    if (vz::partOf(step, "inRect") == true)
        target = field->clampToView(*target, scale);
    // Also up and down, where the limits would hold the camera.
    field->focusAt(*target, scale, number(step, "time", 1), nullptr, /*ignoresLimits=*/true);
    return 0;
}

Seconds shake(StoryScript& story, const StoryStep& step)
{
    constexpr float FRAMES = 30; // a second
    auto field = story.host().field();
    float seconds = number(step, "time", number(step, "period"));
    if (!field || seconds <= 0)
        return 0;
    int id = field->shake(whole(step, "style", 1), static_cast<int>(seconds * FRAMES));
    story.onEnd([field = vz::Ref(field), id] {
        if (field)
            field->stopShake(id);
    });
    return seconds;
}

Seconds hideUI(StoryScript& story, const StoryStep& step)
{
    bool shows = vz::partOf(step, "show") == true, slides = vz::partOf(step, "isMove") == true;
    story.host().showUIMove(shows, slides);
    return 0;
}

/// Plays an effect for the step's `loopTime`. Without one it is removed at its end; if it is repeated, it stays.
void playEffect(vz::Effect& effect, const StoryStep& step, bool isRepeated)
{
    auto action = words(step, "actionName");
    if (action.empty())
        action = "animation";
    std::function<void()> atEnd;
    if (float seconds = number(step, "loopTime"); seconds > 0)
        effect.run(vz::seq(vz::wait(seconds), vz::removeSelf()));
    else if (!isRepeated)
        atEnd = [&effect] { effect.remove(); };
    effect.play(action, isRepeated, atEnd);
}

/// The place that two fields of an effect's step name, a side and a position on it, or else the given point. On a
/// screen without such places it is the lower left corner; from there the step's offset counts.
Vec2 placeOr(Vec2 given, StoryScript& story, const StoryStep& step, const char* sideField, const char* placeField)
{
    int side = whole(step, sideField);
    if (side <= 0 || whole(step, placeField) <= 0)
        return given;
    return side == MIDDLE ? vz::Stage::get().center() : slot(story, step, sideField, placeField).value_or(Vec2());
}

/// Lets an effect fly over the screen to the step's destination. A coordinate that the step lacks doesn't change.
void flyOverScreen(vz::Node& flying, Vec2 from, float speed, StoryScript& story, const StoryStep& step)
{
    float x = number(step, "destx"), y = number(step, "desty");
    Vec2 to = placeOr({x != 0 ? x : from.x, y != 0 ? y : from.y}, story, step, "destSide", "destPos") +
              Vec2{number(step, "destOffx"), number(step, "destOffy")};
    flying.run(vz::moveTo(to, (to - from).length() / speed));
}

/// Plays an effect over the screen; it doesn't move with the camera. One that loops without an end stays after the
/// story.
Seconds effect(StoryScript& story, const StoryStep& step)
{
    auto& host = story.host();
    Vec2 from = placeOr({number(step, "x"), number(step, "y")}, story, step, "side", "pos") + offset(step);
    bool isRepeated = loops(step), outlivesStory = isRepeated && number(step, "loopTime") <= 0;
    auto& on = outlivesStory && host.screen ? *host.screen : story.props();
    auto made = on.add<vz::Effect>({.at = from, .z = whole(step, "level"), .turn = number(step, "rotation")},
                                   fmt::format("effects/{}/skeleton", words(step, "url")));
    made->scale = {number(step, "sScaleX", 1), number(step, "sScaleY", 1)};
    if (float speed = number(step, "speed"); speed > 0)
        flyOverScreen(*made, from, speed, story, step);
    playEffect(*made, step, isRepeated);
    return 0;
}

/// Lets an effect fly to a point of the stage and fade out there.
void flyAndFade(vz::Node& effect, Vec2 from, float speed, StoryScript& story, const StoryStep& step)
{
    Vec2 given = pointOf(story, step, "destx", "desty");
    Vec2 to{step.contains("destx") ? given.x : from.x, step.contains("desty") ? given.y : from.y};
    effect.run(vz::seq(vz::wait(number(step, "movedelay")), vz::moveTo(to, (to - from).length() / speed),
                       vz::fadeOut(number(step, "fade")), vz::removeSelf()));
}

/// Plays an effect on the stage, at an actor or a point, so that it moves with the camera.
Seconds effect1(StoryScript& story, const StoryStep& step)
{
    constexpr int ABOVE_PEOPLE = battle::BattleField::TOP_Z;
    auto field = story.host().field();
    if (!field)
        return 0;
    Vec2 from = slot(story, step).value_or(pointOf(story, step));
    if (auto actor = actorOf(story, step))
        from = actor->node().position + actor->middle();
    auto made = field->layer()->add<vz::Effect>({.at = from, .z = ABOVE_PEOPLE},
                                                fmt::format("effects/{}/skeleton", words(step, "url")));
    made->scale = {number(step, "scaleX", 1), number(step, "scaleY", 1)};
    if (float speed = number(step, "speed"); speed > 0)
        flyAndFade(*made, from, speed, story, step);
    story.onEnd([made = vz::Ref(made)] {
        if (made)
            made->remove();
    });
    playEffect(*made, step, loops(step));
    return 0;
}

// --- sound

std::string soundName(const StoryStep& step)
{
    return words(step, step.contains("url") ? "url" : "BGMId");
}

Seconds changeBGM(StoryScript&, const StoryStep& step)
{
    vz::Audio::get().playMusic(soundName(step));
    return 0;
}

Seconds playsound(StoryScript&, const StoryStep& step)
{
    vz::Audio::get().play(soundName(step));
    return 0;
}

const std::map<std::string, Seconds (*)(StoryScript&, const StoryStep&), std::less<>> COMMANDS{
    {"defNpc", defNpc},       {"creatNpc", creatNpc},   {"showNpc", showNpc},     {"hideNpc", hideNpc},
    {"deleteNpc", deleteNpc}, {"moveTo", moveTo},       {"faceTo", faceTo},       {"faceside", faceTo},
    {"action", action},       {"standBy", standBy},     {"say", sayStep},         {"addTalks", addTalks},
    {"say3", say3},           {"place", place},         {"camera", camera},       {"shake", shake},
    {"hideUI", hideUI},       {"effect", effect},       {"effect1", effect1},     {"changeBGM", changeBGM},
    {"playsound", playsound}, {"display", showDisplay}, {"screenMask", showMask}, {"put", addObject},
    {"take", removeObject},   {"light", light},
};
}

bool loops(const StoryStep& step)
{
    return vz::partOf(step, "loop") == true || vz::numberIn(step, "loop") == 1;
}

bool isCommand(const std::string& type)
{
    return COMMANDS.contains(type) || type == "say2" || type == "empty";
}

Seconds play(StoryScript& story, const StoryStep& step)
{
    auto found = COMMANDS.find(words(step, "type"));
    return found == COMMANDS.end() ? 0 : found->second(story, step);
}

}
