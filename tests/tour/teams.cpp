#include "app/manager/screens/teams.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/home/Door.h"
#include "app/models/teams/OlderFieldModel.h"
#include "app/views/result/older.h"
#include "server/team_fights.h"
#include "table/stages.pb.h"

static const Player::Options OPTIONS{
    .has = {{ITEM_DIAMOND_ENTRY, 2480}}, .level = 42, .prepare = [](server::Player& role) {
        copyBotHeroes(role);
        auto& road = role.state.change<msg::TeamInfoRes>();
        road.set_last_stage(214010);
        road.set_passed_stage(213010);
        for (int64_t stage : {210010, 211010, 212010, 213010})
            road.add_stages(stage);
    }};

static Player& openStages(Player& player)
{
    Door::open(FUNCTION_TEAM);
    return player.waits(2);
}

static Player& openRooms(Player& player)
{
    return openStages(player).taps("進 入").waits(3);
}

static std::shared_ptr<const TeamFieldData> fightStage(Player& player, int64_t entry)
{
    auto stage = app.configUtils->getTeamStageInfo(entry);
    auto others = player.server->bots.bestMatches(player.role(), 2);
    auto self = player.server->player(player.role().info().id());
    auto result = server::fightStage(*stage, {{others[0]}, {self}, {others[1]}});
    return std::make_shared<const TeamFieldData>(TeamFieldData{stage, *result});
}

static const Stop stages{"team", OPTIONS, [](Player& player) { openStages(player); }};
static const Stop rooms{"team_rooms", OPTIONS, [](Player& player) { openRooms(player); }};
static const Stop newRoom{"team_room_new", OPTIONS,
                          [](Player& player) { openRooms(player).taps("建立房間").waits(1.4); }};
static const Stop room{"team_room", OPTIONS, [](Player& player) { openRooms(player).taps("建立房間").waits(14); }};
static const Stop member{"team_room_member", OPTIONS,
                         [](Player& player) { openRooms(player).taps("快速加入").waits(3); }};
static const Stop invite{"team_invite", OPTIONS,
                         [](Player& player) { openRooms(player).taps("建立房間").waits(1).taps("邀請").waits(1); }};
static const Stop rules{"team_rules", OPTIONS, [](Player& player) { openStages(player).taps("規則").waits(1); }};
static const Stop buy{"team_buy", OPTIONS, [](Player& player) { openStages(player).taps("剩餘次數").waits(1); }};
static const Stop latest{"team_log", OPTIONS, [](Player& player) {
                             openRooms(player).taps("建立房間").waits(20).taps("出 發").waits(30);
                             player.taps("繼續").waits(2);
                             if (player.sees("挑一張"))
                                 player.tapsPicture("ui/flip_back").waits(2).taps("繼續").waits(2);
                             player.taps("離開").waits(1).goesBack().waits(1).taps("戰況").waits(1);
                         }};
static const Stop field{"team_field", OPTIONS, [](Player& player) {
                            player.opens(TEAM_FIELD_VIEW, fightStage(player, 212010), FIGHT_FROM_BEGINNING).waits(1.3);
                        }};
static const Stop secondTurn{
    "team_field_later", OPTIONS,
    [](Player& player) { player.opens(TEAM_FIELD_VIEW, fightStage(player, 212010), FIGHT_FROM_BEGINNING).waits(7); }};
static const Stop end{"team_field_end", OPTIONS, [](Player& player) {
                          player.opens(TEAM_FIELD_VIEW, fightStage(player, 212010), FIGHT_FROM_BEGINNING).waits(30);
                      }};
static const Stop fights{"team_field_log", OPTIONS, [](Player& player) {
                             player.opens(TEAM_FIELD_VIEW, fightStage(player, 212010), FIGHT_AT_ITS_END).waits(5);
                         }};
static const Stop cards{"team_cards", OPTIONS, [](Player& player) {
                            openRooms(player).taps("建立房間").waits(20).taps("出 發").waits(30);
                            player.taps("繼續").waits(2);
                            if (player.sees("挑一張"))
                                player.tapsPicture("ui/flip_back").waits(2);
                        }};

static std::shared_ptr<const TeamFieldData> olderFightData(Player& player)
{
    auto data = fightStage(player, 212010);
    return std::make_shared<const TeamFieldData>(TeamFieldData{data->stageInfo, toOlderFormat(data->result)});
}
static const Stop olderField{
    "team_older", OPTIONS, [](Player& player) {
        player.opens(OLDER_TEAM_FIELD_VIEW, olderFightData(player), FIGHT_FROM_BEGINNING).waits(1.5);
    }};
static const Stop olderEnd{
    "team_older_end", OPTIONS, [](Player& player) {
        player.opens(OLDER_TEAM_FIELD_VIEW, olderFightData(player), FIGHT_FROM_BEGINNING).waits(30);
    }};
static const Stop blows{"team_blows", OPTIONS,
                        [](Player& player) { player.opens(NEW_PVE_VIEW, olderFightData(player)).waits(1.6); }};
static const Stop olderResult{"result_older_team", OPTIONS, [](Player& player) {
                                  result::useOlderPanelNext();
                                  player.opens(OLDER_TEAM_FIELD_VIEW, olderFightData(player), FIGHT_FROM_BEGINNING)
                                      .waits(2)
                                      .taps("跳過")
                                      .waits(4);
                              }};
