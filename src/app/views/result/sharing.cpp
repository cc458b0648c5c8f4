#include "app/views/result/sharing.h"
#include "app/manager/App.h"
#include "app/manager/Sockets.h"
#include "app/models/RoleModel.h"
#include "message/chat.pb.h"
#include <fmt/ranges.h>

namespace result {

void shareFight(const FightEnd& end, int64_t notice, const std::string& defender, const std::vector<std::string>& more)
{
    std::vector<std::string> reports;
    for (auto& result : end.fightResults)
        reports.push_back(result.reporter_id());
    msg::TalkReq request;
    request.set_scene("world");
    auto& message = *request.add_messages();
    message.set_message_entry(notice);
    message.add_args(end.names[0].empty() ? app.roleModel->getNickName() : end.names[0]);
    message.add_args(defender.empty() ? "[???]" : defender);
    message.add_args(
        fmt::format("{}|{}|{}", fmt::join(reports, ","), end.param->stage_entry, end.param->resultExtraData));
    for (auto& argument : more)
        message.add_args(argument);
    app.sockets->send(SOCKET_GAME, request, app.roleModel->life());
}

}
