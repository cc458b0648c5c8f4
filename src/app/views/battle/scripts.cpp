#include "app/views/battle/scripts.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/stories.h"
#include "app/models/RoleBase.h"
#include "app/models/cg/stories.h"
#include "app/views/battle/BattleView.h"
#include "app/views/battle/BossPanels.h"
#include "app/views/battle/developer.h"
#include "app/views/cg/BattleStoryEditPanel.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using vz::Vec2;

namespace {

/// How far from their places new fighters appear.
struct Entrance
{
    float attackers = 0;
    float defenders = 0;
};

void createFighter(BattleField& field, logic::Unit& unit, Entrance entrance)
{
    auto role = field.createRole(unit);
    float from = unit.side == SIDE_ATTACKER ? -entrance.attackers : entrance.defenders;
    role->position = field.getStartPosition(unit.side, unit.place) + Vec2{from, 0};
    role->z = BattleField::getZOrderByY(role->position.y);
    role->setAction(standReady());
}

/// Creates the figures for a wave. Attackers who have survived the wave before keep theirs.
void createFighters(BattleView& view, Entrance entrance)
{
    auto& field = view.field();
    std::map<int, BattleRole*> attackers; // of the wave before, by place
    for (auto& [rid, role] : field.getAllRoles())
        if (role->unit()->side == SIDE_ATTACKER)
            attackers[role->unit()->place] = role;
    for (auto unit : view.model().battle()->warriors.list) {
        auto known = unit->side == SIDE_ATTACKER ? attackers.find(unit->place) : attackers.end();
        if (known == attackers.end()) {
            createFighter(field, *unit, entrance);
            continue;
        }
        auto role = known->second;
        if (role->unit()->Died()) // the fallen stay behind
            continue;
        field.changeRoleId(role->unit()->rid, unit->rid);
        role->initByData(*unit);
    }
    view.effects().preload(*view.model().battle());
}

Script walkHome(BattleView& view, logic::Unit* unit, float speed)
{
    return [&view, unit, speed](const Done& done) {
        constexpr float THERE = 3;
        auto role = view.field().getRole(unit);
        if (!role || unit->Died())
            return done();
        Vec2 home = view.field().getStartPosition(unit->side, unit->place), from = role->position;
        // Ends what the fighter still does: if the rest of the wave was skipped, that may be a run at an enemy, which
        // would stop the walk. A run that is ended puts the fighter at its goal, so the position is restored.
        role->forceAction(doNothing());
        role->position = from;
        auto arrive = [role, unit, done] {
            role->faceAt(unit->OtherSide());
            role->forceAction(standReady());
            done();
        };
        if ((from - home).length() <= THERE)
            return arrive();
        role->faceAt(home.x < from.x ? SIDE_ATTACKER : SIDE_DEFENDER);
        // Slightly different speeds look more natural.
        role->walkTo(home, arrive, speed * (.9f + .02f * static_cast<float>(unit->place)));
    };
}

enum class Camera { Stays, Follows };

/// All fighters walk to their places. The camera can follow them to the next screen.
Script allWalkHome(BattleView& view, Camera camera)
{
    return [&view, camera](const Done& done) {
        auto& field = view.field();
        constexpr float INTO_FIRST_WAVE = 500, BETWEEN_WAVES = 300; // points a second; the first way is the longest
        float speed = view.model().wave() == 1 ? INTO_FIRST_WAVE : BETWEEN_WAVES;
        BaseParallelScript all;
        for (auto team : view.model().battle()->teams)
            for (auto unit : team->units)
                if (unit && !unit->Died())
                    all.addList(walkHome(view, unit, speed));
        if (camera == Camera::Follows) {
            Vec2 way = field.getCenterPosition() - field.focus();
            field.focusAt(field.getCenterPosition(), field.baseZoom,
                          std::max(std::abs(way.x), std::abs(way.y)) / speed);
        }
        all(done);
    };
}

constexpr int CARD_Z = 50;

/// Shows the card of a boss who is a hero; others have none.
void showBossCard(BattleView& view, const logic::Unit& boss, const Done& done)
{
    constexpr int64_t HERO = 1;
    auto row = app.configUtils->getHeroInfoByEntry(boss.npc->hero_entry);
    if (!row || row->class_() != HERO)
        return done();
    view.add<BossInfoPanel>({.at = view.center(), .z = CARD_Z}, row->entry(), done);
}

logic::Unit* findBoss(const BattleModel& model)
{
    for (auto unit : model.battle()->team(SIDE_DEFENDER).units)
        if (unit && isBoss(*unit))
            return unit;
    return nullptr;
}

/// Announces the boss in the last wave of a campaign stage: a warning, then a mark on the boss, then the boss's card.
Script bossTip(BattleView& view)
{
    return [&view](const Done& done) {
        auto& model = view.model();
        auto boss = findBoss(model);
        auto role = boss ? view.field().getRole(boss) : nullptr;
        bool isLastWave = model.wave() >= model.waves();
        if (!role || model.fightType() != FIGHT_TYPE_LEVEL || !isLastWave)
            return done();
        view.field().focusFightMode();
        auto lockOn = [&view, role, boss, done] {
            vz::playButtonSound(UI_EFFECT_MUSIC::UI_HINT);
            auto lock = role->add<vz::Effect>({.at = Vec2{role->size.w / 2, 0} + role->centerInside(), .z = 100},
                                              "effects/effect_boss_locking/skeleton");
            lock->play("effect", vz::ONCE, [&view, lock, boss, done] {
                lock->remove();
                showBossCard(view, *boss, done);
            });
        };
        view.add<DangerPanel>({.at = {0, view.size.h / 2}, .z = CARD_Z}, lockOn);
    };
}

/// Shows the controls, then starts the wave.
Script begin(BattleView& view)
{
    return [&view](const Done& done) {
        for (auto& [rid, role] : view.field().getAllRoles())
            if (!role->unit()->Died())
                role->setAction(standReady());
        view.beforeBeginFight();
        view.controls().slideIn([&view, done] {
            view.beginFight();
            done();
        });
    };
}

/// Plays a story above the fight. `done` is told whether the player has skipped it.
void play(BattleView& view, const StorySteps& steps, std::function<void(bool)> done)
{
    constexpr int ABOVE_CONTROLS = 9000;
    if (view.hasControls() && view.controls().isShowUI())
        view.controls().slideOut();
    view.add({.z = ABOVE_CONTROLS}, vz::Screens::make(CG_PANEL.name, CG_PANEL.with(steps, std::move(done))));
}

/// Whether the story editor opens before each scene, for developers.
bool editsStories()
{
    return isDeveloper() && app.vantorsdk->platform == "windows" && vz::Storage::get().getItem("EDITOR_STORY") != "0";
}

/// Plays a scene of a story, if the story has that one. `done` is told whether the player has skipped it.
void playScene(BattleView& view, int64_t story, const std::string& scene, std::function<void(bool)> done)
{
    auto steps = storyOf(story, scene);
    if (steps.empty())
        return done(/*isSkipped=*/false);
    play(view, steps, std::move(done));
}

/// The scene with which a stage opens, before the fighters appear.
Script cutScene(BattleView& view)
{
    return [&view](const Done& done) {
        if (view.model().isRecorded())
            return done();
        playScene(view, view.model().stage().chapterStory, "fight_1_s", [&view, done](bool isSkipped) {
            view.model().isChapterCGPass = isSkipped;
            done();
        });
    };
}

constexpr bool BEFORE_WAVE = false, AFTER_WAVE = true;

/// The name of the scene before a wave, or at its end; after a defeat it is another one than after a win.
std::string sceneName(const BattleModel& model, bool isEnd)
{
    if (isEnd && !model.isWon())
        return "fight_lose";
    return fmt::format("fight_{}_{}", model.wave(), isEnd ? 'e' : 's');
}

/// The story before or after a wave. A player who has skipped the stage's opening scene doesn't see the story before
/// the first wave either.
Script story(BattleView& view, bool isEnd)
{
    return [&view, isEnd](const Done& done) {
        auto& model = view.model();
        bool isBeforeFirstWave = !isEnd && model.wave() == 1;
        bool isSkipped = isBeforeFirstWave && model.isChapterCGPass && !editsStories();
        bool areStoriesOff = vz::Storage::get().getItem("STORY") == "0";
        if (model.isRecorded() || isSkipped || areStoriesOff)
            return done();
        auto scene = sceneName(model, isEnd);
        // A developer has just edited a story, and tests it.
        if (auto tested = std::exchange(model.testStoryId, ""); !tested.empty()) {
            auto scenes = storyParts(tested);
            auto& steps = vz::partOf(scenes, scene);
            return play(view, StorySteps(steps.begin(), steps.end()), [done](bool) { done(); });
        }
        playScene(view, model.stage().story, scene, [done](bool) { done(); });
    };
}

/// Lets developers edit a scene right before it plays.
Script editor(BattleView& view, bool isEnd)
{
    return [&view, isEnd](const Done& done) {
        constexpr int ABOVE_ALL_ELSE = 99999;
        if (!editsStories() || view.model().isRecorded())
            return done();
        auto& stage = view.model().stage();
        int64_t story = stage.story > 0 ? stage.story : stage.entry;
        view.add<cg::BattleStoryEditPanel>(
            {.anchor = {0, 0}, .z = ABOVE_ALL_ELSE},
            cg::BattleStoryEditPanel::Options{
                .story = story > 0 ? std::to_string(story) : "",
                .key = sceneName(view.model(), isEnd),
                .closed = done,
                .saved = [&view](const std::string& id) { view.model().testStoryId = id; }});
    };
}

Script storyScript(BattleView& view, bool isEnd)
{
    return BaseQueueScript{{editor(view, isEnd), story(view, isEnd)}};
}

Script pause(BattleView& view, float seconds)
{
    return [&view, seconds](const Done& done) { view.field().delay(seconds, done); };
}

/// The controls slide out, and after the last wave the winners cheer.
Script endWave(BattleView& view)
{
    return [&view](const Done& done) {
        if (view.field().isFirstFight) // the game's opening, whose story goes on at once
            return done();
        constexpr float POSE_INTERVAL = 4;
        bool isLast = view.model().isLast();
        if (isLast)
            vz::Audio::get().playMusic(""); // stops it before the fanfare, which is in another key
        int winner = view.model().isWon() ? SIDE_ATTACKER : SIDE_DEFENDER;
        for (auto& [rid, role] : view.field().getAllRoles())
            if (isLast && role->unit()->side == winner && !role->unit()->Died())
                role->forceAction(cheer(POSE_INTERVAL));
        view.controls().slideOut(done);
    };
}

/// The enemies of the next wave appear. If it can't begin, the player leaves the fight, and no other script follows.
Script startNextWave(BattleView& view)
{
    return [&view](const Done& done) {
        auto& model = view.model();
        model.nextWave();
        if (!model.startWave())
            return model.exitAtOnce();
        view.field().screenIndex = model.screenIndex();
        view.handler().onInitFight();
        constexpr float FROM_THE_RIGHT = 400;
        // If the heroes advance to the next screen, the enemies wait there.
        createFighters(view, {.attackers = 0, .defenders = model.stage().advances ? 0 : FROM_THE_RIGHT});
        done();
    };
}

}

Scripts openingScripts(BattleView& view)
{
    auto create = [&view](const Done& done) {
        if (!view.model().startWave())
            return view.model().exitAtOnce();
        view.handler().onInitFight();
        float away = view.model().traits().walksIn ? vz::Stage::get().center().x + 50 : 0;
        bool areEnemiesThere = view.field().isFirstFight; // in the game's opening the heroes come upon them
        createFighters(view, {.attackers = away, .defenders = areEnemiesThere ? 0 : away});
        view.createControls();
        done();
    };
    Scripts list{cutScene(view), create, storyScript(view, BEFORE_WAVE)};
    if (auto& music = view.model().stage().music; !music.empty())
        list.push_back(now([music] { vz::Audio::get().playMusic(music); }));
    list.push_back(allWalkHome(view, Camera::Stays)); // from outside of the screen
    list.push_back(bossTip(view));
    list.push_back(begin(view));
    return list;
}

Scripts scriptsAfterWave(BattleView& view)
{
    Scripts list{endWave(view)};
    if (view.model().isLast()) {
        if (!view.field().isFirstFight)
            list.push_back(pause(view, 1.5f));
        list.push_back(storyScript(view, AFTER_WAVE));
        list.push_back(now([&view] {
            vz::Stage::get().timeScale = 1;
            view.model().finish();
        }));
        return list;
    }
    list.push_back(storyScript(view, AFTER_WAVE));
    list.push_back(startNextWave(view));
    list.push_back(allWalkHome(view, Camera::Follows));
    list.push_back(bossTip(view)); // as soon as the boss can be seen
    list.push_back(storyScript(view, BEFORE_WAVE));
    list.push_back(allWalkHome(view, Camera::Stays)); // from where the story has left them
    list.push_back(begin(view));
    return list;
}

}
