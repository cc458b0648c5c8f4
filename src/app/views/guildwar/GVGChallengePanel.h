/*
 * Declares the panel for the phase of challenges, which shows one guild's fighters at a time and
 * remembers the choice between replies.
 */
#pragma once
#include "app/views/guildwar/WarPanel.h"

namespace guildwar {

class GVGChallengePanel : public WarPanel
{
public:
    explicit GVGChallengePanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;

private:
    void showGuilds();
    void refresh();
    void choose(int64_t guild);
    void onGuildInfo(const msg::GvgQueryGuildInfoRes& guild);
    void showFighters(const msg::GvgScoreMemberRes& reply);
    vz::Ptr<Node> cellOf(const msg::GvgFighter& fighter);
    void showChallenges();
    void challenge(int64_t player);

    int64_t guild_ = 0; // the guild whose fighters are shown
    int64_t best_ = 0;  // the strongest fighter whom the player can beat
    // Kept from its own reply until the fighters arrive, because both are shown together.
    msg::GvgQueryGuildInfoRes about_;
    vz::Node *guilds_ = nullptr, *list_ = nullptr, *challenges_ = nullptr;
    vz::Label* facts_ = nullptr;
};

}
