/*
 * Scenes of the expedition screen at different moments of a mission. Each script starts at
 * BOT_VIEW and repeats the whole path, so none depends on another, and hours pass through waits(),
 * which counts in seconds.
 */
#include "app/manager/screens/expedition.h"
#include "Stop.h"

static const Stop islands{
    "expedition", {.level = 62}, [](Player& player) {
        player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(.5).taps("一鍵派遣").waits(.5);
        // Eight hours pass before the second place is tapped, so the first mission is long under
        // way or over by then.
        player.taps("派遣").waits(1).goesBack().waits(8 * 3600.);
        player.taps("沒有回音的井").waits(.5).taps("一鍵派遣").waits(.5).taps("派遣").waits(1);
        player.goesBack().waits(1);
    }};
static const Stop panel{"expedition_panel", {.level = 62}, [](Player& player) {
                            player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(.5).taps("一鍵派遣").waits(1);
                        }};
static const Stop running{
    "expedition_running", {.level = 62}, [](Player& player) {
        player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(.5).taps("一鍵派遣").waits(.5);
        // Three hours, well short of the eight that the scene of the return waits.
        player.taps("派遣").waits(3600 * 3.);
    }};
static const Stop who{"expedition_who", {.level = 62}, [](Player& player) {
                          player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(.5);
                          player.tapsPicture("ui/plus").waits(1);
                      }};
static const Stop back{"expedition_back", {.level = 62}, [](Player& player) {
                           player.opens(BOT_VIEW).waits(1).taps("塌了一半的燈塔").waits(.5).taps("一鍵派遣").waits(.5);
                           player.taps("派遣").waits(1).goesBack().waits(8 * 3600.).taps("塌了一半的燈塔").waits(1);
                       }};
