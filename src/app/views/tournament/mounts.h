#pragma once
#include "app/views/tournament/PlayoffBoard.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"

/// The panels of the tournament's phases. Each draws everything anew when something has changed.
namespace tournament {

/// Before a tournament, and between two: both teams and the cup. Its second page is the last tournament.
class SignUpMount : public Mount
{
public:
    SignUpMount(Model model, const MeleeReturn& where) : Mount(std::move(model)), isReView_(where.isReView) {}
    void build() override;
    void update() override;
    bool goesBack() override;
    int tabIndex() const override { return board_ ? board_->page() : 0; }
    bool isReView() const { return isReView_; }

    std::function<void()> onPage; // to or from the last tournament

private:
    void showTeams();
    void showDays();
    void showAction();
    void showReView();

    bool isReView_;
    Node *content_ = nullptr, *action_ = nullptr;
    PlayoffBoard* board_ = nullptr;
};

/// A group's table and the player's matches in it.
class GroupWindow : public Node
{
public:
    enum Tab { LADDER, SCHEDULE };

    explicit GroupWindow(Model model);
    void build() override;
    void show(Tab tab);
    Tab tab() const { return tab_; }

private:
    vz::Ptr<Node> placeCell(const msg::GroupPlace& place);
    vz::Ptr<Node> matchCell(const msg::GroupMatch& match);

    Model model_;
    Tab tab_ = LADDER;
    Node* content_ = nullptr;
};

class GroupMatchMount : public Mount
{
public:
    GroupMatchMount(Model model, const MeleeReturn& where) : Mount(std::move(model)), tab_(where.tabIndex) {}
    void build() override;
    void update() override;
    int tabIndex() const override { return tab_; }

private:
    void showNextMatch();

    int tab_;
    Node* match_ = nullptr;
    GroupWindow* window_ = nullptr;
};

/// The playoff and the final.
class EliminateMount : public Mount
{
public:
    EliminateMount(Model model, const MeleeReturn& where) : Mount(std::move(model)), wanted_(where.tabIndex) {}
    void build() override;
    void update() override;
    /// Tab 4 leads back to the one before.
    bool goesBack() override;
    int tabIndex() const override;

private:
    enum Tab { SECTIONS = 1, FINAL, PLACES, GROUPS };

    void showTab();
    void showPlaces();
    void showCheers();
    void grabPacket();

    int wanted_; // page of the board to begin with, from 1; then the tabs behind it
    vz::TabGroup<int>* tabs_ = nullptr;
    PlayoffBoard* board_ = nullptr;
    Node *content_ = nullptr, *cheers_ = nullptr;
    vz::Ref<vz::Sprite> packetDot_;
    vz::Button* packets_ = nullptr;
};

/// The days after: the champion on the stage. Its second page is the way there.
class ChampionMount : public Mount
{
public:
    ChampionMount(Model model, const MeleeReturn& where) : Mount(std::move(model)), wanted_(where.tabIndex) {}
    void build() override;
    void update() override;
    bool goesBack() override;
    int tabIndex() const override { return board_ ? board_->page() + 1 : 0; }

private:
    void showStage();
    void showBoard(int page);
    void letItRain();
    void bow();

    int wanted_;
    Node* content_ = nullptr;
    PlayoffBoard* board_ = nullptr;
    Role* champion_ = nullptr;
    vz::Button* bow_ = nullptr;
};

}
