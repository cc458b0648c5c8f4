#include "app/views/common/NewHeroListItem.h"
#include "app/manager/App.h"
#include "app/manager/texts.h"
#include "vz/ranges.h"

namespace {

enum Text : int64_t { TEXT_IN_LINE = 990004, TEXT_CALL = 990005 };

}

NewHeroListItem::NewHeroListItem(const HeroListModel::Entry& entry) : Node(SIZE), entry_(entry)
{
    if (entry_.hero)
        return;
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
    card->onClick = [this] {
        if (onClick)
            onClick();
    };
    if (!entry_.hero) {
        card->tint = canCall ? vz::Color(0xffffff) : vz::Color(0x8890b8);
        showStones();
    }
    if (canCall)
        showTag(TEXT_CALL, "ui/ribbon_tag_red", size.h - 30);
    else if (entry_.hero && vz::contains(app.roleModel->getLineInfo(), hero.entry()))
        showTag(TEXT_IN_LINE, "ui/ribbon_tag_green", size.h - 62);
    if (canCall || (entry_.hero && entry_.hero->canAttrUpdate()))
        kit::dot(*this);
}

void NewHeroListItem::showStones()
{
    auto cost = static_cast<float>(std::max<int64_t>(1, HeroListModel::getActiveHeroCost(entry_)));
    int64_t owned = app.roleModel->getItemNum(entry_.info().item());
    auto bar = kit::bar(*this, {.at = {size.w / 2, 22}, .z = 5}, kit::Bar::Experience, {140, 20});
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(owned) / cost));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{:.0f}", owned, cost), style::LABEL.sized(15));
}

void NewHeroListItem::showTag(int64_t words, const char* picture, float y)
{
    auto label = vz::make<vz::Label>(text(words), style::LABEL.sized(15));
    auto tag =
        add<vz::NinePatch>({.at = {8, y}, .anchor = {0, .5f}, .z = 6}, picture, vz::Size{label->size.w + 26, 28});
    tag->add({.at = tag->center()}, label);
}
