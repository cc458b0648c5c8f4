/*
 * Tells the player how many fights a sweep covered and what they earned. The number of fights is
 * all it is given; the points are worked out from it.
 */
#include "app/views/arena/SweepAwardsPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/arena/ArenaModel.h"
#include "vz/RichText.h"

namespace arena {

namespace {

constexpr vz::Size WINDOW{520, 385};
constexpr float MIDDLE = WINDOW.w / 2;

enum Text : int64_t { TEXT_FOUGHT = 1415, TEXT_POINTS = 1416 };

}

SweepAwardsPanel::SweepAwardsPanel(int64_t count) : LayerDialog(text(WORD_CHALLENGE_IN_ROW), WINDOW), count_(count) {}

void SweepAwardsPanel::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {MIDDLE, 212}}, {WINDOW.w - 48, 240});
    kit::label(*bg, {.at = {MIDDLE, 250}}, text(TEXT_FOUGHT, {count_}), style::PAPER.sized(24));
    auto gain = bg->add<vz::RichText>({.at = {MIDDLE, 196}, .anchor = {.5f, .5f}}, WINDOW.w - 90,
                                      style::PAPER.sized(21).aligned(vz::Align::Center));
    // Every fight of a sweep counts as a win: 5 fights at 2 points each would show 10.
    gain->setText(text(TEXT_POINTS, {count_ * ArenaModel::getPointsPerWin()}));
    kit::button(*bg, {.at = {MIDDLE, 52}}, text(WORD_OK), kit::ButtonKind::Yellow, [this] { close(); });
}

}
