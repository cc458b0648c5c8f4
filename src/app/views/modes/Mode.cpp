#include "app/views/modes/Mode.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "table/functions.pb.h"

namespace modes {

namespace {

constexpr int64_t NEVER = 255; // a player level that nobody reaches

enum Text : int64_t { TEXT_NOT_YET = 1262, TEXT_STAGE = 2649, TEXT_SERVER_DAY = 2735 };

/// The day on which the function opens, counted from the server's first. 0: it doesn't depend on the day.
int64_t openingDayOf(const table::Function& function)
{
    auto days = Setting(function.start_server_days()).numbers(); // the opening day, the last, and the closing day
    return days.empty() ? 0 : static_cast<int64_t>(days[0]);
}

}

std::string unlockConditions(const table::Function& function)
{
    // A function that is unlocked by a stage names only this stage, even if it also needs a level.
    if (auto stage = app.levelModel->stage(function.stage()))
        return text(TEXT_STAGE, {stage->title()});
    if (function.player_level() >= NEVER)
        return text(TEXT_NOT_YET);
    std::string words;
    int64_t openingDay = openingDayOf(function);
    if (openingDay > 0 && app.role().getServerOpenDays() <= openingDay) // the text says "after day 7"
        words = text(TEXT_SERVER_DAY, {openingDay});
    if (app.role().getRoleLevel() < function.player_level())
        words += text(WORD_OPENS_AT_LEVEL, {function.player_level()});
    return words;
}

}
