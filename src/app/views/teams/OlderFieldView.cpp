#include "app/config/texts.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/teams.h"
#include "app/models/RoleBase.h"
#include "app/models/teams/OlderFieldModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/result/older.h"
#include "app/views/teams/DuelField.h"
#include "app/views/teams/results.h"
#include "app/views/teams/texts.h"
#include "table/stages.pb.h"

namespace teams {

/// The oldest view of team fights: in each turn three fights side by side, against the same monsters until the end.
class OlderFieldView : public BaseView
{
public:
    OlderFieldView(std::shared_ptr<const TeamFieldData> data, bool isAtEnd)
        : data_(std::move(data)), model_(data_), isAtEnd_(isAtEnd), opensLog_(isAtEnd)
    {}
    void build() override;

private:
    void start();
    void beginFight();
    void jumpToEnd();
    void showResult();
    void showFightLogList();

    std::shared_ptr<const TeamFieldData> data_;
    OlderFieldModel model_;
    bool isAtEnd_, opensLog_;
    DuelField* field_ = nullptr;
    int64_t curTurn_ = 1;
    size_t startedLanes_ = 0, endedLanes_ = 0; // lanes that fight in this turn, and those that have finished
};

static const vz::RegisterScreen<OlderFieldView> registration{OLDER_TEAM_FIELD_VIEW};

void OlderFieldView::build()
{
    addGround(*this, data_->stageInfo->fight_bg());
    start();
}

void OlderFieldView::start()
{
    constexpr float BANNER = 1.5f;
    if (field_)
        field_->remove();
    field_ = add<DuelField>({.anchor = {0, 0}}, size);
    curTurn_ = 1;
    for (int lane = 0; lane < DuelField::LANES; lane++) {
        field_->showMonsters(lane, lane < data_->stageInfo->group_size() ? data_->stageInfo->group(lane) : 0);
        auto player = model_.attacker(lane);
        if (!player)
            continue;
        field_->showLineup(DuelField::LEFT, lane, model_.heroesOf(lane));
        field_->showPlayer(lane, *player);
    }
    if (isAtEnd_)
        return jumpToEnd();
    field_->showStartBanner();
    field_->delay(BANNER, [this] {
        kit::button(
            *field_, {.at = {size.w / 2, 40}, .z = 20}, text(TEXT_SKIP), kit::ButtonKind::Small,
            [this] {
                isAtEnd_ = true;
                start();
            },
            110);
        beginFight();
    });
}

/// Begins the turn: a duel in each lane in which a player attacks the monsters. When there is none, the result follows.
void OlderFieldView::beginFight()
{
    startedLanes_ = endedLanes_ = 0;
    for (int monsterLane = 0; monsterLane < DuelField::LANES; monsterLane++) {
        auto info = model_.getShowFightInfo(curTurn_, monsterLane);
        if (!info)
            continue;
        int playerLane = info->lane; // his own; once he has won there, he helps in the others
        auto player = field_->slot(DuelField::LEFT, playerLane).figure;
        auto monster = field_->slot(DuelField::RIGHT, monsterLane).figure;
        if (!player || !monster)
            continue;
        startedLanes_++;
        field_->duel(*info, [this] {
            if (++endedLanes_ < startedLanes_)
                return;
            curTurn_++;
            beginFight();
        });
    }
    if (startedLanes_ == 0)
        showResult();
}

void OlderFieldView::jumpToEnd()
{
    for (int lane = 0; lane < DuelField::LANES; lane++) {
        field_->showSummary(DuelField::LEFT, lane, model_.playerSummary(lane));
        field_->showSummary(DuelField::RIGHT, lane, model_.monsterSummary(lane));
    }
    showResult();
}

void OlderFieldView::showResult()
{
    std::vector<const msg::TeamFightPlayer*> players;
    for (int lane = 0; lane < DuelField::LANES; lane++)
        players.push_back(model_.attacker(lane));
    auto end = endOf(*data_, players);
    end.leave = [this] { pop(); };
    end.team->report = [this] { showFightLogList(); };
    end.team->replay = [this] {
        isAtEnd_ = false;
        start();
    };
    field_->add({.anchor = {0, 0}, .z = 50}, result::panelOf(end));
    if (std::exchange(opensLog_, false)) // the player comes back from watching a fight, and may want to see another
        showFightLogList();
}

void OlderFieldView::showFightLogList()
{
    vz::make<FightLog>(data_)->open(field_);
}

}
