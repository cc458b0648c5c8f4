/*
 * Shows battles, the tutorial's fight, live matches and result screens. Fights are opened in three
 * ways: with a ready-made test fight, as a stage of the campaign, or through the developers'
 * matching. From there the stops wait, tap the battle's buttons and wait again, so the length of
 * the waits decides which moment is shown. The result stops at the end don't fight at all: they
 * fill a FightEnd by hand and put its panel on the screen.
 */
#include "app/manager/screens/battle.h"
#include "../team_fight.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/home.h"
#include "app/models/develop/DevtoolsModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/battle/BattleView.h"
#include "app/views/battle/BossPanels.h"
#include "app/views/result/BattleResultPanelLadderPVP.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "message/crossteam.pb.h"
#include "server/campaign.h"
#include "vz/Stage.h"

// Twelve seconds in, the fight is shown in full course.
static const Stop fight{"battle", [](Player& player) { player.opens(BATTLE_VIEW, testFight(player)).waits(12); }};

/// Modes with a background of their own.
template<int TYPE>
static void fightInMode(Player& player)
{
    auto fight = testFight(player);
    // The type has to be set before the view opens, since the view is handed this fight.
    fight->fight_arg.set_fight_type(TYPE);
    player.opens(BATTLE_VIEW, fight).waits(5);
}
// Each element registers its own address while it is constructed in place, so an array serves as
// well as single stops. The mode is a template argument because the open function can't capture
// one.
static const Stop backgrounds[]{
    {"ground_mine", fightInMode<FIGHT_TYPE_MINE_PVE>},     {"ground_paradise", fightInMode<FIGHT_TYPE_PAGODA>},
    {"ground_gve", fightInMode<FIGHT_TYPE_GVE>},           {"ground_melee", fightInMode<FIGHT_TYPE_MATCH>},
    {"ground_topfight", fightInMode<FIGHT_TYPE_TOPFIGHT>}, {"ground_explore", fightInMode<FIGHT_TYPE_EXPLORE>},
    {"ground_kitchen", fightInMode<FIGHT_TYPE_DUNGEON>},
};

static const Stop ultimate{"battle_ultimate", [](Player& player) {
                               player.opens(BATTLE_VIEW, testFight(player)).waits(6);
                               // The fight is switched to manual first, so that the tap on 奧義
                               // casts the ultimate.
                               player.tapsPicture("fight_btn_text_manual.png").taps("奧義").waits(1.5);
                           }};

/// The close-up before the ultimate.
static const Stop film{"battle_film", [](Player& player) {
                           player.opens(BATTLE_VIEW, testFight(player)).waits(6);
                           // The same steps as for the ultimate, but only 0.4 seconds after the
                           // tap instead of 1.5, while the close-up is still there.
                           player.tapsPicture("fight_btn_text_manual.png").taps("奧義").waits(.4);
                       }};

static const Stop won{"battle_won", [](Player& player) {
                          // Takes the first four enemies only, for an easier win. ENEMY_HEROES
                          // must have at least four entries, or the range would run past its end.
                          const Heroes fewer(ENEMY_HEROES.begin(), ENEMY_HEROES.begin() + 4);
                          player.opens(BATTLE_VIEW, testFight(player, {fewer})).waits(8);
                          player.tapsPicture("fight_btn_text_pass.png").waits(10);
                      }};

/// The first fight of a new player.
static const Stop campaign{"battle_campaign", {.name = "新人"}, [](Player& player) { player.fights().waits(7); }};

/// In the last chapter with only the first heroes.
constexpr int64_t LAST_CHAPTER = 28010; // its first stage
// The stages have to be passed first, so that a stage of the last chapter can be fought.
static const Player::Options TOO_WEAK{.level = 100, .prepare = server::passAllStages};
static const Stop leaving{"battle_pause", TOO_WEAK, [](Player& player) {
                              // Skips what comes before the fight, then lets seven seconds pass,
                              // so that the button to stop is there to be tapped.
                              player.fights(LAST_CHAPTER).waits(4).taps("跳過").waits(7);
                              player.tapsPicture("fight_btn_text_stop.png").waits(1);
                          }};
static const Stop lost{"battle_lost", TOO_WEAK, [](Player& player) {
                           // How long a lost fight takes isn't fixed, so this waits for the
                           // result's 繼續, with 240 as the limit, and then four seconds more for
                           // the result to finish appearing.
                           player.fights(LAST_CHAPTER).waitsFor([&] { return player.sees("繼續"); }, 240).waits(4);
                       }};

static void winFirstStage(Player& player)
{
    // Fights without naming a stage, which for a new player is the first one, and waits for the
    // end as the stop above does.
    player.fights().waitsFor([&] { return player.sees("繼續"); }, 240).waits(4);
}
static const Stop campaignWon{"battle_campaign_won", {.name = "新人"}, winFirstStage};

static const Stop statistics{"battle_statistics", [](Player& player) {
                                 // Lets the fight run for 20 seconds before it is cut short, so
                                 // that there are deeds of the heroes to list in the details.
                                 player.opens(BATTLE_VIEW, testFight(player)).waits(20);
                                 player.tapsPicture("fight_btn_text_pass.png").waits(10).taps("詳情").waits(1);
                             }};

/// Taps the heroes in the tutorial's first fight until the condition is true.
static void playTutorial(Player& player, const std::function<bool()>& condition)
{
    // The condition is checked before each round, so nothing is tapped once it holds. If it never
    // does, the loop gives up after 200 rounds, or 200 seconds of waiting, and returns without a
    // sign of it.
    for (int i = 0; i < 200 && !condition(); i++) {
        // Taps at x = 196, 324, 452, 580, 708 and 836, six places in a row; the next, 964, is past
        // the limit.
        for (float x = 196; x < 900; x += 128)
            vz::Stage::get().tap({x, 80});
        player.waits(1);
    }
}
static const Stop lesson{"guide_lesson", {.name = "新人", .hasTutorial = true}, [](Player& player) {
                             // The condition refers to the local player, which is fine because
                             // playTutorial calls it only before returning.
                             playTutorial(player, [&] { return player.sees("頭像發光了"); });
                         }};
/// The reminder appears when the player hasn't cast an ultimate for some seconds.
static const Player::Options AFTER_TUTORIAL{
    .level = 6, .prepare = [](server::Player& role) { role.changeStats().set_play_guides(R"({"10190":1})"); }};
static const Stop reminder{"guide_reminder", AFTER_TUTORIAL, [](Player& player) {
                               // This player was created without the tutorial, so the guide is
                               // switched on by hand. It must happen before the battle opens.
                               app.guideModel->setEnabled(true, false);
                               app.guideModel->setLastGuideId(9999999);
                               player.opens(BATTLE_VIEW, testFight(player, {ENEMY_HEROES, ENEMY_HEROES}));
                               // Comes only after some seconds without an ultimate, so the text is
                               // awaited and not a fixed time.
                               player.waitsFor([&] { return player.sees("等你開口"); }, 60).waits(1);
                           }};
static const Stop town{"guide_town", {.name = "新人", .hasTutorial = true}, [](Player& player) {
                           // The tutorial's fight is over when the home screen is on top. The two
                           // seconds after it let the guide there appear.
                           playTutorial(player, [] { return app.scene->getTopViewName() == HOME_VIEW.name; });
                           player.waits(2);
                       }};

/// A developer, because only they find an opponent immediately.
static const Player::Options DEVELOPER{.level = 60, .world = {.isDevelopment = true, .seed = 7}};
static Player& openLiveFight(Player& player)
{
    // The match begins without a further choice of heroes, so the team has to be set before the
    // search.
    setTeam(player, OUR_HEROES);
    DevtoolsModel tools;
    tools.realtimeMatching();
    // Returns as soon as the battle is the top screen, so the waits of the callers count from the
    // start of the fight, not of the search. The limit is 10.
    return player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }, 10);
}
static const Stop ladderFight{"battle_live", DEVELOPER, [](Player& player) {
                                  // Opens the choice of faces during the fight and shows it half a
                                  // second later.
                                  openLiveFight(player).waits(7).tapsPicture("ui/func_face").waits(.5);
                              }};
static const Stop givingUp{"battle_surrender", DEVELOPER, [](Player& player) {
                               // Stops at the question whether to give up; the next stop answers
                               // it.
                               openLiveFight(player).waits(12).tapsPicture("fight_btn_text_surrender.png").waits(1);
                           }};
static const Stop liveEnd{"battle_live_end", DEVELOPER, [](Player& player) {
                              openLiveFight(player).waits(12).tapsPicture("fight_btn_text_surrender.png").taps("確定");
                              // The result is recognized by its 分享 button, however long the server
                              // takes to end the fight.
                              player.waitsFor([&] { return player.sees("分享"); }).waits(1);
                          }};

/// A fight result as the mode's screen would show it.
static FightEnd fightEnd(Player& player, int64_t type, bool isWon)
{
    // The list of results is created with one element, which the next line fills; without it,
    // index 0 would not exist.
    FightEnd end{.param = testFight(player), .fightType = type, .fightResults = std::vector<msg::FightResult>(1)};
    end.fightResults[0].set_result(isWon ? FIGHT_WIN : FIGHT_FAIL);
    return end;
}
static void showResult(const FightEnd& end)
{
    // The panel goes straight to the layer for popups. Position and anchor are both the middle, so
    // it is centred whatever its size.
    app.scene->getLayerPop()->add<result::NewBattleResultPanel>({.at = vz::Stage::get().center(), .anchor = {.5f, .5f}},
                                                                end);
}
static msg::GeneralTeamMemberInfo member(const char* name, int64_t avatar)
{
    // Only name and picture differ between members; frame, level and ability are the same for all.
    msg::GeneralTeamMemberInfo info;
    info.set_name(name);
    info.set_avatar(avatar);
    info.set_frame(10000);
    info.set_level(58);
    info.set_ability(1284300);
    return info;
}
/// The result of a fight of several players. In the game, their screen also repeats it.
static FightEnd teamFightEnd(Player& player, int64_t type, bool isWon)
{
    auto end = fightEnd(player, type, isWon);
    // The team is created here, so callers can write to `end.team` at once. A result from fightEnd
    // alone isn't given one.
    end.team = std::make_shared<FightEnd::Team>();
    end.team->replay = [] {}; // `fuzz_taps` may tap the button for it
    return end;
}
static const Stop teamEnd{"result_team", [](Player& player) {
                              auto end = teamFightEnd(player, FIGHT_TYPE_TEAM, true);
                              Prizes prizes(4);
                              // Four different prizes: items 1 to 4 in amounts of 1200, 2400, 3600
                              // and 4800. Only the third gets an extra of 2, so both looks are in
                              // one picture.
                              for (int i = 0; i < 4; i++) {
                                  prizes[i].set_category(TYPE_ITEM);
                                  prizes[i].set_refer(i + 1);
                                  prizes[i].set_amount(1200 * (i + 1));
                                  prizes[i].set_extra(i == 2 ? 2 : 0);
                              }
                              // Covers the cases side by side: a very long name, a member without
                              // prizes, and the flag set for the first member only.
                              end.team->members = {{member("名字很長很長的團長", 3011), prizes, true},
                                                   {member("小明", 1031), {}, false},
                                                   {member("阿里斯塔", 2091), prizes, false}};
                              showResult(end);
                              player.waits(4);
                          }};
static const Stop halvaneEnd{"result_halvane", [](Player& player) {
                                 // A lost fight this time, with the best member and the gains
                                 // filled in instead of the members' prizes.
                                 auto end = teamFightEnd(player, FIGHT_TYPE_HALVANE, false);
                                 end.team->best = member("名字很長很長的團長", 3011);
                                 end.team->gains = {{120, 24, 20}, {35, 7, 20}};
                                 end.team->isDouble = true;
                                 showResult(end);
                                 player.waits(4);
                             }};
static const Stop topFightEnd{"result_topfight", [](Player& player) {
                                  auto end = fightEnd(player, FIGHT_TYPE_TOPFIGHT, true);
                                  // The panel's extra values travel as JSON text. Here the score
                                  // rises by 150, from 1150 to 1300, and the level from 2 to 3, so
                                  // the picture includes a promotion.
                                  end.param->resultExtraData =
                                      R"({"old_level":2,"old_score":1150,"new_level":3,"new_score":1300})";
                                  showResult(end);
                                  player.waits(4);
                              }};
static const Stop escortEnd{"result_escort", [](Player& player) {
                                auto end = fightEnd(player, FIGHT_TYPE_TRANSPORT, true);
                                // Unlike the text above, this one has no new level, only the old
                                // state and the 1250 gained.
                                end.param->resultExtraData = R"({"old_level":2,"old_exp":150,"add_xp":1250})";
                                // Makes room for one prize before index 0 is written.
                                end.prizes.resize(1);
                                end.prizes[0].set_category(TYPE_ITEM);
                                end.prizes[0].set_refer(ITEM_GOLD_ENTRY);
                                end.prizes[0].set_amount(9200);
                                showResult(end);
                                player.waits(3);
                            }};
static const Stop dragons{"battle_dragons", [](Player& player) {
                              constexpr int64_t FLAME = 980401, TIDE = 987110;
                              player.opens(BATTLE_VIEW, testFight(player)).waits(8);
                              // The cast is to a reference, so it throws std::bad_cast if another
                              // screen is on top, for example because the fight has already ended.
                              auto& fight = dynamic_cast<battle::BattleView&>(*app.scene->getTopView());
                              // Starts the dragons' scene directly in the running battle, without
                              // waiting for a hero to cause it.
                              fight.model().battle()->env.showDragon(FLAME, TIDE);
                              player.waits(1.3);
                          }};
static const Stop danger{"battle_danger", [](Player& player) {
                             player.opens(BATTLE_VIEW, testFight(player)).waits(5);
                             // Adds the warning over a running fight by hand. The empty function
                             // stands for the callback, as nothing has to follow here.
                             app.scene->getLayerPop()->add<battle::DangerPanel>({.at = {0, 320}}, [] {});
                             player.waits(.6);
                         }};
static const Stop boss{"battle_boss", [](Player& player) {
                           player.opens(BATTLE_VIEW, testFight(player)).waits(5);
                           app.scene->getLayerPop()->add<battle::BossInfoPanel>({.at = vz::Stage::get().center()}, 3161,
                                                                                [] {});
                           // Long enough for the panel to come in, while the fight behind it goes
                           // on.
                           player.waits(.6);
                       }};
