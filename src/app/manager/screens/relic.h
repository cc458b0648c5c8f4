#pragma once
#include "app/rules/things.h"
#include "message/relic.pb.h"
#include "vz/Screens.h"

/// What one attempt at a piece has brought, as the record panel lists it.
struct RobRecordEntry
{
    enum Type { TRIED = 1, DRANK = 2 }; // the second: somebody needed a cup of tea in between
    Type showType = TRIED;
    int64_t entry = 0; // the piece
    Prizes prize;
    bool isDrop = false;   // the piece was won
    std::string fightInfo; // report of a robbery
    bool isWon = false;
    msg::RelicEnemy enemy; // who was robbed
};

/// The record panel as it stood when the player went to see a fight again.
struct RecordPanelState
{
    int64_t entry1 = 0; // relic
    int64_t entry2 = 0; // piece
    std::vector<RobRecordEntry> recordData;
};

/// Which relic the screen begins with: itself, or by one of its pieces.
struct RobHolyEquipData
{
    int64_t selectEntry = 0;
    int64_t pieceEntry = 0;
    std::shared_ptr<const RecordPanelState> panelData = {};
};
inline constexpr vz::Screen<RobHolyEquipData> ROB_HOLY_EQUIP_VIEW{"RobHolyEquipView"};
