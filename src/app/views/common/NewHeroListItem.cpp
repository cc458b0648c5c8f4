#include "app/views/common/NewHeroListItem.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"
#include "vz/ranges.h"

namespace {

constexpr vz::Color LACKING{0x8890b8};

}

NewHeroListItem::NewHeroListItem(const HeroListModel::Entry& entry, bool isFetter)
    : Node(SIZE), entry_(entry), hasBondWithLineup_(isFetter)
{
    anchor = {.5f, .5f};
    touchable = true;
    if (entry_.hero)
        return;
    // A hero whom the player doesn't have yet.
    msg::HeroRecord record;
    record.set_entry(entry.info().entry());
    record.set_quality(entry.info().quality());
    preview_ = std::make_shared<HeroModel>(record, HeroModel::Preview);
}

void NewHeroListItem::build()
{
    auto& hero = entry_.hero ? *entry_.hero : *preview_;
    bool canCall = entry_.stone && entry_.stone->canActive;
    if (canCall)
        kit::glow(*this, size);
    auto card = add<HeroCard>({.at = center()}, hero, SIZE);
    card->touchable = false;
    if (entry_.stone) {
        card->tint = canCall ? vz::Color(0xffffff) : LACKING;
        showStones();
    }
    if (canCall)
        kit::tag(*this, {.at = {8, size.h - 30}, .anchor = {0, .5f}, .z = 6}, text(WORD_CAN_CALL), "red");
    else if (entry_.hero && vz::contains(app.role().getLineInfo(), hero.entry()))
        kit::tag(*this, {.at = {8, size.h - 60}, .anchor = {0, .5f}, .z = 6}, text(WORD_IN_LINE_UP), "green");
    if (hasBondWithLineup_)
        add<vz::Sprite>({.at = {size.w - 26, size.h - 72}, .z = 5}, "ui/func_bonds")->size = {36, 36};
    dot_ = kit::dot(*this);
    refreshDot();
    listen(app.events, HERO_LIST_VIEW_RED_POT_REFRESH, &NewHeroListItem::refreshDot);
}

bool NewHeroListItem::touched(const vz::Touch& touch)
{
    constexpr double HELD = .5;
    if (touch.phase == vz::Touch::Began) {
        holding_ = after(HELD, [this] {
            if (onHold)
                onHold();
        });
        return true;
    }
    bool isStillHeld = touch.phase == vz::Touch::Moved && touch.isTap(); // fingers always move a little
    if (isStillHeld)
        return true;
    bool wasShort = holding_.isRunning();
    holding_.stop();
    if (wasShort && touch.phase == vz::Touch::Ended && touch.isTap() && onClick)
        onClick();
    return true;
}

/// The red dot marks heroes that can be called, and those of the main line-up that can be upgraded.
void NewHeroListItem::refreshDot()
{
    bool canCall = entry_.stone && entry_.stone->canActive;
    dot_->visible =
        canCall || (entry_.hero && app.role().isLineHero(entry_.hero->entry()) && entry_.hero->calHeroUpdate());
}

void NewHeroListItem::showStones()
{
    auto cost = static_cast<float>(std::max<int64_t>(1, HeroListModel::getActiveHeroCost(entry_)));
    int64_t owned = entry_.stone->amount;
    constexpr auto GOLD = kit::Bar::Experience, BLUE = kit::Bar::Anger; // kinds of bars only differ in colour
    auto bar = kit::bar(*this, {.at = {size.w / 2, 17}, .z = 5}, entry_.stone->canActive ? GOLD : BLUE, {136, 18});
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(owned) / cost));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{:.0f}", owned, cost), style::LABEL.sized(14));
}
