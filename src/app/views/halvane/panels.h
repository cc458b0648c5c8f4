#pragma once
#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/rankings/RankingDialog.h"

namespace halvane {

using Model = std::shared_ptr<HalvaneModel>;

/// Shown while the server looks for an opponent. Covers everything; the leader can cancel.
class AutoMatchPanel : public vz::Node
{
public:
    /// `since` is in seconds of the server's time.
    AutoMatchPanel(Model model, int64_t since);
    void build() override;

private:
    void close(double seconds);

    Model model_;
    int64_t since_;
    vz::Label* title_ = nullptr;
    vz::Button* cancel_ = nullptr;
};

/// Rooms to join: first those with an invitation for the player, then the open ones.
class TeamInfoView : public LayerDialog
{
public:
    explicit TeamInfoView(Model model);
    void build() override;
    void left() override;

private:
    struct Offer
    {
        msg::GeneralTeamRoomRow room;
        bool isInvitation = false;
    };
    void show();
    void onRoomChanged(const msg::GeneralTeamRoomListChangeNotify& change);
    void join(const Offer& offer);
    void ignore(const Offer& offer);
    vz::Ptr<Node> cellOf(const Offer& offer);

    Model model_;
    HalvaneModel::Rooms rooms_;
    bool hidesFull_ = true;
    vz::GridView<Offer>* list_ = nullptr;
    vz::Label* nobody_ = nullptr;
};

/// Friends who are online, with buttons to invite them.
class InvateFriendsView : public LayerDialog
{
public:
    explicit InvateFriendsView(Model model);
    void build() override;

private:
    void show(const std::vector<HalvaneModel::Friend>& friends);

    Model model_;
    vz::GridView<HalvaneModel::Friend>* list_ = nullptr;
    vz::Label* nobody_ = nullptr;
};

/// The player's latest fights, with buttons to watch them.
class ReportListPanel : public ReportPanel
{
public:
    explicit ReportListPanel(Model model);
    void build() override;

private:
    void showReports(const std::vector<HalvaneModel::Report>& reports);

    Model model_;
};

/// This week's ranking by points, and its prizes.
class HalvaneRankView : public rankings::RankingDialog
{
public:
    explicit HalvaneRankView(Model model);
    void build() override;

private:
    Model model_;
};

/// How many opponents each member has beaten; the player's team on the left.
class BattleLogPanel : public LayerDialog
{
public:
    explicit BattleLogPanel(std::vector<HalvaneBattleModel::Team> teams);
    void build() override;

private:
    std::vector<HalvaneBattleModel::Team> teams_;
};

/// The leader's menu for a member.
class HalvaneMemberDialog : public vz::Node
{
public:
    HalvaneMemberDialog(std::string guid, Model model);
    void build() override;
    /// Opens above this point of the screen, without leaving the screen.
    void open(vz::Vec2 worldPos);

private:
    std::string guid_;
    Model model_;
    Node* box_ = nullptr;
};

}
