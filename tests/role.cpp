#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/models/role/RoleState.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "client_state.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "server/changes.h"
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

/// A player's state on the server, and a client's model that has loaded it.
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
        server::setRedDot(server, proto::RED_MAIL, 1);
        for (int64_t i = 0; i < 5; i++) {
            server.change<msg::QueryMyselfRes>().add_dipper_tasks()->set_entry(i);
            auto& stage = *server.change<msg::QueryMyselfStageRes>().add_daily_stage();
            stage.set_entry(anyEntry<table::DailyStageInfo>(7 * i));
            stage.set_flag(0);
        }
        signIn();
    }
    ~Player()
    {
        app.roleModel.reset();
        vz::onLog({});
    }

    void signIn() { loadClient(server); }
    static void receive(const google::protobuf::Message& message)
    {
        app.sockets->events.dispatch(EVENT_DATA, {SOCKET_GAME, msg::MessageHead::default_instance(), message, {}});
    }
    /// Changes the server's state and sends the notifications to the client.
    void change(const std::function<void(server::State&)>& work)
    {
        server::Transaction transaction;
        work(server);
        for (auto& notification : server::changes(transaction, server))
            receive(*notification);
    }
};

msg::NotificationDelta delta(int64_t kind, std::string flags, std::vector<int64_t> data, int64_t refer = 0)
{
    msg::NotificationDelta created;
    created.set_ident(kind);
    created.set_flags(flags);
    created.mutable_data()->Add(data.begin(), data.end());
    created.set_refer(refer);
    return created;
}

void notify(const std::vector<msg::NotificationDelta>& deltas)
{
    msg::ClientNotification notification;
    for (auto& each : deltas)
        *notification.add_notifications() = each;
    Player::receive(notification);
}

/// Makes a random change as features of the server might.
void changeSomething(server::State& state, vz::Random& random)
{
    auto number = [&](int64_t below) { return random.between(0, below - 1); };
    auto& role = state.change<msg::QueryMyselfRes>();
    auto& heroes = state.change<msg::QueryMyselfHeroRes>();
    auto& stages = state.change<msg::QueryMyselfStageRes>();
    auto& tasks = state.change<msg::QueryMyselfActivityRes>();
    auto changeOrAdd = [&](auto& list, auto fillNew) -> decltype(*list.Add()) {
        int at = static_cast<int>(number(list.size() + 1));
        if (at < list.size())
            return *list.Mutable(at);
        auto& created = *list.Add();
        fillNew(created, list.size());
        return created;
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
        changeOrAdd(*role.mutable_inventory(), [](auto& item, int64_t n) {
            constexpr int64_t ITEMS[] = {ITEM_GOLD_ENTRY, ITEM_ENERGY_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_VITALITY_ENTRY};
            item.set_entry(ITEMS[n % 4]);
        }).set_amount(number(5000));
        break;
    case 4: {
        auto& hero = changeOrAdd(*heroes.mutable_heroes(), [](auto& created, int64_t n) {
            created.set_entry(anyEntry<table::HeroInfo>(n));
            created.set_quality(1);
            for (auto& row : app.configUtils->getFetterInfoByHeroEntry(created.entry())) {
                auto& bond = *created.add_fetters();
                bond.set_entry(row.entry()), bond.set_hero(created.entry()), bond.set_level(0), bond.set_status(0);
                bond.mutable_conds()->Resize(3, 0), bond.mutable_actives()->Resize(3, 0);
            }
            created.mutable_spells()->Resize(3, 5);
            created.mutable_star_items()->Resize(4, 0);
            created.set_normal_attack_spell(1), created.set_aureole(0);
            created.set_level(1), created.set_grade(0), created.set_star(0), created.set_star_level(0),
                created.set_xp(0);
            created.set_ability(0), created.set_friendship(0), created.set_advance_exp(0), created.set_advance_level(0);
            for (int place = 0; place < 4; place++) {
                auto equip = created.add_equips();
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
        auto& artifact = changeOrAdd(list, [&](auto& created, int64_t) {
            created.set_id(random.between(1, 1000000));
            created.set_entry(anyEntry<table::ArtifactInfo>(number(100))), created.set_exp(0),
                created.set_refine_part(0), created.set_refine_level(0);
            created.mutable_gemstone()->Resize(5, 0);
        });
        artifact.set_hero_entry(number(3) ? anyEntry<table::HeroInfo>(number(3)) : 0);
        artifact.set_position(artifact.hero_entry() ? number(2) : 0);
        artifact.set_level(number(30));
        break;
    }
    case 6: {
        auto& spirit = changeOrAdd(*heroes.mutable_element_sprite(), [](auto& created, int64_t n) {
            created.set_id(n), created.set_entry(5), created.mutable_holes()->Resize(8, 0);
        });
        spirit.set_hero_entry(number(4) ? anyEntry<table::HeroInfo>(number(4)) : 0);
        spirit.set_level(number(100));
        break;
    }
    case 7: {
        auto& jewel = changeOrAdd(*heroes.mutable_element_jewel(), [](auto& created, int64_t n) {
            created.set_id(n), created.set_entry(8), created.set_hero_entry(0);
        });
        jewel.set_sprite_id(number(5)), jewel.set_position(number(8)), jewel.set_exp(number(500));
        break;
    }
    case 8: {
        auto& crystal = changeOrAdd(*heroes.mutable_dragon_crystal(), [](auto& created, int64_t n) {
            created.set_id(n), created.set_entry(2), created.set_star_exp(0), created.set_star_level(0),
                created.set_level_exp(0);
        });
        crystal.set_position(number(4)), crystal.set_level(number(50));
        break;
    }
    case 9: {
        auto& stage = changeOrAdd(*stages.mutable_stages(), [](auto& created, int64_t n) { created.set_entry(n); });
        stage.set_star(number(4)), stage.set_reset_cnt(number(3)), stage.set_rest_cnt(number(5));
        break;
    }
    case 10: {
        auto& task = changeOrAdd(*tasks.mutable_tasks(), [](auto& created, int64_t n) { created.set_entry(n); });
        task.set_status(1 + number(3)), task.set_progress(number(50));
        break;
    }
    case 11: {
        auto& task =
            changeOrAdd(*tasks.mutable_carnival(), [](auto& created, int64_t n) { created.set_carnival_entry(n); });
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
        role.mutable_player()->set_units(static_cast<int>(number(6)), anyEntry<table::HeroInfo>(number(9)));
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
        auto& chapter = changeOrAdd(*stages.mutable_chapters(), [](auto& created, int64_t n) {
            created.set_entry(n), created.mutable_award()->Resize(3, false);
        });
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

TEST(Role, HasTheSameStateAsAfterANewSignIn)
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
        auto clientBefore = clientState();
        player.signIn();
        ASSERT_EQ(clientBefore, clientState()) << "after change " << i;
    }
}

TEST(Role, SkipsInvalidPartsOfANotification)
{
    Player player;
    player.errors.clear();
    notify({delta(99, "\x01", {5}),                                    // unknown kind
            delta(proto::PLAYER_CHANGED, "\xff", {31, 4}),             // too few values
            delta(proto::HERO_CHANGED, "\x01", {2}, 4711),             // hero that the player doesn't own
            delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 650, 0}), // incomplete second pair
            delta(proto::PLAYER_STATS_CHANGED, std::string("\x20\x41", 2), {9, 3, 2}), // unused field
            delta(proto::DAILY_STATS_CHANGE, std::string("\x01\x80", 2), {40, 1})});   // unknown field
    EXPECT_EQ(app.roleModel->getRoleLevel(), 31);
    EXPECT_EQ(app.roleModel->getRoleExp(), 4);
    EXPECT_EQ(app.roleModel->getGold(), 650);
    EXPECT_EQ(app.roleModel->getRoleStats().soul_store_free_cnt(), 3);
    EXPECT_EQ(app.roleModel->getRoleStats().dipper_box_stat(), 2);
    EXPECT_EQ(app.roleModel->getDailyStats().task_score(), 40);
    // The first four are errors. Fields that this client doesn't use are none.
    EXPECT_EQ(player.errors.size(), 4u) << fmt::format("{}", fmt::join(player.errors, "\n"));
}

TEST(Role, DispatchesOneEventForEachKindOfChange)
{
    Player player;
    std::string events;
    vz::Owner screen;
    screen.listen(app.events, PLAYER_INFO_CHANGED, [&](const FieldValues& before) {
        events += fmt::format("level {} -> {}, ", before.at(proto::PLAYER_LEVEL), app.roleModel->getRoleLevel());
    });
    screen.listen(app.events, ITEM_INFO_CHANGED, [&](const ItemChange& change) {
        events += fmt::format("gold {} -> {}, ", change.amounts.at(ITEM_GOLD_ENTRY), app.roleModel->getGold());
    });
    screen.listen(app.events, RED_POINT_CHANGED, [&] { events += "dot, "; });
    screen.listen(app.events, HERO_RED_POT_EVENT, [&] { events += "heroes, "; });
    screen.listen(app.events, NOTIFY_DEAL_COMPLETED, [&] { events += "done. "; });

    std::vector<msg::NotificationDelta> notifications = {
        delta(proto::PLAYER_CHANGED, "\x01", {11}),   delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 10}),
        delta(proto::RED_POINT_CHANGED, "\x02", {1}), delta(proto::EXTRA_RED_POINT_CHANGED, "\x01", {1}),
        delta(proto::PLAYER_CHANGED, "\x01", {12}),   delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 12})};
    notify(notifications);
    EXPECT_EQ(events, "gold 10 -> 12, level 10 -> 12, dot, dot, heroes, done. ");

    // A screen can receive only the events about items. When that ends, the last notification is dispatched again.
    events.clear();
    app.roleModel->setIgnore(true);
    notify({delta(proto::PLAYER_CHANGED, "\x01", {13})});
    notify({delta(proto::PLAYER_CHANGED, "\x01", {14}), delta(proto::ITEM_CHANGED, "", {ITEM_GOLD_ENTRY, 15})});
    EXPECT_EQ(events, "gold 12 -> 15, ");
    app.roleModel->setIgnore(false);
    EXPECT_THAT(events, HasSubstr("done. "));
}

TEST(Role, ShowsPowerOnlyForTheHeroWhoGained)
{
    Player player;
    int64_t weak = anyEntry<table::HeroInfo>(0), strong = anyEntry<table::HeroInfo>(1);
    player.change([&](server::State& server) {
        for (auto [entry, power] : {std::pair(weak, 100), {strong, 9000}}) {
            auto& hero = *server.change<msg::QueryMyselfHeroRes>().add_heroes();
            hero.set_entry(entry), hero.set_ability(power);
        }
    });
    std::vector<int64_t> gained;
    vz::Owner screen;
    screen.listen(app.events, SHOW_ABILITY_TIPS, [&](const AbilityRise& rise) { gained.push_back(rise.ability); });
    notify({delta(proto::HERO_CHANGED, "\x20", {200}, weak),   // power
            delta(proto::HERO_CHANGED, "\x08", {7}, strong)}); // something else
    EXPECT_THAT(gained, ElementsAre(200));
}

TEST(Role, KeepsSpiritsBeforeTheLastChange)
{
    Player player;
    auto level = [](int64_t id, char level) { return delta(proto::ELEMENT_SPRITE_CHANGE, "\x15", {1, 5, level}, id); };
    auto before = [](int64_t id) { return app.roleModel->getOldElementSprites().at(id).level(); };
    notify({level(1, 10), level(2, 20)});
    notify({level(1, 11), level(2, 21), level(1, 12)});
    EXPECT_EQ(before(1), 11);
    EXPECT_EQ(before(2), 21);
    player.signIn();
    notify({level(3, 30), level(3, 31)});
    EXPECT_EQ(app.roleModel->getOldElementSprites().size(), 1u);
    EXPECT_EQ(before(3), 30);
}

TEST(Role, ShowsAStoresRedDotOnlyForMoreGoods)
{
    Player player;
    auto stores = [](int64_t arena) {
        notify({delta(proto::RED_POINT_CHANGED, "\x80", {arena})});
        return app.roleModel->redDot("red_arena_store_out_side");
    };
    EXPECT_EQ(stores(2), 2) << "the first value is shown as it is";
    app.events.dispatch(CLOSE_STORE_OUTSIDE_RED_EVENT, STORE_JING_JI_CHANG_REWARD_ENTRY);
    EXPECT_EQ(app.roleModel->redDot("red_arena_store_out_side"), -2) << "negative: the player has seen them";
    EXPECT_EQ(stores(2), -2);
    EXPECT_EQ(stores(1), -1);
    EXPECT_EQ(stores(3), 3);
    EXPECT_EQ(stores(0), 3) << "still unseen";
}

TEST(Role, ReadsIdsOfAllServers)
{
    Player player;
    using namespace std::string_view_literals;
    // The player's number, then that of the server: 77 and 3 are the player's own.
    EXPECT_TRUE(app.roleModel->equalGuid("\x4d\0\0\0\x03\0\0\0"sv));
    EXPECT_FALSE(app.roleModel->equalGuid("\x4d\0\0\0\x04\0\0\0"sv));
    EXPECT_FALSE(app.roleModel->equalGuid("\x4d"sv));
    auto arena = RoleModel::getArenaIdByRuid("\x2a\0\0\0\x01\0\0\0"sv);
    EXPECT_EQ(arena.player, 42);
    EXPECT_TRUE(arena.isRobot);
}

TEST(Role, SavesALineUpForEachMode)
{
    Player player;
    auto& role = *app.roleModel;
    role.setLineInfo(FIGHT_TYPE_LEVEL, {0, 3011, 0, 2011, 0, 0}); // the main one
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_EXPLORE), ElementsAre(0, 3011, 0, 2011, 0, 0));
    EXPECT_TRUE(role.isLineHero(2011));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA), ElementsAre(0, 0, 0, 0, 0, 0));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA, {}, /*fillFromMain=*/true), ElementsAre(0, 3011, 0, 2011, 0, 0));
    role.setLineInfo(FIGHT_TYPE_ARENA, {1, 0, 0, 0, 0, 2});
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA), ElementsAre(1, 0, 0, 0, 0, 2));
    EXPECT_THAT(role.getLineInfo(FIGHT_TYPE_ARENA, 1), ElementsAre(0, 0, 0, 0, 0, 0))
        << "each team has its own line-up";
    EXPECT_TRUE(role.isLineHero(2011)) << "the main line-up doesn't change";
}
