#include "app/views/ladder/LadderResultPanel2.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "app/models/battle/BattleModel.h"
#include "app/views/common/heads.h"

namespace ladder {

LadderResultPanel2::LadderResultPanel2(msg::RealtimeMatchingNotify notice) : notice_(std::move(notice)) {}

void LadderResultPanel2::build()
{
    constexpr float ASIDE = 280, SEEN = 1.8f;
    float middle = size.w / 2;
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
    constexpr vz::Size PANEL{420, 300};
    constexpr float ICON = 84;
    auto& info = team.team_info();
    auto panel = kit::panel(*this, {.at = {from, size.h / 2}}, PANEL);
    panel->run(vz::moveTo({to, size.h / 2}, .3f, vz::Ease::BackOut));
    panel->add({.at = {70, PANEL.h - 66}},
               vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{info.avatar(), info.frame(), info.level()}, 92));
    kit::label(*panel, {.at = {130, PANEL.h - 64}, .anchor = {0, .5f}}, info.name(), style::LABEL.sized(26));
    int place = 0;
    for (auto& unit : info.units()) {
        vz::Vec2 at{PANEL.w / 2 + static_cast<float>(place % 3 - 1) * (ICON + 16),
                    134 - static_cast<float>(place / 3) * (ICON + 6)};
        panel->add<HeroIcon>({.at = at}, HeroIcon::Data{unit.refer(), unit.quality(), unit.star(), unit.level()}, ICON);
        place++;
    }
}

}
