#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/meals.h"
#include "message/activity.pb.h"

/// The daily meals, in the order of the setting, and which of them the player has had.
class MealModel : public PayingModel
{
public:
    MealModel();

    struct Meal
    {
        // In seconds: when it starts, and for how long it is free. `goldNum`: the diamonds that it costs after that.
        int startTime, energyNum, goldNum, freeTime;
        bool isGet = false; // the player has eaten it

        bool hasBegun(int now) const { return now >= startTime; }
        bool isFree(int now) const { return hasBegun(now) && now <= startTime + freeTime; }
        bool isMissed(int now) const { return !isGet && hasBegun(now) && !isFree(now); }
    };
    std::vector<Meal> meals;
    std::function<void()> onChange;

    void getEnergyReq(size_t meal, MealOp how);

private:
    void query() override { send(msg::DailyEnergyQueryReq()); }
    void onDailyEnergyQueryRes(const msg::DailyEnergyQueryRes& reply);
    void onDailyEnergyAwardRes(const msg::DailyEnergyAwardRes&, const msg::DailyEnergyAwardReq& request);
};
