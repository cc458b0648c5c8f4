#include "app/manager/push.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Log.h"
#include "vz/Storage.h"

void addPush(const std::string& text, int64_t time, const std::string& key)
{
    if (vz::Storage::get().getNumber("PUSH_CLOSE_FLAG") == 0)
        vz::logTag("push", "{} at {}: {}", key, time, text);
}

void initGamePushInfo()
{
    constexpr int64_t TEXT_MEAL = 2777, DAYS = 2;
    int64_t now = vz::Clock::get().serverTime(), number = 0;
    for (int64_t day = 0; day < DAYS; day++)
        for (auto& meal : app.configUtils->getVariable("DAILY_ENERGY_INFO").pairs()) {
            if (meal.empty())
                continue;
            auto secondOfDay = static_cast<int64_t>(meal[0]);
            int64_t time = vz::startOfDay(now) + day * vz::DAY + secondOfDay;
            if (time > now)
                addPush(text(TEXT_MEAL), time, "meal" + std::to_string(++number));
        }
}
