#include "app/views/battlefield/LegendOfEmpireHeadPanel.h"
#include "app/views/common/heads.h"
#include <numbers>

namespace battlefield {

using vz::Size;
using vz::Vec2;

LegendOfEmpireHeadPanel::LegendOfEmpireHeadPanel(Model& model) : Node(Size{480, 180}), model_(model)
{
    anchor = {1, 0};
}

void LegendOfEmpireHeadPanel::createOneHead(const Member& member)
{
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
    if (std::exchange(nearest_, guid) != guid)
        show();
}

void LegendOfEmpireHeadPanel::show()
{
    constexpr size_t MAXIMUM = 4;
    constexpr float LARGE = 122, SMALL = 82, GAP = 20, BOTTOM = 44;
    constexpr float BEYOND = 26; // how far the light is larger, on every side
    removeChildren();
    std::ranges::stable_partition(members_, [this](auto& member) { return member.guid() == nearest_; });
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

}
