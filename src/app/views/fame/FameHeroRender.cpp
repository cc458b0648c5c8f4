/*
 * Draws a hero's scroll in one of two forms, chosen once in build: coloured with level and
 * progress for a hero the player owns, grey with a notice for the others. Refresh then updates
 * only what can change, and tells the two forms apart by whether the level label exists. The free
 * functions supply the progress, quality and figure.
 */
#include "app/views/fame/FameHeroRender.h"
#include "app/config/texts.h"
#include "app/models/heroes/HeroModel.h"
#include "table/fame.pb.h"
#include "vz/Figure.h"

using vz::Size;
using vz::Vec2;

namespace fame {

namespace {

enum Text : int64_t { TEXT_NOT_HERE = 990452 };

constexpr float ZOOM = .94f; // scale of the scroll's picture
constexpr vz::Color COUNT{0xffe98a}, ABSENT{0xc4c8f0};

}

float percentOf(const Fame& fame)
{
    // The highest level has no next step and counts as full, as does a level without a table row.
    // Otherwise 30 of 120 gives 25; a step of 0 is treated as 1.
    auto step = fame.level < highestFame() ? fameInfo(fame.level) : nullptr;
    return step ? 100 * static_cast<float>(fame.exp) / static_cast<float>(std::max<int64_t>(1, step->exp())) : 100;
}

int scrollQuality(const HeroModel& hero)
{
    return std::clamp(static_cast<int>(hero.quality()), 3, 6); // there are scrolls for these
}

vz::Node* figure(vz::Node& on, const vz::Place& place, const HeroModel& hero)
{
    auto figure = on.add<vz::Figure>(place, std::to_string(hero.info().image_id()));
    figure->play("idle");
    return figure;
}

// The model is held by reference and must outlive the scroll.
FameHeroRender::FameHeroRender(std::shared_ptr<HeroModel> hero, const FameModel& model)
    : Node(SIZE), hero_(std::move(hero)), model_(model)
{
    anchor = {.5f, .5f};
    touchable = true;
}

void FameHeroRender::build()
{
    bool isHere = hero_->isHeroOwned();
    int quality = scrollQuality(*hero_);
    light_ = add<vz::Sprite>({.at = center()}, "ui/glow_soft_gold");
    light_->size = {340, 560};
    add<vz::Sprite>({.at = center(), .scale = ZOOM},
                    isHere ? fmt::format("ui/fame_scroll_{}", quality) : "ui/fame_scroll_off");

    // A window onto the figure, from 455 - 344 = 111 up to 411, which keeps the enlarged figure
    // off the text below.
    auto paper = add<Node>({.at = {size.w / 2, size.h - 344}, .anchor = {.5f, 0}, .z = 1}, Size{160, 300});
    paper->clips = true;
    figure(*paper, {.at = {80, 16}, .scale = 1.45f}, *hero_)->gray = !isHere;

    auto name = text(hero_->info().name());
    if (!isHere) {
        kit::label(*this, {.at = {size.w / 2, 88}, .z = 2}, name, style::TITLE.sized(22).colored(ABSENT))
            ->shrinkTo(150);
        kit::label(*this, {.at = {size.w / 2, 62}, .z = 2}, text(TEXT_NOT_HERE),
                   style::LABEL.sized(16).colored(ABSENT));
    } else {
        // Narrower than the 150 of an absent hero, because the icon and the level share this line.
        kit::label(*this, {.at = {84, 86}, .z = 2}, name, style::TITLE.sized(22).colored(style::quality(quality)))
            ->shrinkTo(96);
        add<vz::Sprite>({.at = {148, 88}, .z = 2}, "ui/res_fame")->size = {32, 32};
        level_ =
            kit::label(*this, {.at = {166, 87}, .anchor = {0, .5f}, .z = 2}, "", style::LABEL.sized(20).colored(COUNT));
        bar_ = kit::bar(*this, {.at = {size.w / 2, 64}, .z = 2}, kit::Bar::Experience, {140, 17});
    }
    dot_ = kit::dot(*this);
    dot_->position = dot_->position + Vec2{-14, -16};
    // Comes last, since it uses the light, the dot and the labels made above.
    refresh();
}

void FameHeroRender::refresh()
{
    light_->visible = dot_->visible = model_.canRaiseFame(*hero_);
    if (!level_) // only heroes that the player has show a level
        return;
    auto fame = model_.getFame(hero_->entry());
    level_->setText(std::to_string(fame.level));
    bar_->setPercent(percentOf(fame));
}

bool FameHeroRender::touched(const vz::Touch& touch)
{
    // Only a tap counts, so a finger that drags across the scroll doesn't open anything.
    if (touch.phase == vz::Touch::Ended && touch.isTap() && onClick)
        onClick();
    return true;
}

}
