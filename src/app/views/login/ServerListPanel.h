#pragma once
#include "app/models/login/ServerInfo.h"
#include "app/views/common/BaseDialog.h"
#include "vz/GridView.h"

/// All servers in groups: the player's own, recommended ones, and the others by number. A tap chooses one.
class ServerListPanel : public BaseDialog
{
public:
    ServerListPanel();
    void build() override;

private:
    struct Group
    {
        std::string title;
        std::vector<ServerInfo> servers;
    };
    static std::vector<Group> groups();
    vz::Ptr<vz::Node> cell(const ServerInfo& server);

    std::vector<Group> groups_;
    vz::GridView<ServerInfo>* list_ = nullptr;
};
