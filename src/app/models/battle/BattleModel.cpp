#include "app/models/battle/BattleModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/announcement.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/engine.h"
#include "table/stages.pb.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

using google::protobuf::Message;

static const Fights<> tests{FIGHT_TYPE_TEST, {.canSkip = true, .mayLeaveText = 0}};

// --- the stage

/// Each of the tables has only some of the columns.
template<class Row>
static BattleStage stageOf(const Row& row)
{
    BattleStage stage{.entry = row.entry()};
    if constexpr (requires { row.fight_bg(); }) {
        stage.advances = row.move_type() == 0; // the attackers walk on after each wave
        if (row.fight_bg() > 0) {
            stage.background = row.fight_bg();
            stage.backgroundKind = row.fight_bg_type();
        }
        stage.music = row.default_music() == "0" ? "" : row.default_music();
    }
    if constexpr (requires { row.story_id(); }) {
        stage.backgroundShift = row.bg_offset_x();
        stage.decoration = row.scene();
        stage.story = row.story_id();
        stage.chapterStory = row.cgstory_id();
        stage.isStory = row.is_story() != 0;
        stage.index = row.idx();
        if (auto chapter = app.configUtils->getChapterInfo(row.chapter())) {
            stage.catalog = chapter->catalog();
            stage.chapter = chapter->idx();
        }
    }
    if constexpr (requires { row.unit_xp(); })
        stage.heroExperience = row.unit_xp();
    return stage;
}

static void applyModeGround(const FightTraits& mode, BattleStage& stage)
{
    if (mode.ground) {
        stage.background = mode.ground;
        stage.backgroundKind = mode.groundKind;
        stage.decoration = 0; // the decoration belongs to the stage's own background
    }
    if (mode.music)
        stage.music = mode.music;
}

std::optional<BattleStage> BattleStage::find(int64_t fightType, int64_t entry)
{
    auto known = [](auto row) { return row ? std::optional(stageOf(*row)) : std::nullopt; };
    if (fightType == FIGHT_TYPE_DAILY_STAGE) {
        auto stage = known(app.configUtils->getDailyStageInfoByEntry(entry));
        if (stage && stage->music.empty())
            stage->music = UI_EFFECT_MUSIC::COMBAT_ELITE;
        return stage;
    }
    if (fightType == FIGHT_TYPE_TEAM)
        return known(app.configUtils->getTeamStageInfo(entry));
    return known(app.configUtils->getStageInfoByEntry(entry));
}

FightParamPtr liveFight(const msg::RealtimeMatchingNotify& notice)
{
    auto param = std::make_shared<FightParam>();
    param->fight_arg = notice.arg();
    param->stage_entry = ARENA_STAGE_ENTRY;
    param->real_time = std::make_shared<FightParam::RealTime>(
        FightParam::RealTime{.id = notice.id(), .addr = notice.addr(), .passwd = notice.passwd()});
    return param;
}

// --- the start

static const BattleModel* currentBattle = nullptr;
static vz::OwnerRef announcement;

void announceFight(const vz::Owner& screen)
{
    announcement = screen.ownerRef();
}

bool isFighting()
{
    return app.scene->getTopViewName() == BATTLE_VIEW.name || !announcement.expired();
}

bool isFightUndecided()
{
    return currentBattle && currentBattle->isUndecided();
}

bool tellsPlayerToFinishFight()
{
    constexpr int64_t TEXT_FIRST_THIS = 2668;
    bool isAnnounced = !announcement.expired(); // a screen shows the opponent of a fight that is about to begin
    if (!isFightUndecided() && !isAnnounced)
        return false;
    toast(TEXT_FIRST_THIS);
    return true;
}

BattleModel::~BattleModel()
{
    if (currentBattle == this)
        currentBattle = nullptr;
}

BattleModel::BattleModel(FightParamPtr param, logic::BattleEnvironment& display)
    : param_(std::move(param)),
      fightType_(param_->fight_arg.has_fight_type() ? param_->fight_arg.fight_type() : int64_t{FIGHT_TYPE_TEST}),
      kind_(FightKind::of(fightType_)),
      stage_(BattleStage::find(fightType_, param_->stage_entry).value_or(BattleStage{})), engine_(display),
      fightArg_(param_->fight_arg), shown_(param_->results)
{
    // Fights to try out a hero are automatic once the player has the level for automatic fights.
    bool isAutomaticTryOut = fightType_ == FIGHT_TYPE_TRY && app.role().getRoleLevel() >= autoLevel();
    isAuto_ = !canManualFight() || vz::Storage::get().isOn(autoKey()) || isAutomaticTryOut;
    applyModeGround(traits(), stage_);
    currentBattle = this;
    onMessage(&BattleModel::onQueryFightTeamInfoRes);
    listen(app.sockets->events, EVENT_DATA, &BattleModel::onResultReply);
    listen(app.sockets->events, EVENT_DATA_ERROR, &BattleModel::onRefused);
}

const msg::Option& BattleModel::option() const
{
    return fightArg_.options().empty() ? msg::Option::default_instance() : fightArg_.options(0);
}

int64_t BattleModel::autoLevel()
{
    return setting("AUTO_SWITCH", 10);
}

std::string BattleModel::autoKey() const
{
    return fmt::format("battle_auto_{}_{}", app.role().getDistrict(), app.role().getRoleId());
}

bool BattleModel::needsTeamFromServer() const
{
    return !isRecorded() && !fightArg_.attackers().empty() &&
           fightArg_.attackers(0).team_info().source() == logic::TEAM_SOURCE_PLAYER;
}

void BattleModel::prepare()
{
    if (!needsTeamFromServer()) {
        isReady_ = true;
        return;
    }
    msg::QueryFightTeamInfoReq request;
    request.set_fight_type(fightType_);
    request.set_player_id(app.role().getRoleId());
    auto own = fightArg_.attackers(0).team_info().lineup();
    request.set_lineup(own ? own : traits().lineup);
    send(request);
}

/// The present levels of the player and of the team's heroes. After the fight, the result shows how they have grown.
static FightEnd::Growth levelsBefore(const msg::FightTeamInfo& team, int64_t heroExperience)
{
    FightEnd::Growth growth;
    growth.level = app.role().getRoleLevel();
    growth.exp = app.role().getRoleExp();
    for (auto& unit : team.units()) {
        auto hero = app.role().getHeroByHeroEntry(unit.refer());
        bool canGrow = hero && hero->level() > 0; // the result has nothing to compare for a hero without a level
        if (canGrow)
            growth.heroes.push_back(
                {.refer = unit.refer(), .level = hero->level(), .exp = hero->record.xp(), .expAdd = heroExperience});
    }
    return growth;
}

/// The server's answer to `prepare`: the player's team, the same for all waves. Now the fight can begin.
void BattleModel::onQueryFightTeamInfoRes(const msg::QueryFightTeamInfoRes& reply)
{
    if (isReady_) // a fight that may have begun keeps its team
        return;
    for (auto& attacker : *fightArg_.mutable_attackers())
        *attacker.mutable_team_info() = reply.team_info();
    if (!reply.urandom().empty()) // the fight's random numbers
        for (auto& option : *fightArg_.mutable_options())
            *option.mutable_urandom() = reply.urandom();
    growth_ = levelsBefore(reply.team_info(), stage_.heroExperience);
    isReady_ = true;
}

// --- waves

bool BattleModel::startWave()
{
    if (fightArg_.attackers().empty() || fightArg_.options().empty() || wave_ > waves())
        return false;
    // When a list is shorter than the number of waves, its last record applies to the rest.
    auto& attacker = *fightArg_.mutable_attackers(std::min(wave_, fightArg_.attackers_size()) - 1);
    auto& option = *fightArg_.mutable_options(std::min(wave_, fightArg_.options_size()) - 1);
    if (!results_.empty()) { // heroes bring their hp and anger; fallen ones and lost stars stay lost
        auto& before = results_.back();
        *attacker.mutable_deltas() = before.attacker_deltas();
        *option.mutable_except_units() = before.except_units();
        option.set_max_star(before.star());
        option.set_round(wave_);
    }
    std::string error;
    auto battle = createBattle(engine_, attacker, fightArg_.defenders(wave_ - 1), option, error);
    if (!battle) {
        vz::logError("the fight's wave {} can't begin: {}", wave_, error);
        return false;
    }
    battle->round.isAuto = isAuto_;
    // Those who fell in earlier waves keep their places here: the controls and the result still show them.
    for (auto unit : battle->team(logic::SIDE_ATTACKER).units)
        if (unit)
            attackers_[unit->place - 1] = unit;
    waves_.push_back(std::move(battle));
    return true;
}

bool BattleModel::tick()
{
    if (isRecorded()) // what the tutorial did isn't among the engine's own commands
        replayTutorialCommands(*battle(), fightArg_.options(std::min(wave_, fightArg_.options_size()) - 1).commands());
    if (!engine_.tick(*battle()))
        return false;
    storeResult();
    return true;
}

void BattleModel::storeResult()
{
    results_.push_back(resultOf(*battle()));
    for (auto& command : std::exchange(tutorialCommands_, {}))
        *results_.back().add_commands() = command;
}

void BattleModel::runToEnd()
{
    battle()->SetToAuto();
    while (!tick())
        ;
}

void BattleModel::loseWave()
{
    battle()->GenerateResult();
    battle()->result.result = FIGHT_FAIL;
    storeResult();
}

void BattleModel::winWave(int stars)
{
    results_.back().set_result(FIGHT_WIN);
    results_.back().set_star(stars);
    bool hasNobodyLeft = battle()->team(logic::SIDE_ATTACKER).IsCleared();
    if (hasNobodyLeft)
        wave_ = waves(); // no other wave can follow: this one counts as the last
}

void BattleModel::setAuto(bool isAuto, Choice choice)
{
    isAuto_ = isAuto;
    if (choice == Choice::Saved)
        vz::Storage::get().setItem(autoKey(), isAuto);
    if (battle())
        battle()->round.isAuto = isAuto;
}

void BattleModel::cast(logic::Unit& unit, logic::SpellInfo& spell)
{
    battle()->round.addManualOption(&unit, &spell);
}

void BattleModel::applyTutorialCommand(TutorialCommand command, int64_t value)
{
    if (!isRecorded())
        tutorialCommands_.push_back(::applyTutorialCommand(*battle(), command, value));
}

// --- the end

void BattleModel::finish()
{
    if (exitTimer_.isRunning()) // the player has left, and the next screen isn't there yet
        return;
    if (fightType_ == FIGHT_TYPE_GUIDE || fightType_ == FIGHT_TYPE_TRY)
        return exitAtOnce();
    if (isRecorded())
        return showStoredResult();
    if (param_->isLive())
        return;                            // its server decides the result: see finishWith
    if (!kind_.request(*param_, results_)) // the server doesn't need the result
        return showWithoutReply(results_);
    awaitsReply_ = true;
    sendResult();
}

void BattleModel::showStoredResult()
{
    showWithoutReply(shown_.empty() ? results_ : shown_); // all waves, so that sharing the fight shares the whole of it
}

/// Shows results to which the server doesn't reply. The last wave's result stands in for the reply, because a fight
/// without one counts as undecided.
void BattleModel::showWithoutReply(const FightResults& results)
{
    showResult(&results.back(), results);
}

/// Sends the results again when no answer comes, up to four times in all.
void BattleModel::sendResult()
{
    constexpr int MAXIMUM = 4;
    constexpr double TIMEOUT = 5;
    constexpr int64_t TEXT_NO_ANSWER = 12412;
    if (attempts_++ == MAXIMUM) {
        toast(TEXT_NO_ANSWER);
        return exitAtOnce();
    }
    resendTimer_ = after(TIMEOUT, [this] { sendResult(); });
    send(*kind_.request(*param_, results_));
}

/// The server's reply to the fight's results. It also tells the prizes, and what else the result panel shows.
void BattleModel::onResultReply(const Reply& reply)
{
    auto answer = awaitsReply_ ? kind_.read(reply.body, *param_) : std::nullopt;
    if (!answer)
        return;
    awaitsReply_ = false;
    resendTimer_.stop();
    prizes_ = answer->prizes;
    bool hasModeSetExtraData = !param_->resultExtraData.empty(); // before the fight
    if (!hasModeSetExtraData)
        param_->resultExtraData = answer->extraData;
    showResult(&reply.body, std::move(answer->results));
}

/// During a fight errors aren't shown in the usual way. An error that concerns the fight ends it.
vz::Pass BattleModel::onRefused(const Reply& reply)
{
    if (exitTimer_.isRunning()) { // the player has left, and the server refuses the data for the next screen
        goToTown();
        return vz::Pass::On;
    }
    bool isOurs = dynamic_cast<const msg::QueryFightTeamInfoRes*>(&reply.body) ||
                  dynamic_cast<const msg::RealtimeFinishNotify*>(&reply.body) || kind_.read(reply.body, *param_);
    if (!isOurs || serverResult_) // a late error doesn't take back a result that is already shown
        return vz::Pass::Stop;
    int64_t status = reply.head.status();
    exitAtOnce();
    if (status > 0)
        app.scene->openPanel(TIPS_DIALOG, {.text = text(status), .isOnTop = true});
    return vz::Pass::Stop;
}

void BattleModel::finishWith(const msg::RealtimeFinishNotify& notice)
{
    showResult(&notice, notice.has_result() ? FightResults{notice.result()} : FightResults{});
}

void BattleModel::showResult(const Message* reply, FightResults results)
{
    if (results.empty())
        return exitAtOnce();
    serverResult_.reset(reply->New());
    serverResult_->CopyFrom(*reply);
    shown_ = std::move(results);
    if (shown_.back().upload()) { // a command was invalid: the server logs it
        msg::FightUploadReq upload;
        *upload.mutable_arg() = fightArg_;
        send(upload);
    }
    FightEnd end{.param = param_,
                 .fightType = fightType_,
                 .fightResults = shown_,
                 .serverResult = serverResult_,
                 .isReporter = isRecorded(),
                 .growth = growth_};
    describe(end);
    end.leave = [this, owner = ownerRef()] {
        if (!owner.expired())
            exit();
    };
    app.events.dispatch(FIGHT_END, end);
}

/// Teams from the tables are called after their group.
static std::string nameOf(const logic::Team& team)
{
    if (!team.name.empty() || team.source != logic::TEAM_SOURCE_NPC_GROUP)
        return team.name;
    auto group = logic::Resources::find(battleResources().npcGroups, static_cast<int64_t>(team.refer));
    return group && group->name ? text(group->name) : "";
}

/// A fighter as the result panel shows him. Monsters look like a hero and have his name.
static FightUnit shownUnit(const logic::Unit& unit)
{
    auto whole = [](double value) { return static_cast<int64_t>(value); };
    int64_t hero = unit.npc ? unit.npc->hero_entry : unit.refer;
    return {.place = unit.place,
            .refer = unit.refer,
            .hero_entry = hero,
            .name = displayInfo(hero, TYPE_HERO).name,
            .quality = std::max<int64_t>(1, whole(unit.quality)),
            .level = whole(unit.level),
            .grade = whole(unit.grade),
            .star = whole(unit.star)};
}

/// Fills in what the result panel shows: the prizes, and both teams with their names.
void BattleModel::describe(FightEnd& end) const
{
    // A mode can pass the prizes or drops to the fight. Otherwise the server's reply has brought them.
    if (!param_->prizes.empty())
        end.prizes = param_->prizes;
    else
        end.prizes = param_->drops.empty() ? prizes_ : param_->drops;

    if (!battle())
        return;
    auto add = [](std::vector<FightUnit>& team, const logic::Unit* unit) {
        if (unit) // null for an empty place
            team.push_back(shownUnit(*unit));
    };
    auto& [attackers, defenders] = end.teams;
    for (auto unit : attackers_)
        add(attackers, unit);
    for (auto& wave : waves_)
        for (auto unit : wave->team(logic::SIDE_DEFENDER).units)
            add(defenders, unit);
    end.names[0] = nameOf(battle()->team(logic::SIDE_ATTACKER));
    end.names[1] = nameOf(battle()->team(logic::SIDE_DEFENDER));
}

void BattleModel::exit()
{
    leave({.param = param_, .fightType = fightType_, .fightResults = shown_, .result = serverResult_});
}

void BattleModel::exitAtOnce()
{
    leave({.param = param_, .fightType = fightType_, .isCancel = true});
}

void BattleModel::leave(const FightExit& exit)
{
    constexpr double TIMEOUT = 10;
    if (exitTimer_.isRunning())
        return;
    resendTimer_.stop();
    awaitsReply_ = false;
    vz::Stage::get().timeScale = 1;
    exitTimer_ = after(TIMEOUT, goToTown); // in case the next screen never opens
    // A listener stops the first event if the next screen needs data from the server. The battle is seen until then.
    bool isNextScreenLoading = !app.events.dispatch(FIGHT_BEFORE_REMOVE, exit);
    if (!isNextScreenLoading)
        app.scene->clearViews();             // also destroys this model
    app.events.dispatch(FIGHT_REMOVE, exit); // in both cases the fight is over
}

void BattleModel::goToTown()
{
    app.events.dispatch(FIGHT_EXIT_COMPLETE);
}
