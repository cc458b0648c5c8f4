#include "app/views/cg/StoryScript.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/cg/ChatBubble.h"

namespace cg {

using vz::numberIn;
using vz::textIn;

static double delayOf(const StoryStep& step)
{
    return numberIn(step, "delay");
}

/// An "empty" step ends the story. If it stands last in the list although another step has a longer delay, it is
/// removed, so that this one is still played.
static void removeEarlyEnd(StorySteps& steps)
{
    if (steps.empty() || textIn(steps.back(), "type") != "empty")
        return;
    auto latest = std::ranges::max(steps, {}, delayOf);
    if (delayOf(latest) > delayOf(steps.back()))
        steps.pop_back();
}

/// Adds the delay of each "allDelay" to all steps after it. Only steps that do something are left then.
static void applyAllDelays(StorySteps& steps)
{
    double added = 0;
    StorySteps known;
    for (auto& step : steps) {
        auto type = textIn(step, "type");
        if (type == "allDelay") {
            added += delayOf(step);
        } else if (isCommand(type)) {
            step["delay"] = delayOf(step) + added;
            known.push_back(std::move(step));
        }
    }
    steps = std::move(known);
}

StoryScript::StoryScript(StorySteps steps, std::unique_ptr<StoryHost> host, std::function<void()> done)
    : steps_(std::move(steps)), host_(std::move(host)), done_(std::move(done)), clock_(host_->view.add<vz::Node>({})),
      props_(host_->view.add<vz::Node>({.z = 1}))
{
    removeEarlyEnd(steps_);
    std::ranges::stable_sort(steps_, {}, delayOf);
    applyAllDelays(steps_);
    unfinished_ = steps_.size();
    begun_.resize(steps_.size());
}

StoryScript::~StoryScript()
{
    done_ = nullptr; // whoever destroys the story needs no report of its end
    finish();
}

void StoryScript::exe()
{
    if (steps_.empty())
        return finish();
    scheduleFrom(0, 0);
}

/// Schedules all steps up to the next talk. Those after it are scheduled when the talk is over. `storyTime` is the time
/// on the story's clock, which stops during talks.
void StoryScript::scheduleFrom(size_t next, double storyTime)
{
    constexpr const char* TALK = "say2";
    for (; next < steps_.size() && !isOver_; next++) {
        double wait = delayOf(steps_[next]) - storyTime;
        if (textIn(steps_[next], "type") == TALK)
            return runAfter(wait, [this, next] { playTalk(next); });
        runAfter(wait, [this, next] {
            begun_[next] = true;
            begin(steps_[next]);
        });
    }
}

/// Plays a talk, then schedules the steps after it.
void StoryScript::playTalk(size_t at)
{
    begun_[at] = true;
    talk(steps_[at], [this, at] {
        hideTalkPictures(*props_);
        scheduleFrom(at + 1, delayOf(steps_[at]));
        endStep();
    });
}

void StoryScript::runAfter(double seconds, std::function<void()> call)
{
    if (seconds <= 0)
        call();
    else
        clock_->delay(seconds, std::move(call));
}

/// Runs a step. It ends after the time that it takes; the step "empty" ends the whole story.
void StoryScript::begin(const StoryStep& step)
{
    if (textIn(step, "type") == "empty")
        return finish();
    runAfter(play(*this, step), [this] { endStep(); });
}

/// Plays a talk. Names and portraits are taken from the actors on the stage, unless an entry has its own.
void StoryScript::talk(const StoryStep& step, std::function<void()> done)
{
    auto talks = vz::Json::array();
    if (step.contains("talks"))
        talks = vz::partOf(step, "talks");
    else if (step.contains("talk")) // the step itself is the only line
        talks.push_back(step);
    for (auto& entry : talks)
        if (auto who = host_->find(textIn(entry, "id"))) {
            if (!entry.contains("url"))
                entry["url"] = who->figure();
            if (!entry.contains("name"))
                entry["name"] = who->name();
            entry["side"] = who->side();
        }
    if (!panel_) {
        constexpr int ABOVE_PROPS = 2;
        panel_ = host_->view.add<StoryPanel>({.anchor = {0, 0}, .z = ABOVE_PROPS});
    }
    // The expression follows the actor's action on the stage.
    panel_->stageActionOf = [this](const std::string& figure) {
        auto who = host_->findFigure(figure);
        return who ? who->action() : std::string();
    };
    panel_->show(talks, std::move(done));
}

/// The story ends with its last step.
void StoryScript::endStep()
{
    if (--unfinished_ == 0 && !isOver_)
        finish();
}

void StoryScript::addActor(const std::string& id, std::unique_ptr<logic::Unit> unit)
{
    defineList_.push_back(id); // the ids of all actors whom the story has created
    units_.push_back(std::move(unit));
}

void StoryScript::cast(const std::string& id, battle::BattleRole& role)
{
    role.storyId = id;
    cast_.push_back(&role);
}

void StoryScript::addObject(const std::string& name, vz::Node& object, bool shines)
{
    if (!shines)
        object.tint = light_;
    objects_.push_back({name, &object, shines});
}

void StoryScript::removeObject(const std::string& name, float fade)
{
    for (auto& object : objects_)
        if (object.node && object.name == name)
            object.node->run(vz::seq(vz::fadeOut(fade), vz::removeSelf()));
    std::erase_if(objects_, [&](const StageObject& object) { return object.name == name; });
}

void StoryScript::clearObjects()
{
    for (auto& object : std::exchange(objects_, {}))
        if (object.node)
            object.node->remove();
}

/// A colour on the way from one to another; `part` goes from 0 to 1.
static vz::Color mixed(vz::Color from, vz::Color to, float part)
{
    auto between = [part](uint8_t a, uint8_t b) {
        return static_cast<uint8_t>(std::lround(static_cast<float>(a) + static_cast<float>(b - a) * part));
    };
    return {between(from.r, to.r), between(from.g, to.g), between(from.b, to.b)};
}

/// Changes the light over the stage: the colour of its background, actors and objects. Some shine by themselves.
void StoryScript::lightUp(vz::Color light, float seconds)
{
    constexpr int LIGHT = 5302; // tag
    if (clock_)
        clock_->stop(LIGHT);
    auto shine = [this, from = light_, light](float part) {
        light_ = mixed(from, light, part);
        auto field = host_->field();
        if (!field)
            return;
        if (field->background())
            field->background()->tint = light_;
        for (auto& [rid, role] : field->getAllRoles())
            if (!brightActors_.contains(role->storyId))
                role->tint = light_;
        for (auto& object : objects_)
            if (object.node && !object.shines)
                object.node->tint = light_;
    };
    if (seconds <= 0 || !clock_) // the clock goes at the end of the story
        return shine(1);
    clock_->run(vz::tween(seconds, [shine](vz::Node&, float part) { shine(part); }), LIGHT);
}

void StoryScript::clearDefineRole()
{
    if (auto field = host_->field())
        for (auto& unit : units_)
            field->removeRole(unit->rid);
}

void StoryScript::onPassStory()
{
    if (isOver_)
        return;
    // Steps with a lasting result are still carried out when the story is skipped.
    for (size_t i = 0; i < steps_.size(); i++) {
        auto type = textIn(steps_[i], "type");
        bool stays = type == "changeBGM" || (type == "effect" && loops(steps_[i]));
        if (!begun_[i] && stays)
            play(*this, steps_[i]);
    }
    removeBubbles(host_->view);
    finish(/*isSkipped=*/true);
}

/// Shows all fighters again. Those whom the story has controlled walk back to their places, or are put there at once,
/// and are ready to fight.
void StoryScript::sendHome(bool atOnce)
{
    constexpr float PACE = 350, SHORTEST = .01f;
    constexpr const logic::Casting* NO_CASTING = nullptr; // they haven't left their places to cast a spell
    auto field = host_->field();
    if (!field)
        return;
    auto roles = field->getAllRoles();
    for (auto& [rid, role] : roles) {
        setShown(*role, true);
        if (!isControlledByStory(*role))
            continue;
        auto unit = role->unit();
        vz::Vec2 home = field->getStartPosition(unit->side, unit->place);
        if (atOnce)
            role->position = home;
        role->faceAt(home.x < role->position.x ? logic::SIDE_ATTACKER : logic::SIDE_DEFENDER);
        // Also for those who are there already: this ends the story's control, and turns them to the enemy.
        float seconds = std::max(SHORTEST, (home - role->position).length() / PACE);
        bool walks = !atOnce;
        role->forceAction(battle::transferBack(*role, NO_CASTING, seconds, walks));
    }
    field->focusAt(field->getCenterPosition(), field->baseZoom, atOnce ? 0 : .3f);
}

void StoryScript::finish(bool isSkipped)
{
    if (std::exchange(isOver_, true))
        return;
    if (clock_)
        clock_->remove();
    for (auto& call : std::exchange(ends_, {}))
        call();
    if (!host_->isRemovedWithStory())
        clearStage(isSkipped);
    if (auto done = std::exchange(done_, nullptr))
        done();
}

/// Restores the screen below.
void StoryScript::clearStage(bool isSkipped)
{
    if (panel_)
        panel_->remove();
    if (props_)
        props_->remove();
    clearObjects();
    lightUp(vz::WHITE);
    clearDefineRole();
    for (auto& role : cast_)
        if (role)
            role->storyId.clear();
    sendHome(isSkipped);
}

}
