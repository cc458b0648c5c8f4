#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/LayerDialog.h"

namespace table {
class NpcInfo;
}

namespace result {

/// Statistics of a fight: damage dealt and taken by each hero, and by which spells.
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
        int wave = 0; // wave of an enemy; 0 when there was only one wave
    };
    struct Side
    {
        std::vector<Row> rows;
        double damage = 0, injure = 0, heal = 0;
    };
    using Stats = google::protobuf::RepeatedPtrField<msg::FightUnitStat>;
    struct Wave
    {
        int number = 0;
        bool addsToRows = false; // the same heroes have fought before
    };
    static Row* rowFor(Side& side, const msg::FightUnitStat& unit, Wave wave);
    static void collect(Side& side, const Stats& stats, Wave wave);
    static void sortByDamage(std::vector<Row>& rows);

    void show(int side);
    vz::Ptr<vz::Node> cell(const Row& row, const Side& side, bool isFoe) const;
    /// Shows the share of each spell in the damage. `npc`: null for heroes.
    static void showSpells(vz::Node& cell, const Row& row, int64_t hero, const table::NpcInfo* npc);

    Side sides_[2]; // own side, enemies
    vz::Node* list_ = nullptr;
    vz::Label* heal_ = nullptr;
};

}
