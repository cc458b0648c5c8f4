/*
 * Presents the two opponents of a found match for a moment and then opens the live fight. The
 * first attacker stands on the left and the first defender on the right, each with a hero, a name
 * and a row of units. The notice is kept as a member because the timer needs it again to start the
 * fight.
 */
#include "app/views/ladder/LadderResultPanel2.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "app/models/battle/BattleModel.h"
#include "app/models/battle/announcement.h"
#include "app/rules/profile.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"

namespace ladder {

namespace {

constexpr vz::Size CARD{420, 150};
constexpr float FEET = 216;

}

LadderResultPanel2::LadderResultPanel2(msg::RealtimeMatchingNotify notice)
    : MaskLayer(vz::Color(0, uint8_t{0})), notice_(std::move(notice))
{}

void LadderResultPanel2::build()
{
    MaskLayer::build();
    announceFight(*this); // until the fight begins, nothing may replace this panel
    constexpr float SEEN = 1.8f;
    // Narrow screens move the cards inwards, to keep 14 free at the edges: at a width of 960 that
    // is 480 - 210 - 14 = 256 instead of 292.
    const float middle = size.w / 2, aside = std::min(292.f, middle - CARD.w / 2 - 14);
    versus::addGround(*this, {middle, 324});
    // A side without a team stays empty, and the fight still opens.
    if (!notice_.arg().attackers().empty())
        addSide(notice_.arg().attackers(0), versus::Side::Left, middle - aside);
    if (!notice_.arg().defenders().empty())
        addSide(notice_.arg().defenders(0), versus::Side::Right, middle + aside);
    versus::showVersusLetters(*this, {middle, 324});
    after(SEEN, [this] { app.scene->pushView(BATTLE_VIEW, liveFight(notice_)); });
}

void LadderResultPanel2::addSide(const msg::FightTeamArg& team, versus::Side side, float x)
{
    constexpr float ICON = 72, STEP = 78, HEAD = 80;
    auto& info = team.team_info();
    versus::addStand(*this, {x, FEET}, side, 1.2f);
    if (auto model = app.configUtils->getHeroModelInfo(defaultModelOf(info.avatar())))
        versus::addFighter(*this, {x, FEET}, side, model->image(), 2.1f);
    auto card = kit::row(*this, {.at = {x, 194}, .anchor = {.5f, 1}, .z = 2}, CARD, kit::Row::Blue);
    // Mirrors the card: the head sits at the outer edge, and the name moves 24 towards the middle.
    float outwards = side == versus::Side::Left ? -1.f : 1.f;
    card->add({.at = {CARD.w / 2 + outwards * (CARD.w / 2 - 26), CARD.h - 28}, .z = 1},
              vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{info.avatar(), info.frame(), info.level()}, HEAD));
    kit::label(*card, {.at = {CARD.w / 2 - outwards * 24, CARD.h - 26}}, info.name(),
               style::LABEL.sized(25).colored(versus::colorOf(side)))
        ->shrinkTo(240, 14);
    auto count = static_cast<float>(info.units_size());
    // Centres the units and narrows the step when they wouldn't fit. Five keep 78 and start at 210
    // - 156 = 54; six get 332 / 5 = 66.4 and start at 44. The lower bound of 1 avoids a division
    // by zero for a single unit.
    float step = std::min(STEP, (CARD.w - ICON - 16) / std::max(1.f, count - 1)),
          first = CARD.w / 2 - step * (count - 1) / 2;
    for (auto& unit : info.units()) {
        card->add<HeroIcon>({.at = {first, 56}},
                            HeroIcon::Data{unit.refer(), unit.quality(), unit.star(), unit.level()},
                            std::min(ICON, step - 4));
        first += step;
    }
}

}
