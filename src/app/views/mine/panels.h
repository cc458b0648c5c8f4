#pragma once
#include "app/models/mine/MineModel.h"
#include "app/views/common/ReportPanel.h"

namespace mine {

using Model = std::shared_ptr<MineModel>;

/// A point that was tapped: who stands before it, what it yields, and what one can do there. The map has come nearer.
class MinePointPanel : public vz::Node
{
public:
    MinePointPanel(Model model, int64_t point);
    void build() override;
    void close();
    std::function<void()> onClosed;

protected:
    /// The window, from its lower left corner; filled again when the point changes.
    virtual void show() = 0;
    virtual void updateUI(const msg::MineralDetail&) {}
    /// By so much the window ends earlier, where there is less to say.
    virtual float spared() const { return 0; }

    const MineModel::MinePointData& point() const;
    void caption(int64_t words, float y);
    void showThings(const Prizes& things, float y);
    /// A dark field with rows of what is and how much.
    void showFacts(const std::vector<std::pair<int64_t, std::string>>& facts, float y);
    void showEnergy(float y);
    /// How long nobody else can take it, if that is so.
    void showProtection(float y);
    void showTeam(const std::vector<int64_t>& heroes);
    void showName(const std::string& words, vz::Color color);
    bool isProtected() const;
    /// The price of forcing it stands on its own button.
    void attack(bool isForce);
    void openLine(bool isFirst);

    Model model_;
    Node* content = nullptr;

private:
    void refresh();

    int64_t point_;
    MineModel::MinePointData last_; // when the room has changed under it
    Node *window_ = nullptr, *team_ = nullptr;
    bool isClosing_ = false;
};

/// Guards hold it.
class MinePointMonsterPanel : public MinePointPanel
{
    using MinePointPanel::MinePointPanel;
    void show() override;
};

/// Another player holds it.
class MinePointEnemyPanel : public MinePointPanel
{
    using MinePointPanel::MinePointPanel;
    void show() override;
    void updateUI(const msg::MineralDetail& detail) override;
};

/// The player holds it, or may garrison it.
class MinePointMyPanel : public MinePointPanel
{
public:
    MinePointMyPanel(Model model, int64_t point, bool isFirst)
        : MinePointPanel(std::move(model), point), isFirst_(isFirst)
    {}

private:
    void show() override;
    void updateUI(const msg::MineralDetail& detail) override;
    float spared() const override { return isFirst_ ? 132 : 0; }

    bool isFirst_;
    Prizes output_;
};

/// Who has come for the player's points, and how it ended.
class MineReportPanel : public ReportPanel
{
public:
    explicit MineReportPanel(Model model);
    void build() override;

private:
    void showReports(const std::vector<msg::MineDefenceReport>& reports);

    Model model_;
};

}
