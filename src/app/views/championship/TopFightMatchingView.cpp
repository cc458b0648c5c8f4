#include "app/views/championship/TopFightMatchingView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/announcement.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/Role.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include "vz/at.h"

namespace championship {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float ASIDE = 288, FEET = 154, ZOOM = 2.35f;
constexpr Vec2 MIDDLE{0, 310}; // relative to the middle of the lower edge

}

TopFightMatchingView::TopFightMatchingView(std::shared_ptr<TopFightModel> model)
    : Node(vz::Stage::get().size), model_(std::move(model))
{}

void TopFightMatchingView::showPlace()
{
    add<MaskLayer>({.at = center(), .z = -11}, vz::Color(0x1c1650));
    auto place = add<vz::Sprite>({.at = center(), .z = -10}, "ui/bg_topfight");
    place->size = place->pictureSize() * std::max(1.f, size.w / std::max(1.f, place->pictureSize().w));
    versus::addGround(*this, MIDDLE + Vec2{center().x, 0}, 1.3f);
}

/// Shows the player on the left, and on the right an empty stand until an opponent has been found.
void TopFightMatchingView::build()
{
    showPlace();
    announceFight(*this);    // nothing may replace this screen now
    onBackKey(*this, [] {}); // disabled: leaving now would lose the fight
    constexpr float STAND = 1.3f;
    versus::addStand(*this, feetOf(versus::Side::Left), versus::Side::Left, STAND);
    showSide(versus::Side::Left, app.role().getNickName(), app.role().getAvatar(), model_->myPlayer().ability());
    versus::addStand(*this, feetOf(versus::Side::Right), versus::Side::Right, STAND);
    opponentFigure_ = add<Node>({.at = feetOf(versus::Side::Right), .anchor = {0, 0}}, Size{0, 0});
    words_ = kit::label(*this, {.at = {center().x, 40}, .z = 3}, text(WORD_SEEKING_OPPONENT), style::LABEL.sized(24));
    listen(model_->events, TopFightModel::MATCHED, [this] { isFound_ = true; });
    listen(model_->events, TopFightModel::MATCH_FAILED, [this] { remove(); });
}

Vec2 TopFightMatchingView::feetOf(versus::Side side) const
{
    return {center().x + (side == versus::Side::Left ? -ASIDE : ASIDE), FEET};
}

void TopFightMatchingView::showSide(versus::Side side, const std::string& name, int64_t hero, int64_t power)
{
    auto feet = feetOf(side);
    versus::addFighter(*this, feet, side, imageOfHero(hero), ZOOM);
    auto plate = add<vz::NinePatch>({.at = {feet.x, 95}, .z = 2}, "ui/ribbon_toast", Size{330, 62});
    kit::label(*plate, {.at = {165, 43}}, name, style::LABEL.sized(24).colored(versus::colorOf(side)))
        ->shrinkTo(280, 13);
    kit::label(*plate, {.at = {165, 17}}, vz::numberSwitch(static_cast<double>(power)),
               style::LABEL.sized(19).colored(vz::Color(0xffe98a)));
}

/// Asks the server for an opponent. The figures of strangers flash by until it has found one, and so many more
/// afterwards.
void TopFightMatchingView::beginMatch(int64_t strangersAfterwards)
{
    strangersLeft_ = strangersAfterwards;
    model_->toMatchingRqst();
    showNext();
}

/// Shows the next stranger or, after the last one, the opponent.
void TopFightMatchingView::showNext()
{
    constexpr double SEEN = .13; // seconds
    if (isFound_ && strangersLeft_-- <= 0)
        return showFound();
    versus::showUnknownOpponent(*opponentFigure_, ZOOM);
    after(SEEN, [this] { showNext(); });
}

/// Shows the opponent as the strongest hero of the team, then begins the fight.
void TopFightMatchingView::showFound()
{
    constexpr float SEEN = 1.3f; // seconds
    constexpr float LETTERS_SCALE = 1.12f;
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_ENEMY);
    words_->setText("");
    opponentFigure_->removeChildren();
    auto& team = vz::at(model_->matched().defenders(), 0).team_info();
    int64_t power = 0, strongestHero = 0, highestPower = 0;
    for (auto& unit : team.units()) {
        power += unit.ability();
        if (unit.ability() > highestPower) {
            highestPower = unit.ability();
            strongestHero = unit.refer();
        }
    }
    showSide(versus::Side::Right, team.name(), strongestHero, power);
    versus::showVersusLetters(*this, MIDDLE + Vec2{center().x, 0}, LETTERS_SCALE);
    after(SEEN, [this] { model_->toFightRqst(); });
}

}
