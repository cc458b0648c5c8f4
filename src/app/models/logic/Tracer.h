#pragma once
#include "app/models/logic/FightInput.h"
#include <string_view>

namespace logic {

class Team;

/// Records every tick, to check fights. Does nothing until it is opened.
class Tracer
{
public:
    struct UnitState
    {
        int guid, pos;
        int64_t refer;
        double hp, max_hp, anger, max_anger;
    };
    struct Side
    {
        std::vector<UnitState> units;
        double anger = 0;
        double max_anger = 0;
    };
    struct Record
    {
        int tick = 0;
        std::string error = "false";
        bool hasTeams = false; ///< the tick ran to its end
        Side attacker, defender;
        std::vector<std::string> ops;
    };

    void Open() { open_ = true; }
    bool isOpen() const { return open_; }
    void NewRecord(int tick);
    void RecordTeams(const Team& attacker, const Team& defender);
    void RecordOp(const Op& op);
    void RecordError(std::string_view text);

    std::vector<Record> records;

private:
    bool open_ = false;
};

}
