#include "app/views/guildboss/GveItem.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"

namespace guildboss {

using vz::Size;
using vz::Vec2;

int64_t figureOf(const table::GveInfo& row)
{
    auto boss = bossNpcOf(row);
    return boss ? imageOfHero(boss->hero_entry()) : 0;
}

GveItem::GveItem(const table::GveInfo& row, const GveModel& model)
    : Node(SIZE), stage(row.stage()), row_(row), model_(model)
{
    anchor = {.5f, STEP / SIZE.h}; // the gate's place is that of its step, on which the boss stands
    touchable = true;
}

void GveItem::refresh()
{
    removeChildren();
    bossFigure_ = nullptr;
    auto state = model_.getStageStats(stage);
    add<vz::Sprite>({.at = center()}, state == GveModel::LOCKED ? "ui/gve_gate_lock"
                                      : state == GveModel::OPEN ? "ui/gve_gate_now"
                                                                : "ui/gve_gate_done");
    kit::label(*this, {.at = {SIZE.w / 2, 378}, .z = 2},
               fmt::format("{}・{}", text(TEXT_LESSON_NUMBER, {stage}), text(row_.name())),
               style::TITLE.sized(25).colored(state == GveModel::LOCKED ? vz::Color(0xc4c8f0) : style::CREAM))
        ->shrinkTo(270);
    showBossFigure(state);
    bool isWon = state != GveModel::LOCKED && state != GveModel::OPEN;
    if (isWon)
        showWin();
    if (state == GveModel::OPEN && isChosen_)
        showLife();
}

/// The boss on the gate's step. That of the present stage runs away when it is beaten.
void GveItem::showBossFigure(GveModel::Stage state)
{
    if (state == GveModel::BEATEN)
        return;
    constexpr Vec2 FEET{SIZE.w / 2 + 14, 58};
    bossFigure_ = add<Role>({.at = FEET, .z = 1}, figureOf(row_), 1.9f);
    bossFigure_->faceLeft();
    bossFigure_->touchable = false;
    switch (state) {
    case GveModel::LOCKED:
        bossFigure_->gray = true;
        add<vz::Sprite>({.at = {SIZE.w / 2, 84}, .z = 2}, "ui/func_lock")->size = {72, 72};
        break;
    case GveModel::PAST:
    case GveModel::CLEARED: { // the boss of an earlier stage is back, but still dizzy
        bossFigure_->playAction("weak");
        auto stars = add<vz::Sprite>({.at = FEET + Vec2{-10, 250}, .z = 2}, "ui/fx_buff_stun_2");
        stars->size = {112, 56};
        stars->run(vz::forever(vz::seq(vz::scaleTo(1.08f, .5f), vz::scaleTo(1, .5f))));
        break;
    }
    default: // the boss waits to be fought
        break;
    }
}

/// A tick, and a box if the player can still open one there. The boxes of the chosen gate are shown below all gates.
void GveItem::showWin()
{
    add<vz::Sprite>({.at = {SIZE.w / 2 + 118, 70}, .z = 2}, "ui/row_check_done")->size = {70, 70};
    if (model_.canGetProgressBox(stage) && !isChosen_)
        kit::dot(*add<vz::Sprite>({.at = {46, 52}, .z = 3}, "ui/star_box_ready"));
}

void GveItem::showLife()
{
    auto& stats = model_.getGveData().stats();
    auto whole = static_cast<float>(std::max<int64_t>(1, GveModel::getMonsterHp(stage)));
    float left = 100 * std::clamp(static_cast<float>(stats.rest_hp()) / whole, 0.f, 1.f);
    auto bar = kit::bar(*this, {.at = {SIZE.w / 2 + 16, 336}, .z = 3}, kit::Bar::Foe, {242, 26});
    bar->setPercent(left);
    kit::label(*bar, {.at = bar->center(), .z = 2}, fmt::format("{}%", std::max(1, static_cast<int>(left))),
               style::LABEL.sized(20));
    auto boss = bossNpcOf(row_);
    constexpr int64_t ORANGE_FRAME = 5;
    add<HeroIcon>({.at = {SIZE.w / 2 - 112, 338}, .z = 4},
                  HeroIcon::Data{.entry = boss ? boss->hero_entry() : 0, .quality = ORANGE_FRAME}, 54.f)
        ->touchable = false;
}

void GveItem::setChosen(bool chosen)
{
    constexpr float SMALL = .8f;
    scale = chosen ? Vec2{1, 1} : Vec2{SMALL, SMALL};
    if (std::exchange(isChosen_, chosen) != chosen)
        refresh();
}

void GveItem::shake()
{
    if (!bossFigure_)
        return;
    bossFigure_->playAction("hit", vz::ONCE, [boss = vz::Ref<Role>(bossFigure_)] {
        if (boss)
            boss->playAction("idle");
    });
}

bool GveItem::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap() && onClick)
        onClick();
    return true;
}

}
