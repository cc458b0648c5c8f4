#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/views/activity/meals.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/older/OlderScreen.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_LATE = 8048, TEXT_EATEN = 8055 };

/// The older page of the daily meals without any meals: background, header and footer.
class MealRoom : public BaseView
{
public:
    void build() override;

protected:
    static constexpr float FOOTER = 80;
    MealModel model_;
    vz::NinePatch* footer_ = nullptr;
};

/// The older page of the daily meals, with a table for each of them.
class OlderMeals : public MealRoom
{
public:
    void build() override;

private:
    struct Table
    {
        vz::Sprite* food = nullptr;
        vz::Button *cover = nullptr, *late = nullptr;
        vz::Label* eaten = nullptr;
    };
    static constexpr float FLIGHT = 800; // of a table, when the screen opens
    void showTable(size_t meal, float x);
    vz::Button* addLateButton(Node& table, size_t meal);
    void render();
    void tapCover(size_t meal);
    void playMeal(size_t meal, MealOp how);

    std::vector<Table> tables_;
};

constexpr vz::Screen<> MEAL_ROOM{"ActivityMealRoom"}, OLDER_MEALS{"ActivityMeal"};
const vz::RegisterScreen<MealRoom> room{MEAL_ROOM};
const vz::RegisterScreen<OlderMeals> meals{OLDER_MEALS};
const OlderScreen olderRoom{"從前的廚房", [] { app.scene->pushView(MEAL_ROOM); }};
const OlderScreen olderMeals{"從前的三餐", [] { app.scene->pushView(OLDER_MEALS); }};

void MealRoom::build()
{
    showBg("image/mealView/meal_bg.png");
    attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(WORD_MEALS), .resType = {ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}, .hideBg = true}));
    footer_ = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", Size{size.w + 60, FOOTER});
}

void OlderMeals::build()
{
    constexpr float STEP = 300;
    MealRoom::build();
    rulesButton(*footer_, {.at = {70, FOOTER / 2}}, WORD_MEAL, WORD_MEAL_RULES);
    // This older page never says when the next meal comes.
    kit::label(*footer_, {.at = footer_->center()}, vz::format(text(WORD_MEAL_NEXT), "--"), style::LABEL.sized(22));
    for (size_t i = 0; i < std::min(model_.meals.size(), std::size(MEAL_PICTURES)); i++)
        showTable(i, size.w / 2 + STEP * (static_cast<float>(i) - 1) - FLIGHT);
    model_.onChange = [this] { render(); };
    every(1, [this] { render(); });
    render();
}

void OlderMeals::showTable(size_t which, float x)
{
    auto& meal = model_.meals[which];
    constexpr Size TABLE{260, 380};
    constexpr float MIDDLE = TABLE.w / 2;
    auto table = add<Node>({.at = {x, 310}, .anchor = {.5f, .5f}}, TABLE);
    table->run(vz::moveBy({FLIGHT, 0}, .6f, vz::Ease::ExpoOut));
    table->add<vz::NinePatch>({.at = {MIDDLE, 120}}, "image/mealView/plate_bg.png", Size{230, 60});
    auto& [food, cover, late, eaten] = tables_.emplace_back();
    food = table->add<vz::Sprite>({.at = {MIDDLE, 190}}, MEAL_PICTURES[which]);
    food->size = {120, 120};
    cover = table->add<vz::Button>(
        {.at = {MIDDLE, 200}}, vz::Button::Options{.picture = "image/mealView/plate_cover.png", .size = {170, 150}});
    cover->onClick = [this, which] { tapCover(which); };
    auto card = table->add<vz::NinePatch>({.at = {MIDDLE, 330}}, "ui/name", Size{200, 40});
    kit::label(*card, {.at = card->center()},
               fmt::format("{:02}:{:02}{}", meal.startTime / 3600, meal.startTime / 60 % 60, text(WORD_MEAL_READY)),
               style::LABEL.sized(20));
    eaten = kit::label(*table, {.at = {MIDDLE, 60}}, text(TEXT_EATEN), style::LABEL.sized(24));
    late = addLateButton(*table, which);
    late->visible = eaten->visible = false;
}

/// Adds the button that sells a missed meal for diamonds.
vz::Button* OlderMeals::addLateButton(Node& table, size_t which)
{
    int price = model_.meals[which].goldNum; // in diamonds, in spite of its name
    auto late =
        table.add<vz::Button>({.at = {table.size.w / 2, 56}},
                              vz::Button::Options{.picture = "image/common/btn/new_smallYBtn.png", .size = {190, 60}});
    kit::price(*late->face(), {.at = {64, 32}}, displayInfo(ITEM_DIAMOND_ENTRY).picture, std::to_string(price),
               style::LABEL.sized(20));
    kit::label(*late->face(), {.at = {136, 32}}, text(TEXT_LATE), style::LABEL.sized(20));
    late->onClick = [this, which] {
        askToBuyLateMeal(model_.meals[which], [self = vz::Ref<OlderMeals>(this), which] {
            if (self)
                self->playMeal(which, EAT_LATE);
        });
    };
    return late;
}

/// The cover of a meal that is ready shakes; a missed one can be bought; an eaten one is gone.
void OlderMeals::render()
{
    constexpr int WOBBLE = 1;
    int now = app.timeUtils.getDateBySec().secondsOfDay();
    for (size_t i = 0; i < tables_.size(); i++) {
        auto& meal = model_.meals[i];
        auto& [food, cover, late, eaten] = tables_[i];
        bool isReady = !meal.isGet && meal.isFree(now);
        eaten->visible = meal.isGet;
        late->visible = meal.isMissed(now);
        food->visible = !meal.isGet;
        cover->stop(WOBBLE);
        cover->rotation = 0;
        if (isReady)
            cover->run(
                vz::seq(vz::repeat(3, vz::seq(vz::rotateTo(8, .08f), vz::rotateTo(-8, .08f))), vz::rotateTo(0, .1f)),
                WOBBLE);
    }
}

void OlderMeals::tapCover(size_t which)
{
    auto& meal = model_.meals[which];
    if (!meal.isGet && meal.isFree(app.timeUtils.getDateBySec().secondsOfDay()))
        playMeal(which, EAT_FREE);
}

/// Lets the player eat a meal: the cover moves aside, and the food rises and fades. The request to the server comes
/// after this animation, because its reply removes the food.
void OlderMeals::playMeal(size_t which, MealOp how)
{
    constexpr float WAY = 150;                   // of the cover and of the food
    constexpr float SLIDING = .3f, RISING = .5f; // seconds
    auto& [food, cover, late, eaten] = tables_[which];
    cover->run(vz::seq(vz::moveBy({WAY, 0}, SLIDING), vz::wait(RISING - SLIDING), vz::moveBy({-WAY, 0}, SLIDING)));
    food->run(vz::seq(vz::spawn(vz::moveBy({0, WAY}, RISING), vz::fadeOut(RISING)),
                      vz::moveBy({0, -WAY}, 0), // back to its place, unseen
                      vz::call([this, which, how] { model_.getEnergyReq(which, how); })));
}

}
