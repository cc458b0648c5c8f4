#include "../duel.h"
#include "Stop.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/login.h"
#include "app/views/result/older.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

static const Stop settings{"develop_settings", [](Player& player) { player.opensPanel(SETTING_DIALOG); }};
static const Stop tools{"develop_tools", [](Player& player) { player.opensPanel(DEV_TOOLS_DIALOG); }};
static const Stop fight{"develop_fight", [](Player& player) {
                            vz::Storage::get().setItem("GM", true);
                            player.opens(BATTLE_VIEW, duel(player)).waits(9).tapsPicture("fight_btn_text_rec1.png");
                            vz::Stage::get().tap({330, 230});
                            player.waits(.5);
                        }};
static const Stop older{"develop_older", [](Player& player) { player.opensPanel(DEV_TOOLS_DIALOG).taps("從前"); }};

/// How a fight's end was told before.
static Player& ends(Player& player, const std::vector<Heroes>& waves)
{
    result::tellNextAsBefore();
    player.opens(BATTLE_VIEW, duel(player, waves)).waits(5);
    return player.tapsPicture("fight_btn_text_pass.png").waits(4);
}
static const Stop won{"result_older", [](Player& player) { ends(player, {THEIRS}); }};
static const Stop lost{"result_older_lost", [](Player& player) { ends(player, {THEIRS, THEIRS, THEIRS, THEIRS}); }};
