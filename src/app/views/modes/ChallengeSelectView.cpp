#include "app/views/modes/ChallengeSelectView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/modes.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/battlefield.h"
#include "app/rules/bonusHours.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/modes/ModeCard.h"
#include "app/views/modes/hubs.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"

static const vz::RegisterScreen<modes::ChallengeSelectView> registration{CHALLENGE_SELECT_VIEW};
static const Door door{FUNCTION_INTER_SERVICE, CHALLENGE_SELECT_VIEW};

namespace modes {

namespace {

enum Text : int64_t { TEXT_BONUS = 2638, TEXT_LADDER_OPEN = 48005, TEXT_LADDER_RESTS = 48006 };

/// The text for the hours in which there are more prizes.
std::function<std::string()> bonusTextDuring(const char* hours)
{
    return [hours] { return isBonusNow(hours, vz::Clock::get().serverTime()) ? text(TEXT_BONUS) : ""; };
}

std::string ladderState()
{
    auto state = app.roleModel->getRealTimePVPState();
    return state == RoleModel::Ladder::Open        ? text(TEXT_LADDER_OPEN)
           : state == RoleModel::Ladder::OffSeason ? text(TEXT_LADDER_RESTS)
                                                   : "";
}

/// A locked mode answers that it isn't available yet. If the player can unlock it, a panel also shows how.
void openMode(int64_t function)
{
    if (app.roleModel->conditionsTest(function, RoleModel::PreviewIfLocked))
        Door::open(function);
    else
        toast(WORD_NOT_YET_AVAILABLE);
}

/// The modes that get a card in this hub.
std::vector<Mode> shownModes()
{
    // Figures: the hero's picture, where the feet are on the card, and the scale
    const std::vector<Mode> cards{
        {.function = FUNCTION_TEAM,
         .scene = "bg_team",
         .bonus = bonusTextDuring(TEAM_BONUS_HOURS),
         .figures = {{2091, {-56, 232}, .74f}, {1031, {66, 192}, .86f}, {3011, {-14, 140}, 1.05f}}},
        {.function = FUNCTION_TRANSPORT, .scene = "mode_escort", .bonus = bonusTextDuring(ESCORT_BONUS_HOURS)},
        {.function = FUNCTION_LADDER_PVP, .scene = "bg_ladder", .bonus = ladderState, .figures = {{3011, {0, 138}, 1}}},
        {.function = FUNCTION_BATTLEFIELD,
         .scene = "bg_battlefield",
         .figures = {{3021, {-62, 150}, .95f}, {3131, {62, 144}, .95f, LOOKS_LEFT}}}};
    return availableCards(FUNCTION_INTER_SERVICE, cards);
}

}

void ChallengeSelectView::build()
{
    constexpr float GAP = 16, WIDEST = 350;
    showBg("ui/bg_crossing");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_INTER_SERVICE)}));
    auto modes = shownModes();
    auto count = static_cast<float>(modes.size());
    vz::Size card{std::min(WIDEST, (size.w - GAP) / std::max(count, 1.f) - GAP), 430};
    float x = size.w / 2 - (card.w + GAP) * (count - 1) / 2;
    for (auto& mode : modes) {
        add<ModeCard>({.at = {x, size.h / 2 - 30}, .anchor = {.5f, .5f}}, mode, card)->onTap =
            [function = mode.function] { openMode(function); };
        x += card.w + GAP;
    }
}

void ChallengeSelectView::left()
{
    app.guideModel->unsetCheckPoint(FUNCTION_INTER_SERVICE); // the tutorial can't point at this screen any more
    BaseView::left();
}

}
