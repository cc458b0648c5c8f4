/*
 * Pictures screens from earlier designs: the practice tabs with runes, training, spells and
 * spirit, and a series of screens found by title among the developers' tools. The practice stops
 * share OPTIONS, which supplies the items they spend and a hero who is far enough along. The
 * others are opened by openOlder, which is instantiated once for every title.
 */
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/bag.h"
#include "app/manager/screens/login.h"
#include "app/manager/screens/practice.h"
#include "app/manager/screens/rankings.h"
#include "app/views/older/OlderScreen.h"

// Screens that only the developers' tools open.

static const Player::Options OPTIONS{.has = {{ITEM_GOLD_ENTRY, 900'000},
                                             {ITEM_DIAMOND_ENTRY, 3000},
                                             {ITEM_FOSTER_ENTRY, 40},
                                             {ITEM_SPELL_POINT_ENTRY, 12},
                                             {26005, 30},
                                             {26011, 3},
                                             {26012, 2},
                                             {102, 20},
                                             {104, 5},
                                             {20, 40}},
                                     .level = 50,
                                     .prepare =
                                         [](server::Player& role) {
                                             // This is the hero whom embedRune opens, so the level
                                             // and grade here must go on allowing a rune to be
                                             // embedded.
                                             role.changeHero(3011)->set_level(40);
                                             role.changeHero(3011)->set_grade(4);
                                         },
                                     .world = {.isDevelopment = true, .seed = 7}};

static Player& embedRune(Player& player)
{
    // 鑲嵌 is tapped twice with a wait between, as the second tap is meant for what is on the screen
    // after the first. The player is returned so that stops can go on from the embedded rune.
    player.opens(PRACTICE_VIEW, {.hero_entry = 3011}).waits(1).taps("鑲嵌").waits(1).taps("鑲嵌").waits(1);
    return player;
}
static const Stop runes{"older_runes", OPTIONS, [](Player& player) { embedRune(player); }};
static const Stop redrawn{"older_rune_redrawn", OPTIONS,
                          [](Player& player) { embedRune(player).taps("重寫").waits(1); }};
// The tab picks the part of the practice screen: 2 for training, 3 for spells and 4 for spirit.
// Without a tab, embedRune gets the default one.
static const Stop training{"older_training", OPTIONS, [](Player& player) {
                               player.opens(PRACTICE_VIEW, {.tab = 2}).waits(1).taps("培養十次").waits(1);
                           }};
static const Stop spells{"older_spells", OPTIONS, [](Player& player) {
                             player.opens(PRACTICE_VIEW, {.tab = 3}).waits(1).taps("練一級").waits(1);
                         }};
static const Stop spirit{"older_spirit", OPTIONS,
                         [](Player& player) { player.opens(PRACTICE_VIEW, {.tab = 4}).waits(1); }};
static const Stop diamonds{"older_spirit_diamonds", OPTIONS, [](Player& player) {
                               player.opens(PRACTICE_VIEW, {.tab = 4}).waits(1).taps("用鑽石喚醒").waits(1);
                           }};
// The rune is embedded and taken out again before the bag is opened at its runes.
static const Stop bag{"older_bag_rune", OPTIONS,
                      [](Player& player) { embedRune(player).taps("取下").waits(1).opens(BAG_VIEW, ITEM_TAG_RUNES); }};
static const Stop stones{"older_stones", [](Player& player) { player.opensPanel(STONE_GET_PATH_DIALOG, ""); }};
static const Stop ranking{"older_ranking", [](Player& player) { player.opens(RES_RANK_VIEW, {}).waits(1); }};

/// Opens the screen with this title in the developers' tools.
template<const char*& TITLE>
static void openOlder(Player& player)
{
    // Titles are compared as text, since equal strings may lie at different addresses. A title
    // that matches no screen opens nothing and raises no error, so a title changed there has to be
    // changed here as well.
    for (auto screen : OlderScreen::all())
        if (std::string_view(screen->title) == TITLE)
            screen->open();
    player.waits(1);
}
// Named variables are needed because a string literal can't be a template argument. The pointers
// themselves aren't const, as the parameter is a reference to a plain const char*.
static const char *MAIL = "信箱", *CHAT = "聊天服務", *CHAT_VIEW = "聊天畫面";
static const Stop mail{"older_mail", openOlder<MAIL>};
static const Stop chat{"older_chat", openOlder<CHAT>};
static const Stop chatView{"older_chat_view", openOlder<CHAT_VIEW>};
static const char *BOX = "從前的終極大獎", *SURE = "從前的大獎確認", *POOL = "隱藏卡池";
static const char *WAYS = "四種試煉", *TEAM = "並肩作戰";
static const Stop ways{"older_ways", openOlder<WAYS>};
static const Stop team{"older_team", openOlder<TEAM>};
static const Stop box{"older_carnival_box", openOlder<BOX>};
static const Stop sure{"older_carnival_sure", openOlder<SURE>};
static const Stop pool{"older_hidden_pool", openOlder<POOL>};
