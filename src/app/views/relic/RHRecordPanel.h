#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/ReportPanel.h"

namespace relic {

/// If the player has too little vitality for an attempt, offers to buy some, or to drink the tea in the bag.
void showGotoBuyVitality();

/// The results of attempts, the latest on top. In a series, the next attempt starts by itself.
class RHRecordPanel : public ReportPanel
{
public:
    enum Run { ONCE = 1, FIVE, UNTIL_WHOLE, ROBBERY };

    RHRecordPanel(std::shared_ptr<RobHolyEquipModel> model, int64_t relic, int64_t piece, Run run,
                  bool usesPellets = false, std::vector<RobRecordEntry> records = {});
    void build() override;
    void addRecord(const RobRecordEntry& record);
    /// Number of pieces won.
    int totalGetNum() const;

private:
    ReportRow rowOf(const RobRecordEntry& record, size_t number);
    bool isSeriesComplete() const;
    void startNextAttempt();

    std::shared_ptr<RobHolyEquipModel> model_;
    int64_t relic_, piece_;
    Run run_;
    bool usesPellets_;
    bool isOver_ = false;
    std::vector<RobRecordEntry> records_;
};

}
