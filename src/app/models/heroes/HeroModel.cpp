#include "app/models/heroes/HeroModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/heroes.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/equipment.h"
#include "message/hero.pb.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"
#include "vz/Log.h"
#include "vz/Storage.h"
#include "vz/at.h"

namespace {

constexpr int SPELLS = 3;

template<class Row>
const Row& orEmpty(const Row* row)
{
    return row ? *row : Row::default_instance();
}

template<class Request>
Request heroRequest(const HeroModel& hero)
{
    Request request;
    request.set_hero_entry(hero.entry());
    return request;
}

}

HeroModel::HeroModel(const msg::HeroRecord& from, Whose whose)
    : record(from), info_(&orEmpty(app.configUtils->getHeroInfoByEntry(from.entry()))), whose_(whose)
{
    if (!info_->entry())
        vz::logError("No hero {} in the tables", from.entry());
    if (!record.has_level())
        record.set_level(1);

    // Where the server sends no spells, those of the hero's initial quality apply.
    auto& quality = orEmpty(app.configUtils->getHeroQualityInfo(from.entry(), info_->quality()));
    auto& spells = orEmpty(app.configUtils->getHeroSpellInfo(quality.sub_entry()));
    bool isPreview = from.spells_size() == 0; // of a hero whom the player doesn't have
    if (isPreview) {
        record.set_normal_attack_spell(spells.normal_attack_spell());
        record.set_aureole(spells.aureole());
    }
    for (int slot = record.spells_size(); slot < spells.spell_size(); slot++)
        record.add_spells(spells.spell(slot));
    while (record.spells_size() < SPELLS)
        record.add_spells(0);
    while (record.star_items_size() < STAR_ITEMS)
        record.add_star_items(0);

    for (int id : ATTR_IDS)
        attributes_[id] = 0;
    updateFightAttr(record.fight_attr());
}

const table::HeroQualityInfo& HeroModel::qualityInfo() const
{
    return orEmpty(app.configUtils->getHeroQualityInfo(entry(), quality()));
}

double HeroModel::getAttrValueByAttrId(int id) const
{
    auto found = attributes_.find(id);
    return found == attributes_.end() ? 0 : found->second;
}

/// The mask names the attributes 1 to 63 whose values follow.
void HeroModel::updateFightAttr(const msg::HeroFightAttr& attributes)
{
    auto& mask = attributes.attr_class();
    int next = 0;
    for (size_t id = 1; id < 64 && id / 8 < mask.size() && next < attributes.attr_value_size(); id++)
        if (mask[id / 8] >> id % 8 & 1)
            attributes_[static_cast<int>(id)] = attributes.attr_value(next++);
}

const msg::HeroEquipRecord* HeroModel::getEquip(int64_t position) const
{
    return position >= 0 && position < record.equips_size() ? &record.equips(static_cast<int>(position)) : nullptr;
}

/// Null for an empty position. Heroes of other players have none here: only the player's own artifacts are known.
const Artifact* HeroModel::getArtifact(int position) const
{
    if (whose_ != Owned)
        return nullptr;
    for (auto artifact : app.roleModel->getArtifactByHeroEntry(entry()))
        if (artifact->record.position() == position)
            return artifact;
    return nullptr;
}

int64_t HeroModel::getStarItem(int place) const
{
    return vz::at(record.star_items(), place - 1);
}

void HeroModel::setStarItem(int place, int64_t item)
{
    record.set_star_items(place - 1, item);
}

int64_t HeroModel::getSpell(int slot) const
{
    return vz::at(record.spells(), slot - 1);
}

void HeroModel::setSpell(int slot, int64_t spell)
{
    record.set_spells(slot - 1, spell);
}

const table::SpellInfo* HeroModel::getAureoleInfo() const
{
    return app.configUtils->getSpellInfoByEntry(record.aureole());
}

std::string HeroModel::getStoreKey() const
{
    return app.roleModel->getRoleIDAndDistrict() + std::to_string(entry());
}

bool HeroModel::canAwakenEquipNotify(int64_t position) const
{
    auto equip = getEquip(position);
    return equip && equip->awaken_level() == 0 &&
           !app.configUtils->getWeaponAwakenConfigByEntry(equip->entry()).empty();
}

void HeroModel::setEquipAwakenFlag(bool awakened) const
{
    vz::Storage::get().setItem(getStoreKey() + "awaken", awakened);
}

bool HeroModel::getEquipAwakenFlag() const
{
    return vz::Storage::get().isOn(getStoreKey() + "awaken");
}

// --- growth. Each request also names what raises the attributes, for the panel that shows them

void HeroModel::evolution() const
{
    app.roleModel->sendUpgrade(heroRequest<msg::HeroUpgradeReq>(*this), AttrStyleTYPE::HERO_Ad_LV_UP);
}

void HeroModel::upStar() const
{
    app.roleModel->sendUpgrade(heroRequest<msg::HeroUpStarReq>(*this), AttrStyleTYPE::HERO_STAR_UP);
}

void HeroModel::levelUp(int64_t itemEntry, int64_t amount) const
{
    auto request = heroRequest<msg::HeroUpLevelReq>(*this);
    request.set_item(itemEntry);
    request.set_amount(amount);
    app.roleModel->sendUpgrade(request, AttrStyleTYPE::HERO_LV_UP);
}
