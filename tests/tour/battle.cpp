#include "../duel.h"
#include "Stop.h"
#include "app/manager/screens.h"
#include "vz/Stage.h"

static const Stop fight{"battle", [](Player& player) { player.opens(BATTLE_VIEW, duel(player)).waits(12); }};

static const Stop ultimate{"battle_ultimate", [](Player& player) {
                               player.opens(BATTLE_VIEW, duel(player)).waits(6);
                               player.tapsPicture("fight_btn_text_manual.png").tapsPicture("word/ultimate").waits(1.5);
                           }};

static const Stop won{"battle_won", [](Player& player) {
                          player.opens(BATTLE_VIEW, duel(player)).waits(8);
                          player.tapsPicture("fight_btn_text_pass.png").waits(10);
                      }};

/// As everybody begins.
static const Stop campaign{"battle_campaign", {.name = "新人"}, [](Player& player) { player.taps("挑戰").waits(7); }};

static void winFirstStage(Player& player)
{
    player.taps("挑戰").waitsFor([&] { return player.sees("繼續"); }, 240).waits(4);
}
static const Stop campaignWon{"battle_campaign_won", {.name = "新人"}, winFirstStage};

static const Stop statistics{"battle_statistics", [](Player& player) {
                                 player.opens(BATTLE_VIEW, duel(player)).waits(20);
                                 player.tapsPicture("fight_btn_text_pass.png").waits(10).taps("詳情").waits(1);
                             }};

/// The very first minutes, tapped through like somebody who wants to play.
static void learn(Player& player, const std::function<bool()>& moment)
{
    for (int i = 0; i < 200 && !moment(); i++) {
        player.waits(1);
        for (float x = 196; x < 900; x += 128)
            vz::Stage::get().tap({x, 80});
    }
}
static const Stop lesson{"guide_lesson", {.name = "新人", .learns = true}, [](Player& player) {
                             learn(player, [&] { return player.sees("頭像發光了"); });
                         }};
static const Stop town{"guide_town", {.name = "新人", .learns = true}, [](Player& player) {
                           learn(player, [] { return app.scene->getTopViewName() == HOME_VIEW.name; });
                           player.waits(2);
                       }};
