#pragma once
#include "app/rules/FighterQueue.h"
#include "app/views/common/Role.h"
#include "app/views/guildwar/WarPanel.h"

namespace guildwar {

/// A match between two guilds. The loser of each fight is replaced by the next member.
class GVGGroupMatchPanel : public WarPanel
{
public:
    explicit GVGGroupMatchPanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;
    void show(const msg::GvgMatch& match);

private:
    struct Side
    {
        msg::GvgGuild guild;
        std::vector<msg::GvgFighter> team;
        FighterQueue<msg::GvgFighter> standing;
        Role* fighter = nullptr;
        vz::ProgressBar* life = nullptr;
    };
    void play();
    void showStage();
    void showSide(Side& side);
    void showFighter(Side& side, bool isLeft);
    void fight(size_t number);
    void end();
    void showFooter(const std::string& words);

    Side left_, right_;
    std::vector<bool> leftWins_; // the fights; empty if the match is still to come, or one guild had no fighters
    bool hasLeftWon_ = false;    // the match
    vz::Node *stage_ = nullptr, *footer_ = nullptr;
    vz::Timer next_;
};

}
