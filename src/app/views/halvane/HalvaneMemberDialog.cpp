#include "app/views/halvane/HalvaneMemberDialog.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/MaskLayer.h"
#include "vz/Stage.h"

namespace halvane {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_PUT_OUT = 91100547;

}

HalvaneMemberDialog::HalvaneMemberDialog(std::string guid, std::shared_ptr<HalvaneModel> model)
    : Node(vz::Stage::get().size), guid_(std::move(guid)), model_(std::move(model))
{}

void HalvaneMemberDialog::build()
{
    constexpr Size BOX{105, 90};
    // All such small boxes close at this event, so a tap closes every one that is open.
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { remove(); });
    auto mask = add<MaskLayer>({.at = center()}, vz::Color(0, 0, 0, 0));
    mask->onClick = [](Vec2) { app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT); };
    box_ = add<vz::NinePatch>({.at = center(), .z = 1}, "ui/inset", BOX);
    box_->touchable = true;
    box_->onTouch = [](const vz::Touch&) { return true; }; // a tap beside the button closes nothing
    kit::button(
        *box_, {.at = box_->center()}, text(TEXT_PUT_OUT), kit::ButtonKind::Small,
        [this] {
            model_->GeneralTeamRoomKickReq(guid_);
            remove();
        },
        BOX.w - 8);
}

void HalvaneMemberDialog::open(Vec2 worldPos)
{
    constexpr float ABOVE = 50;
    Vec2 half{box_->size.w / 2, box_->size.h / 2};
    box_->position = {std::clamp(worldPos.x, half.x, size.w - half.x),
                      std::clamp(worldPos.y + half.y + ABOVE, half.y, size.h - half.y)};
    app.scene->getLayerPop()->add({.anchor = {0, 0}},
                                  std::static_pointer_cast<HalvaneMemberDialog>(shared_from_this()));
}

}
