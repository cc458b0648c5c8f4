#include "app/views/ladder/LadderResultPanel2.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "app/models/battle/BattleModel.h"
#include "app/views/common/heads.h"

namespace ladder {

static constexpr vz::Size PANEL{420, 330};

LadderResultPanel2::LadderResultPanel2(msg::RealtimeMatchingNotify notice) : notice_(std::move(notice)) {}

void LadderResultPanel2::build()
{
    constexpr float SEEN = 1.8f;
    const float middle = size.w / 2, ASIDE = std::min(280.f, middle - PANEL.w / 2 - 4);
    if (!notice_.arg().attackers().empty())
        addSide(notice_.arg().attackers(0), -300, middle - ASIDE);
    if (!notice_.arg().defenders().empty())
        addSide(notice_.arg().defenders(0), size.w + 300, middle + ASIDE);
    auto versus = kit::label(*this, {.at = center(), .scale = 3}, "VS", style::TITLE.sized(96));
    versus->opacity = 0;
    versus->run(seq(vz::wait(.3f), spawn(vz::fadeIn(.15f), vz::scaleTo(1, .25f, vz::Ease::BackOut))));
    after(SEEN, [this] { app.scene->pushView(BATTLE_VIEW, liveFight(notice_)); });
}

void LadderResultPanel2::addSide(const msg::FightTeamArg& team, float from, float to)
{
    constexpr float ICON = 78;
    auto& info = team.team_info();
    auto panel = kit::panel(*this, {.at = {from, size.h / 2}}, PANEL);
    panel->run(vz::moveTo({to, size.h / 2}, .3f, vz::Ease::BackOut));
    panel->add({.at = {86, PANEL.h - 76}},
               vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{info.avatar(), info.frame(), info.level()}, 88));
    kit::label(*panel, {.at = {144, PANEL.h - 74}, .anchor = {0, .5f}}, info.name(), style::LABEL.sized(26))
        ->shrinkTo(240, 14);
    constexpr int IN_A_ROW = 3;
    int place = 0;
    for (auto& unit : info.units()) {
        int row = place / IN_A_ROW, standing = std::min(IN_A_ROW, info.units_size() - row * IN_A_ROW);
        vz::Vec2 at{PANEL.w / 2 +
                        (static_cast<float>(place % IN_A_ROW) - static_cast<float>(standing - 1) / 2) * (ICON + 18),
                    158 - static_cast<float>(row) * (ICON + 6)};
        panel->add<HeroIcon>({.at = at}, HeroIcon::Data{unit.refer(), unit.quality(), unit.star(), unit.level()}, ICON);
        place++;
    }
}

}
