#include "app/views/recruit/RecruitPreviewDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/heads.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/recruit/RecruitRewardItem.h"
#include "table/heroes.pb.h"
#include "table/recruit.pb.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include "vz/ScrollView.h"
#include <numbers>

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_HEROES = 2585, TEXT_MYSTERY = 49024, TEXT_IN, TEXT_CHANGES };

constexpr Size WINDOW{780, 556}, MYSTERY{700, 500};
constexpr size_t IN_A_ROW = 5;
constexpr float COLUMN = 130, ROW = 160, TITLE = 66;

vz::Ptr<HeroIcon> iconOf(int64_t hero, float width)
{
    auto icon = vz::make<HeroIcon>(HeroIcon::Data{.entry = hero}, width);
    icon->showHeroInfoTip();
    return icon;
}

vz::TextStyle nameStyle(int64_t quality)
{
    return style::LABEL.sized(17).colored(style::quality(static_cast<int>(quality)));
}

}

RecruitPreviewDialog::RecruitPreviewDialog(std::string title, std::vector<int64_t> heroes)
    : LayerDialog(std::move(title), WINDOW), heroes_(std::move(heroes))
{}

float RecruitPreviewDialog::Group::height() const
{
    return ROW * static_cast<float>((heroes.size() + IN_A_ROW - 1) / IN_A_ROW) + TITLE;
}

/// Adds one group per frame, so that the dialog opens at once.
void RecruitPreviewDialog::build()
{
    LayerDialog::build();
    sortClassHeros();
    Size view{WINDOW.w - 64, WINDOW.h - 96};
    list_ = bg->add<vz::ScrollView>({.at = {32, 32}, .anchor = {0, 0}}, view);
    float height = 0;
    for (auto& group : groups_)
        height += group.height();
    top_ = std::max(height, view.h) + 20;
    list_->setContentSize({view.w, top_});
    everyFrame([this, next = size_t{0}](float) mutable {
        if (next < groups_.size())
            createOneClassHero(groups_[next++]);
        else
            everyFrame({}); // all are shown
    });
}

/// A group for each quality, the best first.
void RecruitPreviewDialog::sortClassHeros()
{
    std::map<int64_t, std::vector<int64_t>, std::greater<>> byQuality;
    for (int64_t hero : heroes_)
        if (auto row = app.configUtils->getHeroInfoByEntry(hero))
            byQuality[row->quality()].push_back(hero);
    for (auto& [quality, heroes] : byQuality) {
        std::ranges::stable_sort(heroes, {},
                                 [](int64_t hero) { return app.configUtils->getHeroInfoByEntry(hero)->vocation_id(); });
        groups_.push_back({quality, heroes});
    }
}

/// Where the hero with this index stands, from the upper middle of its group. The first row is centred, and the others
/// begin below its first hero.
static Vec2 placeInRows(size_t index, size_t count)
{
    auto column = static_cast<float>(index % IN_A_ROW), row = static_cast<float>(index / IN_A_ROW);
    auto columns = static_cast<float>(std::min(count, IN_A_ROW));
    return {COLUMN * (column + .5f - columns / 2), -ROW * row - 56};
}

/// A title, and the heroes below it in rows.
void RecruitPreviewDialog::createOneClassHero(const Group& group)
{
    auto& content = *list_->content();
    float middle = content.size.w / 2;
    constexpr float OPACITY = .8f;
    auto line = kit::field(content, {.at = {middle, top_ - TITLE / 2}}, {260, 40}, OPACITY);
    kit::label(*line, {.at = line->center()}, text(TEXT_HEROES), nameStyle(group.quality).sized(21));
    for (size_t i = 0; i < group.heroes.size(); i++) {
        Vec2 at = Vec2{middle, top_ - TITLE} + placeInRows(i, group.heroes.size());
        int64_t hero = group.heroes[i];
        auto& row = *app.configUtils->getHeroInfoByEntry(hero);
        auto icon = content.add({.at = at}, iconOf(hero, 99));
        if (app.role().getHeroByHeroEntry(hero))
            icon->add<vz::Sprite>({.at = {84, 16}, .z = 6}, "ui/row_check_done")->size = {38, 38};
        auto name = kit::label(content, {.at = at + Vec2{14, -66}}, text(row.name()), nameStyle(group.quality));
        name->shrinkTo(COLUMN - 34, 11);
        if (int64_t job = row.vocation_id(); job >= ATTACK_HERO && job <= ASSISTANT_HERO)
            content
                .add<vz::Sprite>({.at = name->position - Vec2{name->size.w / 2 + 16, 0}},
                                 fmt::format("ui/card_job_{}", job))
                ->size = {28, 28};
    }
    top_ -= group.height();
}

// --- the hidden pool

static int64_t firstHiddenHero()
{
    for (auto& row : app.configUtils->getTable<table::MysteryInfo>())
        if (row.hero_entry())
            return row.hero_entry();
    return 0;
}
/// Opens the dialog from the developers' tools: with the first hero of the table, as if he could be drawn for a week.
static void openHiddenPool()
{
    constexpr double WEEK = 7 * vz::DAY;
    vz::make<RecruitMysticalPreviewDialog>(firstHiddenHero(), WEEK)->open();
}
static const OlderScreen hiddenPool{"隱藏卡池", openHiddenPool};

RecruitMysticalPreviewDialog::RecruitMysticalPreviewDialog(int64_t hero, double seconds)
    : LayerDialog(text(TEXT_MYSTERY), MYSTERY), hero_(hero), ends_(vz::Clock::get().now() + seconds)
{}

void RecruitMysticalPreviewDialog::build()
{
    LayerDialog::build();
    float x = 44;
    auto next = [&](const std::string& words, const vz::TextStyle& look) {
        auto label = kit::label(*bg, {.at = {x, MYSTERY.h - 62}, .anchor = {0, .5f}}, words, look);
        x += label->size.w;
        return label;
    };
    next(text(TEXT_IN), style::LABEL);
    left_ = next("  00:00:00", style::LABEL.colored(vz::Color(0xffe27a)));
    next(text(TEXT_CHANGES), style::LABEL);
    name_ = next("", style::LABEL);
    showRing();
    selectHotHero();
    every(1, [this] { timeCall(); });
    nextFrame([this] { timeCall(); }); // it may close the dialog
}

/// One of `count` equal steps around a ring, seen from its middle. The first is at the top.
static Vec2 stepOnRing(size_t step, size_t count)
{
    constexpr float RADIUS = 140, PI = std::numbers::pi_v<float>;
    float angle = PI * (.5f + 2 * static_cast<float>(step) / static_cast<float>(count));
    return Vec2{std::cos(angle), std::sin(angle)} * RADIUS;
}

/// Shows the pool's featured heroes on a ring. Each has a light, which `selectHotHero` turns on for the one who can be
/// drawn now.
void RecruitMysticalPreviewDialog::showRing()
{
    constexpr int64_t FEATURED = 1; // the tier with these heroes
    constexpr float OPACITY = .7f;
    std::vector<int64_t> heroes;
    for (auto& row : app.configUtils->getTable<table::MysteryInfo>())
        if (row.class_() == FEATURED)
            heroes.push_back(row.hero_entry());
    Vec2 middle{MYSTERY.w / 2, MYSTERY.h / 2 - 36};
    kit::field(*bg, {.at = middle}, {MYSTERY.w - 80, 370}, OPACITY);
    for (size_t i = 0; i < heroes.size(); i++) {
        if (!heroes[i]) // the place of a prize that isn't a hero stays empty
            continue;
        Vec2 at = middle + stepOnRing(i, heroes.size());
        auto info = displayInfo(heroes[i], TYPE_HERO);
        bg->add({.at = at, .z = 1}, iconOf(heroes[i], 75));
        kit::label(*bg, {.at = at - Vec2{0, 50}, .z = 1}, info.name, nameStyle(info.quality));
        auto light = bg->add<vz::Effect>({.at = at, .scale = .8f}, "res/effects/effect_checkin/skeleton");
        light->visible = false;
        lights_[heroes[i]] = light;
    }
}

/// The "hot" hero is the one who can be drawn now: writes his name beside the countdown, and turns on his light.
void RecruitMysticalPreviewDialog::selectHotHero()
{
    if (!hero_) // the table names no hero
        return;
    auto info = displayInfo(hero_, TYPE_HERO);
    name_->setText(info.name);
    name_->setColor(style::quality(static_cast<int>(info.quality)));
    if (auto light = lights_.find(hero_); light != lights_.end()) {
        light->second->visible = true;
        light->second->play("effect", vz::LOOPS);
    }
}

/// Shows the remaining time. At its end the dialog closes.
void RecruitMysticalPreviewDialog::timeCall()
{
    auto left = static_cast<int64_t>(std::ceil(ends_ - vz::Clock::get().now()));
    if (left <= 0)
        return close();
    left_->setText(left < vz::DAY ? " " + app.timeUtils.timeToString(left)
                                  : " " + std::to_string(left / vz::DAY + 1) + text(WORD_DAYS));
}
}
