#include "server/notices.h"
#include "app/manager/constants/functions.h"
#include "message/login.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include <fmt/format.h>

namespace server {

namespace {

/// A picture that players see on a certain day, counted from their first.
struct Notice
{
    const char* picture;
    int64_t function; // opened by its button
    int64_t day;
};
constexpr Notice NOTICES[] = {{"pay", FUNCTION_RECHARGE, 2},
                              {"pay", FUNCTION_RECHARGE, 6},
                              {"carnival", FUNCTION_CARNIVAL_2, 8},
                              {"pay", FUNCTION_RECHARGE, 14}};
constexpr int64_t ARCHER = 3021; // comes with the first purchase, as the picture for it says

/// Lists the notices for today, with the places of the buttons on their pictures.
void listNotices(Player& player)
{
    auto& notices = *player.state.change<msg::QueryMyselfActivityRes>().mutable_game_notices();
    notices.Clear();
    int64_t today = vz::daysBetween(player.info().created(), player.server.now()) + 1;
    for (auto& [picture, function, day] : NOTICES) {
        bool isPromiseEmpty = function == FUNCTION_RECHARGE && player.hero(ARCHER);
        if (day != today || isPromiseEmpty)
            continue;
        auto& notice = *notices.Add();
        notice.set_id(std::to_string(notices.size()));
        notice.set_index(notice.id());
        notice.set_pic(fmt::format("{}.png", picture));
        notice.set_close_btn_pos("1090,594");
        notice.set_forward_btn_pos("840,180");
        notice.set_forward_action(fmt::format("function:{}", function));
    }
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, listNotices);
    at(Moment::SignedIn, listNotices);
});
}

vz::HttpServer::Response noticePicture(std::string_view path, std::string_view language)
{
    auto ending = language == "cn" ? ".cn.png" : ".png";
    for (auto& notice : NOTICES)
        if (path == fmt::format("/{}.png", notice.picture))
            if (auto bytes = vz::readFile(vz::programFolder() + "/art/pictures/notice/" + notice.picture + ending))
                return {200, std::move(*bytes), "image/png"};
    return {404};
}

}
