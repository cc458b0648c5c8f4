#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/Configs.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "server/State.h"
#include "vz/Files.h"
#include "vz/Log.h"

/// The entry of any row of the table. The same number always gives the same row.
template<class Row>
int64_t anyEntry(int64_t number)
{
    auto rows = app.configUtils->getTable<Row>();
    return rows[static_cast<size_t>(number) % rows.size()].entry();
}

/// Replaces the client's model by one that has just received the player's whole state.
inline void loadClient(server::State& state)
{
    app.roleModel = std::make_shared<RoleModel>();
    app.roleModel->syncPacket(state.change<msg::QueryMyselfRes>());
    app.roleModel->syncHeroPacket(state.change<msg::QueryMyselfHeroRes>());
    app.roleModel->syncStagePacket(state.change<msg::QueryMyselfStageRes>());
    app.roleModel->syncActivityPacket(state.change<msg::QueryMyselfActivityRes>());
    app.roleModel->initLoadingData();
}

/// The client's copy of the player's saved state as text, to compare it with another one.
inline std::string clientState()
{
    auto& state = app.roleModel->state();
    auto stats = state.stats;
    stats.clear_last_guide_id(), stats.clear_play_guides(); // belong to the tutorial
    stats.clear_pay_back_status();                          // only the client sets it
    auto role = state.role;
    role.clear_team_spell(); // depends on the line-up shown last
    std::string all = role.DebugString() + stats.DebugString() + state.daily->DebugString();
    auto add = [&](auto& records) {
        for (auto& [id, record] : records)
            all += fmt::format("{}: {}\n", id, record.ShortDebugString());
    };
    for (auto& [entry, item] : state.inventory)
        if (item.amount)
            all += fmt::format("item {}: {}\n", entry, item.amount);
    for (auto& [id, artifact] : state.artifacts)
        all += artifact.record.ShortDebugString() + "\n";
    for (auto& [hero, ids] : state.wornArtifacts)
        if (hero && !ids.empty())
            all += fmt::format("artifacts of hero {}: {}\n", hero, fmt::join(std::set(ids.begin(), ids.end()), " "));
    for (auto& [entry, hero] : state.heroes) {
        auto record = hero->record;
        record.clear_fight_attr();
        all += record.ShortDebugString();
        for (int id : {1, 2, 3, 4}) // life, attack, defence and agility
            all += fmt::format(" {}", std::llround(hero->getAttrValueByAttrId(id)));
        all += "\n";
    }
    for (auto& [hero, ids] : state.heroSpirits)
        if (!ids.empty())
            all += fmt::format("spirits of hero {}: {}\n", hero, fmt::join(std::set(ids.begin(), ids.end()), " "));
    add(state.spirits), add(state.jewels), add(state.crystals);
    add(state.stages), add(state.chapters);
    add(state.tasks), add(state.specialTasks), add(state.carnivals);
    for (auto& task : state.dipperTasks)
        all += task.ShortDebugString() + "\n";
    for (auto& [chapter, dailyStages] : state.dailyStages)
        add(dailyStages);
    for (auto dots : {&state.redDots, &state.activityDots})
        for (auto& [name, value] : *dots)
            // Whether the player has seen something is saved only on the device.
            if (value && !name.ends_with("_out_side") && name != std::to_string(FUNCTION_GIFT_PACK) &&
                name != std::to_string(FUNCTION_GUILD_STORE))
                all += fmt::format("red dot {}: {}\n", name, value);
    std::set<int64_t> recruitable;
    for (auto& hero : state.previews)
        recruitable.insert(hero->entry());
    all += fmt::format("heroes that can be recruited: {}\n", fmt::join(recruitable, " "));
    return all;
}
