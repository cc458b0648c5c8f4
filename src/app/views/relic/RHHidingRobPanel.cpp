/*
 * Shows the guards for hire as cards side by side, one for each entry of `getHidingInfo`, the last
 * of which is presented as the best. A tap sends the position of the entry to the model and leaves
 * the panel open. It closes when the model reports an end of protection that differs from the one
 * at opening.
 */
#include "app/views/relic/RHHidingRobPanel.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Role.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "app/views/relic/RelicPicture.h"
#include "table/heroes.pb.h"

namespace relic {

using vz::Size;
using vz::Vec2;

namespace {

// Names without a number count on from the one before: `TEXT_PROTECTION` is 9504419 and
// `TEXT_AWAKE` 9504422.
enum Text : int64_t { TEXT_HIRE = 9504418, TEXT_PROTECTION, TEXT_DOZES = 9504421, TEXT_AWAKE };

constexpr int64_t LION = 2071, GUARD = 1031; // the cheaper guard and the better one
constexpr Vec2 FEET{.5f, 0};
constexpr Size CARD{292, 360};

}

RHHidingRobPanel::RHHidingRobPanel(std::shared_ptr<RobHolyEquipModel> model)
    : LayerDialog(text(WORD_RELIC_PROTECT), {660, 500}), model_(std::move(model))
{}

void RHHidingRobPanel::build()
{
    LayerDialog::build();
    auto options = RobHolyEquipModel::getHidingInfo();
    // With no options the body never runs, so `size() - 1` is not computed for zero, where it
    // would wrap around. A single option counts as the best.
    for (size_t i = 0; i < options.size(); i++)
        showOption(i, i == options.size() - 1);
    auto words =
        kit::label(*bg, {.at = {330, 52}}, text(TEXT_PROTECTION), style::LABEL.sized(18).colored(vz::Color(0xffe6b6)));
    words->shrinkTo(600, 13);
    // This event also comes after a reconnection, without a new guard.
    listen(model_->events, RobHolyEquipModel::RH_UPDATE_HIDING_END_TIME, [this, before = RobHolyEquipModel::endTime()] {
        if (RobHolyEquipModel::endTime() != before)
            close();
    });
}

static void addPicture(vz::Node& card, bool isBest, int quality)
{
    auto ground = card.add<vz::Sprite>({.at = card.center()}, fmt::format("ui/card_ground_{}", quality));
    ground->size = {CARD.w - 8, CARD.h - 8};
    constexpr int64_t FINEST = 25040; // relic
    card.add<RelicPicture>({.at = {213, 180}}, FINEST, 126.f);
    auto guard = card.add<Role>({.at = {108, 98}, .anchor = FEET, .z = 1}, isBest ? GUARD : LION, 1.15f);
    if (!isBest)
        guard->playAction("asleep");
}

void RHHidingRobPanel::showOption(size_t number, bool isBest)
{
    auto option = RobHolyEquipModel::getHidingInfo()[number];
    // The centres lie at 178 and 482. Cards 292 wide then leave 12 between them and 32 at either
    // edge of the panel, whose width is 660. A third card would be centred at 786, outside it.
    auto place = bg->add<Node>({.at = {178 + 304 * static_cast<float>(number), 272}, .anchor = {.5f, .5f}}, CARD);
    if (isBest)
        kit::glow(*place, CARD);
    auto card = place->add<Node>({.anchor = {0, 0}}, CARD);
    // Cuts the pictures off at the edge of the card. The glow, frame and texts hang on `place`,
    // which is not set to clip.
    card->clips = true;
    int quality = isBest ? 4 : 3; // gives the card its colour
    addPicture(*card, isBest, quality);
    place->add<vz::NinePatch>({.at = place->center(), .z = 1}, fmt::format("ui/card_hero_{}", quality), CARD);
    // The time is in seconds and the division drops the rest: 28800 gives 8, and 5400 gives 1.
    kit::label(*place, {.at = {CARD.w - 24, CARD.h - 40}, .anchor = {1, .5f}, .z = 2},
               fmt::format("{} {}", option.time / 3600, text(WORD_HOURS)), style::TITLE.sized(30));
    kit::label(*place, {.at = {CARD.w / 2, 80}, .z = 2}, text(isBest ? TEXT_AWAKE : TEXT_DOZES),
               style::LABEL.sized(17));
    priceButton(
        *place, {.at = {CARD.w / 2, 38}, .z = 2}, text(TEXT_HIRE), {option.price},
        isBest ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue,
        [this, number, option] {
            // The diamonds are checked at the tap, not when the card is built, as their number can
            // change in between.
            if (diamondEnoughJudge(option.price))
                model_->buyProtection(static_cast<int64_t>(number));
        },
        200);
}

}
