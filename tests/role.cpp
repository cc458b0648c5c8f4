#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/models/role/RoleState.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "server/changes.h"
#include "state.h"
#include "table/bonds.pb.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/stages.pb.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// What the server keeps of a player, and a client that has signed in to it.
struct Player
{
    server::State server;
    std::vector<std::string> errors;

    Player()
    {
        app.configs->open(vz::programFolder() + "/data");
        vz::onLog([this](auto tag, auto line) {
            if (tag == "error")
                errors.emplace_back(line);
        });
        auto& role = *server.change<msg::QueryMyselfRes>().mutable_player();
        role.set_id(77);
        role.set_district(3);
        role.set_level(10);
        role.mutable_units()->Resize(6, 0);
        server.change<msg::QueryMyselfRes>().mutable_daily_stats();
        server::setRedDot(server, proto::RED_POINT_CHANGED, proto::RED_MAIL, 1);
        for (int64_t i = 0; i < 5; i++) {
            server.change<msg::QueryMyselfRes>().add_dipper_tasks()->set_entry(i);
            auto& stage = *server.change<msg::QueryMyselfStageRes>().add_daily_stage();
            stage.set_entry(entryOf<table::DailyStageInfo>(7 * i));
            stage.set_flag(0);
        }
        signIn();
    }
    ~Player()
    {
        app.roleModel.reset();
        vz::onLog({});
    }

    void signIn() { ::signIn(server); }
    static void hear(const google::protobuf::Message& message)
    {
        app.sockets->events.dispatch(EVENT_DATA, {SOCKET_GAME, msg::MessageHead::default_instance(), message, {}});
    }
    /// Changes the state on the server, which tells the client.
    void change(const std::function<void(server::State&)>& work)
    {
        server::Transaction deed;
        work(server);
        for (auto& news : server::changes(deed, server))
            hear(*news);
    }
};

msg::NotificationDelta delta(int64_t kind, std::string flags, std::vector<int64_t> data, int64_t refer = 0)
{
    msg::NotificationDelta made;
    made.set_ident(kind);
    made.set_flags(flags);
    made.mutable_data()->Add(data.begin(), data.end());
    made.set_refer(refer);
    return made;
}

void tell(const std::vector<msg::NotificationDelta>& deltas)
{
    msg::ClientNotification notification;
    for (auto& each : deltas)
        *notification.add_notifications() = each;
    Player::hear(notification);
}

/// Some change that a feature of the server may make.
void changeSomething(server::State& state, vz::Random& random)
{
    auto number = [&](int64_t below) { return random.between(0, below - 1); };
    auto& role = state.change<msg::QueryMyselfRes>();
    auto& heroes = state.change<msg::QueryMyselfHeroRes>();
    auto& stages = state.change<msg::QueryMyselfStageRes>();
    auto& tasks = state.change<msg::QueryMyselfActivityRes>();
    auto some = [&](auto& list, auto entered) -> decltype(*list.Add()) {
        int at = static_cast<int>(number(list.size() + 1));
        if (at < list.size())
            return *list.Mutable(at);
        auto& made = *list.Add();
        entered(made, list.size());
        return made;
    };
    switch (number(18)) {
    case 0:
        role.mutable_player()->set_level(role.player().level() + 1);
        role.mutable_player()->set_xp(number(1000));
        role.mutable_player()->set_ability(number(100000));
        break;
    case 1:
        role.mutable_player_stats()->set_soul_store_free_cnt(number(9));
        role.mutable_player_stats()->set_dipper_box_stat(number(9));
        role.mutable_player_stats()->set_last_stage_entry(number(900));
        break;
    case 2:
        role.mutable_daily_stats()->set_task_score(number(200));
        role.mutable_daily_stats()->set_buy_power_times(number(9));
        break;
    case 3:
        some(*role.mutable_inventory(), [](auto& item, int64_t n) {
            constexpr int64_t ITEMS[] = {ITEM_GOLD_ENTRY, ITEM_ENERGY_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_VITALITY_ENTRY};
            item.set_entry(ITEMS[n % 4]);
        }).set_amount(number(5000));
        break;
    case 4: {
        auto& hero = some(*heroes.mutable_heroes(), [](auto& made, int64_t n) {
            made.set_entry(entryOf<table::HeroInfo>(n));
            made.set_quality(1);
            for (auto& row : app.configUtils->getFetterInfoByHeroEntry(made.entry())) {
                auto& bond = *made.add_fetters();
                bond.set_entry(row.entry()), bond.set_hero(made.entry()), bond.set_level(0), bond.set_status(0);
                bond.mutable_conds()->Resize(3, 0), bond.mutable_actives()->Resize(3, 0);
            }
            made.mutable_spells()->Resize(3, 5);
            made.mutable_star_items()->Resize(4, 0);
            made.set_normal_attack_spell(1), made.set_aureole(0);
            made.set_level(1), made.set_grade(0), made.set_star(0), made.set_star_level(0), made.set_xp(0);
            made.set_ability(0), made.set_friendship(0), made.set_advance_exp(0), made.set_advance_level(0);
            for (int place = 0; place < 4; place++) {
                auto equip = made.add_equips();
                equip->set_position(place);
                equip->set_quality(10), equip->set_exp(0), equip->set_level(0), equip->set_awaken_level(0);
            }
        });
        hero.set_level(hero.level() + 1);
        hero.set_star(number(9));
        hero.set_star_items(static_cast<int>(number(4)), number(99));
        hero.set_spells(static_cast<int>(number(3)), number(99));
        hero.mutable_equips(static_cast<int>(number(4)))->set_level(number(99));
        break;
    }
    case 5: {
        auto& list = *heroes.mutable_artifacts();
        if (list.size() > 5 && number(2)) {
            list.DeleteSubrange(static_cast<int>(number(list.size())), 1);
            break;
        }
        auto& artifact = some(list, [&](auto& made, int64_t) {
            made.set_id(random.between(1, 1000000));
            made.set_entry(entryOf<table::ArtifactInfo>(number(100))), made.set_exp(0), made.set_refine_part(0),
                made.set_refine_level(0);
            made.mutable_gemstone()->Resize(5, 0);
        });
        artifact.set_hero_entry(number(3) ? entryOf<table::HeroInfo>(number(3)) : 0);
        artifact.set_position(artifact.hero_entry() ? number(2) : 0);
        artifact.set_level(number(30));
        break;
    }
    case 6: {
        auto& sprite = some(*heroes.mutable_element_sprite(), [](auto& made, int64_t n) {
            made.set_id(n), made.set_entry(5), made.mutable_holes()->Resize(8, 0);
        });
        sprite.set_hero_entry(number(4) ? entryOf<table::HeroInfo>(number(4)) : 0);
        sprite.set_level(number(100));
        break;
    }
    case 7: {
        auto& jewel = some(*heroes.mutable_element_jewel(),
                           [](auto& made, int64_t n) { made.set_id(n), made.set_entry(8), made.set_hero_entry(0); });
        jewel.set_sprite_id(number(5)), jewel.set_position(number(8)), jewel.set_exp(number(500));
        break;
    }
    case 8: {
        auto& crystal = some(*heroes.mutable_dragon_crystal(), [](auto& made, int64_t n) {
            made.set_id(n), made.set_entry(2), made.set_star_exp(0), made.set_star_level(0), made.set_level_exp(0);
        });
        crystal.set_position(number(4)), crystal.set_level(number(50));
        break;
    }
    case 9: {
        auto& stage = some(*stages.mutable_stages(), [](auto& made, int64_t n) { made.set_entry(n); });
        stage.set_star(number(4)), stage.set_reset_cnt(number(3)), stage.set_rest_cnt(number(5));
        break;
    }
    case 10: {
        auto& task = some(*tasks.mutable_tasks(), [](auto& made, int64_t n) { made.set_entry(n); });
        task.set_status(1 + number(3)), task.set_progress(number(50));
        break;
    }
    case 11: {
        auto& task = some(*tasks.mutable_carnival(), [](auto& made, int64_t n) { made.set_carnival_entry(n); });
        task.set_stats(1 + number(3)), task.set_progress(number(50));
        break;
    }
    case 12:
        for (auto& hero : *heroes.mutable_heroes())
            for (auto& bond : *hero.mutable_fetters())
                if (number(4) == 0) {
                    bond.set_level(number(5)), bond.set_status(number(4));
                    bond.set_conds(static_cast<int>(number(3)), number(9));
                    bond.set_actives(static_cast<int>(number(3)), number(2));
                }
        break;
    case 13:
        role.mutable_player()->set_units(static_cast<int>(number(6)), entryOf<table::HeroInfo>(number(9)));
        break;
    case 14: {
        constexpr proto::NOTIFICATION KINDS[] = {proto::RED_POINT_CHANGED, proto::EXTRA_RED_POINT_CHANGED,
                                                 proto::CROSS_RED_POINT_CHANGED, proto::ACTIVITY_CHANGE};
        server::setRedDot(state, KINDS[number(4)], static_cast<int>(number(9)), number(3));
        break;
    }
    case 15:
        stages.mutable_daily_stage(static_cast<int>(number(5)))->set_flag(number(3));
        break;
    case 16: {
        auto& chapter = some(*stages.mutable_chapters(),
                             [](auto& made, int64_t n) { made.set_entry(n), made.mutable_award()->Resize(3, false); });
        chapter.set_stars(number(30));
        break;
    }
    case 17: {
        auto& task = *role.mutable_dipper_tasks(static_cast<int>(number(5)));
        task.set_progress(number(9)), task.set_status(number(3));
        break;
    }
    }
}

}

TEST(Role, KnowsAfterEveryChangeWhatAFreshLoginWouldTell)
{
    Player player;
    vz::Random random(7);
    for (int i = 0; i < 3000; i++) {
        player.change([&](auto& state) {
            for (int64_t changes = random.between(0, 3); changes >= 0; changes--)
                changeSomething(state, random);
        });
        if (i % 20)
            continue;
        auto told = known();
        player.signIn();
        ASSERT_EQ(told, known()) << "after change " << i;
    }
}

TEST(Role, AppliesWhatItUnderstandsOfANotification)
{
    Player player;
    player.errors.clear();
    tell({delta(99, "\x01", {5}),                                                    // an unknown kind
          delta(proto::PLAYER_CHANGED, "\xff", {31, 4}),                             // values run out
          delta(proto::HERO_CHANGED, "\x01", {2}, 4711),                             // nobody's hero
          delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 650, 0}),                 // half a pair too much
          delta(proto::PLAYER_STATS_CHANGED, std::string("\x20\x41", 2), {9, 3, 2}), // a field that nobody reads
          delta(proto::DAILY_STATS_CHANGE, std::string("\x01\x80", 2), {40, 1})});   // a field that doesn't exist
    EXPECT_EQ(app.roleModel->getRoleLevel(), 31);
    EXPECT_EQ(app.roleModel->getRoleExp(), 4);
    EXPECT_EQ(app.roleModel->getGold(), 650);
    EXPECT_EQ(app.roleModel->getRoleStats().soul_store_free_cnt(), 3);
    EXPECT_EQ(app.roleModel->getRoleStats().dipper_box_stat(), 2);
    EXPECT_EQ(app.roleModel->getDailyStats().task_score(), 40);
    EXPECT_EQ(player.errors.size(), 4u) << fmt::format("{}", fmt::join(player.errors, "\n"));
}

TEST(Role, TellsEachKindOnceAfterAllHasBeenApplied)
{
    Player player;
    std::string heard;
    vz::Owner screen;
    screen.listen(app.events, PLAYER_INFO_CHANGED, [&](const FieldValues& before) {
        heard += fmt::format("level {} -> {}, ", before.at(proto::PLAYER_LEVEL), app.roleModel->getRoleLevel());
    });
    screen.listen(app.events, ITEM_INFO_CHANGED, [&](const ItemChange& change) {
        heard += fmt::format("gold {} -> {}, ", change.amounts.at(ITEM_GOLD_ENTRY), app.roleModel->getGold());
    });
    screen.listen(app.events, RED_POINT_CHANGED, [&] { heard += "dot, "; });
    screen.listen(app.events, HERO_RED_POT_EVENT, [&] { heard += "heroes, "; });
    screen.listen(app.events, NOTIFY_DEAL_COMPLETED, [&] { heard += "done. "; });

    std::vector<msg::NotificationDelta> news = {
        delta(proto::PLAYER_CHANGED, "\x01", {11}),   delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 10}),
        delta(proto::RED_POINT_CHANGED, "\x02", {1}), delta(proto::EXTRA_RED_POINT_CHANGED, "\x01", {1}),
        delta(proto::PLAYER_CHANGED, "\x01", {12}),   delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 12})};
    tell(news);
    EXPECT_EQ(heard, "gold 10 -> 12, level 10 -> 12, dot, dot, heroes, done. ");

    // A screen that wants to hear of items only gets the last notification once more at its end.
    heard.clear();
    app.roleModel->setIgnore(true);
    tell({delta(proto::PLAYER_CHANGED, "\x01", {13})});
    tell({delta(proto::PLAYER_CHANGED, "\x01", {14}), delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 15})});
    EXPECT_EQ(heard, "gold 12 -> 15, ");
    app.roleModel->setIgnore(false);
    EXPECT_THAT(heard, HasSubstr("done. "));
}

TEST(Role, TellsOfARiseInPowerOnlyOfTheHeroWhoRose)
{
    Player player;
    int64_t weak = entryOf<table::HeroInfo>(0), strong = entryOf<table::HeroInfo>(1);
    player.change([&](server::State& server) {
        for (auto [entry, power] : {std::pair(weak, 100), {strong, 9000}}) {
            auto& hero = *server.change<msg::QueryMyselfHeroRes>().add_heroes();
            hero.set_entry(entry), hero.set_ability(power);
        }
    });
    std::vector<int64_t> risen;
    vz::Owner screen;
    screen.listen(app.events, SHOW_ABILITY_TIPS, [&](const AbilityRise& rise) { risen.push_back(rise.ability); });
    tell({delta(proto::HERO_CHANGED, "\x20", {200}, weak), delta(proto::HERO_CHANGED, "\x08", {7}, strong)});
    EXPECT_THAT(risen, ElementsAre(200));
}

TEST(Role, ShowsSpritesAsTheyWereBeforeTheLastChange)
{
    Player player;
    auto level = [](int64_t id, char level) { return delta(proto::ELEMENT_SPRITE_CHANGE, "\x15", {1, 5, level}, id); };
    auto before = [](int64_t id) { return app.roleModel->getOldElementSprites().at(id).level(); };
    tell({level(1, 10), level(2, 20)});
    tell({level(1, 11), level(2, 21), level(1, 12)});
    EXPECT_EQ(before(1), 11);
    EXPECT_EQ(before(2), 21);
    player.signIn();
    tell({level(3, 30), level(3, 31)});
    EXPECT_EQ(app.roleModel->getOldElementSprites().size(), 1u);
    EXPECT_EQ(before(3), 30);
}

TEST(Role, StoreDotsComeBackOnlyWhenThereIsMoreToSee)
{
    Player player;
    auto stores = [](int64_t arena) {
        tell({delta(proto::RED_POINT_CHANGED, "\x80", {arena})});
        return app.roleModel->redDot("red_arena_store_out_side");
    };
    EXPECT_EQ(stores(2), 2) << "the first count is taken as it is";
    app.events.dispatch(CLOSE_STORE_OUTSIDE_RED_EVENT, STORE_JING_JI_CHANG_REWARD_ENTRY);
    EXPECT_EQ(app.roleModel->redDot("red_arena_store_out_side"), -2);
    EXPECT_EQ(stores(2), -2);
    EXPECT_EQ(stores(1), -1);
    EXPECT_EQ(stores(3), 3);
    EXPECT_EQ(stores(0), 3) << "not yet seen";
}

TEST(Role, ReadsIdsThatHoldOnEveryServer)
{
    Player player;
    using namespace std::string_view_literals;
    EXPECT_TRUE(app.roleModel->equalGuid("\x4d\0\0\0\x03\0\0\0"sv));
    EXPECT_FALSE(app.roleModel->equalGuid("\x4d\0\0\0\x04\0\0\0"sv));
    EXPECT_FALSE(app.roleModel->equalGuid("\x4d"sv));
    auto arena = RoleModel::getArenaIdByRuid("\x2a\0\0\0\x01\0\0\0"sv);
    EXPECT_EQ(arena.player, 42);
    EXPECT_TRUE(arena.isRobot);
}

TEST(Role, LineUpsStayOnTheDeviceForEachPlayerAndMode)
{
    Player player;
    auto& role = *app.roleModel;
    role.setLineInfo(FIGHT_TYPE_LEVEL, {0, 3011, 0, 2011, 0, 0});
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_EXPLORE), ElementsAre(0, 3011, 0, 2011, 0, 0));
    EXPECT_TRUE(role.isLineHero(2011));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA), ElementsAre(0, 0, 0, 0, 0, 0));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA, {}, true), ElementsAre(0, 3011, 0, 2011, 0, 0));
    role.setLineInfo(FIGHT_TYPE_ARENA, {1, 0, 0, 0, 0, 2});
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA), ElementsAre(1, 0, 0, 0, 0, 2));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA, 1), ElementsAre(0, 0, 0, 0, 0, 0)) << "teams have their own";
    EXPECT_TRUE(role.isLineHero(2011)) << "the main line-up stays";
}
