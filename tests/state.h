#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/Configs.h"
#include "app/manager/App.h"
#include "app/models/RoleModel.h"
#include "server/State.h"
#include "vz/Files.h"

/// Of some row of the tables; the same number gives the same one.
template<class Row>
int64_t entryOf(int64_t number)
{
    auto rows = app.configUtils->getTable<Row>();
    return rows[static_cast<size_t>(number) % rows.size()].entry();
}

/// A client that has just heard all that the server keeps of a player.
inline void signIn(server::State& state)
{
    app.roleModel = std::make_shared<RoleModel>();
    app.roleModel->syncPacket(state.get<msg::QueryMyselfRes>());
    app.roleModel->syncHeroPacket(state.get<msg::QueryMyselfHeroRes>());
    app.roleModel->syncStagePacket(state.get<msg::QueryMyselfStageRes>());
    app.roleModel->syncActivityPacket(state.get<msg::QueryMyselfActivityRes>());
    app.roleModel->initLoadingData();
}
