/*
 * Draws the search scene, with the player's own hero on the left and a changing stranger on the
 * right. `build` leaves it hidden; the owner makes it visible and then calls `updateEnterAction`,
 * which starts a chain of timers that ends by itself once the panel is hidden.
 */
#include "app/views/ladder/LadderPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/rules/profile.h"
#include "app/views/common/versus.h"
#include "table/heroes.pb.h"
#include "vz/Stage.h"

namespace ladder {

static constexpr float FEET = 216, ZOOM = 2.1f;

LadderPanel::LadderPanel() : Node(vz::Stage::get().size) {}

void LadderPanel::build()
{
    constexpr float ASIDE = 292;
    float middle = size.w / 2;
    versus::addGround(*this, {middle, 324});
    const vz::Vec2 own{middle - ASIDE, FEET};
    versus::addStand(*this, own, versus::Side::Left, 1.2f);
    if (auto model = app.configUtils->getHeroModelInfo(defaultModelOf(app.role().getAvatar())))
        versus::addFighter(*this, own, versus::Side::Left, model->image(), ZOOM, /*runsIn=*/false);
    versus::addStand(*this, {middle + ASIDE, FEET}, versus::Side::Right, 1.2f);
    // A node without size at the fighter's feet, which `showNext` fills again and again.
    opponentFigure_ = add<Node>({.at = {middle + ASIDE, FEET}, .anchor = {0, 0}}, vz::Size{0, 0});
    auto plate = [this](float x, const std::string& words, versus::Side side) {
        auto ribbon = add<vz::NinePatch>({.at = {x, 150}, .z = 2}, "ui/ribbon_toast", vz::Size{330, 44});
        kit::label(*ribbon, {.at = ribbon->center()}, words, style::LABEL.sized(24).colored(versus::colorOf(side)))
            ->shrinkTo(280, 14);
    };
    plate(own.x, app.role().getNickName(), versus::Side::Left);
    plate(middle + ASIDE, text(WORD_SEEKING_OPPONENT) + "...", versus::Side::Right);
    visible = false;
}

/// Zooms in, and lets unknown opponents flash by.
void LadderPanel::updateEnterAction()
{
    // Set at once, so that the zoom to 1 has somewhere to start from.
    scale = {.9f, .9f};
    run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    // A tick of the last search may still be pending when a new one begins.
    faces_.stop();
    showNext();
}

void LadderPanel::showNext()
{
    // Returning without a new timer is what ends the chain.
    if (!visible)
        return;
    versus::showUnknownOpponent(*opponentFigure_, ZOOM);
    faces_ = after(.3, [this] { showNext(); });
}

}
