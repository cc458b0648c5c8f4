/*
 * Draws the members of both teams around a fight: figures on the field, icons at the edges, cards
 * before a fight and numbers for lost life. The free functions at the top turn a member's message
 * into text, head data and a figure id, and the nodes build themselves from these. Fighter and
 * HeadItem keep a copy of their member and create their children in build(), so their show methods
 * may be called only after it. FighterIntroCard instead draws itself anew for each show(), and
 * NumEffect plays once and removes itself.
 */
#include "app/views/halvane/members.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "table/heroes.pb.h"
#include "vz/Stage.h"

namespace halvane {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_HUNDRED_MILLIONS = 49035,
    TEXT_TEN_THOUSANDS,
    TEXT_LEVEL = 91100543,
    TEXT_FIRST = 91100660,
    TEXT_THREE_BEATEN,
};

constexpr vz::Color OURS{0x8cc4ff}, THEIRS{0xffb0a4};
// Used for the figure and also for its height from the config, so that the bar stays above the
// head if this changes.
constexpr float ZOOM = 1.78f;
constexpr float HEAD = 60;
constexpr Size CARD{316, 104};

}

std::string powerOf(const Member& member)
{
    constexpr int64_t TEN_THOUSAND = 10'000, HUNDRED_MILLION = 100'000'000;
    // Division drops the rest instead of rounding: 328999 becomes 32 ten thousands, and 2500000000
    // becomes 25 hundred millions. 99999 is still written in full.
    int64_t power = member.ability();
    // A unit is used only from ten of it on, so that at least two digits are shown.
    if (power > 10 * HUNDRED_MILLION)
        return std::to_string(power / HUNDRED_MILLION) + text(TEXT_HUNDRED_MILLIONS);
    if (power > 10 * TEN_THOUSAND)
        return std::to_string(power / TEN_THOUSAND) + text(TEXT_TEN_THOUSANDS);
    return std::to_string(power);
}

PlayerHeadIcon::Data headOf(const Member& member)
{
    return {.avatar = member.avatar(), .frame = member.frame()};
}

int64_t figureOf(const Member& member)
{
    if (auto row = app.configUtils->getHeroModelInfo(member.model()))
        return row->image();
    toast(text(WORD_NOT_FOUND) + std::to_string(member.model()) + text(WORD_NO_MODEL));
    return member.model(); // no picture has this number, so the `Role` draws a stand-in
}

// --- on the field

Fighter::Fighter(const Member& member, bool isOurs) : Fighter(member, isOurs, figureOf(member)) {}

// Takes the id that the public constructor has looked up, because both the base class and `image_`
// need it. So figureOf() runs once for a fighter, and a missing figure shows one message instead
// of two.
Fighter::Fighter(const Member& member, bool isOurs, int64_t image)
    : Role(image, ZOOM), member_(member), isOurs_(isOurs), image_(image)
{
    touchable = false;
}

void Fighter::build()
{
    constexpr float DEFAULT_HEIGHT = 110;
    Role::build();
    setIdleAction("fidle"); // the stance for a fight
    add<vz::Sprite>({.at = {size.w / 2, 0}, .z = -2}, isOurs_ ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red")
        ->size = {240, 80};
    auto height = app.configUtils->getModelHeight(image_);
    // Without a height in the config the bar sits at 110 * 1.78 + 14 = 209.8.
    float top = (height ? static_cast<float>(height->height_y()) : DEFAULT_HEIGHT) * ZOOM + 14, middle = size.w / 2;
    // Holds the bar and both labels, so that showAboveHead() can switch them all with one flag.
    aboveHead_ = add<Node>({.anchor = {0, 0}, .z = 3}, size);
    life_ = kit::bar(*aboveHead_, {.at = {middle, top}}, isOurs_ ? kit::Bar::Life : kit::Bar::Foe, {130, 18});
    life_->setPercent(100);
    auto color = isOurs_ ? OURS : THEIRS;
    kit::label(*aboveHead_, {.at = {middle, top + 24}}, text(WORD_HALVANE_POWER) + powerOf(member_),
               style::LABEL.sized(17).colored(color));
    kit::label(*aboveHead_, {.at = {middle, top + 48}}, member_.name(), style::LABEL.sized(21).colored(color));
}

void Fighter::showLife(float percent)
{
    constexpr float FROM_FULL = .1f; // seconds
    // Full life needs no movement, and 100 would make the divisor below zero.
    if (percent >= 100)
        return;
    // The share of the way that is left to go, compared with a fall from full life. From 80 to 50
    // it is 30 / 50 = 0.6, which takes 0.06 seconds, while from 100 to 50 it takes the whole 0.1.
    // The new value must not lie above the current one, or the time would be negative.
    float part = (life_->percent() - percent) / (100 - percent);
    life_->progressTo(percent, part * FROM_FULL);
}

// --- icons at the edges

HeadItem::HeadItem(const Member& member, bool isOurs) : Node(Size{HEAD, HEAD}), member_(member), isOurs_(isOurs)
{
    anchor = {.5f, .5f};
}

void HeadItem::build()
{
    light_ = kit::glow(*this, size);
    light_->visible = false;
    head_ = add<PlayerHeadIcon>({.at = center()}, headOf(member_), HEAD);
    head_->touchable = false;
    name_ = kit::label(*this, {.at = {HEAD / 2, -9}, .z = 2}, member_.name(),
                       style::LABEL.sized(16).colored(isOurs_ ? OURS : THEIRS));
    name_->shrinkTo(124, 10);
    constexpr Size INFO{150, 56};
    // Opens to the right of the icon for our members and to the left for theirs; the anchor lies
    // on the side next to the icon, so the panel grows away from it.
    info_ = add<vz::NinePatch>({.at = {isOurs_ ? HEAD + 4 : -4, HEAD / 2}, .anchor = {isOurs_ ? 0.f : 1.f, .5f}},
                               "ui/inset", INFO);
    info_->add<vz::Sprite>({.at = {24, 38}}, "ui/func_power")->size = {26, 26};
    kit::label(*info_, {.at = {44, 38}, .anchor = {0, .5f}}, powerOf(member_), style::LABEL.sized(18));
    kit::label(*info_, {.at = {14, 15}, .anchor = {0, .5f}}, text(TEXT_LEVEL) + std::to_string(member_.level()),
               style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
    info_->visible = false;
    badge_ =
        kit::tag(*this, {.at = {HEAD / 2, HEAD - 2}, .anchor = {.5f, .5f}, .z = 3}, text(TEXT_THREE_BEATEN), "gold");
    badge_->visible = false;
}

void HeadItem::showTurn(bool isOn)
{
    constexpr float LARGER = 1.2f;
    light_->visible = isOn;
    head_->run(vz::scaleTo(isOn ? LARGER : 1, .2f));
    // Sets the colour, while showHp() sets the tint, so neither of them overwrites what the other
    // has stored.
    name_->setColor(isOn ? colors::GOLD : isOurs_ ? OURS : THEIRS);
}

/// A second call hides it again.
void HeadItem::showInfo()
{
    info_->visible = !info_->visible;
}

/// Only greys out members who have fallen. How much life is left, the bar on the field tells.
void HeadItem::showHp(int64_t hp)
{
    constexpr vz::Color DARK{0x7a7a90};
    // Life above zero takes the grey and the dark tint back, so the same icon can be used when a
    // member stands again.
    head_->gray = hp <= 0;
    head_->tint = name_->tint = hp <= 0 ? DARK : vz::Color();
}

void HeadItem::showTribleKill()
{
    badge_->visible = true;
    badge_->scale = {1.5f, 1.5f};
    badge_->run(vz::scaleTo(1, .25f));
}

// --- before a fight

FighterIntroCard::FighterIntroCard(bool isOurs) : Node(CARD), isOurs_(isOurs)
{
    anchor = {isOurs ? 1.f : 0.f, .5f}; // the edge where both cards meet
}

void FighterIntroCard::show(const Member& member, bool isFirst, float life)
{
    constexpr float BANNER_AT = .6f, BANNER_FADE = .4f, BANNER_GONE = 1.7f;
    // The card is used again for other members, so what the last call drew has to go first.
    removeChildren();
    constexpr vz::Color BLUE{0x3b83e6, 102}, RED{0xb52a3a, 102};
    kit::row(*this, {.at = center()}, CARD, kit::Row::Blue);
    add<vz::ColorRect>({.at = center()}, Size{CARD.w - 14, CARD.h - 14}, isOurs_ ? BLUE : RED);
    // Mirrors the layout for the other team: 56 from the outer edge is x = 56 on our card and 316
    // - 56 = 260 on theirs.
    auto x = [this](float fromOutside) { return isOurs_ ? fromOutside : CARD.w - fromOutside; };
    auto& words = style::LABEL;
    add<PlayerHeadIcon>({.at = {x(56), CARD.h / 2}}, headOf(member), 78.f)->touchable = false;
    kit::label(*this, {.at = {x(204), 75}}, member.name(), words.sized(23))->shrinkTo(200, 13);
    kit::label(*this, {.at = {x(204), 48}}, text(WORD_HALVANE_POWER) + powerOf(member),
               words.sized(18).colored(colors::GOLD));
    kit::bar(*this, {.at = {x(204), 24}}, isOurs_ ? kit::Bar::Life : kit::Bar::Foe, {200, 16})->setPercent(life);
    auto banner = kit::tag(*this, {.at = {x(62), CARD.h + 2}, .anchor = {.5f, .5f}, .z = 2, .scale = 1.3f},
                           text(TEXT_FIRST), "gold");
    banner->opacity = 0;
    // The banner waits 0.6 seconds, fades in until 1.0 and vanishes at 1.7. That is SLIDE + STAY,
    // the moment when the card starts to leave, so these times have to change together.
    if (isFirst)
        banner->run(vz::seq(vz::wait(BANNER_AT), vz::fadeIn(BANNER_FADE),
                            vz::wait(BANNER_GONE - BANNER_AT - BANNER_FADE), vz::fadeOut(0)));

    constexpr float BEYOND = 100, BELOW_FEET = 128, APART = 52;
    // The anchors are the inner edges, so the cards stop with a gap of 2 * 52 = 104 between them.
    // From the same edges, BEYOND puts each card wholly outside the screen at the start.
    Vec2 middle{vz::Stage::get().center().x + (isOurs_ ? -APART : APART), BELOW_FEET};
    Vec2 start{isOurs_ ? -BEYOND : vz::Stage::get().size.w + BEYOND, middle.y};
    // The sequence below ends with hiding the card, so a later call has to make it visible again.
    // The whole way takes 0.2 + 1.5 + 0.2 = 1.9 seconds.
    visible = true;
    position = start;
    run(vz::seq(vz::moveTo(middle, SLIDE), vz::wait(STAY), vz::moveTo(start, SLIDE), vz::hide()));
}

// --- lost life

void NumEffect::build()
{
    constexpr float RISE = 46;
    // The minus sign is part of the format, so the amount has to be positive: 250 is shown as
    // "-250".
    kit::label(*this, {}, fmt::format("-{}", amount_), style::TITLE.sized(46).colored(vz::Color(0xff6a4a)));
    scale = {.3f, .3f};
    // The steps add up to 0.12 + 0.1 + 0.9 + 0.3 = 1.42 seconds. After that the node removes
    // itself, so nobody should keep a pointer to it.
    run(vz::seq(vz::scaleTo(1.2f, .12f, vz::Ease::BackOut), vz::scaleTo(1, .1f),
                vz::moveBy({0, RISE}, .9f, vz::Ease::SineOut), vz::fadeOut(.3f), vz::removeSelf()));
}

}
