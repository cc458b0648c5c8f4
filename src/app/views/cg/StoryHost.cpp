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

/// An actor on a battlefield. He acts without the sounds of a fight: a story plays its sounds in steps of their own.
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
            role_.forceAction(battle::doNothing());
    }
    void faceAt(int side) override
    {
        beginStoryControl();
        role_.faceAt(side);
    }
    void act(const std::string& action, bool loops) override
    {
        role_.skipLastSteps();                  // on a slow device he may not have arrived yet
        role_.forceAction(battle::doNothing()); // ends a walk, too, which `beginStoryControl` wouldn't
        if (action == "die")                    // he keeps lying until his next action
            return role_.playWithoutSound(action, vz::ONCE);
        std::function<void()> standIdle;
        if (!loops)
            standIdle = [role = &role_] { role->playWithoutSound("idle", vz::LOOPS); };
        role_.playWithoutSound(action, loops, standIdle);
    }
    void walk(Vec2 to, float speed, const std::string& action, std::optional<int> side) override
    {
        beginStoryControl();
        if (std::abs(to.x - role_.position.x) > 1) // straight up or down he doesn't turn
            role_.faceAt(to.x < role_.position.x ? logic::SIDE_ATTACKER : logic::SIDE_DEFENDER);
        auto arrive = [role = &role_, side] {
            if (side)
                role->faceAt(*side);
            role->playWithoutSound("idle", vz::LOOPS);
        };
        role_.walkTo(to, arrive, speed);
        if (!action.empty())
            role_.playWithoutSound(action, vz::LOOPS);
    }
    void stopMove() override { role_.stopMove(); }

private:
    BattleRole& role_;
};

/// One of the player's heroes, who walk around in the town.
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
    void faceAt(int side) override { turn(role_, side); }
    void act(const std::string& action, bool loops) override
    {
        beginStoryControl();
        std::function<void()> standIdle;
        if (!loops)
            standIdle = [role = &role_] { role->playAction("idle"); };
        role_.playAction(action, loops, standIdle);
    }
    void walk(Vec2 to, float speed, const std::string& action, std::optional<int> side) override
    {
        constexpr float PACE = 160;
        beginStoryControl();
        auto arrive = [role = &role_, side] {
            if (side)
                turn(*role, *side);
            role->playAction("idle");
        };
        role_.moveTo(to, speed > 0 ? speed : PACE, arrive);
        if (!action.empty())
            role_.playAction(action);
    }
    void stopMove() override { role_.stopMove(); }

private:
    /// The attackers' side is the left one.
    static void turn(Role& role, int side) { side == logic::SIDE_ATTACKER ? role.faceLeft() : role.faceRight(); }

    Role& role_;
};

/// Any screen with fighters.
class FieldHost : public StoryHost
{
public:
    using StoryHost::StoryHost;

    ActorPtr find(const std::string& id) const override
    {
        if (!field() || id.empty()) // fighters without a part have an empty id
            return nullptr;
        auto role = field()->getRoleByStoryId(id);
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

/// A fight. While the story plays, the buttons of the fight are hidden.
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
    void showUIMove(bool shows, bool slides) const override
    {
        if (screen_ && screen_->hasControls())
            screen_->controls().showUI(shows, slides);
    }

    Vec2 toScreen(Vec2 point) const override
    {
        // Points spread with the screen's width, like the places of the fighters. Some fights move on to the right by
        // half a screen a wave, and `screensAhead` counts these halves.
        float width = vz::Stage::get().size.w, movedOn = static_cast<float>(screensAhead()) * width / 2;
        return {point.x * width / DESIGN_SIZE.w + movedOn, point.y};
    }
    int screensAhead() const override { return isForFighters_ && field() ? field()->screenIndex : 0; }

private:
    vz::Ref<battle::BattleView> screen_;
    bool isForFighters_; // positions are relative to the visible screen, not to the first
};

/// The town, where the player's heroes are the actors.
class TownHost : public StoryHost
{
public:
    TownHost(vz::Node& view, home::HomeView& screen) : StoryHost(view, &screen), screen_(&screen) {}

    ActorPtr find(const std::string& id) const override
    {
        auto role = screen_ ? screen_->town().getRoleByStoryId(id) : nullptr;
        return role ? std::make_unique<Townsman>(*role) : nullptr;
    }
    void showUIMove(bool shows, bool /*slides*/) const override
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
    /// Scales and sorts the actors by their distance: the higher on the screen, the further away. Above the ground they
    /// fly or fall; there they get no smaller, and have no shadow.
    void sortActors()
    {
        constexpr float NEAREST = 100, MIDDLE = 220, FURTHEST = 270, IN_THE_AIR = 280; // heights on the screen
        constexpr float SCALE = 1.4f, LOSS = .0016f; // in the middle, and with each point further up
        auto roles = field->getAllRoles();
        for (auto& [rid, role] : roles) {
            float height = role->position.y;
            float scale = SCALE * (1 - (std::clamp(height, NEAREST, FURTHEST) - MIDDLE) * LOSS);
            role->shadow().visible = height < IN_THE_AIR;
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
        bool isBattlefield = name.starts_with("battle"); // these consist of several layers
        if (!isBattlefield)
            options.kind = battle::BackgroundOptions::ONE_PICTURE;
        field()->showBackground(options);
    }
    Vec2 toScreen(Vec2 point) const override
    {
        // Who waits beyond an edge of the screen waits at the same distance from it on every device.
        float width = vz::Stage::get().size.w;
        if (point.x < 0)
            return point;
        if (point.x > DESIGN_SIZE.w)
            return {point.x + width - DESIGN_SIZE.w, point.y};
        float closer = designScale(width), fromMiddle = point.x - DESIGN_SIZE.w / 2;
        return {width / 2 + fromMiddle * closer, point.y};
    }

private:
    vz::Ref<Stage> stage_;
};

}

bool isControlledByStory(const BattleRole& role)
{
    return role.curAction() && role.curAction()->type == battle::RoleAction::Nothing;
}

void setShown(vz::Node& who, bool shows, float fade)
{
    constexpr int FADE = 5301; // tag
    who.stop(FADE);
    if (fade <= 0) {
        who.visible = shows;
        who.opacity = 1;
        return;
    }
    if (shows && !who.visible)
        who.opacity = 0;
    who.visible = true; // after fading out, too
    who.run(vz::fadeTo(shows ? 1 : 0, fade), FADE);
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
        // In stories for fighters, positions are relative to the part of the battlefield that the fight has reached.
        bool isForFighters =
            std::ranges::any_of(steps, [](auto& step) { return vz::numberIn(step, "roletype") == FIGHTER; });
        return std::make_unique<BattleHost>(view, *battle, isForFighters);
    }
    if (auto town = dynamic_cast<home::HomeView*>(screen))
        return std::make_unique<TownHost>(view, *town);
    return std::make_unique<StoryHost>(view, screen);
}

}
