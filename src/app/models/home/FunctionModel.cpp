#include "app/models/home/FunctionModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"

std::vector<const table::Function*> FunctionModel::getConfigsWithType(int64_t place)
{
    std::vector<const table::Function*> functions;
    for (auto& row : app.configUtils->getFunctionByPosType(place))
        if (Door::has(row.entry()) && !app.role().isFunctionBlack(row.entry()))
            functions.push_back(&row);
    std::ranges::stable_sort(functions, {}, &table::Function::pos_id);
    return functions;
}
