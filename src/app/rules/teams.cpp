#include "app/rules/teams.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"

int64_t teamStagePower(const table::TeamstageInfo& stage)
{
    int64_t most = 0;
    for (int64_t entry : stage.group())
        if (auto group = tables().getNpcGroupInfo(entry))
            most = std::max(most, group->ability());
    return most;
}
