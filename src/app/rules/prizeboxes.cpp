#include "app/rules/prizeboxes.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/tasks.pb.h"

std::vector<PrizeBox> prizeBoxesOf(const char* setting)
{
    return prizeBoxesOf(tables().getVariable(setting));
}

std::vector<PrizeBox> prizeBoxesOf(const Setting& pairs)
{
    std::vector<PrizeBox> boxes;
    for (auto& pair : pairs.pairs())
        if (pair.size() >= 2)
            boxes.push_back({.points = static_cast<int64_t>(pair[0]), .drop = static_cast<int64_t>(pair[1])});
    return boxes;
}

int64_t pointsOf(const table::TaskInfo& task, int64_t level)
{
    int64_t points = 0; // those of the highest level in the list that the player has reached
    for (auto& pair : Setting(task.score()).pairs())
        if (pair.size() == 2 && static_cast<double>(level) >= pair[0])
            points = static_cast<int64_t>(pair[1]);
    return points;
}

double progressPercent(int64_t points, const std::vector<PrizeBox>& boxes)
{
    double reached = 0;
    int64_t from = 0;
    for (auto& box : boxes) {
        auto section = static_cast<double>(std::max<int64_t>(1, box.points - from));
        reached += std::clamp(static_cast<double>(points - from) / section, 0., 1.);
        from = box.points;
    }
    return boxes.empty() ? 0 : 100 * reached / static_cast<double>(boxes.size());
}
