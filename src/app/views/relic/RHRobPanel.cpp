/*
 * Shows the players who can be robbed of the piece that `robPiece` names. `build` makes the
 * lasting parts, namely the room, the bar at the bottom and the empty `content_`. It has to run
 * before `updateUI`, which refills `content_` and locks the button for others for a while. A tap
 * on a figure or on its price button leads to `onRob`; if the list is empty, `showNobody` offers
 * to explore instead.
 */
#include "app/views/relic/RHRobPanel.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/priceButton.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace relic {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_ROB = 9504405, TEXT_OTHERS, TEXT_ENDS_PROTECTION = 9504420, TEXT_NOBODY = 9504429 };

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};
constexpr int64_t THIEF = 3161;
constexpr Vec2 FEET{.5f, 0};

/// A beam of light from above.
class Beam : public vz::Node
{
public:
    explicit Beam(float strength) : Node(Size{224, 376}), strength_(strength) { anchor = FEET; }
    void draw(vz::Painter& painter) override
    {
        // Half the width at the top: the beam narrows from 224 at the floor to 80.
        constexpr float NARROW = 40;
        // The strength must lie between 0 and 1 for the result to fit into a byte; .5 gives 127.
        auto alpha = static_cast<uint8_t>(255 * strength_);
        vz::Color above(0xfff6c8, 0), below(0xfff0b0, alpha);
        using Vertex = vz::Painter::Vertex;
        Vertex a{{0, 0}, {}, below}, b{{size.w, 0}, {}, below}, c{{size.w / 2 + NARROW, size.h}, {}, above},
            d{{size.w / 2 - NARROW, size.h}, {}, above};
        // Two triangles share the diagonal from `a` to `c`. The colours blend between the corners,
        // so the light fades from the floor to nothing at the top.
        painter.triangles(nullptr, std::array{a, b, c, a, c, d});
    }

private:
    float strength_;
};

}

RHRobPanel::RHRobPanel(std::shared_ptr<RobHolyEquipModel> model) : Node(app.scene->size), model_(std::move(model))
{
    touchable = true;
    onTouch = [](auto&) { return true; }; // nothing below it can be tapped
}

void RHRobPanel::build()
{
    constexpr float NEARER = 1.44f;
    auto room = add<vz::Sprite>({.at = center() + Vec2{0, -40}, .z = -2}, "ui/bg_relic");
    // Larger than the screen, so that the shift by 40 bares no edge: at a height of 720 the
    // picture overhangs by 158 above and below, of which 118 remain at the top.
    room->size = size * NEARER;
    add<vz::ColorRect>({.at = center(), .z = -1}, size, vz::Color(0x140c40, 97));
    content_ = add<Node>({.anchor = {0, 0}}, size);
    auto bar = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = FEET, .z = 2}, "ui/bottom", Size{size.w, 70});
    // The icon and text share a node, so one flag shows or hides both.
    auto warning = bar->add<Node>({.anchor = {0, 0}}, bar->size);
    warning->add<vz::Sprite>({.at = {50, 32}}, "ui/relic_guard")->size = {48, 48};
    kit::label(*warning, {.at = {84, 30}, .anchor = {0, .5f}}, text(TEXT_ENDS_PROTECTION),
               style::LABEL.sized(18).colored(PALE));
    auto warnWhileProtected = [warning] { warning->visible = RobHolyEquipModel::isHiding(); };
    // Sets the right state at once instead of leaving it to the timer.
    warnWhileProtected();
    every(1, warnWhileProtected); // protection ends after some time, or when the player robs somebody
    others_ = kit::button(
        *bar, {.at = {size.w - 142, 31}}, text(TEXT_OTHERS), kit::ButtonKind::Small,
        [this] { model_->queryHolders(model_->robPiece()); }, 200);
    wait_ = kit::label(*bar, {.at = {size.w - 260, 31}, .anchor = {1, .5f}}, "", style::LABEL.sized(19).colored(PALE));
}

// Call this when the model has a new list. Each call starts the wait anew.
void RHRobPanel::updateUI()
{
    constexpr int64_t WAIT = 6; // seconds until the player can ask for others
    showEnemies();
    others_->setEnabled(false);
    // The countdown gets a moment in server time, not a duration. A fraction is dropped: at 100.9
    // the end is 106, which is 5.1 seconds away.
    countDown(*wait_, static_cast<int64_t>(vz::Clock::get().serverTime()) + WAIT,
              [this] { others_->setEnabled(true); });
}

void RHRobPanel::showEnemies()
{
    // Without this, a second call would put the new figures on top of the old ones. The bar is not
    // part of `content_`, so `others_` and `wait_` stay valid.
    content_->removeChildren();
    auto piece = displayInfo(model_->robPiece());
    auto ribbon =
        content_->add<vz::NinePatch>({.at = {size.w / 2, size.h - 84}, .z = 3}, "ui/ribbon_toast", Size{440, 50});
    kit::label(*ribbon, {.at = ribbon->center()}, piece.name,
               style::TITLE.sized(24).colored(style::quality(static_cast<int>(piece.quality))));
    auto& enemies = model_->robPlayer();
    for (size_t i = 0; i < enemies.size(); i++) {
        // Nothing is sorted here, so the golden highlight is right only as long as the weakest
        // comes first.
        bool isWeakest = i == 0; // the server lists them by their power
        showEnemy(enemies[i], i, isWeakest);
    }
    if (enemies.empty())
        showNobody();
}

void RHRobPanel::showEnemy(const msg::RelicEnemy& enemy, size_t place, bool isWeakest)
{
    constexpr float FLOOR = 194;
    constexpr float MIDDLE = 1.5f; // up to four enemies stand side by side, at the places 0 to 3
    // The steps from the middle are -1.5, -.5, .5 and 1.5. On a screen 960 wide a step is 239,
    // which still leaves 3 between rows 236 wide; from a width of 1060 on it stays at 264.
    float step = std::min(264.f, size.w / 4 - 1);
    constexpr Size ROW{236, 92};
    // The beams appear from left to right.
    auto stand = content_->add<Node>(
        {.at = {size.w / 2 + step * (static_cast<float>(place) - MIDDLE), FLOOR}, .anchor = {0, 0}});
    stand->opacity = 0;
    // The figure at place 3 waits .36 and is fully visible at .56.
    stand->run(vz::seq(vz::wait(.12f * static_cast<float>(place)), vz::fadeIn(.2f)));
    stand->add<Beam>({}, .5f);
    auto floor = stand->add<vz::Sprite>({}, "ui/glow_soft_gold");
    floor->size = {250, 60};
    floor->opacity = isWeakest ? .9f : .5f;
    auto who = stand->add<Role>({.anchor = FEET, .z = 1}, imageOfHero(enemy.model(), THIEF), isWeakest ? 1.35f : 1.25f);
    // Places 0 and 1 look to the right, 2 and 3 to the left.
    bool isOnRight = static_cast<float>(place) > MIDDLE;
    isOnRight ? who->faceLeft() : who->faceRight(); // towards the middle
    // Captures a copy of the enemy, because the model's list may be replaced while this figure is
    // still on screen.
    who->onClick = [this, enemy] { onRob(enemy); };
    auto piece = stand->add<Node>({.at = {0, 290}, .anchor = {.5f, .5f}, .z = 2}, Size{64, 64});
    if (isWeakest)
        kit::glow(*piece, piece->size);
    piece->add<Item>({.at = piece->center()}, Item::Data{model_->robPiece()}, 64.f);
    auto row = kit::row(*stand, {.at = {0, -66}, .z = 3}, ROW, isWeakest ? kit::Row::Gold : kit::Row::Blue);
    kit::label(*row, {.at = {18, 66}, .anchor = {0, .5f}}, enemy.name(), style::LABEL.sized(19))->shrinkTo(122);
    kit::label(*row, {.at = {ROW.w - 16, 66}, .anchor = {1, .5f}},
               vz::numberSwitch(static_cast<double>(enemy.ability())), style::LABEL.sized(19).colored(GOLD));
    // Shows the cost without checking it here; the tap goes to `onRob` just like one on the
    // figure.
    priceButton(
        *row, {.at = {ROW.w / 2, 30}}, text(TEXT_ROB),
        {RobHolyEquipModel::costOfAttempt(), ITEM_VITALITY_ENTRY, "ui/res_vitality"},
        isWeakest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, enemy] { onRob(enemy); }, 208);
}

void RHRobPanel::showNobody()
{
    // The children are placed from the feet of the figure, so a negative height is below them. The
    // button is centred at 214 - 90 = 124, above the bar, which is 70 high.
    auto stand = content_->add<Node>({.at = {size.w / 2, 214}, .anchor = {0, 0}});
    stand->add<Beam>({}, .5f);
    stand->add<Role>({.anchor = FEET, .z = 1}, THIEF, 1.2f);
    kit::label(*stand, {.at = {0, -34}, .z = 2}, text(TEXT_NOBODY), style::LABEL.sized(20));
    kit::button(
        *stand, {.at = {0, -90}, .z = 2}, text(WORD_RELIC_EXPLORE), kit::ButtonKind::Yellow, [this] { onExplore(); },
        230);
}

}
