#pragma once
#include "app/views/tournament/PhasePanel.h"
#include "app/views/tournament/PlayoffBoard.h"
#include "vz/GridView.h"
#include <optional>

/// The panels of the tournament's phases. Each is rebuilt completely after a change.
namespace tournament {

/// Shown before a tournament and between two: the player's two teams, the schedule and the sign-up. Its second page
/// shows the last tournament.
class SignUpMount : public PhasePanel
{
public:
    SignUpMount(Model model, const MeleeReturn& where) : PhasePanel(std::move(model)), isReView_(where.isReView) {}
    void build() override;
    void update() override;
    bool handleBack() override;
    int tabIndex() const override { return board_ ? board_->page() : 0; }
    bool isReView() const { return isReView_; }

    std::function<void()> onPageChange; // the player has opened or left the last tournament's page

private:
    void showTeams();
    void showTeam(Side side, int64_t name, const google::protobuf::RepeatedField<int64_t>& units, int64_t power);
    void showDays();
    void showAction();
    void showTimeLeft();
    void showEntrants();
    void setReView(bool isReView);
    void showReView(int page);

    bool isReView_;
    Node *content_ = nullptr, *action_ = nullptr;
    PlayoffBoard* board_ = nullptr;
};

/// The group's table, and the player's matches in it.
class GroupWindow : public Node
{
public:
    enum Tab { RANKING, SCHEDULE };

    explicit GroupWindow(Model model);
    void build() override;
    void show(Tab tab);
    Tab tab() const { return tab_; }

private:
    vz::Ptr<Node> placeCell(const msg::GroupPlace& place);
    vz::Ptr<Node> matchCell(const msg::GroupMatch& match);

    Model model_;
    Tab tab_ = RANKING;
    Node* content_ = nullptr;
};

class GroupMatchMount : public PhasePanel
{
public:
    GroupMatchMount(Model model, const MeleeReturn& where) : PhasePanel(std::move(model)), tab_(where.tabIndex) {}
    void build() override;
    void update() override;
    int tabIndex() const override { return tab_; }

private:
    void showNextMatch();
    void showBench(int64_t opponent);

    int tab_;
    Node* match_ = nullptr;
    GroupWindow* window_ = nullptr;
};

/// The playoff and the final.
class EliminateMount : public PhasePanel
{
public:
    EliminateMount(Model model, const MeleeReturn& where);
    void build() override;
    void update() override;
    bool handleBack() override;
    int tabIndex() const override;

private:
    /// The sections of the playoff share a tab. As `tabIndex` they have the numbers from SECTIONS on.
    enum Tab { SECTIONS = 1, FINAL = SECTIONS + PlayoffBoard::SECTIONS, PLACES, GROUPS };

    void createFooter();
    void createTabs();
    Tab firstTab() const;
    void showTab();
    void showPlaces();
    void updateFooter();
    void showPackets();
    void showNextRound();
    void showCheers();
    void grabPacket();

    // The tab or section that was open before a fight that the player has watched.
    std::optional<Tab> tabBefore_;
    std::optional<int> sectionBefore_;
    vz::TabGroup<int>* tabs_ = nullptr;
    PlayoffBoard* board_ = nullptr;
    Node *content_ = nullptr, *cheers_ = nullptr;
    vz::Ref<vz::Sprite> packetDot_;
    vz::Button* packets_ = nullptr;
};

/// Shown after a tournament: the champion on the stage. Its second page shows the playoff.
class ChampionMount : public PhasePanel
{
public:
    ChampionMount(Model model, const MeleeReturn& where) : PhasePanel(std::move(model)), tabBefore_(where.tabIndex) {}
    void build() override;
    void update() override;
    bool handleBack() override;
    int tabIndex() const override { return board_ ? board_->page() + 1 : 0; }

private:
    struct Step
    {
        int place;
        float x, top, width, figureZoom;
    };

    void createFooter();
    std::optional<int> pageBeforeFight() const;
    void showStage();
    void showStep(const Step& step);
    void celebrate(Role& champion, const std::string& name);
    void showBoard(int page);
    void showConfetti();
    void showWorship();

    const int tabBefore_; // the `tabIndex` before a fight that the player has watched; 0: he hasn't watched one
    Node* content_ = nullptr;
    PlayoffBoard* board_ = nullptr;
    Role* champion_ = nullptr;
    vz::Button* worshipButton_ = nullptr;
};

}
