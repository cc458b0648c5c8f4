#pragma once

/// Positions of a meal's numbers in "DAILY_ENERGY_INFO": when it begins, its energy, its price in diamonds once it
/// isn't free any more, and how long it is free. Times are in seconds.
enum MealField : int { MEAL_BEGIN, MEAL_ENERGY, MEAL_PRICE, MEAL_FREE, MEAL_FIELDS };

/// How a meal is eaten: the `op` of a `DailyEnergyAwardReq`.
enum MealOp : int { EAT_FREE = 1, EAT_LATE };
