#include "app/views/common/LevelUpPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"

LevelUpPanel::LevelUpPanel(std::function<void()> closed)
    : Celebration([closed = std::move(closed)] {
          if (closed)
              closed();
          app.events.dispatch(TEAM_UP_SHOW_PANEL_CLOSE_EVENT);
      })
{}

/// A line such as "level 12 → 13", from the left end at `middle.x - 190`. What has risen is green.
static void showChange(vz::Node& on, vz::Vec2 middle, const std::string& name, int64_t before, int64_t now)
{
    kit::label(on, {.at = {middle.x - 190, middle.y}, .anchor = {0, .5f}}, name, style::LABEL.sized(22));
    kit::label(on, {.at = {middle.x + 20, middle.y}, .anchor = {1, .5f}}, std::to_string(before),
               style::LABEL.sized(22));
    kit::label(on, {.at = {middle.x + 56, middle.y}}, "→", style::LABEL.sized(22));
    kit::label(on, {.at = {middle.x + 92, middle.y}, .anchor = {0, .5f}}, std::to_string(now),
               style::LABEL.sized(24).colored(now > before ? colors::GREEN4 : style::CREAM));
}

void LevelUpPanel::build()
{
    Celebration::build();
    auto middle = center();
    vz::playButtonSound("UI_LEVEL_UP");

    auto& role = *app.roleModel;
    auto before = role.getLastPlayerInfo();
    int64_t vitalityBefore = before.power; // here it doesn't mean the heroes' strength
    showRibbon(middle + vz::Vec2{0, 170}, text(WORD_LEVEL_UP), 1.3f);
    auto level = kit::label(*this, {.at = middle + vz::Vec2{0, 80}}, std::to_string(role.getRoleLevel()),
                            style::TITLE.sized(84));
    level->scale = {3, 3};
    level->opacity = 0;
    level->run(seq(vz::wait(.15f), vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .3f, vz::Ease::BackOut))));

    kit::field(*this, {.at = middle - vz::Vec2{0, 60}}, {460, 150}, .92f);
    showChange(*this, middle - vz::Vec2{0, 16}, text(WORD_LEVEL), before.level, role.getRoleLevel());
    showChange(*this, middle - vz::Vec2{0, 60}, displayInfo(ITEM_ENERGY_ENTRY).name, before.energy, role.getEnergy());
    showChange(*this, middle - vz::Vec2{0, 104}, displayInfo(ITEM_VITALITY_ENTRY).name, vitalityBefore,
               role.getVitality());
    showTapHint(*this, middle - vz::Vec2{0, 190});
}
