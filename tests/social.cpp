#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/events/helper.h"
#include "app/manager/events/home.h"
#include "app/manager/events/notices.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/helper.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/screens/mail.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/chat/lines.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/home/Door.h"
#include "app/models/mail/MailModelNew.h"
#include "app/models/notice/MarqueeModel.h"
#include "app/models/notice/NoticeModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/prize.h"
#include "app/views/chat/TalkList.h"
#include "app/views/common/heads.h"
#include "message/friends.pb.h"
#include "message/player.pb.h"
#include "other_player.h"
#include "picture_range.h"
#include "player.h"
#include "save/save.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/bot_remarks.h"
#include "server/chat.h"
#include "server/friends.h"
#include "server/lineup.h"
#include "server/mail.h"
#include "table/items.pb.h"
#include "team_fight.h"
#include "vz/Date.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/ScrollView.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

msg::ClientTalkMessage line(int64_t entry, const std::vector<std::string>& arguments)
{
    msg::ClientTalkMessage result;
    result.set_message_entry(entry);
    result.mutable_args()->Add(arguments.begin(), arguments.end());
    return result;
}

/// Strong enough for a friendly fight.
Player::Options strongPlayer()
{
    return {.level = 40, .prepare = [](server::Player& role) {
                auto& hero = *role.changeHero(server::lineupOf(role, 0).units(1));
                hero.set_level(40);
                hero.set_grade(4);
            }};
}

/// Creates a notice and its picture, 568 × 320 black pixels.
msg::GameNotice notice(const char* index, const std::string& picture, const std::string& action)
{
    auto black = vz::fromBase64(
        "iVBORw0KGgoAAAANSUhEUgAAAjgAAAFAAQAAAACZlztqAAAALUlEQVR42u3BMQEAAADCoPVPbQlPoAAAAAAAAAAAAAAAAAAAAAAA"
        "AAAAAAB4GloAAAEmATk0AAAAAElFTkSuQmCC");
    vz::Files::get().writable().write("package/noticePic/" + picture, *black);
    msg::GameNotice result;
    result.set_id(index);
    result.set_index(index);
    result.set_pic(picture);
    result.set_forward_action(action);
    result.set_close_btn_pos("520,280");
    result.set_forward_btn_pos("284,60");
    return result;
}

/// Any bot; a number always means the same one.
server::Player& bot(Player& player, size_t number = 0)
{
    return *player.server->bots.all()[number];
}

/// How the player stands to somebody else, as the server saves it.
auto& friendshipWith(int64_t other, server::Player& role)
{
    return (*role.state.change<save::Friends>().mutable_people())[other];
}
void addFriendWithGift(int64_t other, server::Player& role)
{
    friendshipWith(other, role).set_status(Relation::Friend);
    friendshipWith(other, role).set_gift(GIFT_WAITS);
}

void say(const char* words)
{
    app.chatModel->sendeMessage(scene::WORLD, NOTICE_ENTRY_TEXT, {words});
}
/// Writes so much that the server refuses the next line for some seconds.
void sayFiveLines()
{
    for (int i = 0; i < 5; i++)
        say("羊");
}

}

TEST(Chat, ReplacesCodesWithEmoticons)
{
    struct Case
    {
        const char* text;
        std::vector<std::string> parts; // words, or the number of an emoticon
    };
    for (auto& [text, parts] : std::vector<Case>{{"hello #1 world #99", {"hello ", "1", " world ", "#99"}},
                                                 {"#3", {"3"}},
                                                 {"#36#37", {"36", "#37"}},
                                                 {"#0 #05", {"#0 #05"}},
                                                 {"#12a", {"12", "a"}},
                                                 {"#100", {"#100"}},
                                                 {"好👍🏽2❤️", {"好", "12", " 2", "29"}},
                                                 {"", {}}}) {
        SCOPED_TRACE(text);
        std::vector<std::string> seen;
        for (auto& item : ChatModel::normalStrDeal(text)) {
            auto file = item.value("FilePath", "");
            seen.push_back(file.empty() ? item["Text"].get<std::string>()
                                        : file.substr(file.rfind('/') + 1, file.rfind('.') - file.rfind('/') - 1));
        }
        EXPECT_EQ(seen, parts);
    }
    std::string many;
    for (int i = 0; i < 101; i++)
        many += "#1";
    EXPECT_EQ(ChatModel::normalStrDeal(many).size(), 100);
}

TEST(Chat, ReadsActionsInTexts)
{
    auto action = ChatModel::getRichDataByStr("[&zq&3&a&bc&12]x").action;
    ASSERT_TRUE(action);
    EXPECT_EQ(action->typeNum, "3");
    EXPECT_EQ(action->richInfo, "a&bc");
    EXPECT_EQ(action->data, "12");
    for (auto plain : {"[&zq&03&abc&12]", "[&zq&3&abc&]", "[&zq&3&&12]", "[&zq&3", "[&zq&", "x[&zq&3&abc&12]"})
        EXPECT_FALSE(ChatModel::getRichDataByStr(plain).action) << plain;
}

TEST(Chat, ShowsTheNewestMessagesAndRefusesInvalidOnes)
{
    Player player(strongPlayer());
    app.chatModel->openChatDetailPanel();
    player.waits(1).taps("說點什麼").types("大家好 #1").taps("送出").waits(1);
    EXPECT_TRUE(player.sees("大家好"));

    auto& other = bot(player);
    for (int i = 0; i < 20; i++)
        server::say(other, server::WORLD, line(NOTICE_ENTRY_TEXT, {"第" + std::to_string(i) + "句"}));
    player.waits(1);
    auto lines = app.chatModel->getChatMessageByType(scene::WORLD);
    EXPECT_EQ(lines.size(), 16) << "the chat keeps no more";
    EXPECT_EQ(lines.back().args(0), "第19句");
    EXPECT_TRUE(player.sees("第19句"));

    // A text that is refused because the player writes too fast stays in the input field.
    player.taps("說點什麼").types("第六隻羊");
    sayFiveLines();
    player.taps("送出").waits(1);
    auto isShown = [](const std::string& words) {
        return std::ranges::any_of(app.chatModel->getChatMessageByType(scene::WORLD),
                                   [&](auto& said) { return said.args(0) == words; });
    };
    EXPECT_FALSE(isShown("第六隻羊"));
    player.waits(9).taps("送出").waits(1);
    EXPECT_TRUE(isShown("第六隻羊"));

    // Players can't send announcements, nor more than one line.
    say("一行\n又一行");
    app.chatModel->sendeMessage(scene::WORLD, NOTICE_ENTRY_GM, {"假的公告"});
    app.chatModel->sendeMessage(scene::SYSTEM, NOTICE_ENTRY_TEXT, {"假的公告"});
    player.waits(1);
    EXPECT_FALSE(isShown("一行\n又一行"));
    for (auto channel : {scene::WORLD, scene::SYSTEM})
        for (auto& said : app.chatModel->getChatMessageByType(channel))
            EXPECT_NE(said.args(0), "假的公告");
}

/// A tap beside the panel closes it, or the phone closes the game while the player is called away.
TEST(Chat, KeepsWhatThePlayerHasTyped)
{
    Player player(strongPlayer());
    auto opensChat = [&] {
        app.chatModel->openChatDetailPanel();
        player.waits(1);
    };
    opensChat();
    player.taps("說點什麼").types("等我");
    vz::Stage::get().textInput()->composing("一下"); // the input method hasn't confirmed it yet
    app.chatModel->closeDetailPanel();
    player.waits(1);
    opensChat();
    EXPECT_TRUE(player.sees("等我一下"));
    player.restartsGame().signsIn();
    opensChat();
    EXPECT_TRUE(player.sees("等我一下"));
    player.taps("送出").waits(1);
    app.chatModel->closeDetailPanel();
    player.waits(1);
    opensChat();
    EXPECT_TRUE(player.sees("說點什麼")) << player.reads(); // the field is empty again
}

/// The player has written another line before the refusal arrives.
TEST(Chat, PutsARefusedLineBackOnASlowConnection)
{
    Player player(strongPlayer());
    app.chatModel->openChatDetailPanel();
    player.waits(1).server->delay(4);
    sayFiveLines();
    say("第六隻羊");
    player.waits(2.5);
    say("晚安");
    player.waits(2.5);
    EXPECT_TRUE(player.sees("第六隻羊")) << player.reads();
}

/// The player has gone on to another talk before the refusal arrives.
TEST(Chat, PutsNoRefusedLineIntoAnotherTalk)
{
    Player player(strongPlayer());
    auto &one = bot(player), &other = bot(player, 1);
    server::sayTo(one, player.role(), server::lineOf("早"));
    server::sayTo(other, player.role(), server::lineOf("早"));
    constexpr int TALKS = 4;
    app.friendsModel = std::make_shared<FriendsModel>();
    app.friendsModel->requestMainData(TALKS);
    player.waits(1).taps(one.info().nickname()).server->delay(3);
    sayFiveLines();
    player.taps("說點什麼").types("只說給你聽").taps("送出").taps(other.info().nickname()).waits(5);
    EXPECT_FALSE(player.sees("只說給你聽")) << player.reads();
    player.taps(one.info().nickname()).waits(1);
    EXPECT_TRUE(player.sees("只說給你聽")) << player.reads();
}

TEST(Chat, TakesTheNextLineAfterTheReturnKey)
{
    Player player(strongPlayer());
    app.chatModel->openChatDetailPanel();
    player.waits(1).taps("說點什麼");
    for (auto words : {"羊來了", "狼也來了"}) {
        player.types(words);
        vz::Stage::get().textInput()->confirmed();
        player.waits(1);
        EXPECT_TRUE(player.sees(words)) << player.reads();
    }
}

/// The client keeps few lines of all private talks together.
TEST(Chat, KeepsTheOpenTalkWhileOthersWrite)
{
    Player player(strongPlayer());
    auto write = [&](size_t number, const char* words) {
        server::sayTo(bot(player, number), player.role(), server::lineOf(words));
        player.waits(1);
    };
    write(5, "明晚八點，東門見");
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("私訊").waits(1);
    for (int i = 0; i < 20; i++)
        write(6, "羊");
    write(5, "別遲到");
    EXPECT_TRUE(player.sees("東門見")) << player.reads();
}

/// A talk with a friend can be open beside the chat.
TEST(Chat, TellsOfNewLinesOnlyInTheirOwnList)
{
    Player player;
    const ChatModel::Lines LINES(20, line(NOTICE_ENTRY_TEXT, {"羊"}));
    auto& stage = *vz::Stage::get().root;
    chat::TalkList* lists[] = {stage.add<chat::TalkList>({}, vz::Size{400, 300}),
                               stage.add<chat::TalkList>({}, vz::Size{400, 300})};
    for (auto list : lists) {
        list->show(LINES, "");
        dynamic_cast<vz::ScrollView&>(*list->children().front()).setOffset(0); // to the oldest
    }
    lists[0]->update(LINES, 1);
    EXPECT_TRUE(screen::topmost(*lists[0], screen::shows("1則新訊息")));
    EXPECT_FALSE(screen::topmost(*lists[1], screen::shows("則新訊息")));
}

/// A bot answers when a player writes in the world channel.
TEST(Chat, GetsAnAnswerFromABot)
{
    Player player(strongPlayer());
    say("大家好");
    player.waits(13);
    auto lines = app.chatModel->getChatMessageByType(scene::WORLD);
    ASSERT_GE(lines.size(), 2);
    EXPECT_EQ(lines[lines.size() - 2].args(0), "大家好");
    EXPECT_TRUE(server::isBot(lines.back().sender().id()));
}

/// In a guild without bots nobody answers, and no bot says to everybody what is meant for a guild.
TEST(Chat, KeepsWordsForAGuildOutOfTheWorldChannel)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40, .prepare = [](server::Player& role) {
                       role.changeInfo().set_vip(15);
                   }});
    app.GuildModel->CreateGuildReq("新公會");
    player.waits(1);
    ASSERT_TRUE(app.roleModel->isInGuild());
    size_t before = app.chatModel->getChatMessageByType(scene::WORLD).size();
    app.chatModel->sendeMessage(scene::GUILD, NOTICE_ENTRY_TEXT, {"大家好"});
    player.waits(13);
    EXPECT_EQ(app.chatModel->getChatMessageByType(scene::WORLD).size(), before);
    std::set<std::string> forGuilds;
    for (int64_t turn = 0; turn < 20; turn++)
        forGuilds.insert(server::remarkOf(/*isForGuild=*/true, turn, vz::localDate(player.server->now()).hour).words);
    player.waits(1800);
    for (auto& line : app.chatModel->getChatMessageByType(scene::WORLD))
        EXPECT_FALSE(forGuilds.contains(line.args(0))) << line.args(0);
}

/// A newer server may send them. They have no text, and would push others out of the strip on the town's screen.
TEST(Chat, LeavesOutNoticesThatTheGameDoesNotKnow)
{
    constexpr int64_t UNKNOWN = 999999;
    Player player(strongPlayer());
    auto& other = bot(player);
    server::say(other, server::WORLD, line(NOTICE_ENTRY_TEXT, {"晚安"}));
    for (int i = 0; i < 5; i++)
        server::say(other, server::WORLD, line(UNKNOWN, {"1", "2", "3"}));
    EXPECT_TRUE(player.waits(1).sees("晚安")) << player.reads();
}

TEST(Chat, ReceivesMissedMessagesAfterReconnecting)
{
    Player player(strongPlayer());
    auto& other = bot(player);
    app.chatModel->openChatDetailPanel();
    player.waits(2).server->cut();
    server::say(other, server::WORLD, line(NOTICE_ENTRY_TEXT, {"有人嗎"}));
    player.waits(15);
    server::say(other, server::WORLD, line(NOTICE_ENTRY_TEXT, {"算了"}));
    player.waits(1);
    EXPECT_TRUE(player.sees("有人嗎")) << player.reads();
    EXPECT_TRUE(player.sees("算了")) << player.reads();
}

/// The newest message may belong to another channel.
TEST(Chat, ShowsEachMessageOnceAfterRepeatedQueries)
{
    Player player(strongPlayer());
    server::announce(*player.server, NOTICE_EGG, {"小明", "1", "金幣"});
    server::announce(*player.server, NOTICE_ENTRY_GM, {"今晚維護"});
    for (int i : {1, 2}) {
        app.chatModel->pullMessageByType(scene::SYSTEM);
        player.waits(1);
        auto lines = app.chatModel->getChatMessageByType(scene::SYSTEM);
        EXPECT_EQ(std::ranges::count(lines, "今晚維護", [](auto& said) { return said.args(0); }), 1) << i;
    }
}

TEST(Chat, PlaysSharedFights)
{
    Player player(strongPlayer());
    auto& other = bot(player, 3).info();
    app.chatModel->requestPK(other.guid());
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
    app.scene->openView(HOME_VIEW);
    player.waits(2);
    constexpr const char* REPORT = "1|16|{}"; // report 1, fought in the arena's stage
    server::say(bot(player, 1), server::WORLD, line(NOTICE_ENTRY_ARENA_REPORT, {"阿澈", "小滿", REPORT}));
    app.chatModel->openChatDetailPanel();
    player.waits(1).taps("觀看").waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
}

TEST(Chat, SaysWhenASharedFightIsNoLongerKept)
{
    Player player(strongPlayer());
    constexpr const char* REPORT = "1|16|{}"; // there is no report 1
    server::say(bot(player, 1), server::WORLD, line(NOTICE_ENTRY_ARENA_REPORT, {"阿澈", "小滿", REPORT}));
    app.chatModel->openChatDetailPanel();
    player.waits(1).taps("觀看").waits(1);
    EXPECT_TRUE(player.sees("這場沒有錄下來")) << player.reads();
}

/// The result's buttons appear where the player has just tapped the heroes' portraits.
TEST(Chat, SharesAFightOnceAndNotByAccident)
{
    auto tapPortraits = [](Player& player) {
        for (float x = 196; x < 900; x += 64)
            vz::Stage::get().tap({x, 60});
        player.waits(.1);
    };
    auto countShared = [] {
        auto lines = app.chatModel->getChatMessageByType(scene::WORLD);
        return std::ranges::count_if(lines, [](auto& said) { return said.args_size() > 2; });
    };
    Player player(strongPlayer());
    player.fights().waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
    while (!player.sees("分享"))
        tapPortraits(player);
    for (int i = 0; i < 10; i++)
        tapPortraits(player);
    EXPECT_EQ(countShared(), 0);
    ASSERT_TRUE(player.sees("分享")) << player.reads();

    player.waits(1).taps("分享").waits(1);
    EXPECT_EQ(countShared(), 1);
    player.tapsPicture("ui/close").waits(1).taps("分享").waits(.5);
    EXPECT_TRUE(player.sees("已經分享過")) << player.reads();
    EXPECT_EQ(countShared(), 1);
}

TEST(Friends, AddFriendSendEnergyAndChat)
{
    Player player(strongPlayer());
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("找朋友").waits(1);
    auto somebody = bot(player, 5).info().nickname();
    int64_t id = bot(player, 5).info().id();
    player.taps("名字或編號").types(somebody).taps("搜尋").waits(1).taps("申請").waits(10); // the bot agrees
    EXPECT_EQ(server::relationOf(player.role(), id), Relation::Friend);
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees(somebody));

    int64_t energy = player.owns(ITEM_ENERGY_ENTRY);
    player.taps("送體力").waits(25); // the bot gives some back
    player.taps("收體力").waits(1);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), energy + 2);
    EXPECT_TRUE(player.sees("今天還能收19次"));

    app.chatModel->requestOtherInfo(id, 1);
    player.waits(1).taps("私訊").waits(1).taps("說點什麼").types("在嗎");
    msg::FriendSendEnergyNotify gift; // arrives while the player writes
    gift.set_friend_owner(id);
    player.role().send(gift);
    player.waits(.5).taps("送出").waits(12);
    auto talk = app.chatModel->getChatMessageByType(scene::PRIVATE, id);
    ASSERT_EQ(talk.size(), 2) << "the bot answers";
    EXPECT_EQ(talk[0].args(0), "在嗎");
    EXPECT_EQ(talk[1].sender().id(), id);
}

/// In the list, and in that of talks.
TEST(Friends, ShowANewNameAtOnce)
{
    Player player(strongPlayer());
    auto other = player.server->bots.all()[5];
    player.changes(
        [&](server::Player& role) { friendshipWith(other->info().id(), role).set_status(Relation::Friend); });
    auto takes = [&](const std::string& name) {
        msg::ChangeNicknameReq renaming;
        msg::ChangeNicknameRes reply;
        renaming.set_new_nickname(name);
        player.server->change(*other, [&] {
            other->add(ITEM_DIAMOND_ENTRY, 5000);
            return server::handlerOf(renaming)->call(*other, renaming, &reply);
        });
        player.waits(1);
    };
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    takes("改名的小華");
    EXPECT_TRUE(player.sees("改名的小華")) << player.reads();
    app.chatModel->requestOtherInfo(other->info().id(), 1);
    player.waits(1).taps("私訊").waits(1);
    takes("又改名了");
    EXPECT_TRUE(player.sees("又改名了")) << player.reads();
}

/// Twelve letters are the longest name that the server accepts.
TEST(Friends, ShowLongNamesWithoutCoveringWhatIsBesideThem)
{
    Player player(strongPlayer());
    auto& other = bot(player, 7);
    player.changes([&](server::Player&) {
        other.changeInfo().set_nickname("一二三四五六七八九十百千");
        other.changeInfo().set_vip(15);
    });
    server::sayTo(other, player.role(), line(NOTICE_ENTRY_TEXT, {"你好"}));
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("私訊").waits(1);
    auto name = screen::topmost(screen::shows("一二三四五六七…"));
    ASSERT_TRUE(name) << "beside the button that ends the talk\n" << player.reads();
    vz::Stage::get().tap(name->onScreen({name->size.w - 4, name->size.h / 2}));
    player.waits(1);
    EXPECT_TRUE(player.sees("一二三四五六七…")) << "a tap on the name's end ended the talk";
    app.chatModel->requestOtherInfo(other.info().id(), other.info().district());
    player.waits(1);
    auto vip = screen::topmost(screen::shows("VIP 15"));
    auto block = screen::button("加入黑名單");
    ASSERT_TRUE(vip && block) << player.reads();
    EXPECT_LT(vip->onScreen({vip->size.w, 0}).x, block->onScreen({0, 0}).x);
}

TEST(Friends, SayForHowManyDaysSomebodyHasBeenAway)
{
    Player player(strongPlayer());
    auto gone = std::make_unique<OtherPlayer>(*player.server, "小華", 40);
    player.changes([id = gone->self->info().id()](server::Player& role) {
        friendshipWith(id, role).set_status(Relation::Friend);
    });
    gone.reset();
    player.waits(1).server->setTime(player.server->now() + 20 * vz::DAY);
    player.waits(20);
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    EXPECT_TRUE(player.sees("20天前")) << player.reads();
}

TEST(Friends, DeleteAfterConfirmation)
{
    Player player(strongPlayer());
    int64_t id = bot(player, 5).info().id();
    player.changes([&](server::Player& role) { friendshipWith(id, role).set_status(Relation::Friend); });
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("管理").waits(.5).taps("刪除好友").waits(1).taps("確定").waits(1);
    EXPECT_EQ(server::relationOf(player.role(), id), Relation::Stranger);
}

TEST(Friends, DropUnansweredRequests)
{
    constexpr int MAXIMUM = 50, FEW = 5;
    auto setRelation = [](server::Player& role, int64_t number, Relation relation) {
        int64_t other = role.server.bots.all()[static_cast<size_t>(number)]->info().id();
        friendshipWith(other, role).set_status(relation);
    };
    Player full(strongPlayer());
    full.changes([&](server::Player& role) {
        for (int i = 0; i < MAXIMUM; i++)
            setRelation(role, i, Relation::Friend);
        setRelation(role, MAXIMUM, Relation::Asked);
    });
    full.restartsGame().signsIn().waits(10);
    EXPECT_EQ(server::relationOf(full.role(), bot(full, MAXIMUM).info().id()), Relation::Stranger)
        << "an open request must not fill a place that becomes free";

    full.changes([&](server::Player& role) {
        role.state.change<save::Friends>().clear_people();
        for (int i = 0; i < FEW; i++)
            setRelation(role, i, Relation::HasAsked);
    });
    full.restartsGame().signsIn().waits(100);
    EXPECT_EQ(full.role().state.get<save::Friends>().people_size(), FEW);
}

/// Including heroes who are only in the arena's line-up.
TEST(Friends, ShowAHeroOfAnotherPlayer)
{
    constexpr int64_t DEFENDER = 2071;
    Player player(strongPlayer());
    auto other = player.server->bots.all()[2];
    player.changes([&](server::Player&) {
        auto& main = *server::lineupOf(*other, LINEUP_TYPE_MAIN).mutable_units();
        std::ranges::replace(main, DEFENDER, int64_t{0});
        if (!other->hero(DEFENDER))
            other->addHero(DEFENDER);
        server::lineupOf(*other, LINEUP_TYPE_ARENA).add_units(DEFENDER);
    });
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    app.chatModel->requestOtherInfo(other->info().id(), other->info().district(), {.lineup_entry = LINEUP_TYPE_ARENA});
    player.waits(1);
    EXPECT_TRUE(player.sees(vz::formatThousands(other->hero(DEFENDER)->ability()))) << player.reads();
    auto hero = app.scene->find([](vz::Node& node) {
        auto icon = dynamic_cast<HeroIcon*>(&node);
        return icon && icon->onClick;
    });
    ASSERT_TRUE(hero) << player.reads();
    player.taps(*hero).waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), PLAYER_PANEL.name);
    EXPECT_TRUE(player.sees(displayInfo(DEFENDER, TYPE_HERO).name)) << player.reads();
    EXPECT_FALSE(player.sees("玩家資訊")) << "must open above the player's details";
}

/// The comparison of both line-ups leads to a single hero's page, and from there back to the card.
TEST(Friends, ShowASingleHeroOfAnotherPlayer)
{
    Player player(strongPlayer());
    auto& other = bot(player, 2).info();
    app.chatModel->requestOtherInfo(other.id(), other.district(), {.offersComparison = true});
    player.waits(1).taps("比較").waits(1);
    vz::Node* hero = nullptr; // the card's heroes lie below
    app.scene->find([&hero](vz::Node& node) {
        auto icon = dynamic_cast<HeroIcon*>(&node);
        hero = icon && icon->onClick ? icon : hero;
        return false;
    });
    ASSERT_TRUE(hero) << player.reads();
    player.taps(*hero).waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HAND_BOOK_VIEW.name) << player.reads();
    EXPECT_FALSE(player.sees("陣容比較"));
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees("玩家資訊")) << player.reads();
}

/// Messages that are already shown disappear, too.
TEST(Friends, HideMessagesWhenAPlayerIsBlocked)
{
    Player player(strongPlayer());
    auto spammer = player.server->bots.all()[5];
    server::say(*spammer, server::WORLD, server::lineOf("買我的燈油"));
    player.waits(1);
    ASSERT_TRUE(player.sees("買我的燈油"));
    app.chatModel->requestOtherInfo(spammer->info().id(), spammer->info().district());
    player.waits(1).taps("加入黑名單").waits(1).taps("確定").waits(1);
    EXPECT_FALSE(player.sees("買我的燈油")) << player.reads();
}

/// Must work after a start, before the friends list has been opened.
TEST(Friends, HideNewMessagesOfBlockedPlayers)
{
    Player player(strongPlayer());
    auto spammer = player.server->bots.all()[5], other = player.server->bots.all()[6];
    player.changes(
        [&](server::Player& role) { friendshipWith(spammer->info().id(), role).set_status(Relation::Black); });
    server::say(*spammer, server::WORLD, server::lineOf("買我的燈油"));
    server::say(*other, server::WORLD, server::lineOf("今天星星很亮"));
    app.chatModel->pullMessageByType(server::WORLD);
    player.waits(1);
    app.chatModel->openChatDetailPanel();
    player.waits(1);
    EXPECT_TRUE(player.sees("今天星星很亮")) << player.reads();
    EXPECT_FALSE(player.sees("買我的燈油")) << player.reads();
}

TEST(Friends, AskNoBlockedPlayersTogetherWithOthers)
{
    Player player(strongPlayer());
    int64_t id = bot(player, 5).info().id();
    player.changes([id](server::Player& role) { friendshipWith(id, role).set_status(Relation::Black); });
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1)
        .taps("找朋友")
        .waits(1)
        .taps("名字或編號")
        .types(bot(player, 5).info().nickname())
        .taps("搜尋")
        .waits(1);
    EXPECT_FALSE(player.sees("已申請")) << "nobody would answer";
    player.taps("全部申請").waits(1);
    EXPECT_EQ(server::relationOf(player.role(), id), Relation::Black);
}

TEST(Friends, KeepGiftsUntilThereIsRoomForTheirEnergy)
{
    Player player(strongPlayer());
    int64_t most = app.configUtils->getItemInfoByEntry(ITEM_ENERGY_ENTRY)->stackable();
    int64_t friendly = bot(player, 5).info().id();
    player.changes([&](server::Player& role) {
        role.add(ITEM_ENERGY_ENTRY, most);
        addFriendWithGift(friendly, role);
    });
    auto takes = [&] {
        msg::GetEnergyReq request;
        request.set_friend_owner(friendly);
        msg::GetEnergyRes reply;
        int status = 0;
        player.changes([&](server::Player& role) { status = server::handlerOf(request)->call(role, request, &reply); });
        return status == 0;
    };
    EXPECT_FALSE(takes());
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    for (bool isFirst : {true, false}) {
        app.friendsModel->requestOneForEnergy();
        EXPECT_EQ(player.waits(.5).sees("已經到上限了"), !isFirst) << "first it gives the friend energy";
        player.waits(3);
    }
    player.changes([](server::Player& role) { role.pay({{ITEM_ENERGY_ENTRY, 100}}); });
    EXPECT_TRUE(takes());
}

TEST(Friends, KeepGiftsUntilTheyAreTaken)
{
    Player player(strongPlayer());
    int64_t id = bot(player, 5).info().id();
    addFriendWithGift(id, player.role());
    for (int day = 0; day < 4; day++) {
        player.server->setTime(player.server->now() + 24 * server::HOUR);
        player.waits(1);
        EXPECT_EQ(player.role().state.get<save::Friends>().people().at(id).gift(), GIFT_WAITS);
    }
}

TEST(Friends, ShowWhoHasAskedDuringADisconnection)
{
    Player player(strongPlayer());
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("申請").waits(1);
    ASSERT_TRUE(player.sees("沒有人在等你答應")) << player.reads();
    player.server->cut();
    player.changes([](server::Player& role) {
        int64_t id = role.server.bots.all()[5]->info().id();
        friendshipWith(id, role).set_status(Relation::HasAsked);
    });
    player.waits(20);
    EXPECT_TRUE(player.sees(bot(player, 5).info().nickname())) << player.reads();
}

/// Two ask who stand above the other in the list. A tap must answer the player whom it is meant for.
TEST(Friends, AnswerNobodyWhoHasJustAppeared)
{
    Player player(strongPlayer());
    OtherPlayer oldest(*player.server, "小美", 40), older(*player.server, "小華", 40),
        newer(*player.server, "小芳", 40);
    msg::BatchApplyFriendReq request;
    request.add_ids(player.role().info().id());
    auto isFriend = [&player](OtherPlayer& other) {
        return server::relationOf(player.role(), other.self->info().id()) == Relation::Friend;
    };
    newer.ask<msg::BatchApplyFriendRes>(request);
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("申請").waits(1);
    auto button = screen::button("接受");
    ASSERT_TRUE(button) << player.reads();
    auto at = button->onScreen(button->center());
    for (auto other : {&older, &oldest}) {
        other->ask<msg::BatchApplyFriendRes>(request);
        player.waits(.1);
    }
    vz::Stage::get().tap(at);
    player.waits(1.5);
    EXPECT_FALSE(isFriend(oldest));
    vz::Stage::get().tap(at); // now that he has had time to read the name
    player.waits(1);
    EXPECT_TRUE(isFriend(oldest));
    EXPECT_FALSE(isFriend(newer));
}

/// The lists are updated when somebody asks, but the player has closed them before they arrive.
TEST(Friends, StayClosed)
{
    Player player(strongPlayer());
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    ASSERT_TRUE(app.friendsModel->panel());
    msg::FriendNotify notice;
    notice.set_friend_owner(bot(player, 5).info().id());
    notice.set_new_status(Relation::HasAsked);
    player.role().send(notice);
    player.waits(.5).server->delay(2);
    player.waits(1).goesBack().waits(5);
    EXPECT_FALSE(app.friendsModel->panel()) << player.reads();
}

/// The lists are requested when somebody asks, and arrive while the player already writes to another one.
TEST(Friends, KeepWhatThePlayerWritesOnASlowConnection)
{
    Player player(strongPlayer());
    server::sayTo(bot(player, 5), player.role(), server::lineOf("你好"));
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    msg::FriendNotify notice;
    notice.set_friend_owner(bot(player, 6).info().id());
    notice.set_new_status(Relation::HasAsked);
    player.role().send(notice);
    player.waits(.5).server->delay(4);
    player.waits(.8).taps("私訊").waits(.2).taps("說點什麼").types("我在寫").waits(6);
    EXPECT_TRUE(player.sees("我在寫")) << player.reads();
}

TEST(Friends, KeepWhatThePlayerWritesWhileHeReadsAnotherTalk)
{
    Player player(strongPlayer());
    auto &one = bot(player, 5), &other = bot(player, 6);
    server::sayTo(other, player.role(), server::lineOf("早"));
    player.waits(1);
    server::sayTo(one, player.role(), server::lineOf("幾點"));
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("私訊").waits(1).taps("說點什麼").types("八點，在");
    player.taps(other.info().nickname()).waits(1);
    EXPECT_FALSE(player.sees("八點")) << "it isn't for him";
    player.taps(one.info().nickname()).waits(1);
    EXPECT_TRUE(player.sees("八點，在")) << player.reads();
}

/// The lines of the first talk arrive when another one has been opened.
TEST(Friends, ShowEachTalkUnderItsPartnerOnASlowConnection)
{
    Player player(strongPlayer());
    auto write = [&](size_t number, const char* words) {
        server::sayTo(bot(player, number), player.role(), server::lineOf(words));
        player.waits(2);
    };
    write(5, "我是甲"), write(6, "我是乙");
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).server->delay(2);
    player.taps("私訊").waits(1).taps(bot(player, 5).info().nickname()).waits(1.5);
    EXPECT_TRUE(player.sees("我是甲")) << player.reads();
    EXPECT_FALSE(player.sees("我是乙")) << player.reads();
}

/// Two gifts are taken before the first reply arrives, one of them twice.
TEST(Friends, TakeSeveralGiftsOnASlowConnection)
{
    Player player(strongPlayer());
    std::vector<int64_t> ids;
    player.changes([&ids](server::Player& role) {
        for (size_t number : {5, 6, 7}) {
            ids.push_back(role.server.bots.all()[number]->info().id());
            addFriendWithGift(ids.back(), role);
        }
    });
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).server->delay(2);
    for (size_t which : {2, 0, 2})
        app.friendsModel->requestGetEnergy(ids[which]);
    player.waits(5);
    auto count = [texts = player.reads()](std::string_view words) {
        int found = 0;
        for (size_t at = 0; (at = texts.find(words, at)) != std::string::npos; at++)
            found++;
        return found;
    };
    EXPECT_EQ(count("已收"), 2);
    EXPECT_EQ(count("收體力"), 1);
}

TEST(Friends, ListStrangersWhoWriteFirst)
{
    Player player(strongPlayer());
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1).taps("私訊").waits(1);
    auto& stranger = bot(player, 7);
    ASSERT_FALSE(player.sees(stranger.info().nickname()));
    server::sayTo(stranger, player.role(), line(NOTICE_ENTRY_TEXT, {"你好，我是新來的"}));
    player.waits(1);
    EXPECT_TRUE(player.sees(stranger.info().nickname()));
    EXPECT_TRUE(player.sees("你好，我是新來的"));

    player.server->cut();
    server::sayTo(stranger, player.role(), line(NOTICE_ENTRY_TEXT, {"還在嗎"}));
    player.waits(15);
    EXPECT_TRUE(player.sees("還在嗎"));
    EXPECT_EQ(app.roleModel->redDot("private_talk"), 0) << "the player has read it";
}

// Rows of `mail_info`.
constexpr int64_t OPERATORS_MAIL = 10, ARENA_RANKING_MAIL = 20, GUILD_POSITION_MAIL = 144;

TEST(Mail, GivesItsPrizesOnce)
{
    constexpr int64_t WELCOME_PRIZE = 100; // in another mail
    Player player;
    int64_t before = player.owns(ITEM_DIAMOND_ENTRY);
    player.changes([](server::Player& role) {
        server::Mail mail{.entry = OPERATORS_MAIL, .arguments = {"謝謝|大家"}, .subject = "補償"};
        *mail.prizes.Add() = makePrize(ITEM_DIAMOND_ENTRY, 50);
        server::sendMail(role, mail);
    });
    player.opens(MAIL_VIEW).waits(1).taps("補償").waits(.5);
    EXPECT_TRUE(player.sees("謝謝|大家")) << "| must not separate arguments here";
    player.taps("全部領取").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), before + 50 + WELCOME_PRIZE);
    player.waits(1).taps("點一下畫面繼續").waits(4);
    EXPECT_FALSE(player.sees("補償"));
    player.taps("已讀").waits(1);
    EXPECT_TRUE(player.sees("補償"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), before + 50 + WELCOME_PRIZE);
}

/// The connection is lost after the server has handled the request and before its reply arrives.
TEST(StayingConnected, UpdatesMailsAndGifts)
{
    Player player(strongPlayer());
    int64_t id = bot(player, 5).info().id();
    player.changes([id](server::Player& role) { addFriendWithGift(id, role); });
    auto loseConnectionAfter = [&player](std::string_view title) {
        player.server->delay(3);
        player.taps(title).waits(.5);
        player.server->cut();
        player.server->delay(0);
        player.waits(12);
    };
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_FRIEND);
    player.waits(1);
    loseConnectionAfter("收體力");
    EXPECT_TRUE(player.sees("已收")) << player.reads();
    player.goesBack().opens(MAIL_VIEW).waits(1);
    EXPECT_TRUE(player.sees("歡迎加入旅團"));
    loseConnectionAfter("全部領取");
    player.taps("已讀").waits(1).taps("未讀").waits(1);
    EXPECT_FALSE(player.sees("歡迎加入旅團")) << player.reads();
}

/// After a year mails without prizes are deleted, those with prizes are kept.
TEST(Mail, KeepsPrizesForAYear)
{
    Player player({.level = 30});
    player.changes([](server::Player& role) {
        server::sendMail(role, {.entry = GUILD_POSITION_MAIL, .arguments = {"左|右", "2"}});
        server::Mail mail{.entry = ARENA_RANKING_MAIL, .arguments = {"7"}};
        *mail.prizes.Add() = makePrize(ITEM_DIAMOND_ENTRY, 50);
        server::sendMail(role, mail);
    });
    player.opens(MAIL_VIEW).waits(1).taps("公會職位").waits(.5);
    EXPECT_TRUE(player.sees("公會「左｜右」請你擔任副會長")) << player.reads();
    int64_t before = player.owns(ITEM_DIAMOND_ENTRY);
    player.goesBack().server->setTime(player.server->now() + 365 * vz::DAY);
    player.waits(15).taps("確定").opens(MAIL_VIEW).waits(1).taps("競技場排名獎勵").waits(.5);
    EXPECT_FALSE(player.sees("公會職位"));
    player.tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), before + 50) << player.reads();
}

TEST(Mail, KeepsPrizesThatExceedALimit)
{
    constexpr int64_t MAXIMUM = 300;
    Player player({.has = {{ITEM_VITALITY_ENTRY, MAXIMUM - 10}}});
    auto hasDot = [] { return app.roleModel->getRedPointState(FUNCTION_EMAIL) > 0; };
    player.changes([](server::Player& role) {
        role.state.change<save::Letters>().clear_unread(); // the welcome mail
        server::Mail mail{.entry = OPERATORS_MAIL, .arguments = {"喝水"}, .subject = "補給"};
        *mail.prizes.Add() = makePrize(ITEM_VITALITY_ENTRY, 60);
        server::sendMail(role, mail);
    });
    player.opens(MAIL_VIEW).waits(1).taps("補給").waits(.5).tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_TRUE(player.sees("活力已經裝滿了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), MAXIMUM - 10);
    EXPECT_FALSE(hasDot()) << "the player can't take it yet";
    player.changes([](server::Player& role) { role.pay({{ITEM_VITALITY_ENTRY, 200}}); });
    EXPECT_TRUE(hasDot());
    player.waits(3).tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), MAXIMUM - 10 - 200 + 60);
}

TEST(Mail, OmitsPrizesThatNoLongerExist)
{
    constexpr int64_t GONE = 99999;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 20});
    player.changes([](server::Player& role) {
        server::Prizes prizes;
        for (int64_t kind : {TYPE_ITEM, TYPE_HERO, TYPE_ARTIFACT, TYPE_SPRITE, TYPE_DRAGON_CRYSTAL})
            *prizes.Add() = makePrize(GONE, 1, kind);
        *prizes.Add() = makePrize(ITEM_DIAMOND_ENTRY, 7);
        auto& mails = *role.state.change<save::Letters>().mutable_unread();
        mails.Clear();
        server::sendMail(role, {.entry = 1, .prizes = prizes});
    });
    player.opens(MAIL_VIEW).taps("領取").waits(1);
    EXPECT_FALSE(player.sees(std::to_string(GONE))) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 7);
    EXPECT_TRUE(app.roleModel->getAllArtifacts().empty());
}

TEST(Mail, FillsItsTemplates)
{
    Player player;
    msg::ClientMail mail;
    auto body = [&mail](int64_t entry, const char* arguments) {
        mail.set_entry(entry);
        mail.set_body(arguments);
        return MailModelNew::getShowText(mail).body;
    };
    EXPECT_THAT(body(165, "15"), testing::HasSubstr("1.5"));
    EXPECT_THAT(body(166, "3|20"), testing::HasSubstr("×20"));
    EXPECT_THAT(body(204, "他說\"你好\""), testing::HasSubstr("\\\"你好\\\"")) << "quotes must be escaped";
    EXPECT_THAT(body(81, "翻翻樂"), testing::HasSubstr("「翻翻樂」")) << "operators may name modes without a text id";
    EXPECT_THAT(body(81, "520"), testing::HasSubstr("「520」"));
    EXPECT_EQ(body(99999, "x"), "");
}

TEST(Marquee, SumsUpPrizesAndIsHiddenAtLowLevels)
{
    Player player({.level = 5});
    std::vector<MarqueeLine> lines;
    vz::Node listener;
    listener.listen(app.events, MARQUEE_LINE, [&](const MarqueeLine& line) { lines.push_back(line); });
    msg::NoticeNotify notify;
    auto& wheel = *notify.add_notices();
    wheel.set_entry(NOTICE_TURNTABLE);
    for (auto argument : {"小滿", "3|2", "1|1", "3|3", "999999|1"}) // who, then items and their amounts
        wheel.add_args(argument);
    notify.add_notices()->set_entry(NOTICE_ENTRY_GM);
    notify.mutable_notices(1)->add_args("今晚維修");
    player.role().send(notify);
    player.waits(.5);
    EXPECT_TRUE(lines.empty());

    player.changes([](server::Player& role) { role.changeInfo().set_level(6); });
    player.role().send(notify);
    player.waits(.5);
    ASSERT_EQ(lines.size(), 2);
    EXPECT_THAT(lines[0].text, testing::AllOf(testing::HasSubstr("×5"), testing::Not(testing::HasSubstr("999999"))));
    EXPECT_TRUE(lines[0].flips);
    EXPECT_EQ(lines[1].text, "今晚維修");
    EXPECT_FALSE(lines[1].flips);
}

/// Rare heroes are announced, but not to the player himself while he draws.
TEST(Marquee, AnnouncesRareHeroes)
{
    Player player({.level = 30});
    std::vector<std::string> lines;
    vz::Node listener;
    listener.listen(app.events, MARQUEE_LINE, [&](const MarqueeLine& line) { lines.push_back(line.text); });
    auto announcements = [&](server::Player& who, int64_t quality) {
        msg::HeroRecord hero;
        hero.set_entry(HERO_ENTRY_BRENO);
        hero.set_quality(quality);
        server::announceHero(who, NOTICE_ENTRY_GET_HERO, hero);
        player.waits(.5);
        return std::exchange(lines, {}).size();
    };
    auto& other = bot(player, 3);
    EXPECT_EQ(announcements(other, 2), 0);
    EXPECT_EQ(announcements(other, 3), 1);
    EXPECT_EQ(announcements(player.role(), 3), 1);
    player.opens(RECRUIT_VIEW, 0);
    EXPECT_EQ(announcements(player.role(), 3), 0);
    EXPECT_EQ(announcements(other, 3), 1);
    player.opens(TIMED_HERO_VIEW).waits(1).goesBack().waits(1);
    EXPECT_EQ(announcements(player.role(), 3), 0) << "nor after returning to the screen";
}

TEST(Marquee, WaitsWhileADialogIsOpen)
{
    Player player({.level = 20});
    app.events.dispatch(MARQUEE_LINE, {.text = "今晚維修", .priority = 1, .flips = true});
    EXPECT_TRUE(player.waits(.5).sees("今晚維修"));
    EXPECT_FALSE(player.opensPanel(BUY_ENERGY_DIALOG, {}).waits(10).sees("今晚維修")) << player.reads();
    EXPECT_TRUE(player.tapsPicture("ui/close").waits(.5).sees("今晚維修")) << player.reads();
    EXPECT_FALSE(player.waits(10).sees("今晚維修"));
}

/// The store leaves no free space for the news; the town does.
TEST(Marquee, WaitsForFreeSpace)
{
    Player player({.level = 20});
    player.opens(STORE_VIEW, 0);
    app.events.dispatch(MARQUEE_LINE, {.text = "蒼嵐來了", .priority = 1, .flips = true});
    app.events.dispatch(MARQUEE_LINE, {.text = "今晚維修", .priority = 1});
    EXPECT_FALSE(player.waits(8).sees("蒼嵐來了")) << player.reads();
    EXPECT_FALSE(player.sees("今晚維修"));
    player.waitsFor([&] { return player.sees("今晚維修"); }); // announcements of operators wait only a short time
    EXPECT_FALSE(player.sees("蒼嵐來了"));
    player.goesBack().waitsFor([&] { return player.sees("蒼嵐來了"); });
    player.opens(STORE_VIEW, 0);
    EXPECT_FALSE(player.sees("蒼嵐來了"));
    player.waits(150).goesBack();
    EXPECT_FALSE(player.waits(2).sees("蒼嵐來了")) << "outdated news must be dropped";
}

/// Whether the news avoid the picture, or wait.
static bool newsAvoid(Player& player, const char* picture)
{
    auto place = horizontalRange(*app.scene, picture);
    if (!place)
        throw std::runtime_error(std::string("can't find the picture ") + picture);
    app.events.dispatch(MARQUEE_LINE, {.text = "蒼嵐來了", .priority = 4, .flips = true});
    player.waits(5);
    auto strip = horizontalRange(*app.scene->getLayerPop(), "ui/ribbon_toast");
    return !player.sees("蒼嵐來了") || (strip && !strip->overlaps(*place));
}

/// The news give way to a text that stays below them, not to one that only moves past.
TEST(Marquee, GivesWayToFixedTexts)
{
    for (bool isFixed : {false, true}) {
        Player player({.level = 20});
        app.events.dispatch(MARQUEE_LINE, {.text = "蒼嵐來了", .priority = 4, .flips = true});
        player.waits(.5);
        auto strip = horizontalRange(*app.scene->getLayerPop(), "ui/ribbon_toast");
        ASSERT_TRUE(strip);
        constexpr float UNDER_THE_HEADER = 105;
        vz::Vec2 middle{(strip->from + strip->to) / 2, app.scene->size.h - UNDER_THE_HEADER};
        auto name = app.scene->getTopView()->add<vz::Label>({.at = middle}, "夜行的貓");
        if (!isFixed)
            name->run(vz::moveBy({100, 0}, 2));
        player.waits(1.5);
        EXPECT_NE(player.sees("蒼嵐來了"), isFixed);
    }
}

/// The picture of the player's rank must not be covered.
TEST(Marquee, AvoidsTheLaddersRank)
{
    Player player({.level = 60});
    player.opens(LADDER_PVP_VIEW).waits(1);
    EXPECT_TRUE(newsAvoid(player, "ui/res_league_"));
}

/// The title of a victory is as wide as the news.
TEST(Marquee, AvoidsTheTitleOfAResult)
{
    Player player({.level = 40});
    setTeam(player, OUR_HEROES);
    jumpTo("jumpToArena");
    player.waits(2).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(4);
    EXPECT_TRUE(newsAvoid(player, "image/common/other/battle_success_new.png"));
}

TEST(Feedback, AcceptsAPostAndOneVote)
{
    Player player({.level = 20});
    player.opens(HELPER_VIEW).waits(1).taps("希望市集").waits(1);
    player.taps("贊成").waits(1);
    auto& post = player.server->state.get<save::Feedback>().posts(0);
    EXPECT_EQ(post.voters_size(), 1);
    player.taps("反對").waits(1);
    EXPECT_EQ(post.voters_size(), 1);

    player.goesBack().waits(1).taps("寫意見").waits(1).taps("送出").waits(.5);
    EXPECT_TRUE(player.sees("還沒寫呢")) << player.reads();
    player.taps("遇到什麼問題").types("50% & a=b+c #1").taps("送出").waits(1);
    player.taps("我的意見").waits(1);
    EXPECT_TRUE(player.sees("50% & a=b+c #1"));
}

TEST(Feedback, KeepsWhatThePlayerHasWrittenUntilHeSendsIt)
{
    Player player({.level = 20});
    player.opens(HELPER_VIEW).waits(1).taps("寫意見").waits(1);
    player.taps("遇到什麼問題").types("我常常被孩子叫走").tapsPicture("ui/close").waits(1);
    player.taps("寫意見").waits(1);
    EXPECT_TRUE(player.sees("我常常被孩子叫走"));
    player.taps("送出").waits(2).taps("寫意見").waits(1);
    EXPECT_TRUE(player.sees("遇到什麼問題"));
}

TEST(Feedback, AttachesOnlyPicturesThatWereAccepted)
{
    Player player({.level = 20});
    player.opens(HELPER_VIEW).waits(1).taps("寫意見").waits(1);
    notice("1", "small.png", "");
    auto& folder = vz::Files::get().writable();
    auto small = *folder.path("package/noticePic/small.png"), large = *folder.path("large.png");
    vz::writeFile(large, *vz::readFile(small) + std::string(2'000'000, 'x'));
    auto isShown = [](const std::string& file) {
        return app.scene->find([&](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->path() == file;
        }) != nullptr;
    };
    for (auto& file : {large, small}) {
        app.events.dispatch(FILE_DROPPED, file);
        player.waits(1);
        EXPECT_EQ(player.sees("這張圖片收不下"), file == large);
        player.waits(4);
    }
    EXPECT_TRUE(isShown(small));
    EXPECT_FALSE(isShown(large));
}

TEST(Notices, ShowOnlyRelevantOnesInOrder)
{
    Player player({.level = 20, .prepare = [](server::Player& role) { role.changeInfo().set_vip(1); }});
    auto recharge = "function:" + std::to_string(FUNCTION_RECHARGE);
    app.noticeModel->noticeUpdate({notice("10", "b.png", "url:x"), notice("2", "a.png", "function:12"),
                                   notice("1", "c.png", recharge), notice("3", "../d.png", "url:x")});
    player.opens(HELPER_VIEW).waits(1);
    app.scene->popView();
    player.waits(2);
    EXPECT_TRUE(player.sees("前往")) << "no offers for paying players; sorted by number";
    player.tapsPicture("ui/close").waits(1);
    EXPECT_TRUE(player.sees("查看")) << app.noticeModel->getNoticeData().id() << app.scene->getTopViewName();
    player.taps("查看").waits(1);
    EXPECT_TRUE(app.noticeModel->getNoticeData().id().empty()) << "a picture's path must not leave the folder";
}

TEST(Notices, WaitForTheIntroductionOfNewFunctions)
{
    Player player({.level = 10});
    player.opens(HELPER_VIEW);
    app.noticeModel->noticeUpdate({notice("1", "a.png", "url:x")});
    player.changes([](server::Player& role) { role.changeInfo().set_level(11); }).waits(1).taps("點一下畫面繼續");
    player.waitsFor([&] { return player.sees("新功能開啟"); });
    player.waitsFor([&] { return player.sees("查看") || !player.sees("新功能開啟"); });
    EXPECT_FALSE(player.sees("查看"));
    player.waits(4);
    EXPECT_TRUE(player.sees("查看")) << player.reads();
}

/// The server provides the list and the pictures. The picture of the second day promises a hero.
TEST(Notices, LoadFromTheServer)
{
    constexpr int64_t ARCHER = 3021;
    for (bool hasHer : {false, true}) {
        Player player({.level = 20, .prepare = [hasHer](server::Player& role) {
                           role.changeInfo().set_created(role.info().created() - 24 * server::HOUR);
                           if (hasHer)
                               role.addHero(ARCHER);
                       }});
        player.waits(3);
        EXPECT_EQ(player.sees("前往"), !hasHer) << player.reads();
    }
}
