#include "app/models/home/FunctionModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/rules/vip.h"
#include "message/login.pb.h"
#include "message/player.pb.h"

/// The functions whose icons stand in this place, in the order of the icons.
std::vector<const table::Function*> FunctionModel::getConfigsWithType(int64_t place)
{
    std::vector<const table::Function*> functions;
    for (auto& row : app.configUtils->getFunctionByPosType(place)) {
        bool isClosedByOperators = app.role().isFunctionBlack(row.entry());
        if (Door::has(row.entry()) && !isClosedByOperators)
            functions.push_back(&row);
    }
    std::ranges::stable_sort(functions, {}, &table::Function::pos_id);
    return functions;
}

/// Nine days after the server opened, the second ranking takes the place of the first.
static bool isSecondRankingOpen()
{
    return app.role().isNextWeek(); // means just that, in spite of its name
}

/// Whether the function has no icon at present, whatever the player's level is.
bool FunctionModel::isHidden(int64_t function)
{
    switch (function) {
    case FUNCTION_PAYBACK:
        return app.role().getRoleStats().pay_back_status() == PAY_BACK_DONE;
    case FUNCTION_RANK: // the first ranking
        return isSecondRankingOpen();
    case FUNCTION_RANK2: // the second one, until it begins
        return !isSecondRankingOpen();
    default:
        return false;
    }
}

bool FunctionModel::isAnnounced(const table::Function& function)
{
    constexpr int64_t SILENT = 999;
    return function.tipflag() && function.notice_level() != SILENT;
}
