#include "app/views/explore/BonusTime.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/views/explore/boss.h"
#include "vz/Clock.h"

namespace explore {

using vz::Size;
using vz::Vec2;

namespace {

struct Words
{
    int64_t name, effect;
    const char* icon;
};
const Words& wordsOf(ExploreBonus bonus)
{
    static constexpr Words HALF{48487, 4308, "ui/item_ticket_arena"}, DOUBLE{48488, 4309, "ui/res_star_coin"};
    return bonus == EXPLORE_HALF_TIME ? HALF : DOUBLE;
}

std::string hoursOf(ExploreBonus bonus)
{
    auto [from, to] = exploreHours(bonus);
    return fmt::format("{}:00 - {}:00", from / 3600, to / 3600);
}

}

/// Whether these are the bonus hours, so that the sign is lit.
bool BonusTime::isOn() const
{
    auto [from, to] = exploreHours(bonus_);
    int64_t now = exploreTimeOfDay(vz::Clock::get().serverTime());
    return from < now && now < to;
}

void BonusTime::build()
{
    constexpr Vec2 RING{33, 33};
    light_ = add<vz::Sprite>({.at = RING, .z = -1}, "ui/glow_soft_gold");
    light_->size = {110, 110};
    light_->run(vz::forever(vz::seq(vz::fadeTo(.2f, 1), vz::fadeIn(1))));
    ring_ = add<vz::Sprite>({.at = RING}, "ui/round");
    ring_->size = {66, 66};
    icon_ = add<vz::Sprite>({.at = RING, .z = 1}, wordsOf(bonus_).icon);
    icon_->size = {40, 40};
    name_ = kit::label(*this, {.at = {74, 44}, .anchor = {0, .5f}}, text(wordsOf(bonus_).name), style::LABEL.sized(19));
    hours_ = kit::label(*this, {.at = {74, 18}, .anchor = {0, .5f}}, hoursOf(bonus_), style::LABEL.sized(16));
    refresh();
    every(1, [this] { refresh(); });
}

void BonusTime::refresh()
{
    constexpr vz::Color OFF{0xc6cdf0}, OFF_HOURS{0xa9b2dc};
    bool on = isOn();
    light_->visible = on;
    ring_->gray = icon_->gray = !on;
    name_->setColor(on ? GOLD : OFF);
    hours_->setColor(on ? GOOD : OFF_HOURS);
}

/// Shows the tip for as long as a finger is on the sign. Each touch event replaces the last tip, or takes it away.
bool BonusTime::touched(const vz::Touch& touch)
{
    if (tip_)
        tip_->remove();
    tip_ = nullptr;
    bool isFingerDown = touch.phase == vz::Touch::Began || touch.phase == vz::Touch::Moved;
    if (isFingerDown)
        showTip();
    return true;
}

void BonusTime::showTip()
{
    constexpr int64_t TEXT_OFF = 2368;
    constexpr Size TIP{250, 60}; // there is no more room below the chat
    bool on = isOn();
    auto color = on ? colors::YELLOW : colors::GRAY2;
    tip_ = add<Node>({.at = {0, size.h + 4}, .anchor = {0, 0}, .z = 100}, TIP);
    kit::field(*tip_, {.at = tip_->center()}, TIP);
    kit::label(*tip_, {.at = {TIP.w / 2, 43}, .z = 1}, hoursOf(bonus_), style::LABEL.colored(color));
    kit::label(*tip_, {.at = {14, 18}, .anchor = {0, .5f}, .z = 1}, text(wordsOf(bonus_).effect),
               style::LABEL.colored(color))
        ->shrinkTo(140);
    kit::label(*tip_, {.at = {TIP.w - 14, 18}, .anchor = {1, .5f}, .z = 1}, text(on ? WORD_ACTIVE : TEXT_OFF),
               style::LABEL.colored(on ? colors::YELLOW : style::NOT_ENOUGH_DARK))
        ->shrinkTo(74);
}

}
