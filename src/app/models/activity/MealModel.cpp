#include "app/models/activity/MealModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/gained.h"
#include "app/rules/displayInfo.h"
#include "app/rules/prize.h"

MealModel::MealModel()
{
    for (auto& meal : app.configUtils->getVariable("DAILY_ENERGY_INFO").pairs())
        if (meal.size() > 3)
            meals.push_back({static_cast<int>(meal[0]), static_cast<int>(meal[1]), static_cast<int>(meal[2]),
                             static_cast<int>(meal[3])});
    onMessage(&MealModel::onDailyEnergyQueryRes);
    onReply(&MealModel::onDailyEnergyAwardRes);
    query();
}

void MealModel::getEnergyReq(size_t meal, bool isLate)
{
    ask<msg::DailyEnergyAwardReq>([&](auto& request) {
        request.set_which(static_cast<int64_t>(meal));
        request.set_op(isLate ? 2 : 1);
    });
}

void MealModel::onDailyEnergyQueryRes(const msg::DailyEnergyQueryRes& reply)
{
    for (size_t i = 0; i < meals.size() && static_cast<int>(i) < reply.award_status_size(); i++)
        meals[i].isGet = reply.award_status(static_cast<int>(i));
    if (onChange)
        onChange();
}

void MealModel::onDailyEnergyAwardRes(const msg::DailyEnergyAwardRes&, const msg::DailyEnergyAwardReq& request)
{
    auto& meal = meals[static_cast<size_t>(request.which())];
    meal.isGet = true;
    showGained({makePrize(ITEM_ENERGY_ENTRY, meal.energyNum)});
    if (onChange)
        onChange();
}
