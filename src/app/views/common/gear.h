#pragma once
#include "app/views/common/kit.h"

struct Artifact;
namespace msg {
class ArtifactRecord;
class HeroEquipRecord;
}
namespace table {
class SpellInfo;
}

// Icons of a hero's equipment and spells. They only take touches when `onClick` is set.

class GearIcon : public vz::Node
{
public:
    explicit GearIcon(float width);
    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;
    void setSelected(bool selected);

protected:
    void showLevel(int64_t level);

private:
    vz::Node* choice_ = nullptr;
};

/// A piece of equipment with its level and the stars of its awakening.
class EquipItem : public GearIcon
{
public:
    explicit EquipItem(const msg::HeroEquipRecord& equip, float width = 80);
    void build() override;
    static int64_t qualityOf(const msg::HeroEquipRecord& equip); // 1 to 6

private:
    const msg::HeroEquipRecord& equip_;
};

/// An artifact with its level, or an empty slot.
class ArtifactItem : public GearIcon
{
public:
    explicit ArtifactItem(const Artifact* artifact, float width = 80);
    void build() override;

private:
    const Artifact* artifact_;
};

class SpellItem : public GearIcon
{
public:
    explicit SpellItem(const table::SpellInfo& spell, float width = 72, int64_t quality = 0);
    void build() override;

private:
    const table::SpellInfo& spell_;
    int64_t quality_;
};
