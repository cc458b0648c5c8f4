/*
 * Times how RoleModel deals with a notification of many records, and how a hero computes his red
 * dots. veteran() builds the state as the server holds it, loadClient() passes it to the client,
 * and handleChanges() lets one of the small functions below alter it until server::changes() has
 * given enough records. The benchmarks share the global app, so each opens the tables first and
 * drops the model at its end.
 */
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "client_state.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "server/changes.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include <benchmark/benchmark.h>

// Measures how long the client takes for a notification with 500 changes. A frame has 33 ms.

namespace {

constexpr int64_t CHANGES = 500;

/// The state of a player after a year.
server::State veteran()
{
    server::State state;
    auto& role = state.change<msg::QueryMyselfRes>();
    role.mutable_player()->set_level(80);
    role.mutable_player()->mutable_units()->Resize(6, 0);
    // Setting a zero still creates daily_stats, so that the message is present in the role.
    role.mutable_daily_stats()->set_task_score(0);
    for (auto& row : app.configUtils->getTable<table::ItemInfo>()) {
        auto& item = *role.add_inventory();
        item.set_entry(row.entry()), item.set_amount(5);
    }
    auto& heroes = state.change<msg::QueryMyselfHeroRes>();
    for (int64_t i = 0; i < 40; i++) {
        auto& hero = *heroes.add_heroes();
        hero.set_entry(anyEntry<table::HeroInfo>(i)), hero.set_level(1), hero.set_quality(1);
        for (int position = 0; position < 4; position++)
            hero.add_equips()->set_position(position);
    }
    for (int64_t i = 0; i < 300; i++) {
        auto& artifact = *heroes.add_artifacts();
        artifact.set_id(i), artifact.set_entry(anyEntry<table::ArtifactInfo>(i)), artifact.set_level(1);
        auto& spirit = *heroes.add_element_sprite();
        spirit.set_id(i), spirit.set_entry(5), spirit.set_level(1);
    }
    for (int64_t i = 1; i <= 400; i++) {
        auto& stage = *state.change<msg::QueryMyselfStageRes>().add_stages();
        stage.set_entry(i), stage.set_star(1);
        auto& task = *state.change<msg::QueryMyselfActivityRes>().add_tasks();
        task.set_entry(i), task.set_status(1);
    }
    return state;
}

/// Handles a notification with 500 changed records of one kind.
void handleChanges(benchmark::State& run, const std::function<void(server::State&, int64_t value)>& change)
{
    // Has to come before veteran(), which takes its items, heroes and artifacts from the tables.
    app.configs->open(vz::programFolder() + "/data");
    auto state = veteran();
    loadClient(state);
    msg::ClientNotification notification;
    // Values start above the levels of 1 and amounts of 5 from veteran() and then grow, so each
    // pass makes a real change. The loop ends only once enough records have come; a change that
    // gives none would keep it running forever.
    for (int64_t value = 10; notification.notifications_size() < CHANGES; value++) {
        server::Transaction work;
        change(state, value);
        for (auto& message : server::changes(work, state))
            notification.MergeFrom(dynamic_cast<msg::ClientNotification&>(*message));
    }
    // The last pass can overshoot: if each gives 300 records, two give 600 and the last 100 are
    // cut off. So all kinds are measured with the same number.
    notification.mutable_notifications()->DeleteSubrange(CHANGES, notification.notifications_size() - CHANGES);
    // Each iteration deals with the same notification, so from the second one on the client gets
    // values that it has been given before.
    for (auto _ : run)
        app.roleModel->dealNotification(notification);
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

void spirits(server::State& state, int64_t value)
{
    for (auto& spirit : *state.change<msg::QueryMyselfHeroRes>().mutable_element_sprite())
        spirit.set_level(value);
}

/// Changes one item at a time, so each record is in a change of its own.
void items(server::State& state, int64_t value)
{
    auto& inventory = *state.change<msg::QueryMyselfRes>().mutable_inventory();
    // The index wraps round: with 300 items, value 310 changes the item at index 10 again, from 10
    // to 310. The inventory must not be empty, as the remainder would divide by zero.
    inventory[static_cast<int>(value) % inventory.size()].set_amount(value);
}

void progress(server::State& state, int64_t value)
{
    // One pass touches 400 stages and 400 tasks, so it can fill the notification alone.
    for (auto& stage : *state.change<msg::QueryMyselfStageRes>().mutable_stages())
        stage.set_rest_cnt(value);
    for (auto& task : *state.change<msg::QueryMyselfActivityRes>().mutable_tasks())
        task.set_progress(value);
}

/// The red dots of one hero, which the home screen computes in a frame.
void redDots(benchmark::State& run)
{
    app.configs->open(vz::programFolder() + "/data");
    auto state = veteran();
    loadClient(state);
    // veteran() has 40 heroes, so the list has a first one.
    auto& hero = *app.roleModel->getHeroList().begin()->second;
    for (auto _ : run)
        hero.calRedPot();
    app.roleModel.reset();
}

BENCHMARK(redDots)->Unit(benchmark::kMillisecond);
// The second argument names the case in the report, and the third is the function passed as
// change.
BENCHMARK_CAPTURE(handleChanges, heroes, heroes)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(handleChanges, artifacts, artifacts)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(handleChanges, spirits, spirits)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(handleChanges, items, items)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(handleChanges, progress, progress)->Unit(benchmark::kMillisecond);

}

BENCHMARK_MAIN();
