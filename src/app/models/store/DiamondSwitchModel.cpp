#include "app/models/store/DiamondSwitchModel.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleBase.h"
#include "app/rules/costs.h"
#include "message/explore.pb.h"

/// Dispatches an event for each reply to this model's own requests, with the reply if the event carries data. The base
/// class's `announce` would also dispatch it for requests of other screens, which buy and use the same items.
template<class Body, class Data>
void DiamondSwitchModel::announce(const vz::Event<Data>& event)
{
    listen(app.sockets->events, EVENT_DATA, [this, event](const Reply& reply) {
        auto body = dynamic_cast<const Body*>(&reply.body);
        if (!body || !reply.isFor(ownerRef()))
            return;
        if constexpr (std::is_void_v<Data>)
            app.events.dispatch(event);
        else
            app.events.dispatch(event, *body);
    });
}

DiamondSwitchModel::DiamondSwitchModel()
{
    announce<msg::QueryBuyGoldRes>(QUERY_BUY_GOLD_RES);
    announce<msg::BuyGoldRes>(BUY_GOLD_RES);
    announce<msg::BuyEnergyRes>(BUY_ENERGY_RES);
    announce<msg::BuyPowerRes>(BUY_POWER_RES);
    announce<msg::ExploreBossBuyItemFightRes>(BUY_POWER_RES); // the dialog for vitality ("power") also sells tickets
    announce<msg::InventoryUseRes>(USE_RES);
    announce<msg::GetBuyGoldBoxRes>(GET_BUY_GOLD_BOX_RES);
}

void DiamondSwitchModel::buyPellets(int64_t pellet, int64_t amount)
{
    if (pellet == ITEM_VITALITY_PELLET_ENTRY)
        ask(&msg::BuyPowerReq::set_amount, amount);
    else if (pellet == ITEM_EXPLORE_FIGHT_PAPER)
        ask(&msg::ExploreBossBuyItemFightReq::set_cost_item_count, amount);
    else
        ask(&msg::BuyEnergyReq::set_amount, amount);
}

void DiamondSwitchModel::usePellets(int64_t pellet, int64_t amount)
{
    ask<msg::InventoryUseReq>([&](auto& request) {
        request.set_entry(pellet);
        request.set_amount(amount);
    });
}

int64_t DiamondSwitchModel::goldCost(int64_t bought, int64_t more)
{
    return priceOfMore(app.configUtils->getVariable("BUY_GOLD_COST").pairs(), bought, more);
}

double DiamondSwitchModel::goldGain(int64_t bought, int64_t more)
{
    double gold = 0;
    for (int64_t i = 0; i < more; i++)
        gold += goldFromNextPurchase(*app.configUtils, app.role().getRoleLevel(), bought + i);
    return gold;
}
