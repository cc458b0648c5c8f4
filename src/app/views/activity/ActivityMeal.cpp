#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/activity/meals.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/RulePanel.h"
#include "vz/Effect.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_LATE = 8047,
    TEXT_POOR = 8049,
    TEXT_NO_MORE = 8066,
    TEXT_WARM = 8067,
    TEXT_EAT = 996147,
    TEXT_LUNCH,
    TEXT_SUPPER,
    TEXT_NIGHT,
};

/// Three meals a day, which give energy. In time they are free, later they cost diamonds.
class ActivityMealNew : public ActivityPanel
{
public:
    void build() override;

private:
    /// What the meals are like at a time of day, by their places in the model.
    struct Menu
    {
        std::optional<size_t> free, next; // what can be eaten for nothing now; the next meal to come
        std::vector<size_t> missed;
        bool operator==(const Menu&) const = default;
    };
    Menu menuAt(int now) const;
    void update();
    void showNext(const Menu& menu);
    void showDishes(const Menu& menu);
    vz::Button* plate(size_t meal, float width, Vec2 at, const char* effect);
    void showFreeMeal(size_t meal);
    void showBubble(int64_t words, Vec2 at, float width);
    void buyMissedMeal(size_t meal, vz::Button& dish);

    MealModel model_;
    std::set<size_t> paidFor_; // missed meals that were ordered here. Their dishes don't come back
    vz::Sprite* cook_ = nullptr;
    vz::Sprite* pot_ = nullptr;
    Node* table_ = nullptr; // parent of everything that changes
    vz::Label* footer_ = nullptr;
    Node* ready_ = nullptr; // decoration that is only there while a meal is free
    std::optional<Menu> shown_;
};

const vz::RegisterScreen<ActivityMealNew> registration{vz::Screen<>{"ActivityMealNew"}};

void ActivityMealNew::build()
{
    auto scene = add<Node>({.at = {0, BOTTOM + 4}, .anchor = {0, 0}}, Size{SIZE.w, SIZE.h - BOTTOM - 4});
    scene->clips = true;
    scene->add<vz::Sprite>({.at = {SIZE.w / 2, 214}, .scale = .75f}, "image/mealView/meal_bg.jpg");
    constexpr float COOK_FEET = 130, COOK_WIDTH = 350; // in the picture, where one arm reaches far to the right
    cook_ = scene->add<vz::Sprite>({.at = {280, 26}, .anchor = {COOK_FEET / COOK_WIDTH, 0}, .scale = 1.1f});
    cook_->opacity = 0;
    cook_->run(vz::fadeIn(1));
    scene->add<vz::Sprite>({.at = {SIZE.w / 2, -62}, .anchor = {.5f, 0}}, "image/mealView/meal_bg2.png");
    pot_ = scene->add<vz::Sprite>({.at = {305, 69}, .anchor = {.5f, 0}, .scale = .86f});
    add<vz::NinePatch>({.at = {118, SIZE.h - 30}}, "ui/ribbon_toast", Size{236, 48});
    showTitle(text(WORD_MEALS));
    table_ = add<Node>({.anchor = {0, 0}}, SIZE);
    auto bottom = showFooter();
    rulesButton(*bottom, {.at = {40, BOTTOM / 2}}, WORD_MEAL, WORD_MEAL_RULES);
    footer_ = kit::label(*bottom, {.at = {SIZE.w / 2, BOTTOM / 2}}, "...", style::LABEL.sized(22));
    ready_ = bottom->add<Node>({.anchor = {0, 0}}, bottom->size);

    model_.onChange = [this] { update(); };
    every(1, [this] { update(); });
}

/// The positions of missed meals, on the right half of the table.
static Vec2 dishAt(size_t meal)
{
    return {570 + 110 * static_cast<float>(meal), 212};
}

/// Sorts the day's meals. Those that the player has eaten are in no part of the menu.
ActivityMealNew::Menu ActivityMealNew::menuAt(int now) const
{
    Menu menu;
    for (size_t i = 0; i < model_.meals.size() && i < std::size(MEAL_PICTURES); i++) {
        auto& meal = model_.meals[i];
        bool hasBegun = meal.hasBegun(now), isEaten = meal.isGet;
        if (!hasBegun) {
            if (!menu.next)
                menu.next = i;
        } else if (!isEaten) {
            if (meal.isFree(now))
                menu.free = i;
            else
                menu.missed.push_back(i);
        }
    }
    return menu;
}

void ActivityMealNew::update()
{
    auto menu = menuAt(app.timeUtils.getDateBySec().secondsOfDay());
    showNext(menu);
    if (shown_ == menu)
        return;
    shown_ = menu;
    showDishes(menu);
}

/// Says when the next meal comes, unless one is free now.
void ActivityMealNew::showNext(const Menu& menu)
{
    footer_->visible = !menu.free;
    if (!menu.next)
        return footer_->setText(text(TEXT_NO_MORE));
    auto clock = [](int seconds) { return fmt::format("{:02}:{:02}", seconds / 3600, seconds / 60 % 60); };
    auto& meal = model_.meals[*menu.next];
    footer_->setText(
        vz::format(text(WORD_MEAL_NEXT), clock(meal.startTime) + " - " + clock(meal.startTime + meal.freeTime)));
}

/// The cook shows the free meal, or cooks the next one. Missed meals stand on the table.
void ActivityMealNew::showDishes(const Menu& menu)
{
    table_->removeChildren();
    ready_->removeChildren();
    cook_->show(menu.free ? "image/mealView/girlImgCake.png" : "image/mealView/girlImgMaking.png");
    pot_->visible = !menu.free;
    pot_->show(menu.next ? "ui/meal_pot_open" : "ui/meal_pot_shut");
    if (menu.free) {
        auto dish = plate(*menu.free, 120, {422, BOTTOM + 262}, "res/effects/effect_activity_cake/skeleton");
        dish->onClick = [this, meal = *menu.free] { model_.getEnergyReq(meal, EAT_FREE); };
        kit::dot(*dish);
        showBubble(WORD_MEAL_READY, {474, BOTTOM + 372}, 130);
        showFreeMeal(*menu.free);
    }
    for (size_t meal : menu.missed) {
        if (paidFor_.contains(meal))
            continue;
        auto dish = plate(meal, 92, dishAt(meal), "res/effects/effect_activity_bubble/skeleton");
        dish->onClick = [this, meal, dish] { buyMissedMeal(meal, *dish); };
        auto sway = [](float height) { return vz::moveBy({0, height}, .6f, vz::Ease::SineInOut); };
        dish->run(vz::seq(vz::wait(.1f * static_cast<float>(meal + 1)), vz::forever(vz::seq(sway(20), sway(-20)))));
    }
    if (!menu.missed.empty()) // also over a meal that was just paid for, until the server has confirmed it
        showBubble(TEXT_WARM, dishAt(menu.missed.front()) + Vec2{12, 122}, 190);
}

void ActivityMealNew::showFreeMeal(size_t meal)
{
    constexpr int64_t NAMES[] = {TEXT_LUNCH, TEXT_SUPPER, TEXT_NIGHT};
    float y = BOTTOM / 2;
    kit::label(*ready_, {.at = {240, y}}, text(NAMES[std::min(meal, std::size(NAMES) - 1)]),
               style::LABEL.sized(23).colored(vz::Color(0xffe98a)));
    kit::price(*ready_, {.at = {380, y}}, displayInfo(ITEM_ENERGY_ENTRY).picture,
               fmt::format("+{}", model_.meals[meal].energyNum), style::LABEL.sized(22));
    kit::button(
        *ready_, {.at = {SIZE.w - 130, y + 4}}, text(TEXT_EAT), kit::ButtonKind::Yellow,
        [this, meal] { model_.getEnergyReq(meal, EAT_FREE); }, 196);
}

void ActivityMealNew::showBubble(int64_t words, Vec2 at, float width)
{
    auto bubble = table_->add<vz::NinePatch>({.at = at}, "ui/talk_bubble_1", Size{width, 64});
    bubble->add<vz::Sprite>({.at = {width / 2 - 12, 11}, .anchor = {.5f, 1}}, "ui/talk_tail_1");
    kit::label(*bubble, {.at = bubble->center()}, text(words), style::PAPER.sized(20));
    bubble->opacity = 0;
    bubble->run(vz::fadeIn(1.8f));
}

vz::Button* ActivityMealNew::plate(size_t meal, float width, Vec2 at, const char* effect)
{
    auto dish = table_->add<vz::Button>({.at = at},
                                        vz::Button::Options{.picture = MEAL_PICTURES[meal], .size = {width, width}});
    dish->add<vz::Effect>({.at = dish->center()}, effect)->play("effect", vz::LOOPS);
    return dish;
}

void ActivityMealNew::buyMissedMeal(size_t which, vz::Button& dish)
{
    askToBuyLateMeal(model_.meals[which],
                     [self = vz::Ref<ActivityMealNew>(this), which, dish = vz::Ref<vz::Button>(&dish)] {
                         if (!self)
                             return;
                         self->model_.getEnergyReq(which, EAT_LATE);
                         self->paidFor_.insert(which);
                         if (!dish)
                             return;
                         dish->stopActions();
                         dish->onClick = nullptr;
                         dish->run(vz::seq(vz::fadeOut(.8f), vz::removeSelf()));
                     });
}

}

void askToBuyLateMeal(const MealModel::Meal& meal, std::function<void()> pay)
{
    int price = meal.goldNum; // in diamonds, in spite of its name
    auto payIfPossible = [price, pay = std::move(pay)] {
        if (app.role().getDiamond() < price)
            return toast(TEXT_POOR);
        pay();
    };
    vz::make<RefreshConfirm>( // in spite of its name, it is for any payment
        RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price)}},
                                .question = vz::format(text(TEXT_LATE), std::to_string(meal.energyNum)),
                                .pay = payIfPossible})
        ->open();
}
