#include "app/views/guildboss/GVEDefaultBossPanel.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/guildboss.h"
#include "app/views/common/Item.h"
#include "app/views/guildboss/GveItem.h"
#include "message/login.pb.h"

namespace guildboss {

namespace {

constexpr int64_t TEXT_RAN_AWAY = 91200309;

}

GVEDefaultBossPanel::GVEDefaultBossPanel(const table::GveInfo& row, std::function<void()> chase)
    : LayerDialog(text(WORD_BOSS_RUNS), {560, 420}), row_(row), chase_(std::move(chase))
{}

void GVEDefaultBossPanel::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {280, 236}}, {500, 270});
    auto boss = bg->add<Role>({.at = {140, 128}}, figureOf(row_), .9f);
    boss->touchable = false;
    boss->playAction("move");
    kit::label(*bg, {.at = {372, 290}}, text(TEXT_RAN_AWAY), style::PAPER.sized(19).wrapped(250));
    float x = 300;
    for (auto& prize : app.role().getItemsByDropId(guildboss::FIGHT_DROP)) {
        bg->add({.at = {x, 164}, .anchor = {.5f, .5f}}, itemOf(prize, 76));
        x += 90;
    }
    kit::button(*bg, {.at = {280, 56}}, text(WORD_BOSS_CHASE), kit::ButtonKind::Yellow, [this] {
        close();
        chase_();
    });
}

}
