#include "server/guide.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "message/guide.pb.h"
#include "server/Feature.h"
#include "table/functions.pb.h"

namespace server {

namespace {

int saveStep(Player& player, const msg::SetGuideIdReq& request, msg::SetGuideIdRes&)
{
    player.changeStats().set_last_guide_id(request.last_guide_id());
    return 0;
}

void saveSteps(Player& player, const msg::SetPlayGuideReq& request)
{
    player.changeStats().set_play_guides(request.guides());
}

/// Only for statistics, which this server doesn't keep.
void ignoreStatistics(Player&, const msg::WatchGuideIdReq&) {}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::SetGuideIdReq>(saveStep);
    on<msg::SetPlayGuideReq>(saveSteps);
    on<msg::WatchGuideIdReq>(ignoreStatistics);
});

}

void showLessons(Player& player)
{
    for (auto& function : tables().getFunctionByRoleLevel(player.level()))
        if (auto step = tables().getNewPlayerGuideInfo(function.guide_id())) {
            msg::GuideNotify notice; // one for each step, as the client reads only the first id in a notice
            notice.add_ids(step->index());
            player.send(notice);
        }
}

}
