/*
 * Scripted scenes that bring up single dialogs, reward panels and news with fixed sample data. The
 * content reaches the screen in one of three ways: the script creates the view itself, asks the
 * player helper to open a panel, or sends a message through the player's role. The reward lists
 * come from prizes(). Where a script ends in waits(), that gives the view time to appear before
 * the scene counts as finished.
 */
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/LevelUpPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/ShowNews.h"
#include "message/relic.pb.h"
#include "message/tournament.pb.h"

// Cycles through six items to build the list. Six is a multiple of three, so an item gets the same
// amount on each round: indexes 0 and 3 (gold and item 20) get 987654, the other four get 5. A
// count of 14 goes round twice and then repeats the first two items.
static Prizes prizes(int count)
{
    constexpr int64_t ITEMS[] = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, 3011, 20, 200001, 411};
    Prizes all;
    for (int i = 0; i < count; i++) {
        auto& prize = all.emplace_back();
        prize.set_category(TYPE_ITEM);
        prize.set_refer(ITEMS[i % 6]);
        prize.set_amount(i % 3 ? 5 : 987654);
    }
    return all;
}

// Only the text and the cancel label are given, so the other fields of ConfirmDialogData keep
// their defaults.
static const Stop confirm{
    "dialog_confirm", [](Player& player) {
        vz::make<AlertDialog>(
            ConfirmDialogData{.alertTxt =
                                  "要花987654金幣，請「名字很長很長的商隊掌燈人」把這封信送到晨星盡頭的觀星塔嗎？",
                              .cancelTxt = "再想想"})
            ->open();
        player.waits(1);
    }};
// Gold is both bought and part of the price, and two costs are passed, so the dialog has to cope
// with a list of them.
static const Stop buy{"dialog_buy", [](Player& player) {
                          vz::make<CommonBuyDialog>(
                              CommonBuyDialog::Options{.goods = {ITEM_GOLD_ENTRY, 100000},
                                                       .costs = {{ITEM_DIAMOND_ENTRY, 120}, {ITEM_GOLD_ENTRY, 5000}}})
                              ->open();
                          player.waits(1);
                      }};
static const Stop shortage{"dialog_shortage",
                           [](Player& player) { player.opensPanel(RES_NOT_ENOUGH_CONFIRM, ITEM_DIAMOND_ENTRY); }};
static const Stop sources{"dialog_sources",
                          [](Player& player) { player.opensPanel(GAIN_RESOURCE_PANEL, ITEM_GOLD_ENTRY, 9876543); }};
static const Stop box{"dialog_box", [](Player& player) {
                          vz::make<BoxRewardsDialog>("晨光遠征寶箱", prizes(14))->open();
                          player.waits(1);
                      }};
// With a count of 0 the loop in prizes() never runs, so the dialog receives an empty list.
static const Stop empty{"dialog_box_empty", [](Player& player) {
                            vz::make<BoxRewardsDialog>("空箱子", prizes(0))->open();
                            player.waits(1);
                        }};
static const Stop item{"dialog_item", [](Player& player) {
                           vz::make<ItemInfoDialog>(Item::Data{3011, 987654})->open(vz::Vec2{1050, 80});
                           player.waits(1);
                       }};
static const Stop received{"dialog_prizes", [](Player& player) {
                               RewardsPanel::show(prizes(12));
                               player.waits(2);
                           }};
static const Stop levelUp{"dialog_level_up", [](Player& player) {
                              app.scene->getLayerPop()->add<LevelUpPanel>({}, nullptr);
                              player.waits(1);
                          }};
// No view is made here: the message goes out through the role, so what appears depends on how the
// game handles MatchGroupNotify.
static const Stop match{"news_match", [](Player& player) {
                            msg::MatchGroupNotify news;
                            news.set_index(3);
                            news.set_win_times(2);
                            news.set_lose_times(1);
                            news.set_score(12);
                            news.set_rank(2);
                            news.set_global_rank(17);
                            player.role().send(news);
                            player.waits(1);
                        }};
static const Stop robbed{"news_robbed", [](Player& player) {
                             msg::RelicRobNotify news;
                             news.set_rob_player_name("名字很長很長的掌燈人");
                             news.set_piece_entry(23001);
                             player.role().send(news);
                             player.waits(1);
                         }};
static const Stop news{"news_card", [](Player& player) {
                           ShowNews::showNews({.lines = {{{.text = "名字很長很長的掌燈人邀請你加入他的隊伍"}},
                                                         {{.text = "加入隊伍", .isLink = true, .size = 22}}}});
                           // Called before the wait, so the toast and the news card share the same
                           // .8 seconds.
                           toast("燈已經點亮了");
                           player.waits(.8);
                       }};
