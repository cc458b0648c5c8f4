/*
 * Shows a number that either jumps to a value or counts up or down to it. Both ways store the
 * target in ability_ at once, so during a count the stored value is ahead of the digits. A rise
 * ends with a label for the gain, which removes itself. build() has to run first, because it
 * creates the label that the other methods use.
 */
#include "app/views/heroes/AbilityBadge.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/enum.h"

namespace heroes {

namespace {

// Tags of two actions that run together on number_, so that the count can be stopped without the
// pulse.
constexpr int ROLLING = 1, PULSE = 2;
constexpr vz::TextStyle DIGITS{.size = 34,
                               .color = vz::Color(0xfff27a),
                               .face = vz::Face::Serif,
                               .outline = 3,
                               .outlineColor = vz::Color(0x7a2a0c),
                               .lowerColor = vz::Color(0xffa02e)};

}

void AbilityBadge::build()
{
    kit::field(*this, {.at = {4, size.h / 2}, .anchor = {0, .5f}}, {284, 46}, .85f);
    add<vz::Sprite>({.at = {30, size.h / 2}, .z = 1}, "image/common/fightValue/icon.png")->size = {46, 46};
    kit::label(*this, {.at = {58, size.h / 2}, .anchor = {0, .5f}, .z = 1}, text(WORD_POWER), style::LABEL.sized(20));
    number_ = kit::label(*this, {.at = {112, size.h / 2 + 1}, .anchor = {0, .5f}, .z = 2}, "0", DIGITS);
}

void AbilityBadge::setAbility(int64_t ability)
{
    // A count still running would write its own numbers over the new value.
    number_->stop(ROLLING);
    ability_ = ability;
    number_->setText(std::to_string(ability));
}

void AbilityBadge::rollTo(int64_t ability)
{
    // The last target, not the digits on screen: a roll to 1800 during one from 1000 to 1500
    // starts at 1500.
    int64_t from = ability_;
    if (ability == from)
        return;
    ability_ = ability;
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_GUNDONG);
    number_->run(seq(vz::scaleTo(1.2f, .1f), vz::scaleTo(1, .1f)), PULSE);
    auto way = static_cast<double>(ability - from);
    number_->run(seq(vz::tween(.5f,
                               [this, from, way](Node&, float part) {
                                   // From 1000 to 1500, part .5 gives 1250. A negative way counts
                                   // down.
                                   number_->setText(
                                       std::to_string(from + std::llround(way * static_cast<double>(part))));
                               }),
                     vz::call([this, gain = ability - from] { showGain(gain); })),
                 ROLLING);
}

void AbilityBadge::removeGain()
{
    if (gain_)
        gain_->remove();
}

void AbilityBadge::showGain(int64_t gain)
{
    // Comes before the check, so that a loss also clears the label of an earlier gain.
    removeGain();
    if (gain <= 0)
        return;
    gain_ = kit::label(*this, {.at = {number_->position.x + number_->size.w + 44, size.h / 2}, .z = 3, .scale = .8f},
                       fmt::format("+{}", gain), style::LABEL.sized(22).colored(vz::Color(0x8bf07a)));
    gain_->run(seq(vz::scaleTo(1.4f, .08f), vz::scaleTo(1, .2f), vz::wait(.5f), vz::removeSelf()));
}

}
