#pragma once
#include "app/models/mine/MineModel.h"
#include "vz/Node.h"

namespace table {
class NpcGroupInfo;

}

namespace mine {

/// Base of the panels for a tapped point: its team, its yield, and the possible actions. The map is zoomed in
/// meanwhile.
class MinePointPanel : public vz::Node
{
public:
    MinePointPanel(std::shared_ptr<MineModel> model, int64_t point);
    void build() override;
    void close();
    std::function<void()> onClosed;

protected:
    /// Fills the window, from its lower left corner. Called again when the point has changed.
    virtual void show() = 0;
    virtual void updateUI(const msg::MineralDetail&) {}
    /// How much shorter the window is, for panels with less content.
    virtual float heightSaved() const { return 0; }

    const MineModel::MinePointData& point() const;
    void caption(int64_t words, float y);
    void showPrizes(const Prizes& prizes, float y);
    /// A dark field with a row for each name and value.
    void showFacts(const std::vector<std::pair<int64_t, std::string>>& facts, float y);
    void showEnergy(float y);
    /// The remaining time of protection, if there is one.
    void showProtection(float y);
    void showTeam(const std::vector<int64_t>& heroes);
    void showName(const std::string& words, vz::Color color);
    bool isProtected() const;
    void attack();
    /// Breaks the protection for diamonds. The price is on the button.
    void attackByForce();

    std::shared_ptr<MineModel> model_;
    Node* content = nullptr;

private:
    void refresh();
    bool canAttack() const;

    int64_t point_;
    MineModel::MinePointData last_; // the last known state, in case another room has been loaded
    Node *window_ = nullptr, *team_ = nullptr;
    bool isClosing_ = false;
};

/// For points that guards hold.
class MinePointMonsterPanel : public MinePointPanel
{
    using MinePointPanel::MinePointPanel;
    void show() override;
    void showGuards(const table::NpcGroupInfo& group);
};

/// For points that another player holds.
class MinePointEnemyPanel : public MinePointPanel
{
    using MinePointPanel::MinePointPanel;
    void show() override;
    void updateUI(const msg::MineralDetail& detail) override;
};

/// For points that the player holds or can occupy.
class MinePointMyPanel : public MinePointPanel
{
public:
    MinePointMyPanel(std::shared_ptr<MineModel> model, int64_t id)
        : MinePointPanel(std::move(model), id), isFree_(!point().isoccupy())
    {}

private:
    void openLineup();
    void showFree();
    void showHeld();
    void show() override;
    void updateUI(const msg::MineralDetail& detail) override;
    float heightSaved() const override { return isFree_ ? 132 : 0; }

    bool isFree_; // else the player holds it
    Prizes output_;
};

}
