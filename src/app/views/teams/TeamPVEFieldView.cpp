/*
 * Plays a finished fight from its records, so nothing that happens here can change the outcome.
 * `start` makes a new model and field, and after the banner a check in every frame begins duels,
 * moves on to the next turn or shows the result. `state_` gates that check: it does nothing except
 * while fighting. The model follows the progress, the field draws it, and callbacks at the end of
 * each duel keep the two in step. With `isGotoEnd_` the turns are skipped and the result appears
 * at once.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/teams.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BaseView.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "app/views/teams/DuelField.h"
#include "app/views/teams/results.h"
#include "app/views/teams/texts.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"

namespace teams {

using vz::Vec2;
using FieldModel = TeamPVEFieldModel;

/// Shows a team fight that the server has computed: three lanes, turn by turn, with a short duel for each fight.
class TeamPVEFieldView : public BaseView
{
public:
    // Both flags begin alike but are cleared at different times: `isGotoEnd_` by the replay
    // button, `opensLog_` when the result is first shown.
    TeamPVEFieldView(std::shared_ptr<const TeamFieldData> data, bool isGotoEnd)
        : data_(std::move(data)), isGotoEnd_(isGotoEnd), opensLog_(isGotoEnd)
    {}
    void build() override;
    void left() override;

private:
    void start();
    void beginWithBanner();
    void showPlayers();
    void showMonsters();
    void nextTurn();
    void step();
    void duel(const msg::TeamLaneFight& fight);

    void showFinalResult();
    void showResult();
    void showLog();
    void leave();

    std::shared_ptr<const TeamFieldData> data_;
    bool isGotoEnd_;
    bool opensLog_; // the player comes back from watching one of the fights, and may want to see another
    // Rebuilt with every start as well, because playing changes it, whereas `data_` stays as it
    // is.
    std::shared_ptr<FieldModel> model_;
    DuelField* field_ = nullptr; // rebuilt with every start
    // A child of `field_`, so it goes with the field at a replay and is set again by `showResult`.
    Node* panel_ = nullptr;      // shows the result
    FieldModel::GameState state_ = FieldModel::GAME_STATE_PREPARE;
};

static const vz::RegisterScreen<TeamPVEFieldView> registration{TEAM_FIELD_VIEW};

void TeamPVEFieldView::build()
{
    // The stage must not be null, as it is read here without a check. The ground and the haze
    // belong to the view rather than to `field_`, so they remain during a replay.
    addGround(*this, data_->stageInfo->fight_bg());
    auto haze = add<vz::Sprite>({.at = {0, size.h}, .anchor = {0, 1}}, "ui/fade_down");
    haze->size = {size.w, size.h * .36f};
    haze->tint = vz::Color(0xffeccc);
    haze->opacity = .55f;
    start();
}

void TeamPVEFieldView::left()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
}

/// Starts the playback, also when the player wants to see it again.
void TeamPVEFieldView::start()
{
    // Takes the old result panel and an open log along, as both are inside the field.
    if (field_)
        field_->remove();
    model_ = std::make_shared<FieldModel>(data_);
    state_ = FieldModel::GAME_STATE_PREPARE;
    field_ = add<DuelField>({.anchor = {0, 0}}, size);
    showPlayers();
    if (isGotoEnd_)
        return showFinalResult();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_GENERIC);
    showMonsters();
    beginWithBanner();
    // Already runs during the banner, but `step` returns until the first turn sets the state to
    // fighting.
    field_->everyFrame([this](float) { step(); });
}

void TeamPVEFieldView::beginWithBanner()
{
    constexpr float BANNER = 1.5f;
    field_->showStartBanner();
    field_->delay(BANNER, [this] { nextTurn(); });
}

void TeamPVEFieldView::showPlayers()
{
    // Lanes can be empty. They are skipped here and keep their number, so the others don't move
    // up.
    for (int lane = 0; lane < FieldModel::LANES; lane++)
        if (auto player = model_->player(lane)) {
            std::vector<HeroIcon::Data> heroes;
            for (int64_t hero : player->info.lineups())
                heroes.push_back({.entry = hero});
            field_->showHeroes(DuelField::LEFT, lane, heroes);
            field_->showPlayer(lane, player->info);
        }
}

void TeamPVEFieldView::showMonsters()
{
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        auto monster = model_->monsterInLane(lane);
        // An empty lane is passed on as group 0 instead of being skipped, so the field hears about
        // each lane in every turn.
        field_->showMonsters(lane, monster ? monster->groupId : 0);
    }
}

// --- turn by turn

/// The first monsters are already there. Those of later turns slide in.
void TeamPVEFieldView::nextTurn()
{
    constexpr float ARRIVING = .8f;
    // Must be read before `continueNextTurn`, which moves the counter on.
    bool isFirst = model_->curTurn() == 0;
    model_->continueNextTurn();
    if (isFirst) {
        state_ = FieldModel::GAME_STATE_FIGHTING;
        return;
    }
    showMonsters();
    for (int lane = 0; lane < FieldModel::LANES; lane++)
        field_->slideIn(lane);
    // Until then the state is still `GAME_STATE_WIN_TURN` from `step`, so no duel can begin while
    // the monsters slide in.
    field_->delay(ARRIVING, [this] { state_ = FieldModel::GAME_STATE_FIGHTING; });
}

/// In each frame: begins the fights that are due, and ends the turn when all are over.
void TeamPVEFieldView::step()
{
    if (state_ != FieldModel::GAME_STATE_FIGHTING)
        return;
    bool isAnybody = false;
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        if (auto fight = model_->nextFight(lane))
            duel(*fight);
        // Read after `duel`, which marks the fighters, so that a fight begun in this very frame
        // counts as going on.
        auto player = model_->player(lane);
        isAnybody |= player && player->status == FieldModel::STATE_FIGHTING;
    }
    state_ = model_->getCurFightStatus();
    if (state_ == FieldModel::GAME_STATE_WIN_TURN)
        return nextTurn();
    // Incomplete records end the playback, too.
    if (state_ != FieldModel::GAME_STATE_FIGHTING || !isAnybody) {
        // The outcome comes from the server's result and not from the model's status, so it is
        // right even if records are missing. It also ends the fighting state, and thus the result
        // is shown once and not in every frame.
        state_ = model_->data().result.win() ? FieldModel::GAME_STATE_WIN : FieldModel::GAME_STATE_LOSE;
        showResult();
    }
}

/// Plays one fight. The winner then goes back to his lane.
void TeamPVEFieldView::duel(const msg::TeamLaneFight& fight)
{
    auto info = FieldModel::getShowFightInfo(fight);
    // Marked at once, but settled only when the animation is over. Otherwise the turn could end
    // while the duel is still visible.
    model_->markFighting(fight);
    field_->duel(info, [this, info] {
        model_->dealAfterBattleEnd(info.lane);
        bool hasPlayerWon = info.isLeft;
        if (hasPlayerWon)
            field_->goHome(DuelField::LEFT, info.lane);
        else
            field_->goHome(DuelField::RIGHT, info.npc_line);
    });
}

// --- the end

void TeamPVEFieldView::showFinalResult()
{
    // Has to come first, since the monsters and the numbers below depend on the turn. Monsters are
    // counted through all turns: with three lanes, lane 1 of the second turn is (2 - 1) * 3 + 1 =
    // 4.
    model_->goToLastTurn();
    showMonsters();
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        field_->showSummary(DuelField::LEFT, lane, model_->summaryOf(lane));
        // The last turn's monsters.
        field_->showSummary(DuelField::RIGHT, lane,
                            model_->summaryOfMonster((model_->curTurn() - 1) * FieldModel::LANES + lane));
    }
    showResult();
}

void TeamPVEFieldView::showResult()
{
    // One entry for each lane, null where nobody fights, so that the index remains the lane.
    std::vector<const msg::TeamFightPlayer*> players;
    for (int lane = 0; lane < FieldModel::LANES; lane++)
        players.push_back(model_->player(lane) ? &model_->player(lane)->info : nullptr);
    auto end = endOf(*data_, players);
    end.leave = [this] { leave(); };
    end.team->report = [this] { showLog(); };
    end.team->replay = [this] {
        isGotoEnd_ = false;
        start();
    };
    panel_ = field_->add<result::NewBattleResultPanel>({.anchor = {0, 0}, .z = 50}, std::move(end));
    // Opens the log just once. After a replay the player sees the result alone.
    if (std::exchange(opensLog_, false))
        showLog();
}

void TeamPVEFieldView::showLog()
{
    vz::make<FightLog>(data_)->open(field_);
}

/// A player who got prizes may choose a card in addition.
void TeamPVEFieldView::leave()
{
    // Looks for the player himself among those in the result and takes his index as the lane whose
    // prizes count. Prizes of the others don't matter.
    bool hasPrizes = std::ranges::any_of(data_->result.players(), [this](auto& player) {
        int64_t lane = player.player_idx();
        return app.role().equalGuid(player.player_guid()) && !prizesOfLane(data_->result, lane).prizes.empty();
    });
    // A fight from the log never leads to the cards, whatever prizes it once brought.
    if (data_->isFromRecord || !hasPrizes)
        return pop();
    panel_->remove();
    field_->add<CardChoice>({.anchor = {0, 0}, .z = 60}, model_, [this] { pop(); });
}

}
