#include "app/views/cg/StoryHost.h"
#include "app/rules/displayInfo.h"
#include "app/rules/engine.h"
#include "app/views/battle/BattleView.h"
#include "app/views/common/stage.h"
#include "app/views/home/HomeView.h"
#include "vz/Stage.h"

namespace cg {

using battle::BattleField;
using battle::BattleRole;
using vz::Vec2;

namespace {

constexpr bool LOOPS = true;

class Fighter : public Actor
{
public:
    explicit Fighter(BattleRole& role) : role_(role) {}

    vz::Node& node() const override { return role_; }
    std::string figure() const override { return role_.figureName(); }
    std::string action() const override { return role_.actionName(); }
    std::string name() const override { return role_.getNameStr(); }
    int side() const override { return role_.unit()->side; }
    Vec2 head() const override { return role_.getHeadOffset(); }
    Vec2 middle() const override { return role_.getCenterOffset(); }

    void beginStoryControl() override
    {
        if (!isControlledByStory(role_))
            role_.forceAction(battle::act());
    }
    void faceAt(int side) override
    {
        beginStoryControl();
        role_.faceAt(side);
    }
    void act(const std::string& action, bool loops) override
    {
        role_.finishWalk();
        role_.forceAction(battle::act());
        std::function<void()> rest;
        bool lies = action == "die"; // keeps lying until the next action
        if (!loops && !lies)
            rest = [role = &role_] { role->playSilently("idle", LOOPS); };
        role_.playSilently(action, loops && !lies, rest);
    }
    void walk(Vec2 to, float speed, const std::string& action, int face) override
    {
        role_.forceAction(battle::act());
        if (std::abs(to.x - role_.position.x) > 1)
            role_.faceAt(to.x < role_.position.x ? logic::SIDE_ATTACKER : logic::SIDE_DEFENDER);
        role_.walkTo(
            to,
            [role = &role_, face] {
                if (face) // otherwise it goes on looking where it went
                    role->faceAt(face == logic::SIDE_ATTACKER ? logic::SIDE_ATTACKER : logic::SIDE_DEFENDER);
                role->playSilently("idle", LOOPS);
            },
            speed);
        if (!action.empty())
            role_.playSilently(action, LOOPS);
    }
    void stopMove() override { role_.stopMove(); }

private:
    BattleRole& role_;
};

class Townsman : public Actor
{
public:
    explicit Townsman(Role& role) : role_(role) {}

    vz::Node& node() const override { return role_; }
    std::string figure() const override { return std::to_string(role_.hero_entry); }
    std::string action() const override { return role_.action(); }
    std::string name() const override { return displayInfo(role_.hero_entry, TYPE_HERO).name; }
    int side() const override { return logic::SIDE_ATTACKER; }
    Vec2 head() const override { return Vec2{0, role_.size.h} * role_.scale; }
    Vec2 middle() const override { return head() * .5f; }

    void beginStoryControl() override { role_.stopActions(); } // stops its own walking around
    /// The attackers' side is the left one.
    void faceAt(int side) override { role_.faceAt(role_.position.x + (side == logic::SIDE_ATTACKER ? -1 : 1)); }
    void act(const std::string& action, bool loops) override
    {
        beginStoryControl();
        std::function<void()> rest;
        if (!loops)
            rest = [role = &role_] { role->playAction("idle"); };
        role_.playAction(action, loops, rest);
    }
    void walk(Vec2 to, float speed, const std::string& action, int face) override
    {
        constexpr float PACE = 160;
        beginStoryControl();
        role_.moveTo(to, speed > 0 ? speed : PACE, [role = &role_, face] {
            if (face) // otherwise it goes on looking where it went
                role->faceAt(role->position.x + (face == logic::SIDE_ATTACKER ? -1 : 1));
            role->playAction("idle");
        });
        if (!action.empty())
            role_.playAction(action);
    }
    void stopMove() override { role_.stopMove(); }

private:
    Role& role_;
};

/// Any screen with fighters.
class FieldHost : public StoryHost
{
public:
    using StoryHost::StoryHost;

    ActorPtr find(const std::string& id) const override
    {
        // An empty id would find any fighter without a part.
        auto role = field() && !id.empty() ? field()->getRoleByStoryId(id) : nullptr;
        return role ? std::make_unique<Fighter>(*role) : nullptr;
    }
    ActorPtr findFigure(const std::string& name) const override
    {
        if (field())
            for (auto& [rid, role] : field()->getAllRoles())
                if (role->figureName() == name && role->visible)
                    return std::make_unique<Fighter>(*role);
        return nullptr;
    }
};

class BattleHost : public FieldHost
{
public:
    BattleHost(vz::Node& view, battle::BattleView& screen, bool isForFighters)
        : FieldHost(view, &screen), screen_(&screen), isForFighters_(isForFighters)
    {
        screen.showControls(false);
        screen.field().playsStory = true;
    }
    ~BattleHost() override
    {
        if (!screen_)
            return;
        screen_->showControls(true);
        screen_->field().playsStory = false;
    }

    BattleField* field() const override { return screen_ ? &screen_->field() : nullptr; }
    logic::Battle* battle() const override { return screen_ ? screen_->model().battle() : nullptr; }
    void showUIMove(bool shows, bool moves) const override
    {
        if (screen_ && screen_->hasControls())
            screen_->controls().showUI(shows, moves);
    }

    Vec2 at(Vec2 point) const override
    {
        // Scaled like the places of the fighters; each wave can be half a screen further to the right.
        float width = vz::Stage::get().size.w;
        return {point.x * width / DESIGN_SIZE.w + static_cast<float>(screensAhead()) * width / 2, point.y};
    }
    int screensAhead() const override { return isForFighters_ && field() ? field()->screenIndex : 0; }

private:
    vz::Ref<battle::BattleView> screen_;
    bool isForFighters_; // positions are relative to the visible screen, not to the first
};

class TownHost : public StoryHost
{
public:
    TownHost(vz::Node& view, home::HomeView& screen) : StoryHost(view, &screen), screen_(&screen) {}

    ActorPtr find(const std::string& id) const override
    {
        auto role = screen_ ? screen_->town().getRoleByStoryId(id) : nullptr;
        return role ? std::make_unique<Townsman>(*role) : nullptr;
    }
    void showUIMove(bool shows, bool /*moves*/) const override
    {
        if (screen_)
            screen_->showUIMove(shows);
    }

private:
    vz::Ref<home::HomeView> screen_;
};

/// A stage for a story outside of fights, with the features of a battlefield.
class Stage : public vz::Node
{
public:
    Stage() : Node(vz::Stage::get().size), battle(people_) {}

    void build() override
    {
        field = add<BattleField>({.anchor = {0, 0}});
        everyFrame([this](float) { sortActors(); });
    }

    BattleField* field = nullptr;

private:
    /// Scales and sorts the actors by their distance.
    void sortActors()
    {
        constexpr float LARGE = 1.4f, GROUND = 220, DEPTH = .0016f;
        auto roles = field->getAllRoles();
        for (auto& [rid, role] : roles) {
            float scale = LARGE * (1 - std::clamp(role->position.y - GROUND, -120.f, 50.f) * DEPTH);
            role->shadow().visible = role->position.y < GROUND + 60;
            role->scale = {scale, scale};
            role->z = BattleField::getZOrderByY(role->position.y);
            role->updateShow();
        }
    }

    struct People : logic::BattleEnvironment
    {
        People() : BattleEnvironment(battleResources()) {}
        void onInitUnit(logic::Unit* unit) override { unit->rid = ++last; }
        int last = 0;
    };
    People people_;

public:
    logic::Battle battle;
};

class StageHost : public FieldHost
{
public:
    explicit StageHost(vz::Node& view) : FieldHost(view, &view), stage_(view.add<Stage>({.anchor = {0, 0}, .z = -1})) {}

    BattleField* field() const override { return stage_ ? stage_->field : nullptr; }
    logic::Battle* battle() const override { return stage_ ? &stage_->battle : nullptr; }
    bool isRemovedWithStory() const override { return true; }
    void showPlace(const std::string& name, int decoration) override
    {
        if (!field())
            return;
        battle::BackgroundOptions options{.decoration = decoration, .name = name};
        if (!name.starts_with("battle"))
            options.kind = battle::BackgroundOptions::ONE_PICTURE;
        field()->showBackground(options);
    }
    Vec2 at(Vec2 point) const override
    {
        float width = vz::Stage::get().size.w, closer = designScale(width);
        if (point.x < 0 || point.x > DESIGN_SIZE.w) // off-screen on every device
            return {point.x < 0 ? point.x : point.x + width - DESIGN_SIZE.w, point.y};
        return {width / 2 + (point.x - DESIGN_SIZE.w / 2) * closer, point.y};
    }

private:
    vz::Ref<Stage> stage_;
};

}

bool isControlledByStory(const BattleRole& role)
{
    return role.curAction() && role.curAction()->type == battle::RoleAction::Act;
}

void setShown(vz::Node& who, bool shows, float fade)
{
    constexpr int FADE = 5301; // tag
    who.stop(FADE);
    if (fade > 0) {
        if (!who.visible) // a hidden actor who fades out appears first
            who.opacity = shows ? 0 : 1;
        who.visible = true;
        who.run(vz::fadeTo(shows ? 1 : 0, fade), FADE);
        return;
    }
    who.visible = shows;
    who.opacity = 1;
}

bool hasPlace(const StorySteps& steps)
{
    return std::ranges::any_of(steps, [](auto& step) { return vz::textIn(step, "type") == "place"; });
}

std::unique_ptr<StoryHost> createHost(const StorySteps& steps, vz::Node& view, vz::Node* screen)
{
    if (hasPlace(steps))
        return std::make_unique<StageHost>(view);
    if (auto battle = dynamic_cast<battle::BattleView*>(screen)) {
        bool isForFighters =
            std::ranges::any_of(steps, [](auto& step) { return vz::numberIn(step, "roletype") == FIGHTER; });
        return std::make_unique<BattleHost>(view, *battle, isForFighters);
    }
    if (auto town = dynamic_cast<home::HomeView*>(screen))
        return std::make_unique<TownHost>(view, *town);
    return std::make_unique<StoryHost>(view, screen);
}

}
