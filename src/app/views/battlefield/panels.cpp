/*
 * Draws the battlefield's overlays: portraits that send a fight request when tapped, rows that
 * count down the player's buffs, and a joystick. The portraits are fed from outside and rebuilt
 * from a stored list after a real change, whereas the buff rows follow the model's notifications
 * by themselves. The joystick moves nobody: it rounds the touch to a direction and dispatches that
 * through app.events, stamped with the model's current frame.
 */
#include "app/views/battlefield/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/heads.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"
#include <numbers>

namespace battlefield {

using vz::Size;
using vz::Vec2;

// --- opponents in reach

LegendOfEmpireHeadPanel::LegendOfEmpireHeadPanel(Model& model) : Node(Size{480, 180}), model_(model)
{
    anchor = {1, 0};
}

void LegendOfEmpireHeadPanel::createOneHead(const Member& member)
{
    // Somebody already listed keeps the data of the first call; newer data needs deleteOneHead()
    // before it.
    if (std::ranges::find(members_, member.guid(), &Member::guid) != members_.end())
        return;
    members_.push_back(member);
    show();
}

void LegendOfEmpireHeadPanel::deleteOneHead(const Member& member)
{
    if (std::erase_if(members_, [&](auto& each) { return each.guid() == member.guid(); }))
        show();
}

void LegendOfEmpireHeadPanel::setNearest(const std::string& guid)
{
    // The guid may belong to nobody in the list; show() then keeps the order and draws whoever is
    // first large.
    if (std::exchange(nearest_, guid) != guid)
        show();
}

void LegendOfEmpireHeadPanel::show()
{
    constexpr size_t MAXIMUM = 4;
    constexpr float LARGE = 122, SMALL = 82, GAP = 20, BOTTOM = 44;
    constexpr float BEYOND = 26; // how far the light is larger, on every side
    removeChildren();
    // Index 0 gets the large picture and the loop stops after four, so the nearest must come
    // first; the others keep their order.
    std::ranges::stable_partition(members_, [this](auto& member) { return member.guid() == nearest_; });
    // Heads are laid out from right to left: the large one spans x 468 to 346, the next 326 to
    // 244, and the fourth ends at 40, still inside the 480 points.
    float right = size.w - 12;
    for (size_t i = 0; i < std::min(MAXIMUM, members_.size()); i++) {
        auto& member = members_[i];
        float width = i ? SMALL : LARGE;
        Vec2 middle{right - width / 2, BOTTOM + width / 2};
        auto light = add<vz::NinePatch>({.at = middle, .z = -1}, "ui/glow_soft_gold",
                                        Size{width + 2 * BEYOND, width + 2 * BEYOND});
        light->tint = vz::Color(0xff7060);
        auto head = add<PlayerHeadIcon>(
            {.at = middle, .anchor = {.5f, .5f}},
            PlayerHeadIcon::Data{.avatar = member.avatar(), .frame = member.frame(), .level = member.level()}, width);
        head->onClick = [this, guid = member.guid()] { model_.BattlefieldFightReq(guid); };
        auto plate = add<vz::NinePatch>({.at = {middle.x, BOTTOM - 20}}, "ui/plate_red", Size{width + 12, 26});
        kit::label(*plate, {.at = plate->center()}, member.name(), style::LABEL.sized(i ? 15 : 18))
            ->shrinkTo(width + 4, 10);
        add<vz::Sprite>({.at = {right - width + 8, BOTTOM + width - 4}, .z = 2}, "ui/func_melee")->size = {42, 42};
        right -= width + GAP;
    }
}

// --- active buffs

LegendOfEmpireBuffPanel::LegendOfEmpireBuffPanel(Model& model) : Node(Size{176, 240})
{
    anchor = {0, 1};
    listen(model.events, Model::BATTLEFIELD_FRAME_NOTIFY_BUFF, [this, &model](const msg::BattlefieldGetBuffOp& op) {
        if (op.number() == model.getMyNumber())
            showBuff(op);
    });
}

void LegendOfEmpireBuffPanel::showBuff(const msg::BattlefieldGetBuffOp& op)
{
    constexpr int64_t TEXT_SPEED = 7;
    constexpr Size ROW{174, 52};
    auto buffs = app.configUtils->getTable<table::BattleBuff>();
    auto buff = std::ranges::find(buffs, op.buff(), [](auto& row) { return row.id(); });
    if (buff == buffs.end())
        return;
    // The same buff again replaces its row, so the bar restarts from full with the new duration.
    if (auto known = rows_.find(op.buff()); known != rows_.end())
        known->second->remove();
    // A speed buff has its percentage in arg(0); for others arg(0) is the attribute's id and
    // arg(1) the percentage, so {3, 15} shows attribute 3 with "+15%".
    bool isSpeed = buff->catalog() == Model::speed_buff;
    auto attribute = app.configUtils->getAttributeInfoById(buff->arg(0));
    auto what = isSpeed || !attribute ? text(TEXT_SPEED) : text(attribute->total_lang());
    auto seconds = static_cast<float>(op.seconds());

    auto row = add<vz::NinePatch>({.anchor = {0, 1}}, "ui/inset", ROW);
    row->add<vz::Sprite>({.at = {26, ROW.h / 2}}, buffPicture(op.buff()))->size = {48, 48};
    kit::label(*row, {.at = {56, 35}, .anchor = {0, .5f}}, fmt::format("{}+{}%", what, buff->arg(isSpeed ? 0 : 1)),
               style::LABEL.sized(17));
    auto bar = kit::bar(*row, {.at = {56, 14}, .anchor = {0, .5f}}, kit::Bar::Experience, {108, 14});
    bar->setPercent(100);
    bar->progressTo(0, seconds);
    // The entry must leave the map together with the row, because arrange() positions every node
    // that rows_ still holds.
    row->delay(seconds, [this, id = op.buff()] {
        rows_[id]->remove();
        rows_.erase(id);
        arrange();
    });
    rows_[op.buff()] = row;
    arrange();
}

void LegendOfEmpireBuffPanel::arrange()
{
    // Rows are sorted by buff id, not by age. Their tops lie at 240, 182, 124 and 66, so four fit
    // into the panel.
    constexpr float STEP = 58;
    float y = size.h;
    for (auto& [id, row] : rows_) {
        row->position = {0, y};
        y -= STEP;
    }
}

// --- the joystick

namespace {

constexpr Size RING{204, 204};
constexpr int STEPS = 32; // number of directions

}

Rocker::Rocker(const Model& model) : Node(RING), model_(model)
{
    touchable = true;
}

void Rocker::build()
{
    add<vz::Sprite>({.at = center()}, "ui/battlefield_rocker_ring")->size = RING;
    knob_ = add<vz::Sprite>({.at = center()}, "ui/battlefield_rocker_knob");
    knob_->size = {180, 180};
}

bool Rocker::touched(const vz::Touch& touch)
{
    bool isHeld = touch.phase == vz::Touch::Began || touch.phase == vz::Touch::Moved;
    // Every phase except Began and Moved counts as letting go: the zero vector centres the knob
    // and ends the direction.
    setDirection(isHeld ? fromScreen(touch.at) - center() : Vec2{});
    return true;
}

void Rocker::setDirection(Vec2 way)
{
    constexpr float FARTHEST = 62, STILL = 14;
    constexpr double TURN = 2 * std::numbers::pi;
    float length = way.length();
    // The knob follows the finger up to 62 points: a pull of 124 is halved. The inner max avoids
    // dividing by zero at the centre.
    knob_->position = center() + way * std::min(1.f, FARTHEST / std::max(length, 1.f));
    // atan2 yields -16 to 16 steps; adding STEPS before the remainder keeps the result in 0 to 31.
    // A pull of (0, -50) gives -8 + 32 = 24.
    int step =
        length < STILL ? -1 : static_cast<int>(std::lround(std::atan2(way.y, way.x) / TURN * STEPS + STEPS)) % STEPS;
    if (std::exchange(step_, step) == step)
        return;
    int64_t frame = model_.getCurFrame();
    // moveNum is how many frames the previous direction lasted: turned at frame 100 and now at
    // 130, it is 30. The exchange also stores the new start.
    RockerDirection direction{.moveNum = frame - std::exchange(turnedAt_, frame), .frame = frame};
    if (step >= 0) {
        direction.x = std::cos(step * TURN / STEPS);
        direction.y = std::sin(step * TURN / STEPS);
    }
    app.events.dispatch(ROCKER_DIRECTION_CHANGE, direction);
}

}
