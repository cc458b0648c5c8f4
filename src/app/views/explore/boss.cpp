/*
 * Turns a boss into what the screens show of it: its name, quality and figure from the tables, and
 * a bar with its life and remaining time. The bar keeps its own copy of the boss and renews it
 * from the model every second. Once the boss is beaten or gone, it reports this through
 * `onBossOver`.
 */
#include "app/views/explore/boss.h"
#include "app/manager/colors.h"
#include "app/manager/screens/collection.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/lines.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"

namespace explore {

using vz::Size;

BossDetails bossDetailsOf(const Boss& boss)
{
    BossDetails details;
    auto row = app.configUtils->getExploreEventInfo(boss.boss_entry());
    // A boss that isn't in the table keeps the defaults: no name, quality 3 and hero 0.
    if (!row)
        return details;
    details.name = text(row->name());
    // Bosses have three qualities. They use the cards and colours of the heroes' three highest, 4 to 6.
    details.quality = std::clamp<int64_t>(row->quality(), 1, 3) + 3;
    // The size is checked first because `arg(1)` is the second element, and reading past the end
    // isn't allowed.
    int64_t monsters = row->arg_size() > 1 ? row->arg(1) : 0; // the group that the player fights
    auto leader = app.configUtils->getMaxClassNpcByGroupId(monsters).first;
    details.hero = leader ? leader->hero_entry() : 0;
    return details;
}

Role* showFigure(vz::Node& on, const vz::Place& place, const BossDetails& details, float zoom)
{
    auto figure = on.add<Role>(place, imageOfHero(details.hero), zoom);
    figure->faceAt(place.at.x - 1);
    // Without an entry in the bestiary the figure takes no taps, so `onClick` can be set in either
    // case.
    figure->touchable = app.configUtils->getPokedexNpcByEntry(details.hero) != nullptr;
    figure->onClick = [hero = details.hero] { app.scene->pushView(BOSS_DETAIL_VIEW, hero); };
    return figure;
}

static constexpr float LINE = 34; // height of the line below the bar

BossHealthBar::BossHealthBar(const ExploreModel& model, const Boss& boss, Size bar)
    : Node(Size{bar.w, bar.h + LINE}), model_(model), boss_(boss)
{
    anchor = {.5f, 1};
}

void BossHealthBar::build()
{
    // Undoes the sum made in the constructor. A bar of 24 makes the node 58 high, and its centre
    // is at 58 - 12 = 46.
    float high = size.h - LINE;
    bar_ = kit::bar(*this, {.at = {size.w / 2, size.h - high / 2}}, kit::Bar::Foe, {size.w, high});
    health_ = kit::label(*this, {.at = {size.w / 2, size.h - high / 2}, .z = 1}, "", style::LABEL.sized(high * .74f));
    auto finder = kit::label(*this, {.at = {4, 13}, .anchor = {0, .5f}},
                             text(TEXT_FINDER) + (model_.isMine(boss_) ? text(TEXT_ME) : boss_.boss_owner_name()),
                             style::LABEL.sized(17).colored(PALE));
    fitName(*finder, size.w * .48f, 11);
    left_ = kit::label(*this, {.at = {size.w - 4, 13}, .anchor = {1, .5f}}, "", style::LABEL);
    refresh();
    every(1, [this] { refresh(); });
    // The caller sets `onBossOver` after this function, too late for the first `refresh`.
    delay(0, [this] {
        if (isOver_ && onBossOver)
            onBossOver();
    });
}

void BossHealthBar::refresh()
{
    constexpr int64_t SOON = 300; // seconds
    // If the model doesn't have the boss any more, the last copy stays on show.
    if (auto latest = model_.getBossDataById(boss_.boss_id(), boss_.boss_level()))
        boss_ = *latest;
    auto [hp, fullHp] = ExploreModel::getBossHp(boss_);
    int64_t left = ExploreModel::getBossLeftTime(boss_);
    bar_->setPercent(fullHp > 0 ? 100 * static_cast<float>(hp) / static_cast<float>(fullHp) : 0);
    health_->setText(fmt::format("{}/{}", hp, fullHp));
    health_->shrinkTo(size.w - 16, 9);
    auto say = [this](const std::string& words, vz::Color color) {
        left_->setText(words);
        left_->setColor(color);
    };
    // Life is checked before time, so a boss that was beaten still counts as beaten when its time
    // has run out.
    if (hp <= 0)
        say(text(TEXT_BEATEN), colors::LABEL_TEXT_GREEN);
    else if (left <= 0)
        say(text(TEXT_GONE), colors::LABEL_TEXT_RED);
    else
        say(vz::format(text(TEXT_LEFT), app.timeUtils.getTimeStr4_2_diff(left)), // such as "01:05:09"
            left < SOON ? colors::LABEL_TEXT_YELLOW : colors::WHITE);
    bool isOver = hp <= 0 || left <= 0;
    if (!isOver || isOver_) // `onBossOver` is called only once
        return;
    // Set before the call, so that a `refresh` caused by the callback doesn't report the end
    // again.
    isOver_ = true;
    if (onBossOver)
        onBossOver();
}

}
