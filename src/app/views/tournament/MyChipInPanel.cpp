/*
 * Builds a dialog that lists a player's bets, one row for each, with a button to claim what a
 * settled bet has brought. The constructor copies the stakes out of the message, and `build` fills
 * the list from that copy. A claim goes to the model as a request; the row changes only when the
 * model's reward event comes back.
 */
#include "app/views/tournament/MyChipInPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/RewardsPanel.h"
#include "table/heroes.pb.h"
#include "vz/GridView.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_NO_BETS = 9506084, TEXT_OPEN, TEXT_RIGHT, TEXT_WRONG };

constexpr vz::Color RED{0xc82a34};

}

MyChipInPanel::MyChipInPanel(Model model, msg::MatchStakes stakes)
    : LayerDialog(text(WORD_MATCH_BET), {854, 540}), model_(std::move(model)),
      stakes_(stakes.stakes().begin(), stakes.stakes().end())
{}

void MyChipInPanel::build()
{
    // Must stay equal to ROW in `cellOf`, which builds the rows in that size.
    constexpr Size ROW{790, 84};
    LayerDialog::build();
    auto list = bg->add<vz::GridView<msg::MatchStakes::Stake>>(
        {.at = {32, 26}, .anchor = {0, 0}}, vz::GridOptions{.view = {ROW.w, 466}, .cell = ROW, .gap = {0, 8}},
        [this](const msg::MatchStakes::Stake& stake, int) { return cellOf(stake); });
    fitHeightToRows(*list, static_cast<int>(stakes_.size()));
    list->fill(stakes_);
    if (stakes_.empty())
        kit::label(*bg, {.at = bg->center()}, text(TEXT_NO_BETS), style::LABEL.sized(22));
    // The answer to a claim, matched by the bet's id. The copy in `stakes_` is marked before
    // `refresh` receives it, since `cellOf` chooses the row's look and button by `is_claimed`.
    listen(model_->events, MeleeModel::MELEE_CHIP_IN_REWARD, [this, list](const msg::StakePrize& prize) {
        for (size_t i = 0; i < stakes_.size(); i++)
            if (stakes_[i].id() == prize.id()) {
                stakes_[i].set_is_claimed(true);
                list->refresh(static_cast<int>(i), stakes_[i]);
            }
        RewardsPanel::show(prizesOf(prize.prizes()));
    });
}

vz::Ptr<Node> MyChipInPanel::cellOf(const msg::MatchStakes::Stake& stake)
{
    using Stake = msg::MatchStakes::Stake;
    constexpr Size ROW{790, 84};
    auto cell = vz::make<Node>(ROW);
    // Any state but OPEN counts as settled. A WRONG bet not yet claimed gives a gold row with a
    // button; once claimed, the row is Done and words replace the button; an unclaimed OPEN bet is
    // Plain and has neither.
    bool canClaim = stake.state() != Stake::OPEN && !stake.is_claimed(); // a wrong bet brings something, too
    auto row = kit::row(*cell, {.at = cell->center()}, ROW,
                        canClaim             ? kit::Row::Gold
                        : stake.is_claimed() ? kit::Row::Done
                                             : kit::Row::Plain);
    ink(*row, {22, 42}, MeleeModel::getMatchStrByMatchIndex(stake.match_index()), 18, style::INK_LABEL);
    row->add({.at = {152, 42}}, headOf(stake.backed(), 62));
    ink(*row, {192, 42}, stake.backed().name(), 20)->shrinkTo(130, 10);
    kit::label(*row, {.at = {346, 42}}, "VS", style::TITLE.sized(20).colored(vz::Color(0xffe27a)));
    auto foe = row->add({.at = {402, 42}}, headOf(stake.foe(), 52));
    bool hasFoeLost = stake.state() == Stake::RIGHT;
    foe->gray = hasFoeLost; // the player's own choice stays in colour: red words tell when it was wrong
    ink(*row, {436, 42}, stake.foe().name(), 18, style::INK_LABEL)->shrinkTo(130, 10);
    auto [words, color] = stake.state() == Stake::RIGHT   ? std::pair(TEXT_RIGHT, style::GAIN)
                          : stake.state() == Stake::WRONG ? std::pair(TEXT_WRONG, RED)
                                                          : std::pair(TEXT_OPEN, style::INK_LABEL);
    ink(*row, {570, 42}, text(words), 18, color);
    // The tap comes after this method has returned, so the button keeps the id by value and not
    // the `stake` reference.
    if (canClaim)
        kit::button(*row, {.at = {712, 42}}, text(WORD_PICK_UP), kit::ButtonKind::SmallYellow,
                    [this, id = stake.id()] { model_->rqstChipInReward(id); });
    else if (stake.is_claimed())
        ink(*row, {712, 42}, text(WORD_PICKED_UP), 18, style::INK_LABEL)->anchor = {.5f, .5f};
    return cell;
}

}
