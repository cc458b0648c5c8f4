#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/guild/GuildHallView.h"
#include "vz/GridView.h"

namespace guild {

/// The guild's members, the leader first. A tap on a head shows the player's card.
class MemberListPanel : public HallPage
{
public:
    void build() override;

private:
    vz::GridView<msg::GuildMember>* list_ = nullptr;
};

/// Players who want to join.
class GuildApprovePanel : public HallPage
{
public:
    void build() override;

private:
    void ignoreTapsIfMoved();

    vz::GridView<msg::GuildApply>* list_ = nullptr;
    vz::Label* empty_ = nullptr;
};

/// The guild's log, the newest entry first.
class GuildLogPanel : public HallPage
{
public:
    void build() override;

private:
    void show();
    vz::ScrollView* list_ = nullptr;
};

/// The guild's notice, with buttons to change it and to send a mail to all.
class GuildNoticePanel : public LayerDialog
{
public:
    GuildNoticePanel();
    void build() override;
};

}
