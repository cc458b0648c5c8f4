/*
 * Tests features through the client's models and what is left of their screens, with a simulated
 * player and server. Most tests give the player exactly what an action needs, send the request by
 * a tap or a model's method, let time pass for the answer, and then compare belongings, records
 * and screen. The pauses matter: without them the answer hasn't arrived. The chat tests put a
 * recording fake in place of the outside service and call its callbacks themselves.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/bag.h"
#include "app/manager/screens/guild.h"
#include "app/manager/screens/practice.h"
#include "app/manager/screens/rankings.h"
#include "app/models/RoleModel.h"
#include "app/models/chat/ChatUI.h"
#include "app/models/chat/lines.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/models/older/OldChatModel.h"
#include "app/rules/friends.h"
#include "app/rules/practice.h"
#include "player.h"
#include "save/save.pb.h"
#include "server/fights.h"
#include "server/mail.h"
#include "vz/Clock.h"
#include <gmock/gmock.h>

// Older features that nothing in the game opens any more. Servers and saved files may still need them.

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

constexpr int64_t HERO = 3011, RUNE_ITEM = 26011, PAPER = 26005, POTION = 102;
// The following tabs count on from 2, so SPELLS is 3 and MAGIC is 4.
enum PracticeTab : int { TRAINING = 2, SPELLS, MAGIC };

// A player of level 50 with the given belongings and one prepared hero. The fixed seed makes the
// random attributes the same in each run.
Player::Options trainedHero(std::vector<server::Price> has)
{
    return {.has = std::move(has),
            .level = 50,
            .prepare =
                [](server::Player& role) {
                    role.changeHero(HERO)->set_level(40);
                    role.changeHero(HERO)->set_grade(4);
                },
            .world = {.isDevelopment = true, .seed = 7}};
}

// Null while the hero's first place is empty. It is asked for again after each change instead of
// being kept.
const msg::RuneRecord* equippedRune(const SlayersModel& model)
{
    return model.getRune(HERO, 0);
}

// The strength as the client knows it, so it changes only after the server's answer has come.
int64_t ability()
{
    return app.roleModel->getHeroByHeroEntry(HERO)->ability();
}

// The same words are tapped twice, as one tap isn't enough to embed the rune. The player must own
// a rune.
Player& embedRune(Player& player)
{
    return player.opens(PRACTICE_VIEW, {.hero_entry = HERO}).taps("鑲嵌").waits(1).taps("鑲嵌").waits(1);
}

}

// Follows one rune from the bag to the hero, back to the bag and into star stones, and checks the
// hero's strength on the way.
TEST(Runes, CanBeEmbeddedRemovedAndDecomposed)
{
    // The star stones are listed with 0, so that the amount at the end is just what the rune has
    // brought.
    Player player(trainedHero({{RUNE_ITEM, 2}, {ITEM_STAR_STONE_ENTRY, 0}}));
    int64_t before = ability();
    SlayersModel model;
    embedRune(player);
    EXPECT_EQ(player.owns(RUNE_ITEM), 1);
    ASSERT_TRUE(equippedRune(model));
    EXPECT_EQ(equippedRune(model)->attr_class_size(), RUNE_ATTRIBUTES);
    EXPECT_GT(ability(), before);

    player.taps("取下").waits(1);
    EXPECT_FALSE(equippedRune(model));
    // Exactly the old strength, so nothing of the rune's bonus may stay behind.
    EXPECT_EQ(ability(), before);

    // After a restart the client knows nothing of the earlier steps, and must show the rune from
    // what the server has saved.
    player.restartsGame().signsIn().opens(BAG_VIEW, ITEM_TAG_RUNES).taps("分解").waits(1).taps("確定").waits(2);
    EXPECT_EQ(player.owns(ITEM_STAR_STONE_ENTRY), runeInfo(RUNE_ITEM)->star_stone());
    EXPECT_TRUE(app.roleModel->getRunes().empty());
}

// A redrawn rune waits for a decision, and until then the old one stays in place. Both answers are
// tried on the same rune.
TEST(Runes, CanBeRerolledExceptLockedAttributes)
{
    Player player(trainedHero({{RUNE_ITEM, 1}, {PAPER, 100}}));
    SlayersModel model;
    embedRune(player);
    // Pairs of kind and value, so a comparison notices a change of either.
    auto attributes = [](const msg::RuneRecord& rune) {
        std::vector<std::pair<int64_t, int64_t>> all;
        for (int i = 0; i < rune.attr_class_size(); i++)
            all.emplace_back(rune.attr_class(i), rune.attr_value(i));
        return all;
    };
    auto first = attributes(*equippedRune(model));
    auto rerolled = [&] { return model.getRedrawnRune(equippedRune(model)->id()); };
    // Refusing comes first, because the second round still needs the original attributes for its
    // comparison.
    for (bool accepts : {false, true}) {
        int64_t paper = player.owns(PAPER);
        // The bits choose what is locked: 0b101 sets bits 0 and 2, so attributes 0 and 2 must
        // stay.
        model.runeRefreshReq(equippedRune(model)->id(), 0b101, false);
        player.waits(1);
        // With two locks the price is three times the basic one. If that were 2, the paper would
        // go from 100 to 94, and to 88 in the second round.
        EXPECT_EQ(player.owns(PAPER), paper - 3 * redrawingPrice(0, false).amount) << "two attributes are locked";
        ASSERT_TRUE(rerolled());
        auto next = attributes(*rerolled());
        EXPECT_EQ(next[0], first[0]);
        EXPECT_EQ(next[2], first[2]);
        model.runeRefreshConfirmReq(equippedRune(model)->id(), accepts);
        player.waits(1);
        EXPECT_FALSE(rerolled());
        // The answer decides which attributes the hero has now, and either way no redrawn rune is
        // left waiting.
        EXPECT_EQ(attributes(*equippedRune(model)), accepts ? next : first);
        EXPECT_EQ(model.getRuneAbility(HERO), strengthOf(bonusesOf(*equippedRune(model))));
    }
    // Four bits lock attributes 0 to 3, which leaves nothing to draw.
    model.runeRefreshReq(equippedRune(model)->id(), 0b1111, false);
    player.waits(1);
    EXPECT_FALSE(rerolled()) << "all attributes are locked";
}

TEST(Runes, AreShownWithMissingFields)
{
    Player player(trainedHero({{RUNE_ITEM, 1}}));
    embedRune(player).taps("取下").waits(1);
    // A copy, so only the message lacks the star and the server's own record stays complete.
    auto locationUpdates = player.role().state.get<msg::PracticeQueryRes>();
    locationUpdates.mutable_runes(0)->clear_star();
    player.role().send(locationUpdates);
    player.waits(1).opens(BAG_VIEW, ITEM_TAG_RUNES);
    EXPECT_TRUE(player.sees("分解")) << player.reads();
}

// Trains once through the model and refuses, then once through the screen and accepts.
TEST(Training, IsAppliedOnlyAfterConfirmation)
{
    Player player(trainedHero({{ITEM_DIAMOND_ENTRY, 1000}, {ITEM_FOSTER_ENTRY, 10}}));
    int64_t before = ability();
    SlayersModel model;
    auto train = [&] {
        model.heroTrainReq(HERO, 3, 10); // a kind of training that only improves
        player.waits(1);
    };
    train();
    // Ten trainings cost 100 diamonds together, and they are paid even if the result is refused.
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 900);
    // The result waits beside the hero: its strength can be compared, but the hero doesn't have it
    // yet.
    EXPECT_GT(model.getPendingAbility(), before);
    EXPECT_EQ(ability(), before);
    model.heroTrainConfirmReq(HERO, false);
    player.waits(1);
    EXPECT_EQ(ability(), before);

    player.opens(PRACTICE_VIEW, {.hero_entry = HERO, .tab = TRAINING}).waits(1).taps("培養十次").waits(1);
    // Fetches the hero's record at each call, so the checks at the end see what the confirmation
    // has changed.
    auto practice = [&]() -> auto&
    {
        return player.role().state.get<msg::PracticeQueryRes>().heroes(0);
    };
    // Copied before the confirmation, which empties the list.
    std::vector<int64_t> tried(practice().trying().begin(), practice().trying().end());
    ASSERT_EQ(tried.size(), TRAINED_ATTRIBUTES);
    // Leaving the tab with an undecided result brings up the question, and saying yes keeps the
    // training.
    player.taps("技能").waits(1);
    EXPECT_TRUE(player.sees("要留下來嗎"));
    player.taps("確定").waits(1);
    EXPECT_THAT(practice().trained(), ElementsAreArray(tried));
    EXPECT_TRUE(practice().trying().empty());
}

// Trains a spell with the only point and looks for the new level in the team that the server puts
// together.
TEST(SpellLevels, CostAPointAndCountInFights)
{
    Player player(trainedHero({{ITEM_SPELL_POINT_ENTRY, 1}, {ITEM_GOLD_ENTRY, 100'000}}));
    // The sum over all spells of the first unit, so it doesn't matter which spell the button
    // trains.
    auto levels = [&] {
        int64_t sum = 0;
        auto team = server::teamOf(player.role(), 0);
        for (auto& spell : team.units(0).spells())
            sum += spell.level();
        return sum;
    };
    int64_t before = levels();
    player.opens(PRACTICE_VIEW, {.hero_entry = HERO, .tab = SPELLS}).waits(1).taps("練一級").waits(1);
    EXPECT_EQ(player.owns(ITEM_SPELL_POINT_ENTRY), 0);
    EXPECT_EQ(levels(), before + 1);
    EXPECT_TRUE(player.sees("多練了1級"));
}

// Raises a hero's magic with potions and then with diamonds, which must pay only for what the
// potions haven't covered.
TEST(Spirit, ChargesOnlyTheMissingExperience)
{
    Player player(trainedHero({{ITEM_DIAMOND_ENTRY, 100'000}, {POTION, 3}, {ITEM_GOLD_ENTRY, 100'000}}));
    auto rows = app.configUtils->getTable<table::MagicLevelupInfo>();
    msg::HeroMagic magic;
    magic.set_level(7);
    magic.set_exp(50);
    // Three steps lead from level 7 to 10, and the step from level n stands in row n - 1. If they
    // took 100, 200 and 300, the 50 already there would leave 550.
    EXPECT_EQ(magicExpToLevel(1, magic, 10), rows[6].exp(1) + rows[7].exp(1) + rows[8].exp(1) - 50);

    SlayersModel model;
    // Feeds three potions and names no level to reach.
    model.heroMagicLevelupReq(HERO, 0, 0, {POTION}, {3});
    player.waits(1);
    auto& practice = model.getPractice(HERO);
    int64_t fed = 3 * magicExpOfItem(POTION);
    ASSERT_EQ(practice.magics_size(), 1);
    EXPECT_EQ(practice.magics(0).exp(), fed);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 100'000 - magicGoldCost(fed));

    // Two steps lead from level 1 to 3. If they took 100 and 200 and the potions had given 60,
    // diamonds would be charged for 240.
    int64_t price = magicDiamondCost(rows[0].exp(0) + rows[1].exp(0) - fed);
    player.opens(PRACTICE_VIEW, {.hero_entry = HERO, .tab = MAGIC}).waits(1).taps("用鑽石喚醒").waits(1);
    // One tap on the plus raises the goal to level 3, which the check below confirms.
    player.tapsPicture("row_step_plus").tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100'000 - price);
    EXPECT_EQ(player.role().state.get<msg::PracticeQueryRes>().heroes(0).magics(0).level(), 3);
    // A refused request must not cost anything, so the diamonds are compared with the same amount
    // as before.
    model.heroMagicLevelupReq(HERO, 3, 5); // needs a higher quality of the hero
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100'000 - price);
}

// The dialog is opened on top of the bag, and following its advice must lead back there.
TEST(StoneSources, OpenTheTabOfTheBag)
{
    constexpr int64_t CONSTELLATION = 105000, GEM = 40101;
    Player player({.has = {{CONSTELLATION, 2}, {GEM, 3}}, .level = 60});
    player.opens(BAG_VIEW, ITEM_TAG_FUSHI).opensPanel(STONE_GET_PATH_DIALOG, "");
    EXPECT_TRUE(player.sees("星石從哪裡來"));
    player.taps("分解用不到的星座").taps("前往").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), BAG_VIEW.name);
}

TEST(ResourceRanking, OpensTheGivenTab)
{
    Player player({.level = 40});
    struct
    {
        ResRankParam param;
        // The cases cover no choice, a place, an id, an unknown id, which falls back to the first
        // tab, and a place beyond the last, which opens none.
        int64_t name; // the tab that is open; 0: none
    } const CASES[] = {
        {{}, 1}, {{.selectIndex = 3}, 3}, {{.selectId = 2}, 2}, {{.selectId = 9}, 1}, {{.selectIndex = 7}, 0}};
    for (auto& [param, tab] : CASES) {
        player.opens(RES_RANK_VIEW, param).waits(1);
        // The player stands in the rankings himself, so his name shows that a list is open.
        EXPECT_EQ(player.sees(player.role().info().nickname()), tab != 0) << tab;
        // Closed again, so that the next case can't be answered by this one's list.
        app.scene->popView();
        player.waits(1);
    }
}

// --- mail

TEST(OldMail, MarksMailsAsReadOnlyWhenAsked)
{
    // The mail goes through the stages of being fetched, opened and marked, and only the last
    // changes its status.
    Player player({.level = 20});
    player.changes(
        [](server::Player& role) { server::sendMail(role, {.entry = 1, .arguments = {"亮了"}, .subject = "燈"}); });
    MailModel model;
    model.QueryMailReq();
    player.waits(1);
    ASSERT_FALSE(model.unread_mails().empty());
    // A copy, so it stays valid when the model moves the mail, and changing its entry below leaves
    // the model alone.
    auto mail = model.unread_mails().back();
    model.ReadOneMailReq(mail.id());
    player.waits(1);
    // Asking for the mail's content isn't enough to mark it as read.
    EXPECT_EQ(model.StatsNow(mail.id()), MailModel::Unread);
    model.ChangeStats(mail.id());
    EXPECT_EQ(model.StatsNow(mail.id()), MailModel::Read);
    EXPECT_EQ(model.read_mails().back().id(), mail.id());
    // An unknown number gives a status of its own and no index, instead of an error.
    EXPECT_EQ(model.StatsNow(-1), MailModel::Nowhere);
    EXPECT_FALSE(model.GetMailIndexById(-1));
    mail.set_entry(0);
    EXPECT_FALSE(MailModel::ChangeValue(mail).model);
}

// --- chat through an external service

namespace {

/// Records its calls, and lets a test send messages as other users.
struct Service : vz::InstantMessages
{
    // Lives outside the service, because the chat model takes the service over. It must be
    // declared before the model, so that it is still there when the model ends.
    struct Log
    {
        Calls calls;
        std::vector<std::string> pulled, sent;
    };
    explicit Service(Log& log) : log(log) {}
    // Keeps the callbacks without answering, so the test decides when and with which code the
    // service starts.
    void init(const Options&, Calls calls) override { log.calls = std::move(calls); }
    void pullPublicMessage(const Group& group, int) override { log.pulled.push_back(group.type); }
    void pullPrivateMessage(int) override {}
    void sendPublicMessage(const Group&, const std::string&, const std::string& content) override
    {
        log.sent.push_back(content);
    }
    void sendPrivateMessage(int64_t, const std::string&, const std::string&, const std::string&) override {}
    Messages getPrivateMessage(int64_t) const override { return {}; }
    Log& log;
};

}

// Nothing can be sent or fetched until the service reports "00"; another code leaves the chat
// closed.
TEST(OldChat, SendsAfterSigningInAndKeepsThirtyMessages)
{
    Player player({.level = 20});
    Service::Log log;
    OldChatModel chat(std::make_unique<Service>(log));
    EXPECT_FALSE(chat.sendPublickMessage("world", "txt", "太早"));
    log.calls.onInit("07");
    EXPECT_TRUE(log.pulled.empty());
    log.calls.onInit("00");
    EXPECT_THAT(log.pulled, ElementsAre("world", "guild", "system"));
    // The messages "0" to "29" and the player's own make 31. One too many, so "0" is dropped and
    // "1" is the oldest.
    for (int i = 0; i < 30; i++)
        log.calls.onRecvPublicMessage("world", {.content = std::to_string(i), .rid = 5});
    EXPECT_TRUE(chat.sendPublickMessage("world", "txt", "我"));
    EXPECT_EQ(chat.getMessageByType("world").size(), 30);
    EXPECT_EQ(chat.getMessageByType("world").front().content, "1");

    chat.shareFightReport({.isWin = true, .results = {"7", "9"}, .levelEntry = 3, .name = "阿木"});
    auto report = OldChatModel::getRichDataByStr(log.sent.back());
    ASSERT_TRUE(report.action);
    EXPECT_EQ(report.action->typeNum, std::to_string(SEE_FIGHT_REPORT));
    // The reports are joined by commas, and the level follows after a bar.
    EXPECT_EQ(report.action->data, "7,9|3");
}

// Writing to a known partner again moves him to the front instead of adding him twice.
TEST(OldChat, SavesRecentPartnersNewestFirst)
{
    Player player({.level = 20});
    Service::Log log;
    OldChatModel chat(std::make_unique<Service>(log));
    int changes = 0;
    vz::Owner test;
    test.listen(chat.events, OldChatModel::FRIEND_RECENTLY_CHAT_LIST_HAVE_CHANGE_EVENT, [&] { changes++; });
    auto addPartner = [&](int64_t id, const char* name) {
        msg::FriendInfo partner;
        partner.set_owner(id);
        partner.set_district(1);
        partner.set_name(name);
        chat.addRecentlyPeopleCache(partner);
        // Time passes between the partners, so that the newest can be told from the others.
        player.waits(5);
    };
    addPartner(7, "甲");
    addPartner(8, "乙");
    addPartner(7, "換了名字");
    auto partners = chat.getRecentlyChatCache();
    ASSERT_EQ(partners.size(), 2);
    EXPECT_EQ(partners[0].name(), "甲") << "only the time is updated";
    // Three calls but two events: the partner who is already known doesn't cause one.
    EXPECT_EQ(changes, 2);
    chat.removeRecentlyForData(partners[0]);
    EXPECT_EQ(chat.getRecentlyChatCache().size(), 1);
}

namespace {

// Stands in for the chat's outside screens: it keeps what it is given, counts how often it is
// called, and starts with the code that the test has set.
struct FakeChatUi : ChatUI::Api
{
    std::string init(const ChatUI::Options&, ChatUI::GameCallbacks callbacks) override
    {
        game = std::move(callbacks);
        return code;
    }
    void setGpsInfo(const ChatUI::Options&) override { locationUpdates++; }
    void setMailInfoList(const std::vector<ChatUI::Entry>& entries) override { mails = entries; }
    void setFriendList(const std::vector<ChatUI::Entry>& entries) override { friends = entries; }
    void publicView(ChatUI::Action) override {}
    void privateView(ChatUI::Action) override { opened++; }

    std::string code = "00";
    // The way back into the game, by which the test acts like a user of the chat.
    ChatUI::GameCallbacks game;
    std::vector<ChatUI::Entry> mails, friends;
    int locationUpdates = 0, opened = 0;
};

}

// First without any chat screens, then with some that fail to start, and finally with working
// ones.
TEST(ChatKit, ReceivesMailsAndFriends)
{
    Player player({.level = 20});
    // Without a maker of screens, opening the chat must show a message to the player instead of
    // failing.
    ChatUI none;
    none.setOpt({});
    none.chatView(ChatUI::Action::Open);
    player.waits(.5);
    EXPECT_TRUE(player.sees("沒有聊天畫面"));

    player.changes([](server::Player& role) {
        server::sendMail(role, {.entry = 1, .arguments = {"亮了"}, .subject = "燈"});
        auto& people = *role.state.change<save::Friends>().mutable_people();
        // One bot becomes a friend, so the list that arrives later must have a single entry.
        people[role.server.bots.all()[0]->info().id()].set_status(Relation::Friend);
    });
    auto fake = std::make_shared<FakeChatUi>();
    // The pointer is shared, so the test can still look into the fake while the chat is using it.
    ChatUI chat([&] { return fake; });
    // Any start with a code other than "00" has failed, and the chat must not be opened then.
    fake->code = "31";
    chat.setOpt({});
    chat.systemView(ChatUI::Action::Open);
    EXPECT_EQ(fake->opened, 0) << "the service hasn't started";
    fake->code = "00";
    // The first call starts the service again after the failure. The second finds it running and
    // only passes the location on, so the count is 1.
    chat.setOpt({});
    chat.setOpt({});
    EXPECT_EQ(fake->locationUpdates, 1);
    chat.systemView(ChatUI::Action::Open);
    player.waits(1);
    EXPECT_EQ(fake->opened, 1);
    EXPECT_EQ(fake->friends.size(), 1);
    ASSERT_FALSE(fake->mails.empty());
    std::string shownMail;
    // The chat's entries have their ids as text, so the mail's number is converted for the
    // comparison.
    chat.onMail = [&](auto& mail) { shownMail = std::to_string(mail.id()); };
    fake->game.showMailInfoView(fake->mails.back().id);
    EXPECT_EQ(shownMail, fake->mails.back().id);
}
