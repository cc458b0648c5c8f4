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

void LevelUpPanel::build()
{
    Celebration::build();
    auto middle = center();
    vz::playButtonSound("UI_LEVEL_UP");

    auto& role = *app.roleModel;
    auto before = role.getLastPlayerInfo();
    showRibbon(middle + vz::Vec2{0, 170}, text(WORD_LEVEL_UP), 1.3f);
    auto level = kit::label(*this, {.at = middle + vz::Vec2{0, 80}}, std::to_string(role.getRoleLevel()),
                            style::TITLE.sized(84));
    level->scale = {3, 3};
    level->opacity = 0;
    level->run(seq(vz::wait(.15f), vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .3f, vz::Ease::BackOut))));

    kit::field(*this, {.at = middle - vz::Vec2{0, 60}}, {460, 150}, .92f);
    struct Row
    {
        std::string name;
        int64_t before, now;
    };
    float y = middle.y - 16;
    for (auto& row : {Row{text(WORD_LEVEL), before.level, role.getRoleLevel()},
                      Row{displayInfo(ITEM_ENERGY_ENTRY).name, before.energy, role.getEnergy()},
                      Row{displayInfo(ITEM_VITALITY_ENTRY).name, before.power, role.getVitality()}}) {
        kit::label(*this, {.at = {middle.x - 190, y}, .anchor = {0, .5f}}, row.name, style::LABEL.sized(22));
        kit::label(*this, {.at = {middle.x + 20, y}, .anchor = {1, .5f}}, std::to_string(row.before),
                   style::LABEL.sized(22));
        kit::label(*this, {.at = {middle.x + 56, y}}, "→", style::LABEL.sized(22));
        kit::label(*this, {.at = {middle.x + 92, y}, .anchor = {0, .5f}}, std::to_string(row.now),
                   style::LABEL.sized(24).colored(row.now > row.before ? colors::GREEN4 : style::CREAM));
        y -= 44;
    }
    showTapHint(*this, middle - vz::Vec2{0, 190});
}
