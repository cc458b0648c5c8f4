#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/LayerDialog.h"

namespace result {

/// Who did what in a fight: damage dealt and taken, and by which spells.
class StatisticsPanel : public LayerDialog
{
public:
    explicit StatisticsPanel(const FightEnd& end);
    void build() override;

private:
    struct Row
    {
        int64_t refer = 0;
        double ability = 0;
        double damage = 0, injure = 0;
        double shares[3]{}; // ultimate, skill, passive
        int64_t level = 0;
        int wave = 0; // of a foe, where there were several
    };
    struct Side
    {
        std::vector<Row> rows;
        double damage = 0, injure = 0, heal = 0;
    };
    using Stats = google::protobuf::RepeatedPtrField<msg::FightUnitStat>;
    static void collect(Side& side, const Stats& stats, int wave, bool merges);

    void show(int side);
    vz::Ptr<vz::Node> cell(const Row& row, const Side& side, bool isFoe) const;

    Side sides_[2]; // own, foes
    vz::Node* list_ = nullptr;
    vz::Label* heal_ = nullptr;
};

}
