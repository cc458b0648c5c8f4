#pragma once
#include "app/manager/events/guild.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "vz/GridView.h"
#include "vz/TextField.h"

namespace guild {

/// For players without a guild: lists and searches guilds, and founds one.
class NoguildView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void showTools();
    void search();
    void addList(const msg::GuildListRes& reply);
    void requestNextPage();
    void showLoading();
    void openGuildIfJoined();
    void openGuild();
    void leaveScreen();

    int64_t pages_ = 0; // in the list so far
    bool requesting_ = false;
    bool isComplete_ = false;   // there are no more pages
    bool replacesList_ = false; // the next reply is the result of a search
    int64_t quitTime_ = 0;
    PublicPanel* header_ = nullptr;
    vz::Node* panel_ = nullptr;
    vz::Vec2 home_;
    vz::TextField* field_ = nullptr;
    vz::GridView<msg::GuildListEntry>* list_ = nullptr;
    vz::Label* noGuildsLabel_ = nullptr;
    vz::Ref<vz::Label> loading_;
};

/// Plays the guild's music, which is different at night.
void playGuildMusic();

}
