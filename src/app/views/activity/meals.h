#pragma once
#include "app/models/activity/MealModel.h"

/// Pictures of the meals, in the order of the day.
inline constexpr const char* MEAL_PICTURES[] = {"image/mealView/food_lunch.png", "image/mealView/food_dinner.png",
                                                "image/mealView/food_supper.png"};

/// Asks whether to pay diamonds for a missed meal.
void askToBuyLateMeal(const MealModel::Meal& meal, std::function<void()> pay);
