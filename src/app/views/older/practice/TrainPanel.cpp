/*
 * Draws the hero's trained attributes on a card and, below them, one of two pairs of buttons. The
 * practice record decides which: while its trying list is empty, the buttons request a training,
 * once or ten times, and otherwise they send the answer that keeps or refuses the tried values.
 * The values are not changed here; the buttons send requests through the model.
 */
#include "app/views/older/practice/TrainPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/practice.h"
#include "vz/at.h"

namespace practice {

using heroes::bonusName;

enum Text : int64_t { TEXT_ONCE = 992017, TEXT_TEN_TIMES = 992018, TEXT_POWER = 992019 };

/// The hero's attributes. After a training, also the changes that the player can keep or refuse.
void TrainPanel::show()
{
    auto& practice = model.getPractice(hero().entry());
    float y = CARD.h - 46;
    int place = 0;
    for (auto& attribute : trainedAttributes(hero().level())) {
        int64_t now = vz::at(practice.trained(), place);
        // The trying list holds whole new values, not differences, so the current value is
        // subtracted: 120 tried against 115 trained shows +5. An attribute beyond the end of a
        // shorter list counts as unchanged.
        int64_t change = place < practice.trying_size() ? practice.trying(place) - now : 0;
        showTrainedAttribute(y, bonusName(attribute.kind), now, attribute.most,
                             practice.trying().empty() ? "" : fmt::format("　{:+}", change));
        place++;
        y -= 56;
    }
    practice.trying().empty() ? showTraining() : showDecision();
}

void TrainPanel::showTraining()
{
    constexpr int64_t MANY = 10;
    std::vector<Costs> costs;
    for (auto& way : trainingWays())
        costs.push_back({{way.item, way.amount}});
    bool canPay = showPaymentOptions(costs);
    auto [item, amount] = costs[chosenWay].front();
    // Checked apart from canPay, which rests on the costs of a single training: with an amount of
    // 3, ten trainings need 30 items.
    bool canPayMany = app.role().getItemNum(item) >= MANY * amount;
    auto train = [this](int64_t times) {
        int64_t way = static_cast<int64_t>(chosenWay) + 1; // the server counts from 1
        model.heroTrainReq(hero().entry(), way, times);
    };
    showAction(
        text(TEXT_ONCE), canPay, [train] { train(1); }, SIZE.w * .26f, kit::ButtonKind::Blue);
    showAction(
        text(TEXT_TEN_TIMES), canPayMany, [train] { train(MANY); }, SIZE.w * .74f);
}

void TrainPanel::showDecision()
{
    bool isPowerKnown = model.getPendingHero() == hero().entry(); // only that of the hero who was trained last
    if (isPowerKnown)
        kit::label(*card, {.at = {CARD.w / 2, -54}}, text(TEXT_POWER, {hero().ability(), model.getPendingAbility()}),
                   style::LABEL.sized(22));
    showAction(
        text(WORD_KEEP_OLD), ALWAYS, [this] { model.heroTrainConfirmReq(hero().entry(), /*ok=*/false); }, SIZE.w * .26f,
        kit::ButtonKind::Blue);
    showAction(
        text(WORD_KEEP_NEW), ALWAYS, [this] { model.heroTrainConfirmReq(hero().entry(), /*ok=*/true); }, SIZE.w * .74f);
}

}
