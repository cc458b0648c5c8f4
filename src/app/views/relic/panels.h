#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/ReportPanel.h"

class QuantityPicker;

namespace relic {

using Model = std::shared_ptr<RobHolyEquipModel>;

/// If the player can't pay for an attempt, offers to buy vitality or to use what is in the bag.
void showGotoBuyVitality();

/// Players who have the piece, each in a beam of light, the weakest first.
class RHRobPanel : public vz::Node
{
public:
    explicit RHRobPanel(Model model);
    void build() override;
    void updateUI();

    std::function<void()> onExplore; // when nobody has the piece
    std::function<void(const msg::RelicEnemy&)> onRob;

private:
    void showEnemies();
    void showEnemy(const msg::RelicEnemy& enemy, size_t place, bool isBest);
    void showNobody();

    Model model_;
    vz::Node* content_ = nullptr;
    vz::Button* others_ = nullptr;
    vz::Label* wait_ = nullptr;
};

/// The results of attempts, the latest on top. In a series, the next attempt starts by itself.
class RHRecordPanel : public ReportPanel
{
public:
    enum Run { ONCE = 1, FIVE, UNTIL_WHOLE, ROBBERY };

    RHRecordPanel(Model model, int64_t relic, int64_t piece, Run run, bool usesPellets = false,
                  std::vector<RobRecordEntry> records = {});
    void build() override;
    void addRecord(const RobRecordEntry& record);
    /// Number of pieces won.
    int totalGetNum() const;

private:
    ReportRow rowOf(const RobRecordEntry& record, size_t number);
    void startNextAttempt();

    Model model_;
    int64_t relic_, piece_;
    Run run_;
    bool usesPellets_;
    bool isOver_ = false;
    std::vector<RobRecordEntry> records_;
};

/// Tasks of this mode, with their prizes.
class RHRewardPanel : public LayerDialog
{
public:
    explicit RHRewardPanel(Model model);
    void build() override;

private:
    using Task = RobHolyEquipModel::Task;
    vz::Ptr<Node> cellOf(const Task& task);

    Model model_;
    vz::GridView<Task>* list_ = nullptr;
};

/// Hires a guard who protects the player's pieces for some hours.
class RHHidingRobPanel : public LayerDialog
{
public:
    explicit RHHidingRobPanel(Model model);
    void build() override;

private:
    void showOption(size_t option, bool isBest);

    Model model_;
};

/// Chooses how often to explore: once, five times, or until all pieces are found.
class RHRobAllStonePanel : public LayerDialog
{
public:
    using Begin = std::function<void(RHRecordPanel::Run run, bool usesPellets)>;
    explicit RHRobAllStonePanel(Begin begin);
    void build() override;

private:
    Begin begin_;
    bool usesPellets_ = false;
};

/// Chooses how many relics to compose, when there are enough pieces for several.
class RHComposeConfirmPanel : public BaseConfirmDialog
{
public:
    RHComposeConfirmPanel(int64_t relic, int64_t most, std::function<void(int64_t amount)> compose);
    void build() override;

private:
    void onOk() override;

    int64_t relic_, most_;
    std::function<void(int64_t)> compose_;
    QuantityPicker* picker_ = nullptr;
};

}
