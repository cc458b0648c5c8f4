#pragma once
#include "app/models/activity/MealModel.h"

/// The dishes, in the order of the day.
inline constexpr const char* MEAL_PICTURES[] = {"image/mealView/food_lunch.png", "image/mealView/food_dinner.png",
                                                "image/mealView/food_supper.png"};

/// Whether a meal that has gone cold is worth its diamonds.
void askToWarmUp(const MealModel::Meal& meal, std::function<void()> pay);
