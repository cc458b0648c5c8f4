#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/tournament/widgets.h"

/// The tournament's dialogs.
namespace tournament {

void openRules();

/// A button that opens a report.
vz::Button* replayButton(Node& on, Vec2 at, std::function<void()> click);

/// The prizes for each place in the groups and in the playoff.
class RewardReViewPanel : public LayerDialog
{
public:
    RewardReViewPanel();
    void build() override;
};

/// Explains the points.
class ScoreDetailPanel : public LayerDialog
{
public:
    ScoreDetailPanel();
    void build() override;
};

/// Asks how often the player wants to cheer for their own matches.
class EnsureEmbravePanel : public LayerDialog
{
public:
    explicit EnsureEmbravePanel(Model model);
    void build() override;

private:
    void showPrice();

    Model model_;
    bool isFinal_;
    QuantityPicker* picker_ = nullptr;
    vz::Label* gain_ = nullptr;
    vz::Ref<Node> price_;
};

/// Lets the player bet on one side of a match.
class BetPanel : public LayerDialog
{
public:
    BetPanel(Model model, const msg::PlayoffMatch& match);
    void build() override;

private:
    void showSide(Side side);

    Model model_;
    msg::PlayoffMatch match_;
};

/// The player's bets in this tournament, and what they have brought.
class MyChipInPanel : public LayerDialog
{
public:
    MyChipInPanel(Model model, msg::MatchStakes stakes);
    void build() override;

private:
    vz::Ptr<Node> cellOf(const msg::MatchStakes::Stake& stake);

    Model model_;
    std::vector<msg::MatchStakes::Stake> stakes_;
};

/// The fights of a match, with buttons to watch them.
class GroupMatchReportPanel : public LayerDialog
{
public:
    using Play = std::function<void(const msg::MatchReport::Fight& fight)>;
    GroupMatchReportPanel(msg::MatchReport report, Play play);
    void build() override;

private:
    void showSide(Side side);
    void showFight(const msg::MatchReport::Fight& fight, float y);

    msg::MatchReport report_;
    Play play_;
};

}
