/*
 * Covers chat, friends, mail, news and feedback. Much of what these screens show comes from other
 * people, so helpers first act on the server on behalf of bots or write into the player's state:
 * fillChat, announce and befriend. The stops then open the panel through the chat model, an event
 * or a view. Content is put in place before the panel opens, except for the news, which is
 * announced last so that it appears over whatever is already open.
 */
#include "Stop.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/notices.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/helper.h"
#include "app/manager/screens/mail.h"
#include "app/manager/screens/store.h"
#include "app/models/chat/ChatModel.h"
#include "server/chat.h"
#include "server/friends.h"
#include "server/mail.h"

static msg::ClientTalkMessage chatMessage(int64_t entry, const std::vector<std::string>& arguments)
{
    msg::ClientTalkMessage line;
    line.set_message_entry(entry);
    // Appends the arguments in the order given, which matters because a message entry refers to
    // them by place.
    line.mutable_args()->Add(arguments.begin(), arguments.end());
    return line;
}

// Builds new options on each call, so every stop gets its own object.
static Player::Options playerOptions()
{
    return {.name = "夜行的貓", .level = 42, .prepare = [](server::Player& role) { role.changeInfo().set_vip(6); }};
}

/// Fills the chat with messages of others.
static void fillChat(Player& player)
{
    // The lines below use bots 0 to 2, so at least three must exist.
    auto people = player.server->bots.all();
    server::say(*people[0], server::WORLD,
                chatMessage(NOTICE_ENTRY_TEXT, {"12-6 這樣排可以過，前排一定要有盾，霜華放後排。"}));
    server::say(*people[1], server::WORLD,
                chatMessage(NOTICE_ENTRY_LEVEL_REPORT, {"阿澈", "第 12 章 6 關", "1|11010|{}"}));
    // Spoken by the player between the bots' lines, so the chat shows own and foreign messages
    // together.
    server::say(player.role(), server::WORLD, chatMessage(NOTICE_ENTRY_TEXT, {"謝謝！我試試看 #1"}));
    server::say(*people[2], server::WORLD, chatMessage(NOTICE_ENTRY_GUILD_INVITE, {"白鷺旅團", "1"}));
    player.waits(1);
}

/// Announces that a bot has received a hero.
static void announce(Player& player)
{
    // The record is filled in by hand and not taken from the bot, which need not own such a hero.
    msg::HeroRecord hero;
    hero.set_entry(3131);
    hero.set_quality(4);
    server::announceHero(*player.server->bots.all()[0], NOTICE_ENTRY_GET_HERO, hero);
    player.waits(1);
}

static const Stop chat{"chat", playerOptions(), [](Player& player) {
                           fillChat(player);
                           app.chatModel->openChatDetailPanel();
                           player.waits(1);
                       }};
static const Stop system_{"chat_system", playerOptions(), [](Player& player) {
                              announce(player);
                              constexpr int SYSTEM_TAB = 1;
                              // Opened through the event because it can carry the tab to start on.
                              app.events.dispatch(OPEN_CHAT_DETAIL_PANEL_EVENT, SYSTEM_TAB);
                              player.waits(1);
                          }};
static const Stop faces{"chat_faces", playerOptions(), [](Player& player) {
                            app.chatModel->openChatDetailPanel();
                            player.waits(1);
                            // The faces belong to the chat panel, so that one is opened first and
                            // given a second.
                            app.chatModel->openExpressionPanel();
                            player.waits(.5);
                        }};
static const Stop settings{"chat_settings", playerOptions(), [](Player& player) {
                               app.chatModel->openChatSetPanel();
                               player.waits(.5);
                           }};
static const Stop channels{"chat_channels", playerOptions(), [](Player& player) {
                               app.chatModel->openCheckChannelPanel();
                               player.waits(.5);
                           }};
static const Stop card{"player_card", playerOptions(), [](Player& player) {
                           auto& somebody = player.server->bots.all()[2]->info();
                           // A player is asked for by id and district together. The answer comes
                           // from the server, hence the wait before anything is tapped.
                           app.chatModel->requestOtherInfo(somebody.id(), somebody.district(),
                                                           {.offersComparison = true});
                           player.waits(1);
                       }};
static const Stop comparison{"player_compare", playerOptions(), [](Player& player) {
                                 auto& somebody = player.server->bots.all()[2]->info();
                                 app.chatModel->requestOtherInfo(somebody.id(), somebody.district(),
                                                                 {.offersComparison = true});
                                 player.waits(1).taps("比較").waits(.5);
                             }};

static void befriend(Player& player)
{
    player.changes([](server::Player& role) {
        auto& people = *role.state.change<save::Friends>().mutable_people();
        int number = 0;
        for (auto& other : role.server.bots.all()) {
            auto& one = people[other->info().id()];
            // The first ten bots are spread over the three lists: 0 to 4 become friends, 5 to 7
            // have asked, 8 and 9 are blocked.
            one.set_status(number < 5 ? Relation::Friend : number < 8 ? Relation::HasAsked : Relation::Black);
            // Gifts wait from friends 1 and 3, and friend 2 has been given one, so the friends'
            // list shows all three states; 0 and 4 have neither.
            one.set_gift(number == 1 || number == 3 ? GIFT_WAITS : GIFT_NONE);
            one.set_given(number == 2);
            // Counts after the entry is written, so the loop ends with number 9 done. With fewer
            // than ten bots it just ends sooner and the later lists stay shorter.
            if (++number == 10)
                break;
        }
    });
}

static void openFriends(Player& player)
{
    // Relations are written before the panel opens, so it finds them at once.
    befriend(player);
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
}

static const Stop friends_{"friends", playerOptions(), openFriends};
static const Stop applications{"friends_applications", playerOptions(), [](Player& player) {
                                   openFriends(player);
                                   player.taps("申請").waits(.5);
                               }};
static const Stop add{"friends_add", playerOptions(), [](Player& player) {
                          openFriends(player);
                          player.taps("找朋友").waits(1);
                      }};
static const Stop talk{
    "friends_talk", playerOptions(), [](Player& player) {
        befriend(player);
        auto people = player.server->bots.all();
        // Bots 3 and 1 both fall in the range befriend turns into friends, so the private messages
        // come from friends.
        server::sayTo(*people[3], player.role(), chatMessage(NOTICE_ENTRY_TEXT, {"今晚打公會嗎？ #5"}));
        server::sayTo(*people[1], player.role(), chatMessage(NOTICE_ENTRY_TEXT, {"在嗎？借我一面盾"}));
        app.events.dispatch(OPEN_CHAT_DETAIL_PANEL_EVENT, 0);
        player.waits(1).taps("私訊").waits(1);
    }};

static const Stop mail{"mail", playerOptions(), [](Player& player) {
                           player.changes([](server::Player& role) {
                               constexpr int64_t CHAMPIONSHIP_MAIL = 160, OPERATORS_MAIL = 10;
                               server::sendMail(role, {.entry = CHAMPIONSHIP_MAIL, .arguments = {"3"}, .days = 3});
                               // This mail brings its own subject and its text as an argument; the
                               // one above has just an entry and a number.
                               server::sendMail(role, {.entry = OPERATORS_MAIL,
                                                       .arguments = {"昨天晚上路燈修好了，大家走路不會再跌倒。"},
                                                       .subject = "路燈修好了"});
                           });
                           // The subject tapped is neither of the two mails sent above, so it must
                           // be one the player has from the start.
                           player.opens(MAIL_VIEW).waits(2).taps("歡迎加入旅團").waits(.5);
                       }};
static const Stop news{"news", playerOptions(), announce};
// opens hands back the player, so the view is requested first and the news arrives on top of it.
static const Stop newsOverScreen{"news_screen", playerOptions(),
                                 [](Player& player) { announce(player.opens(STORE_VIEW, {})); }};
// As above, with a dialog opened over the store before the news comes.
static const Stop newsBehind{"news_dialog", playerOptions(), [](Player& player) {
                                 announce(player.opens(STORE_VIEW, {}).opensPanel(BUY_ENERGY_DIALOG, {}));
                             }};
static const Stop emptyMail{"mail_read", playerOptions(),
                            [](Player& player) { player.opens(MAIL_VIEW).waits(2).taps("已讀").waits(.5); }};
static const Stop board{"feedback", playerOptions(), [](Player& player) { player.opens(HELPER_VIEW).waits(1); }};
static const Stop post{"feedback_post", playerOptions(),
                       [](Player& player) { player.opens(HELPER_VIEW).waits(1).taps("希望市集").waits(1); }};
static const Stop writing{"feedback_write", playerOptions(),
                          [](Player& player) { player.opens(HELPER_VIEW).waits(1).taps("寫意見").waits(1); }};
// Moves the account's creation back by 24 hours, so the player no longer counts as new today. The
// stop opens nothing itself and just waits for what appears after signing in.
static const Stop picture{
    "notice_picture",
    {.name = "夜行的貓",
     .level = 20,
     .prepare = [](server::Player& role) { role.changeInfo().set_created(role.info().created() - 24 * server::HOUR); }},
    [](Player& player) { player.waits(3); }};
