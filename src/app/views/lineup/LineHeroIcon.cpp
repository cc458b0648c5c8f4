#include "app/views/lineup/LineHeroIcon.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"

namespace lineup {

LineHeroIcon::LineHeroIcon(const LineHero& hero, Touched onTouched) : Node(SIZE), hero_(hero)
{
    anchor = {.5f, .5f};
    if (!onTouched)
        return;
    touchable = true;
    onTouch = [this, onTouched = std::move(onTouched)](const vz::Touch& touch) {
        onTouched(*this, touch);
        return true;
    };
}

void LineHeroIcon::build()
{
    auto hero = app.role().getHeroByHeroEntry(hero_.entry);
    if (!hero)
        return;
    card_ = add<HeroCard>({.at = center()}, *hero, SIZE);
    card_->touchable = false;
}

void LineHeroIcon::setMark(const char* ribbon)
{
    if (mark_)
        mark_->remove();
    mark_ = nullptr;
    if (!ribbon)
        return;
    auto mark = add<vz::NinePatch>({.at = {2, SIZE.h - 52}, .anchor = {0, .5f}, .z = 6}, ribbon, vz::Size{62, 27});
    kit::label(*mark, {.at = mark->center() + vz::Vec2{-4, 0}}, text(WORD_IN_LINE_UP), style::LABEL.sized(15));
    mark_ = mark;
}

void addCardBar(vz::Node& on)
{
    constexpr float HEIGHT = 216; // a little more than the cards', so that its golden edge shows above them
    constexpr vz::Insets EDGES{60, 60, 26, 4}; // only the part below the golden edge is stretched
    on.add<vz::NinePatch>({.at = {on.size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", vz::Size{on.size.w, HEIGHT},
                          EDGES);
}

}
