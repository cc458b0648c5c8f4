#include "app/views/flip/RightCardsPanel.h"
#include "app/manager/constants/sounds.h"
#include "app/views/common/Item.h"
#include "vz/Audio.h"

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CARD{136, 194};
constexpr float STEP = 147, ROW = 202;
constexpr float HALF = .12f;             // seconds for half a turn
constexpr float UNTIL_TURNED = 3 * HALF; // a card that is turned up also grows and shrinks back
constexpr int ROWS = 2;
constexpr const char* BACK = "ui/flip_back";
enum Tag { TURN = 1, SHAKE };

bool isFaceDown(vz::Button& button)
{
    return button.face()->path() == BACK;
}

/// Where a card lies, seen from the middle of the board. `position` counts from 1, through the upper row and then
/// through the lower one.
Vec2 placeOf(int64_t position, int columns)
{
    auto index = static_cast<int>(position - 1);
    bool isInUpperRow = index < columns;
    float columnsFromMiddle = static_cast<float>(index % columns) - static_cast<float>(columns - 1) / 2;
    return {columnsFromMiddle * STEP, (isInUpperRow ? ROW : -ROW) / 2};
}

}

void RightCardsPanel::updateUI()
{
    constexpr float AFTER = .05f;
    constexpr Vec2 HAND{-120, 120};
    removeChildren();
    buttons_.clear();
    for (auto& card : model_->cards)
        deal(card);
    bool areNew = std::ranges::all_of(model_->cards, [](auto& card) { return card.state == CARD_DOWN; });
    if (!areNew)
        return;
    for (size_t i = 0; i < buttons_.size(); i++) {
        auto place = std::exchange(buttons_[i]->position, HAND);
        buttons_[i]->run(vz::seq(vz::wait(AFTER * static_cast<float>(i)), vz::moveTo(place, .25f, vz::Ease::SineOut)));
    }
}

/// Adds a card in its place: face down, turned up, or won already. If there are many cards, all are smaller.
void RightCardsPanel::deal(const Card& card)
{
    auto columns = static_cast<int>(model_->cards.size() + ROWS - 1) / ROWS;
    float fitting = std::min(1.f, SIZE.w / (STEP * static_cast<float>(columns)));
    auto button = add<vz::Button>({.at = center() + placeOf(card.pos, columns) * fitting, .scale = fitting},
                                  vz::Button::Options{.picture = BACK, .size = CARD, .sound = ""});
    buttons_.push_back(button);
    button->onClick = [this, button, position = card.pos] {
        if (isFaceDown(*button))
            model_->FlipOneCardReq(position);
    };
    if (card.state != CARD_DOWN)
        showFace(*button, card);
    if (card.state == CARD_WON)
        markWon(*button);
}

void RightCardsPanel::showFace(vz::Button& button, const Card& card)
{
    auto prize = model_->prizeOf(card);
    if (!prize)
        return;
    auto& face = *button.face();
    int64_t quality = displayInfo(*prize).quality;
    button.setPicture(fmt::format("ui/card_ground_{}", quality));
    face.add<vz::Sprite>({.at = face.center()}, "ui/fx_rays")->size = {120, 120};
    face.add<vz::NinePatch>({.at = face.center()}, fmt::format("ui/card_hero_{}", quality), CARD);
    face.add<vz::Sprite>({.at = face.center() + Vec2{0, 10}}, displayInfo(*prize).picture)->size = {92, 92};
    kit::label(face, {.at = {CARD.w / 2, 30}}, fmt::format("×{}", prize->amount()), style::LABEL.sized(23))
        ->shrinkTo(CARD.w - 20, 12);
}

/// Turns the tapped card up. With the one before it, it is then celebrated as a pair, or both are turned down again.
void RightCardsPanel::onFlipOneCardSuccess(const FlipCardsModel::Flip& flip)
{
    constexpr double SEEN = .8;
    for (auto& card : flip.flipedCards) {
        auto button = buttons_.at(static_cast<size_t>(card.pos - 1));
        if (isFaceDown(*button))
            turnUp(*button, card);
        if (flip.state == FlipCardsModel::TURNED)
            continue;
        bool isPair = flip.state == FlipCardsModel::PAIR;
        button->delay(UNTIL_TURNED, [this, button, card, isPair] {
            if (isPair)
                return celebrate(*button, card);
            vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_CARD_MISS);
            button->run(
                vz::seq(vz::repeat(3, vz::seq(vz::rotateTo(4, .05f), vz::rotateTo(-4, .05f))), vz::rotateTo(0, .05f)),
                SHAKE);
            button->delay(SEEN, [this, button] { turnDown(*button); });
        });
    }
}

void RightCardsPanel::turnUp(vz::Button& button, const Card& card)
{
    constexpr float LARGER = 1.08f;
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_CARD_FLIP);
    float fitting = button.scale.y; // x may still be smaller, from the turn before
    button.run(vz::seq(vz::scaleTo({0, fitting}, HALF), vz::call([this, &button, card] { showFace(button, card); }),
                       vz::scaleTo(fitting * LARGER, HALF), vz::scaleTo(fitting, HALF)),
               TURN);
}

void RightCardsPanel::turnDown(vz::Button& button)
{
    float fitting = button.scale.y;
    button.run(vz::seq(vz::scaleTo({0, fitting}, HALF), vz::call([&button] {
                           button.face()->removeChildren();
                           button.setPicture(BACK);
                       }),
                       vz::scaleTo(fitting, HALF)),
               TURN);
}

/// Lets one card of a pair jump, and its prize fly to the list of prizes.
void RightCardsPanel::celebrate(vz::Button& button, const Card& card)
{
    constexpr Vec2 PRIZES{SIZE.w + 150, SIZE.h - 60};
    constexpr float HOP = 18, SECONDS = .12f;
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_CARD_PAIR);
    button.run(vz::seq(vz::moveBy({0, HOP}, SECONDS, vz::Ease::SineOut),
                       vz::moveBy({0, -HOP}, SECONDS, vz::Ease::SineIn), vz::wait(.3f),
                       vz::call([&button] { markWon(button); })));
    if (auto prize = model_->prizeOf(card)) {
        auto flying = add<vz::Sprite>({.at = button.position, .z = 1}, displayInfo(*prize).picture);
        flying->size = {92, 92};
        flying->run(
            vz::seq(vz::wait(SECONDS), vz::moveTo(PRIZES, .45f, vz::Ease::SineIn), vz::fadeOut(.1f), vz::removeSelf()));
    }
}

void RightCardsPanel::markWon(vz::Button& button)
{
    auto& face = *button.face();
    face.add<vz::ColorRect>({.at = {5, 5}, .anchor = {0, 0}}, Size{CARD.w - 10, CARD.h - 10}, vz::Color(0x1a1040, 128));
    face.add<vz::Sprite>({.at = face.center()}, "ui/row_check_done")->size = {70, 70};
}
