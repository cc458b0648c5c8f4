#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/mine/MineModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/rows.h"
#include "app/rules/prize.h"
#include "message/bag.pb.h"
#include "table/items.pb.h"
#include "vz/Storage.h"

void RoleModel::updateInventory(const google::protobuf::RepeatedPtrField<msg::InventoryItem>& items)
{
    state_.inventory.clear();
    for (auto& item : items)
        state_.inventory[item.entry()] = {item.entry(), item.amount(),
                                          app.configUtils->getItemInfoByEntry(item.entry())};
    // What the player had before his last level-up. Since the server sent this state he has had none, so it is what he
    // has now.
    state_.energyBefore = getEnergy();
    state_.vitalityBefore = getVitality();
    bagRedPointDeal();
}

const OwnedItem* RoleBase::getItemInfoByEntry(int64_t entry) const
{
    auto held = state_.inventory.find(entry);
    return held == state_.inventory.end() ? nullptr : &held->second;
}

int64_t RoleBase::getGold() const
{
    return getItemNum(ITEM_GOLD_ENTRY);
}

int64_t RoleBase::getDiamond() const
{
    return getItemNum(ITEM_DIAMOND_ENTRY);
}

int64_t RoleBase::getEnergy() const
{
    return getItemNum(ITEM_ENERGY_ENTRY);
}

int64_t RoleBase::getVitality() const
{
    return getItemNum(ITEM_VITALITY_ENTRY);
}

int64_t RoleBase::getSpellPoint() const
{
    return getItemNum(ITEM_SPELL_POINT_ENTRY);
}

/// Two items aren't in the inventory: `MineModel` has their amounts while the player is in the mines.
int64_t RoleBase::getItemNum(int64_t entry) const
{
    if (entry == MINE_ENERGY_ITEM_ENTRY)
        return app.mineModel ? app.mineModel->getEnergy() : 0;
    if (entry == MINE_SCORE_ITEM_ENTRY)
        return app.mineModel ? app.mineModel->getScore() : 0;
    auto held = getItemInfoByEntry(entry);
    return held ? std::max<int64_t>(held->amount, 0) : 0; // only a faulty server sends less than 0
}

std::vector<const OwnedItem*> RoleModel::getItemsByClassAndTag(int64_t itemClass, int64_t tag) const
{
    std::vector<const OwnedItem*> found;
    for (auto& [entry, item] : state_.inventory)
        if (item.amount > 0 && item.info && item.info->class_() == itemClass && item.info->tag() == tag)
            found.push_back(&item);
    return found;
}

/// These are exchanged on the heroes' screens, not in the bag.
static bool isUniversalSoulStone(int64_t item)
{
    constexpr int64_t FIRST = OMNIPOTENT_SOUL_STONE_ENTRY, LAST = 400025;
    return FIRST <= item && item <= LAST;
}

/// Sets the bag's red dot when it has something to open.
void RoleModel::bagRedPointDeal()
{
    state_.bagDot = std::ranges::any_of(state_.inventory, [&](auto& held) {
        auto& [entry, item] = held;
        bool canBeOpened = item.info && vz::contains(BAG_RED_ITEM_CLASS, item.info->class_()) &&
                           item.info->required_level() <= getRoleLevel();
        return canBeOpened && item.amount != 0 && !isUniversalSoulStone(entry);
    });
    if (state_.isInitSuccess)
        app.events.dispatch(BAG_RED_POINT_EVENT, state_.bagDot);
}

Prizes RoleBase::merged(const Prizes& prizes)
{
    Prizes once;
    for (auto& prize : prizes) {
        auto same = std::ranges::find_if(
            once, [&](auto& known) { return known.refer() == prize.refer() && known.category() == prize.category(); });
        if (same == once.end())
            once.push_back(prize);
        else
            same->set_amount(same->amount() + prize.amount());
    }
    return once;
}

Prizes RoleBase::getItemsByDropId(int64_t drop) const
{
    Prizes prizes;
    int64_t level = getRoleLevel();
    for (auto row : app.configUtils->getRewardsByDropId(drop))
        if (row->min_level() <= level && level <= row->max_level())
            prizes.push_back(makePrize(row->item_id(), row->amount(), row->drop_type()));
    return merged(prizes);
}

void RoleModel::inventoryComposeReq(int64_t item, int64_t amount)
{
    msg::InventoryComposeReq request;
    request.set_item(item);
    request.set_amount(amount);
    send(request);
}

std::string RoleModel::getRoleItem(const std::string& key) const
{
    return vz::Storage::get().getItem(key + "_" + getRoleIDAndDistrict());
}

void RoleModel::setRoleItem(const std::string& key, const std::string& value)
{
    vz::Storage::get().setItem(key + "_" + getRoleIDAndDistrict(), value);
}
