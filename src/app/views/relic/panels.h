#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/ReportPanel.h"

class QuantityPicker;

namespace relic {

using Model = std::shared_ptr<RobHolyEquipModel>;

/// Asks whether to buy vitality, or drink what is in the bag. Nothing as long as an attempt can be paid.
void showGotoBuyVitality();

/// Who has the piece: each stands in a light of his own, the weakest first.
class RHRobPanel : public vz::Node
{
public:
    explicit RHRobPanel(Model model);
    void build() override;
    void updateUI();

    std::function<void()> onExplore; // when nobody has it
    std::function<void(const msg::RelicEnemy&)> onRob;

private:
    void showEnemy(const msg::RelicEnemy& enemy, size_t place, bool isBest);
    void showNobody();

    Model model_;
    vz::Node* content_ = nullptr;
    vz::Button* others_ = nullptr;
    vz::Label* wait_ = nullptr;
};

/// What attempts have brought, the latest on top. Explores go on by themselves until they are through.
class RHRecordPanel : public ReportPanel
{
public:
    enum Run { ONCE = 1, FIVE, UNTIL_WHOLE, ROBBERY };

    RHRecordPanel(Model model, int64_t relic, int64_t piece, Run run, bool drinks = false,
                  std::vector<RobRecordEntry> records = {});
    void build() override;
    void addRecord(const RobRecordEntry& record);
    /// Pieces won.
    int totalGetNum() const;

private:
    ReportRow rowOf(const RobRecordEntry& record, size_t number);
    void goOn();

    Model model_;
    int64_t relic_, piece_;
    Run run_;
    bool drinks_;
    bool isOver_ = false;
    std::vector<RobRecordEntry> records_;
};

/// Goals of relic robbing, with what they bring.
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

/// Somebody stands guard over the player's pieces, for some hours.
class RHHidingRobPanel : public LayerDialog
{
public:
    explicit RHHidingRobPanel(Model model);
    void build() override;

private:
    void showOption(size_t option, bool isBest);

    Model model_;
};

/// How to explore for the missing pieces: once, five times, or until they are all there.
class RHRobAllStonePanel : public LayerDialog
{
public:
    using Begin = std::function<void(RHRecordPanel::Run run, bool drinks)>;
    explicit RHRobAllStonePanel(Begin begin);
    void build() override;

private:
    Begin begin_;
    bool drinks_ = false;
};

/// How many relics to make, when the pieces are enough for several.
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
