#include "app/views/tournament/BetPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/purchases.h"
#include "table/heroes.pb.h"

namespace tournament {

namespace {

enum Text : int64_t {
    TEXT_WHOM = 9506080,
    TEXT_TERMS,
    TEXT_BACK,
    TEXT_ROUND_IS_FULL = 9506088,
    TEXT_BACKERS = 9506094,
};

}

BetPanel::BetPanel(Model model, const msg::PlayoffMatch& match)
    : LayerDialog(text(TEXT_WHOM), {640, 420}), model_(std::move(model)), match_(match)
{}

void BetPanel::build()
{
    LayerDialog::build();
    auto terms = betTerms();
    int64_t left = terms.mostPerRound - betsInRound();
    kit::label(*bg, {.at = {320, 364}},
               text(TEXT_TERMS, {terms.stake, terms.right, terms.wrong, std::max<int64_t>(0, left)}),
               style::LABEL.sized(17).wrapped(560));
    showSide(LEFT);
    showSide(RIGHT);
    showVersus(*bg, {320, 190}, 44);
}

void BetPanel::showSide(Side side)
{
    auto fighter = model_->fighter(side == LEFT ? match_.player1() : match_.player2());
    if (!fighter)
        return;
    auto card = kit::card(*bg, {.at = {side == LEFT ? 166.f : 474.f, 186}}, {236, 280});
    card->add({.at = {118, 214}}, headOf(*fighter, 92));
    ink(*card, {118, 150}, fighter->name(), 21)->anchor = {.5f, .5f};
    ink(*card, {118, 122}, powerText(fighter->ability()), 18, style::INK_LABEL)->anchor = {.5f, .5f};
    ink(*card, {118, 96}, text(TEXT_BACKERS, {side == LEFT ? match_.backers1() : match_.backers2()}), 16,
        style::INK_LABEL)
        ->anchor = {.5f, .5f};
    kit::button(*card, {.at = {118, 46}}, text(TEXT_BACK), kit::ButtonKind::Small, [this, id = fighter->id()] {
        auto terms = betTerms();
        if (betsInRound() >= terms.mostPerRound)
            return toast(TEXT_ROUND_IS_FULL);
        if (app.role().getItemNum(ITEM_GOLD_ENTRY) < terms.stake)
            return openSourceOf(ITEM_GOLD_ENTRY);
        int64_t round = match_.match_index(), place = match_.screen_index();
        model_->requestChipIn(round, place, id);
        close();
    });
}

}
