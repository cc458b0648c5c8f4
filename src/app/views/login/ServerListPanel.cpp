#include "app/views/login/ServerListPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/UserModel.h"
#include "app/views/common/kit.h"
#include "vz/Text.h"

namespace {

enum Text : int64_t {
    TEXT_BUSY = 48396,
    TEXT_SMOOTH = 48397,
    TEXT_REPAIR = 48398,
    TEXT_RECOMMENDED = 48412,
    TEXT_RANGE = 48413,
    TEXT_MINE = 49047,
};

constexpr int64_t RANGE = 10; // servers in a group

Text stateOf(const ServerInfo& server)
{
    if (server.status >= ServerInfo::Maintenance) // all higher numbers are reasons to be closed, too
        return TEXT_REPAIR;
    return server.status == ServerInfo::Busy ? TEXT_BUSY : TEXT_SMOOTH;
}

}

ServerListPanel::ServerListPanel() : BaseDialog({860, 500}), groups_(groups()) {}

std::vector<ServerListPanel::Group> ServerListPanel::groups()
{
    Group mine{text(TEXT_MINE), {}}, recommended{text(TEXT_RECOMMENDED), {}};
    std::map<int64_t, Group, std::greater<>> ranges;
    for (auto& server : app.userModel->getServers()) {
        if (server.server_id == app.userModel->getServerId())
            mine.servers.push_back(server);
        if (server.is_recommend)
            recommended.servers.push_back(server);
        int64_t first = (std::max<int64_t>(server.number(), 1) - 1) / RANGE * RANGE + 1;
        auto& range = ranges[first];
        range.title = vz::format(text(TEXT_RANGE), std::to_string(first), std::to_string(first + RANGE - 1));
        range.servers.push_back(server);
    }
    std::vector<Group> all{std::move(mine), std::move(recommended)};
    for (auto& [first, range] : ranges)
        all.push_back(std::move(range));
    std::erase_if(all, [](auto& group) { return group.servers.empty(); });
    return all;
}

void ServerListPanel::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 11}}, text(SELECT_DISTRICT));
    auto card = kit::card(*this, {.at = {size.w / 2 + 96, 226}}, {620, 392});
    list_ = card->add<vz::GridView<ServerInfo>>({.at = card->center(), .anchor = {.5f, .5f}},
                                                vz::GridOptions{.view = {596, 368}, .columns = 2, .gap = {10, 10}},
                                                [this](const ServerInfo& server, int) { return cell(server); });

    std::vector<std::string> titles;
    for (auto& group : groups_)
        titles.push_back(group.title);
    kit::column(*this, {.at = {32, 30}}, {180, 392}, titles,
                [this](int group) { list_->fill(groups_[static_cast<size_t>(group)].servers); });
}

vz::Ptr<vz::Node> ServerListPanel::cell(const ServerInfo& server)
{
    bool isMine = server.server_id == app.userModel->getServerId();
    auto button = vz::make<vz::Button>(
        vz::Button::Options{.picture = isMine ? "ui/row_list_mine" : "ui/row_list_plain", .size = {292, 70}});
    button->onClick = [this, server] {
        app.userModel->setSelectServer(server);
        close();
    };
    auto& face = *button->face();
    float middle = face.size.h / 2;
    kit::label(face, {.at = {20, middle}, .anchor = {0, .5f}}, text(WORD_SERVER_NUMBER, {server.number()}),
               style::PAPER.colored(style::INK_LABEL));
    kit::label(face, {.at = {88, middle}, .anchor = {0, .5f}}, server.server_name, style::PAPER.sized(20))
        ->shrinkTo(130, 12);
    auto state = stateOf(server);
    kit::label(face, {.at = {272, middle}, .anchor = {1, .5f}}, text(state),
               style::PAPER.colored(state == TEXT_SMOOTH ? style::GAIN : style::NOT_ENOUGH));
    return button;
}
