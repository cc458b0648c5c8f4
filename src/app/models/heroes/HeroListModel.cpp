#include "app/models/heroes/HeroListModel.h"
#include "app/config/ConfigUtils.h"
#include "app/models/heroes/HeroModel.h"
#include "table/growth.pb.h"

const table::HeroInfo& HeroListModel::Entry::info() const
{
    return hero ? hero->info() : *stone->info;
}

int64_t HeroListModel::getActiveHeroCost(const Entry& entry)
{
    return app.configUtils->getActiveHeroGhostStoneCount(entry.info().entry());
}

void HeroListModel::dealDatas()
{
    ready_.clear();
    lacking_.clear();
    for (auto& stone : app.roleModel->getGhostStone()) { // of heroes whom the player doesn't have
        Entry entry{nullptr, stone};
        (getActiveHeroCost(entry) > stone.amount ? lacking_ : ready_).push_back(entry);
    }
    auto potential = [](const Entry& entry) {
        auto row = app.configUtils->getHeroQualityInfo(entry.info().entry(), entry.info().quality());
        return row ? row->protential() : 0;
    };
    // Heroes with a bond to the line-up (`isFetter`) come first.
    std::ranges::sort(ready_, std::greater(), [&](const Entry& entry) {
        return std::tuple(entry.stone->isFetter, potential(entry), entry.info().entry());
    });
    std::ranges::sort(lacking_, std::greater(), [&](const Entry& entry) {
        return std::tuple(entry.stone->isFetter, entry.stone->amount, potential(entry), entry.info().entry());
    });
    owned_.clear();
    for (auto hero : app.roleModel->getOrderHeroesData(RoleModel::Order::BondsFirst))
        owned_.push_back({hero, {}});
}

HeroListModel::Entries HeroListModel::getAllHerosData() const
{
    auto all = ready_;
    all.insert(all.end(), owned_.begin(), owned_.end());
    all.insert(all.end(), lacking_.begin(), lacking_.end());
    return all;
}

HeroListModel::Tab HeroListModel::getHeroListByTab(int64_t vocation) const
{
    Tab tab;
    auto take = [vocation](const Entries& from, Entries& to) {
        std::ranges::copy_if(from, std::back_inserter(to), [vocation](const Entry& entry) {
            return vocation == 0 || entry.info().vocation_id() == vocation;
        });
    };
    take(ready_, tab.available);
    take(owned_, tab.available);
    take(lacking_, tab.lacking);
    return tab;
}
