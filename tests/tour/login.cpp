/*
 * Pictures the way into the game: account, notices, server choice, loading and lost connections,
 * along with some dialogs that are opened directly. Stops that begin before the login use
 * SIGNED_OUT, and openLogin takes them past the account and the notice. Others start signed in and
 * then disturb the server or open a panel by its id. Several stops slow or cut the server so that
 * a short-lived state lasts until the picture is taken.
 */
#include "app/manager/screens/login.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/models/UserModel.h"
#include "app/views/login/LoadingPanel.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

// Keeps the player from being signed in automatically, so the stop itself types the account.
static const Player::Options SIGNED_OUT{.signsIn = false};

static const Stop account{"login_account", SIGNED_OUT, [](Player& player) { player.waits(3).types("nightcat"); }};

static const Stop notice{"login_notice", SIGNED_OUT,
                         [](Player& player) { player.waits(3).types("nightcat").taps("立即登錄").waits(1); }};

static void openLogin(Player& player)
{
    // The notice covers the login screen after 立即登錄, so it is closed before anything else is
    // tapped.
    player.waits(3).types("nightcat").taps("立即登錄").tapsPicture("ui/close").waits(.5);
}
static const Stop login{"login", SIGNED_OUT, openLogin};

/// With the notices that are required by law in one country.
static const Stop simplified{"login_simplified", SIGNED_OUT, [](Player& player) {
                                 // The language is stored first and the game restarted afterwards,
                                 // so that it starts up with the new preference.
                                 vz::Storage::get().setItem("prefLang", "cn");
                                 // Only 立即 is looked for, since the rest of 立即登錄 is written
                                 // differently in simplified Chinese.
                                 player.restartsGame().waits(3).types("nightcat").taps("立即").tapsPicture("ui/close");
                                 player.waits(.5);
                             }};

static const Stop servers{"login_servers", SIGNED_OUT, [](Player& player) {
                              openLogin(player);
                              std::vector<ServerInfo> all;
                              // Makes a list of 37 servers with varied rows. Every fifth has the
                              // long name, the status runs from 1 to 4, and the last two are
                              // recommended. Server 5 gets the long name and status 2; server 36
                              // gets the short name, status 1 and a recommendation.
                              for (int64_t i = 1; i <= 37; i++)
                                  all.push_back({.server_id = 10010000 + i,
                                                 .server_name = i % 5 ? "晨光" : "很長很長的伺服器名字",
                                                 .status = 1 + i % 4,
                                                 .is_recommend = i > 35,
                                                 .sortId = i});
                              // Replaces the servers after the login and before the list is
                              // opened, so the list shows these.
                              app.userModel->setServers(all, {});
                              player.taps("點擊換區").waits(1);
                          }};

static const Stop chooser{"login_select", [](Player& player) { player.opensPanel(SELECT_SERVER_DIALOG); }};

static const Stop update{"login_update", [](Player& player) {
                             player.opensPanel(UPDATE_DIALOG, "晨燈商隊換了新馬車，路更平，夜更亮。", "更新", "知道了");
                         }};

static const Stop repair{"login_repair", SIGNED_OUT, [](Player& player) {
                             openLogin(player);
                             player.taps("幫助").waits(1);
                         }};

static const Stop loading{"login_loading", {.level = 20, .signsIn = false}, [](Player& player) {
                              openLogin(player);
                              // The slower answers keep the loading panel up long enough to be
                              // seen. The stop then waits for a percentage to appear and moves on
                              // only .06, so that the panel is still there in the picture.
                              player.server->delay(.4);
                              player.taps("進入遊戲");
                              player.waitsFor([&] { return player.sees("%"); });
                              player.step(.06);
                          }};

static const Stop reconnecting{"login_reconnecting", [](Player& player) {
                                   // New connections are refused before the present one is cut; in
                                   // the other order the game could reconnect at once. login_lost
                                   // takes the same steps but waits 40 instead of 2, long enough
                                   // to get beyond the first attempts.
                                   player.server->refuseConnections(true);
                                   player.server->cut();
                                   player.waits(2);
                               }};

static const Stop lost{"login_lost", [](Player& player) {
                           player.server->refuseConnections(true);
                           player.server->cut();
                           player.waits(40);
                       }};

static const Stop newDay{"login_new_day", [](Player& player) { player.opensPanel(NEW_DAY_DIALOG); }};

static const Stop language{"login_language", [](Player& player) { player.opensPanel(LANG_SET_DIALOG); }};

static const Stop giftCode{"login_gift_code", [](Player& player) {
                               // The panel is opened first, and then the server sends the reward
                               // without having been asked: 500 each of the gold and diamond
                               // items.
                               player.opensPanel(EXCHANGE_AWARD_CODE_DIALOG);
                               msg::GetGiftRes gift;
                               for (int item : {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}) {
                                   auto& prize = *gift.add_prizes();
                                   prize.set_category(TYPE_ITEM);
                                   prize.set_refer(item);
                                   prize.set_amount(500);
                               }
                               player.role().send(gift);
                               player.waits(1);
                           }};

static const Stop entering{"login_entering", SIGNED_OUT, [](Player& player) {
                               openLogin(player);
                               // The delay is much longer than the .3 waited after the tap, so the
                               // picture shows the game still waiting for its answer.
                               player.server->delay(5);
                               vz::Stage::get().tap({568, 88});
                               player.waits(.3);
                           }};
