#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/heads.h"
#include "app/views/older/OlderScreen.h"
#include "table/recruit.pb.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include <numbers>

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_MYSTERY = 49024, TEXT_IN, TEXT_CHANGES };

constexpr Size WINDOW{700, 500};

/// The hidden pool's heroes on a ring. One of them can be drawn now; the dialog closes when its time is over.
class RecruitMysticalPreviewDialog : public LayerDialog
{
public:
    RecruitMysticalPreviewDialog(int64_t hero, double seconds);
    void build() override;

private:
    void showRing();
    void selectHotHero();
    void timeCall();

    int64_t hero_;
    double ends_; // on the app's clock
    vz::Label* left_ = nullptr;
    vz::Label* name_ = nullptr;
    std::map<int64_t, vz::Effect*> lights_; // for each hero on the ring
};

}

RecruitMysticalPreviewDialog::RecruitMysticalPreviewDialog(int64_t hero, double seconds)
    : LayerDialog(text(TEXT_MYSTERY), WINDOW), hero_(hero), ends_(vz::Clock::get().now() + seconds)
{}

void RecruitMysticalPreviewDialog::build()
{
    LayerDialog::build();
    float x = 44;
    auto next = [&](const std::string& words, const vz::TextStyle& look) {
        auto label = kit::label(*bg, {.at = {x, WINDOW.h - 62}, .anchor = {0, .5f}}, words, look);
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
    Vec2 middle{WINDOW.w / 2, WINDOW.h / 2 - 36};
    kit::field(*bg, {.at = middle}, {WINDOW.w - 80, 370}, OPACITY);
    for (size_t i = 0; i < heroes.size(); i++) {
        if (!heroes[i]) // the place of a prize that isn't a hero stays empty
            continue;
        Vec2 at = middle + stepOnRing(i, heroes.size());
        auto info = displayInfo(heroes[i], TYPE_HERO);
        bg->add<HeroIcon>({.at = at, .z = 1}, HeroIcon::Data{.entry = heroes[i]}, 75.f)->showHeroInfoTip();
        kit::label(*bg, {.at = at - Vec2{0, 50}, .z = 1}, info.name,
                   style::LABEL.sized(17).colored(style::quality(static_cast<int>(info.quality))));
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

}
