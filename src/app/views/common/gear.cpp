#include "app/views/common/gear.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/sounds.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/displayInfo.h"
#include "table/equipment.pb.h"
#include "table/spells.pb.h"

GearIcon::GearIcon(float width) : Node(vz::Size{width, width})
{
    anchor = {.5f, .5f};
    touchable = true;
}

bool GearIcon::touched(const vz::Touch& touch)
{
    if (!onClick) // the touch goes on to what lies below
        return false;
    if (touch.phase == vz::Touch::Ended && touch.isTap()) {
        vz::playButtonSound("COMMOM_BUTTON");
        onClick();
    }
    return true;
}

void GearIcon::setSelected(bool selected)
{
    if (!choice_ && selected)
        choice_ = kit::glow(*this, size);
    if (choice_)
        choice_->visible = selected;
}

void GearIcon::showLevel(int64_t level)
{
    if (level > 0)
        kit::label(*this, {.at = {size.w * .92f, size.h * .17f}, .anchor = {1, .5f}, .z = 5}, fmt::format("+{}", level),
                   style::LABEL.sized(std::max(15.f, size.w * .2f)));
}

EquipItem::EquipItem(const msg::HeroEquipRecord& equip, float width) : GearIcon(width), equip_(equip) {}

int64_t EquipItem::qualityOf(const msg::HeroEquipRecord& equip)
{
    // The record counts in finer steps: 30 is the third quality, 31 the first step within it.
    constexpr int64_t STEPS_PER_QUALITY = 10, LOWEST = 1, HIGHEST = 6;
    return std::clamp<int64_t>(equip.quality() / STEPS_PER_QUALITY, LOWEST, HIGHEST);
}

void EquipItem::build()
{
    auto row = app.configUtils->getEquipInfoByEntry(equip_.entry());
    kit::framedIcon(*this, fmt::format("image/configImage/itemIcon/{}", row ? row->icon() : 0), qualityOf(equip_));
    showLevel(equip_.level());
    if (equip_.awaken_level() <= 0)
        return;
    constexpr int64_t MOST_STARS = 5;
    constexpr int NO_EMPTY_STARS = 0;
    int64_t stars = std::min<int64_t>(MOST_STARS, (equip_.awaken_level() + 2) / 3); // the first level has one, too
    kit::stars(*this, {.at = {size.w / 2, size.h * .9f}, .z = 5}, static_cast<int>(stars), NO_EMPTY_STARS,
               size.w * .2f);
}

ArtifactItem::ArtifactItem(const Artifact* artifact, float width) : GearIcon(width), artifact_(artifact) {}

void ArtifactItem::build()
{
    if (!artifact_) { // an empty slot; the plus says that it can be filled
        add<vz::Sprite>({.at = center()}, "ui/slot_1")->size = size;
        auto plus = add<vz::Sprite>({.at = center(), .z = 1}, "ui/plus");
        plus->size = size * .42f;
        return;
    }
    auto info = displayInfo(artifact_->record.entry(), TYPE_ARTIFACT);
    kit::framedIcon(*this, info.picture, info.quality);
    showLevel(artifact_->record.level());
}

SpellItem::SpellItem(const table::SpellInfo& spell, float width, int64_t quality)
    : GearIcon(width), spell_(spell), quality_(quality)
{}

void SpellItem::build()
{
    constexpr float SHARE = .86f; // of the frame's width; an item's picture takes less, as it has no background
    if (quality_ > 0)
        return kit::framedIcon(*this, spellPicture(spell_), quality_, SHARE);
    add<vz::Sprite>({.at = center()}, spellPicture(spell_))->size = size;
}
