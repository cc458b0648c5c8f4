#include "app/config/ConfigUtils.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/teams.h"
#include "app/manager/toast.h"
#include "app/models/teams/OlderFieldModel.h"
#include "app/models/teams/blows.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/teams/DuelField.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/Effect.h"
#include "vz/Random.h"

namespace teams {

using vz::Vec2;

/// An older view of team fights: an exchange of blows that leads to the computed result.
class NewPVEView : public BaseView
{
public:
    explicit NewPVEView(std::shared_ptr<const TeamFieldData> data) : data_(std::move(data)), model_(data_) {}
    void build() override;

private:
    struct Fight
    {
        int player, lane;
        std::vector<Blow> blows;
        size_t next = 0;
    };
    void beginFight();
    void beginDuel(const TeamPVEFieldModel::FightShowInfo& info);
    void showDetailFight(const std::shared_ptr<Fight>& fight);
    void showHit(const Blow& blow, LaneSlot& target);
    void nextTurnCall();

    std::shared_ptr<const TeamFieldData> data_;
    OlderFieldModel model_;
    DuelField* field_ = nullptr;
    int64_t curTurn_ = 1;
    int fightMaxNum_ = 0, fightIndex_ = 0; // lanes that fight in this turn, and those that have finished
};

static const vz::RegisterScreen<NewPVEView> registration{NEW_PVE_VIEW};

void NewPVEView::build()
{
    constexpr float BEFORE = 1;
    addGround(*this, data_->stageInfo->fight_bg());
    field_ = add<DuelField>({.anchor = {0, 0}}, size);
    for (int lane = 0; lane < DuelField::LANES; lane++) {
        field_->showMonsters(lane, lane < data_->stageInfo->group_size() ? data_->stageInfo->group(lane) : 0);
        for (auto side : {DuelField::LEFT, DuelField::RIGHT})
            field_->slot(side, lane).card->position.y -= PublicPanel::HEIGHT; // keep clear of the header
        if (auto player = model_.attacker(lane)) {
            field_->showLineup(DuelField::LEFT, lane, model_.heroesOf(lane));
            field_->showPlayer(lane, *player);
        }
    }
    attach(vz::make<PublicPanel>(PublicPanel::Options{.hideBg = true}));
    field_->delay(BEFORE, [this] { beginFight(); });
}

/// Begins the turn: a duel in each lane in which a player attacks the monsters. When there is none, the fight is over.
void NewPVEView::beginFight()
{
    fightMaxNum_ = fightIndex_ = 0;
    for (int monsterLane = 0; monsterLane < DuelField::LANES; monsterLane++) {
        auto info = model_.getShowFightInfo(curTurn_, monsterLane);
        if (!info)
            continue;
        int playerLane = info->lane; // his own; once he has won there, he helps in the others
        auto player = field_->slot(DuelField::LEFT, playerLane).figure;
        auto monster = field_->slot(DuelField::RIGHT, monsterLane).figure;
        if (player && monster) {
            fightMaxNum_++;
            beginDuel(*info);
        }
    }
    if (fightMaxNum_ == 0)
        toast(WORD_FIGHT_OVER);
}

/// The player's figure moves over into the monsters' lane, and the exchange of blows begins.
void NewPVEView::beginDuel(const TeamPVEFieldModel::FightShowInfo& info)
{
    int playerLane = info.lane, monsterLane = info.npc_line;
    auto& player = field_->slot(DuelField::LEFT, playerLane);
    auto& monster = field_->slot(DuelField::RIGHT, monsterLane);
    int64_t power = model_.attacker(playerLane)->ability();
    auto group = app.configUtils->getNpcGroupInfo(data_->stageInfo->group(monsterLane));
    int64_t groupPower = group ? group->ability() : 0;
    auto blows = duelAnimation(info, power, groupPower, vz::Random::get());
    auto fight = std::make_shared<Fight>(Fight{playerLane, monsterLane, std::move(blows)});
    player.home.y = monster.home.y;
    player.figure->position.y = player.home.y;
    bool isFirstTurn = curTurn_ == 1;
    constexpr int64_t FULL = 1;
    constexpr float PAUSE = .5f; // between two turns
    if (!isFirstTurn)
        player.card->showHp(FULL, FULL, /*seconds=*/0); // each exchange of blows begins with full life
    field_->delay(isFirstTurn ? 0 : PAUSE, [this, fight] { showDetailFight(fight); });
}

/// Plays a blow: the caster runs up to the target, strikes and runs back; some blows reach the target from afar. Then
/// comes the next blow, or the duel is over.
void NewPVEView::showDetailFight(const std::shared_ptr<Fight>& fight)
{
    constexpr float RUN = .15f;
    auto& blow = fight->blows[fight->next];
    auto& player = field_->slot(DuelField::LEFT, fight->player);
    auto& monster = field_->slot(DuelField::RIGHT, fight->lane);
    auto& caster = blow.isByPlayer ? player : monster;
    auto& target = blow.isByPlayer ? monster : player;
    caster.figure->z = 10; // in front of the target
    target.figure->z = 2;
    float advance = blow.isByPlayer ? blow.run : -blow.run;
    caster.figure->playAction(blow.skill, vz::ONCE, [figure = caster.figure] { figure->rest(); });
    if (blow.run > 0)
        caster.figure->run(vz::seq(vz::moveTo(caster.home + Vec2{advance, 0}, RUN), vz::wait(blow.reaction),
                                   vz::moveTo(caster.home, RUN)));
    field_->delay(blow.windUp, [this, blow, &target] { showHit(blow, target); });
    field_->delay(blow.windUp + blow.reaction + blow.pause, [this, fight] {
        if (++fight->next < fight->blows.size())
            return showDetailFight(fight);
        fightIndex_++;
        nextTurnCall();
    });
}

/// The target jumps aside, or is hit and loses life.
void NewPVEView::showHit(const Blow& blow, LaneSlot& target)
{
    constexpr float TIME = .1f, ASIDE = 60;
    target.card->showHp(blow.hp, blow.maxHp, TIME);
    if (blow.isDodged) {
        float side = blow.isByPlayer ? ASIDE : -ASIDE;
        target.figure->run(vz::seq(vz::moveBy({side, 0}, TIME), vz::moveTo(target.home, TIME)));
        return;
    }
    target.figure->playAction(blow.isLast ? "die" : "hit", vz::ONCE, [figure = target.figure, last = blow.isLast] {
        if (!last)
            figure->rest();
    });
    bool hasEffect = *blow.effect;
    if (hasEffect)
        field_
            ->add<vz::Effect>({.at = target.home + Vec2{0, blow.height}, .z = 12},
                              fmt::format("effects/{}/skeleton", blow.effect))
            ->playAndRemove();
}

/// When all lanes have finished, the next turn begins.
void NewPVEView::nextTurnCall()
{
    if (fightIndex_ < fightMaxNum_)
        return;
    curTurn_++;
    beginFight();
}

}
