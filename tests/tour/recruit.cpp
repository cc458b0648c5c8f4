/*
 * Covers the screens for drawing heroes, the wish tree and the timed events. Most stops open a
 * view and tap a label or a button picture, with waits that decide which moment of an animation
 * they end on. Two helpers carry the longer paths: closeHeroCards gets past the cards after a draw
 * of ten, and goToDay moves the server clock for events tied to a day. goToDay has to come before
 * the event's view is opened.
 */
#include "app/manager/screens/recruit.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/wish.h"
#include "app/models/guide/GuideModel.h"
#include "vz/Stage.h"

static const Player::Options OPTIONS{.has = {{ITEM_DIAMOND_ENTRY, 50000}, {ITEM_TAVERN_NORMAL_TICKET, 30}},
                                     .level = 30};

constexpr int COMMON = 1, DIAMOND = 2; // pools whose card is unfolded

/// Closes the cards of new heroes until the button for the next draw is there.
static void closeHeroCards(Player& player)
{
    // Gives up after 60 rounds without reporting it. That is at least 30 seconds of waiting when
    // no card shows, and 66 when every round closes one (.5 + .6 each). If the button is already
    // there, the loop does not run at all.
    for (int i = 0; i < 60 && !player.sees("再10次"); i++) {
        player.waits(.5);
        // Tapped only when seen, because a round may fall between two cards. The extra .6 lets the
        // card settle first.
        if (player.sees("點一下"))
            player.waits(.6).taps("點一下");
    }
    player.waits(1);
}

// Pool 0 is neither COMMON nor DIAMOND, so no card is unfolded.
static const Stop pools{"recruit", OPTIONS, [](Player& player) { player.opens(RECRUIT_VIEW, 0).waits(1); }};
static const Stop common{"recruit_common", OPTIONS,
                         [](Player& player) { player.opens(RECRUIT_VIEW, COMMON).waits(1); }};
static const Stop diamond{"recruit_diamond", OPTIONS,
                          [](Player& player) { player.opens(RECRUIT_VIEW, DIAMOND).waits(1); }};
// Same taps as recruit_ten, but it ends 1.1 seconds after the button, before any card is closed.
static const Stop lamp{"recruit_lamp", OPTIONS, [](Player& player) {
                           player.opens(RECRUIT_VIEW, DIAMOND).waits(1).tapsPicture("ui/btn_yellow").waits(1.1);
                       }};
static const Stop ten{"recruit_ten", OPTIONS, [](Player& player) {
                          player.opens(RECRUIT_VIEW, DIAMOND).waits(1).tapsPicture("ui/btn_yellow").waits(2);
                          closeHeroCards(player);
                      }};
static const Stop one{"recruit_one", OPTIONS,
                      [](Player& player) { player.opens(RECRUIT_VIEW, DIAMOND).waits(1).taps("召喚1次").waits(4); }};
static const Stop lesson{
    "recruit_lesson", OPTIONS, [](Player& player) {
        constexpr int64_t HERO_RECRUITED = 1004;
        // The guide is switched on and told its last id before the screen opens, so that both are
        // in place when the draw happens.
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(HERO_RECRUITED);
        player.opens(RECRUIT_VIEW, COMMON).waits(1).taps("召喚1次").waits(4).taps("點一下").waits(2);
    }};
static const Stop preview{"recruit_preview", OPTIONS,
                          [](Player& player) { player.opens(RECRUIT_VIEW, DIAMOND).waits(1).taps("全部").waits(1); }};
static const Stop box{"awaken", OPTIONS, [](Player& player) { player.opens(AWAKEN_BOX_VIEW).waits(1); }};
static const Stop tree{"wish", OPTIONS, [](Player& player) { player.opens(WISH_VIEW).waits(2); }};
static const Stop grown{"wish_grown", OPTIONS, [](Player& player) {
                            // Given before the view opens, so the tree is first shown with this
                            // amount; wish_level instead adds its 1500 while the view is open, to
                            // show the change itself.
                            player.changes([](server::Player& role) { role.add(ITEM_WISH_ENTRY, 5100); });
                            player.opens(WISH_VIEW).taps("許願").waits(1.5).taps("點一下").waits(2);
                        }};
static const Stop care{"wish_tasks", OPTIONS, [](Player& player) { player.opens(WISH_TASK_VIEW).waits(1); }};
static const Stop gifts{"wish_gifts", OPTIONS,
                        [](Player& player) { player.opens(WISH_VIEW).waits(1).taps("查看獎勵").waits(1); }};
static const Stop level{"wish_level", OPTIONS, [](Player& player) {
                            player.opens(WISH_VIEW).waits(1);
                            player.changes([](server::Player& role) { role.add(ITEM_WISH_ENTRY, 1500); }).waits(2);
                        }};

/// Sets the clock to this day since the server was opened, because timed draws come and go. The game signs in again at
/// midnight.
static void goToDay(Player& player, int day)
{
    // Day 1 is the day of opening, hence the minus one. Day 9 gives 8 * 86400 + 40000 = 731200
    // seconds after opening. The 40000 adds a little over 11 hours.
    player.server->setTime(player.server->opened() + (day - 1) * 86400 + 40000);
    // The long wait leaves time for the new sign-in, whose notice is then confirmed. Without that
    // tap the notice would still be in the way of the next step.
    player.waits(14).taps("確定").waits(2);
}
static const Stop hero{"timed_hero", OPTIONS, [](Player& player) { player.opens(TIMED_HERO_VIEW).waits(1); }};
static const Stop crystal{"timed_crystal", OPTIONS, [](Player& player) {
                              goToDay(player, 9);
                              player.opens(TIMED_DRAGON_CRYSTAL_VIEW).taps("排名獎勵").waits(1);
                          }};
static const Stop card{"timed_crystal_card", OPTIONS, [](Player& player) {
                           player.opens(TIMED_DRAGON_CRYSTAL_VIEW).waits(1);
                           // Tapped by position, not by label. The x is counted from the middle,
                           // so it follows the width of the stage: 1280 wide gives 640 - 240 =
                           // 400. The y stays at 374 whatever the height.
                           vz::Stage::get().tap({vz::Stage::get().size.w / 2 - 240, 374});
                           player.waits(1);
                       }};
static const Stop god{"timed_god", OPTIONS, [](Player& player) {
                          goToDay(player, 11);
                          player.opens(LIMITED_TIME_GOD_VIEW).waits(1);
                      }};
static const Stop records{"timed_records", OPTIONS, [](Player& player) {
                              goToDay(player, 5);
                              // Lets a minute and a half pass on that day before the view opens,
                              // so the records can fill in the meantime.
                              player.waits(90).opens(TIMED_HERO_VIEW).waits(1);
                          }};
static const Stop luckiest{"timed_lucky", OPTIONS, [](Player& player) {
                               goToDay(player, 5);
                               player.opens(TIMED_HERO_VIEW).taps("召喚10次").waits(2);
                               // The cards have to be gone before the confirm button and the lucky
                               // list can be tapped.
                               closeHeroCards(player);
                               player.taps("確定").waits(1).taps("幸運榜").waits(1);
                           }};
static const Stop turntable{"turntable", OPTIONS, [](Player& player) {
                                goToDay(player, 4);
                                player.opens(TURNTABLE_VIEW).waits(1).taps("轉1次").waits(2);
                            }};
static const Stop coins{"turntable_store", OPTIONS,
                        [](Player& player) { player.opens(TURNTABLE_STORE_VIEW).waits(1); }};
static const Stop shake{"shake", OPTIONS, [](Player& player) {
                            goToDay(player, 7);
                            player.opens(SHAKE_DIAMOND_VIEW).waits(1);
                        }};
static const Stop shaken{"shake_falling", OPTIONS, [](Player& player) {
                             goToDay(player, 7);
                             // The short .4 ends the stop soon after the tap, while things are
                             // still moving.
                             player.opens(SHAKE_DIAMOND_VIEW).waits(1).tapsPicture("btn_yellow").waits(.4);
                         }};
static const Stop cup{"worldcup", OPTIONS, [](Player& player) {
                          goToDay(player, 9);
                          player.opens(WORLDCUP_VIEW).waits(1).taps("支持").waits(1).taps("確定").waits(1);
                      }};
// Stops one tap earlier than worldcup, with the bet not yet confirmed.
static const Stop bet{"worldcup_bet", OPTIONS, [](Player& player) {
                          goToDay(player, 9);
                          player.opens(WORLDCUP_VIEW).waits(1).taps("支持").waits(1);
                      }};
static const Stop cupStore{"worldcup_store", OPTIONS, [](Player& player) {
                               goToDay(player, 9);
                               player.opens(WORLDCUP_VIEW).waits(1).taps("商店").waits(1);
                           }};
/// On the next day all matches have been decided.
static const Stop cupRecords{"worldcup_records", OPTIONS, [](Player& player) {
                                 goToDay(player, 9);
                                 // The bet is placed on day 9 because the records opened on day 10
                                 // need one to list.
                                 player.opens(WORLDCUP_VIEW).waits(1).taps("支持").waits(1).taps("確定").waits(1);
                                 goToDay(player, 10);
                                 player.waits(14);
                                 // goToDay has already confirmed one notice. Another may follow
                                 // within these 14 seconds, but need not, so it is looked for
                                 // first; a plain tap would depend on it being there.
                                 if (player.sees("新的一天"))
                                     player.taps("確定").waits(1);
                                 player.opens(WORLDCUP_VIEW).waits(1).taps("紀錄").waits(1);
                             }};
