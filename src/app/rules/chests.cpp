#include "app/rules/chests.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/tasks.pb.h"

std::vector<Chest> chestsOf(const char* setting)
{
    return chestsOf(tables().getVariable(setting));
}

std::vector<Chest> chestsOf(const Setting& pairs)
{
    std::vector<Chest> chests;
    for (auto& pair : pairs.pairs())
        if (pair.size() >= 2)
            chests.push_back({static_cast<int64_t>(pair[0]), static_cast<int64_t>(pair[1])});
    return chests;
}

int64_t pointsOf(const table::TaskInfo& task, int64_t level)
{
    int64_t points = 0; // those of the highest level in the list that the player has reached
    for (auto& pair : Setting(task.score()).pairs())
        if (pair.size() == 2 && static_cast<double>(level) >= pair[0])
            points = static_cast<int64_t>(pair[1]);
    return points;
}

double progressPercent(int64_t points, const std::vector<Chest>& chests)
{
    double reached = 0;
    int64_t from = 0;
    for (auto& chest : chests) {
        auto section = static_cast<double>(std::max<int64_t>(1, chest.points - from));
        reached += std::clamp(static_cast<double>(points - from) / section, 0., 1.);
        from = chest.points;
    }
    return chests.empty() ? 0 : 100 * reached / static_cast<double>(chests.size());
}
