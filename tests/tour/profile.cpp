/*
 * Defines stops that each open a single panel, with no player options of their own. Three go one
 * step deeper from the player info panel by tapping a label.
 */
#include "app/manager/screens/profile.h"
#include "Stop.h"

static const Stop panel{"profile", [](Player& player) { player.opensPanel(PLAYER_INFO_SET_PANEL).waits(.5); }};
// The half second before the tap gives the panel time to appear, since the tap goes by a label on
// it.
static const Stop head{
    "profile_head", [](Player& player) { player.opensPanel(PLAYER_INFO_SET_PANEL).waits(.5).taps("換頭像").waits(1); }};
static const Stop figure{"profile_figure", [](Player& player) {
                             player.opensPanel(PLAYER_INFO_SET_PANEL).waits(.5).taps("換造型").waits(1);
                         }};
static const Stop name{
    "profile_name", [](Player& player) { player.opensPanel(PLAYER_INFO_SET_PANEL).waits(.5).taps("改名").waits(1); }};
static const Stop phone{"profile_phone", [](Player& player) { player.opensPanel(CELL_PHONE_DIALOG).waits(.5); }};
static const Stop help{"power_help", [](Player& player) { player.opensPanel(POWER_HELP_PANEL).waits(.5); }};
