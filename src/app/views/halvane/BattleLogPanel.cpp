/*
 * Draws a card for each team, from left to right in the order of the given list: the outcome on
 * top, then a row per player with the name, a tag for the best one and the number of opponents
 * beaten.
 */
#include "app/views/halvane/BattleLogPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/halvane/HalvaneBattleModel.h"

namespace halvane {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_BEATEN = 91100679, TEXT_BEST };

}

BattleLogPanel::BattleLogPanel(std::vector<HalvaneBattleModel::Team> teams)
    : LayerDialog(text(WORD_REPORTS), {700, 470}), teams_(std::move(teams))
{}

void BattleLogPanel::build()
{
    constexpr Size CARD{316, 380};
    constexpr float ROW = 56;
    LayerDialog::build();
    // Two cards fill the width of 700: centred at 188 and 512, they leave 30 free on both sides.
    float x = 30 + CARD.w / 2;
    for (auto& team : teams_) {
        auto card = kit::card(*bg, {.at = {x, 26 + CARD.h / 2}}, CARD);
        kit::label(*card, {.at = {CARD.w / 2, CARD.h - 34}}, text(team.isWin ? WORD_WON : WORD_LOST),
                   style::TITLE.sized(34).colored(team.isWin ? vz::Color(0xffe27a) : vz::Color(0xc3c9e6)));
        // Five rows fit, at 294 down to 70; a sixth would be at 14, too close to the edge.
        float y = CARD.h - 86;
        for (auto& row : team.players) {
            kit::label(*card, {.at = {24, y}, .anchor = {0, .5f}}, row.name, style::PAPER.sized(20))->shrinkTo(140, 12);
            if (row.isMvp)
                kit::tag(*card, {.at = {196, y}, .anchor = {.5f, .5f}}, text(TEXT_BEST), "gold");
            kit::label(*card, {.at = {CARD.w - 24, y}, .anchor = {1, .5f}}, text(TEXT_BEATEN, {row.kills}),
                       style::PAPER.sized(18).colored(row.kills ? style::GAIN : style::INK_LABEL));
            y -= ROW;
        }
        x += CARD.w + 8;
    }
}

}
