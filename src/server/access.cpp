#include "server/access.h"
#include "app/config/tables.h"
#include "app/rules/Codec.h"
#include "app/rules/opening.h"
#include "app/rules/protocol.h"
#include "server/Server.h"
#include "server/campaign.h"
#include "table/functions.pb.h"

namespace server {

bool hasLevelFor(Player& player, int64_t function)
{
    auto row = tables().getFunctionByEntry(function);
    return !row || player.level() >= row->player_level();
}

int accessError(Player& player, int64_t function)
{
    auto row = tables().getFunctionByEntry(function);
    if (!row) // such as for what is always open
        return 0;
    Conditions met(*row, {.level = player.level(),
                          .vip = player.info().vip(),
                          .guildLevel = player.stats().guild_level(),
                          .serverDays = player.server.openDays(),
                          .createdDays = std::max<int64_t>(1, player.info().create_day()), // 0: not set yet
                          .hasCleared = [&](int64_t stage) { return isPassed(player, stage); }});
    if (met.areMet)
        return 0;
    bool hasLevel = met.level; // so something else is missing
    return hasLevel ? proto::NOT_YET : proto::LEVEL_TOO_LOW;
}

int accessError(Player& player, const Message& request, const Handler& handler)
{
    if (handler.functions.empty() || isReadOnly(request))
        return 0;
    int error = 0;
    for (int64_t function : handler.functions)
        if (error = accessError(player, function); !error)
            return 0; // one open function is enough
    return error;
}

}
