#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/guild/GuildHallView.h"
#include "vz/GridView.h"

namespace guild {

/// Who belongs to the guild, the leader first. A tap on a head shows the card.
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
    vz::GridView<msg::GuildApply>* list_ = nullptr;
    vz::Label* empty_ = nullptr;
};

/// What has happened, the newest first.
class GuildLogPanel : public HallPage
{
public:
    void build() override;

private:
    void show();
    vz::ScrollView* list_ = nullptr;
};

/// The notice, with what may be written for all.
class GuildNoticePanel : public LayerDialog
{
public:
    GuildNoticePanel();
    void build() override;
};

}
