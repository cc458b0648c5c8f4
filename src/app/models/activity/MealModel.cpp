#include "app/models/activity/MealModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/gained.h"
#include "app/rules/displayInfo.h"
#include "app/rules/prize.h"

MealModel::MealModel()
{
    // The setting has a list of numbers for each meal.
    for (auto& meal : app.configUtils->getVariable("DAILY_ENERGY_INFO").pairs())
        if (meal.size() >= MEAL_FIELDS)
            meals.push_back({.startTime = static_cast<int>(meal[MEAL_BEGIN]),
                             .energyNum = static_cast<int>(meal[MEAL_ENERGY]),
                             .goldNum = static_cast<int>(meal[MEAL_PRICE]), // in diamonds, in spite of its name
                             .freeTime = static_cast<int>(meal[MEAL_FREE])});
    onMessage(&MealModel::onDailyEnergyQueryRes);
    onReply(&MealModel::onDailyEnergyAwardRes);
    query();
}

void MealModel::getEnergyReq(size_t meal, MealOp how)
{
    ask<msg::DailyEnergyAwardReq>([&](auto& request) {
        request.set_which(static_cast<int64_t>(meal));
        request.set_op(how);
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
