#pragma once
#include "app/rules/displayInfo.h"
#include "message/relic.pb.h"
#include "vz/Screens.h"

/// The result of an attempt to get a piece, as the record panel lists it.
struct RobRecordEntry
{
    enum Type { TRIED = 1, DRANK = 2 }; // DRANK: a drink restored energy in between
    Type showType = TRIED;
    int64_t entry = 0; // the piece
    Prizes prize;
    bool isDrop = false;   // the piece was won
    std::string fightInfo; // id of the robbery's report
    bool isWon = false;
    msg::RelicEnemy enemy; // who was robbed
};

/// The state of the record panel before the player watched a replay.
struct RecordPanelState
{
    int64_t entry1 = 0; // relic
    int64_t entry2 = 0; // piece
    std::vector<RobRecordEntry> recordData;
};

/// The relic to show first, given by its own entry or by that of a piece.
struct RobHolyEquipData
{
    int64_t selectEntry = 0;
    int64_t pieceEntry = 0;
    std::shared_ptr<const RecordPanelState> panelData = {};
};
inline constexpr vz::Screen<RobHolyEquipData> ROB_HOLY_EQUIP_VIEW{"RobHolyEquipView"};
