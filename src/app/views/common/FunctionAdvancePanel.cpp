#include "app/views/common/FunctionAdvancePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/views/common/lines.h"
#include "table/functions.pb.h"

static const vz::RegisterScreen<FunctionAdvancePanel> registration{FUNCTION_ADVANCE_PANEL};

/// The next function that the player's level will unlock; 0 when everything is open.
static int64_t nextFunction()
{
    constexpr int64_t NEVER = 255; // the level of functions that no level unlocks
    const table::Function* next = nullptr;
    for (auto& row : app.configUtils->getTable<table::Function>()) {
        bool isLocked = row.player_level() > app.role().getRoleLevel() && row.player_level() < NEVER;
        bool isInGame = Door::has(row.entry()), isAnnounced = row.tipflag() != 0;
        if (!isLocked || !isInGame || !isAnnounced)
            continue;
        if (!next || row.player_level() < next->player_level())
            next = &row;
    }
    return next ? next->entry() : 0;
}

static const Door door{FUNCTION_FUNCTION_ADVANCE, [] {
                           constexpr int64_t TEXT_ALL_OPEN = 48998;
                           int64_t next = nextFunction();
                           next ? app.scene->openPanel(FUNCTION_ADVANCE_PANEL, next) : toast(TEXT_ALL_OPEN);
                       }};

FunctionAdvancePanel::FunctionAdvancePanel(int64_t function)
    : LayerDialog(functionName(function), {460, 320}), function_(function)
{}

void FunctionAdvancePanel::build()
{
    LayerDialog::build();
    auto function = app.configUtils->getFunctionByEntry(function_);
    if (!function)
        return;
    auto card = kit::card(*bg, {.at = {230, 142}}, {400, 220});
    card->add<vz::Sprite>({.at = {76, 140}}, fmt::format("image/configImage/functionIcon/{}", function->icon()))
        ->size = {96, 96};
    balanceLines(*kit::label(*card, {.at = {138, 200}, .anchor = {0, 1}},
                             text(function->function_info() ? function->function_info() : function->unlock_des()),
                             style::PAPER.sized(19).wrapped(240)));
    kit::label(*card, {.at = {200, 36}}, app.role().conditionsTest(function_, RoleBase::TellNothing).lockText,
               style::PAPER.sized(19).colored(style::NOT_ENOUGH))
        ->shrinkTo(370, 12);
}
