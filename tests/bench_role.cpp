#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "server/changes.h"
#include "state.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include <benchmark/benchmark.h>

// What it costs the client to hear of 500 changes at once: a frame has 33 ms.

namespace {

constexpr int64_t CHANGES = 500;

/// Somebody who has played for a year.
server::State veteran()
{
    server::State state;
    auto& role = state.change<msg::QueryMyselfRes>();
    role.mutable_player()->set_level(80);
    role.mutable_player()->mutable_units()->Resize(6, 0);
    role.mutable_daily_stats()->set_task_score(0);
    for (auto& row : app.configUtils->getTable<table::ItemInfo>()) {
        auto& item = *role.add_inventory();
        item.set_entry(row.entry()), item.set_amount(5);
    }
    auto& heroes = state.change<msg::QueryMyselfHeroRes>();
    for (int64_t i = 0; i < 40; i++) {
        auto& hero = *heroes.add_heroes();
        hero.set_entry(entryOf<table::HeroInfo>(i)), hero.set_level(1), hero.set_quality(1);
        for (int position = 0; position < 4; position++)
            hero.add_equips()->set_position(position);
    }
    for (int64_t i = 0; i < 300; i++) {
        auto& artifact = *heroes.add_artifacts();
        artifact.set_id(i), artifact.set_entry(entryOf<table::ArtifactInfo>(i)), artifact.set_level(1);
        auto& sprite = *heroes.add_element_sprite();
        sprite.set_id(i), sprite.set_entry(5), sprite.set_level(1);
    }
    for (int64_t i = 1; i <= 400; i++) {
        auto& stage = *state.change<msg::QueryMyselfStageRes>().add_stages();
        stage.set_entry(i), stage.set_star(1);
        auto& task = *state.change<msg::QueryMyselfActivityRes>().add_tasks();
        task.set_entry(i), task.set_status(1);
    }
    return state;
}

/// 500 records of a kind, each with a field that has changed.
void hear(benchmark::State& run, const std::function<void(server::State&, int64_t value)>& change)
{
    app.configs->open(vz::programFolder() + "/data");
    auto now = veteran();
    signIn(now);
    msg::ClientNotification news;
    for (int64_t value = 10; news.notifications_size() < CHANGES; value++) {
        server::Transaction work;
        change(now, value);
        for (auto& message : server::changes(work, now))
            news.MergeFrom(dynamic_cast<msg::ClientNotification&>(*message));
    }
    news.mutable_notifications()->DeleteSubrange(CHANGES, news.notifications_size() - CHANGES);
    for (auto _ : run)
        app.roleModel->dealNotification(news);
    app.roleModel.reset();
}

void heroes(server::State& state, int64_t value)
{
    for (auto& hero : *state.change<msg::QueryMyselfHeroRes>().mutable_heroes()) {
        hero.set_level(value);
        for (auto& equip : *hero.mutable_equips())
            equip.set_level(value);
    }
}

void artifacts(server::State& state, int64_t value)
{
    for (auto& artifact : *state.change<msg::QueryMyselfHeroRes>().mutable_artifacts())
        artifact.set_level(value);
}

void sprites(server::State& state, int64_t value)
{
    for (auto& sprite : *state.change<msg::QueryMyselfHeroRes>().mutable_element_sprite())
        sprite.set_level(value);
}

/// Each in a change of its own, as a server without haste would tell them.
void items(server::State& state, int64_t value)
{
    auto& inventory = *state.change<msg::QueryMyselfRes>().mutable_inventory();
    inventory[static_cast<int>(value) % inventory.size()].set_amount(value);
}

void progress(server::State& state, int64_t value)
{
    for (auto& stage : *state.change<msg::QueryMyselfStageRes>().mutable_stages())
        stage.set_rest_cnt(value);
    for (auto& task : *state.change<msg::QueryMyselfActivityRes>().mutable_tasks())
        task.set_progress(value);
}

/// What the home screen asks of one hero in a frame.
void lightDots(benchmark::State& run)
{
    app.configs->open(vz::programFolder() + "/data");
    auto state = veteran();
    signIn(state);
    auto& hero = *app.roleModel->getHeroList().begin()->second;
    for (auto _ : run)
        hero.calRedPot();
    app.roleModel.reset();
}

BENCHMARK(lightDots)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(hear, heroes, heroes)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(hear, artifacts, artifacts)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(hear, sprites, sprites)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(hear, items, items)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(hear, progress, progress)->Unit(benchmark::kMillisecond);

}

BENCHMARK_MAIN();
