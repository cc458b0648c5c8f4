/*
 * Posts a finished fight to the world chat: it gathers the ids of the reports, builds the
 * arguments for the notice's text and sends them.
 */
#include "app/views/result/sharing.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include <fmt/ranges.h>

namespace result {

void shareFight(const FightEnd& end, int64_t notice, const std::string& defender,
                const std::vector<std::string>& furtherArguments)
{
    std::vector<std::string> reports;
    for (auto& result : end.fightResults)
        reports.push_back(result.reporter_id());
    auto& attacker = end.names[0];
    // The order must fit the notice's text: attacker, defender, fight data. Reports 7 and 8 give
    // "7,8|stage|extra". An empty attacker's name is replaced by the player's own.
    std::vector<std::string> arguments{
        attacker.empty() ? app.role().getNickName() : attacker,
        defender.empty() ? "[???]" : defender, // empty if the result screen doesn't know the name
        fmt::format("{}|{}|{}", fmt::join(reports, ","), end.param->stage_entry, end.param->resultExtraData)};
    arguments.insert(arguments.end(), furtherArguments.begin(), furtherArguments.end());
    app.chatModel->setCurType(scene::WORLD);
    app.chatModel->sendeMessage(scene::WORLD, notice, arguments, {.opensChat = true});
}

}
