/*
 * Leads the player through one star step at a time. `show` takes the table row for the hero's
 * present star and level, which holds both the bonuses already reached and what leaving the step
 * costs. While places are empty, the action button fills them; once `missingItems` returns
 * nothing, it becomes the button that raises the star. Tapping a single item places it, composes
 * it or shows where to get it, depending on what the bag holds. `playEffects` stands apart from
 * this and is called from outside.
 */
#include "app/views/heroes/HeroStarUpPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleModel.h"
#include "app/rules/composing.h"
#include "app/rules/stars.h"
#include "app/views/common/ConfirmDialog.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_STAR_UP = 4004, TEXT_LAY_ALL = 990003, TEXT_COMPOSE = 990115, TEXT_ASK_TO_COMPOSE = 993010 };
constexpr int64_t NO_LEVEL = 0; // an argument of CAPACITY_DIALOG that only its list for team spells needs

}

/// Shows the next step towards a star. The player first places some items; then the step costs stones and gold.
void HeroStarUpPanel::show()
{
    // `starBtn_` is set again only if all items are placed. Without this reset, `starBtn()` would
    // go on returning the button of an earlier `show`.
    starBtn_ = nullptr;
    auto step = app.configUtils->getHeroStarInfo(hero().star(), hero().starLevel());
    showTitle(text(WORD_STARS_AND_STEP, {hero().star(), hero().starLevel()}));
    kit::button(
        *card, {.at = {CARD.w - 60, CARD.h - 34}}, text(WORD_AT_A_GLANCE), kit::ButtonKind::Small,
        [entry = hero().entry()] { app.scene->openPanel(CAPACITY_DIALOG, CONDITION_STAR_UP, entry, NO_LEVEL); }, 84);
    constexpr float STAR = 28;
    kit::stars(*card, {.at = {CARD.w / 2, CARD.h - 72}}, static_cast<int>(hero().star()), MAX_HERO_STARS, STAR);
    auto last = app.configUtils->getMaxHeroStarInfo();
    // The first two tests also guard the comparison from null rows. A missing row therefore counts
    // as finished, and `step` has to be checked again before its bonuses are shown.
    bool isFinished = !step || !last || step->entry() == last->entry();
    if (isFinished) {
        if (step)
            showAllBonuses(*step);
        return showHighestReached();
    }
    showNextBonuses(*step);
    showItems(*step);
    int64_t soulStone = hero().entry(); // a hero's soul stones have the hero's number
    // The costs are shown even while items are missing, but `canPay` matters only to the star
    // button.
    bool canPay = showCosts({{ITEM_STAR_STONE_ENTRY, step->star_stone()},
                             {soulStone, step->soul_stone()},
                             {ITEM_GOLD_ENTRY, step->gold()}});
    auto missing = missingItems(*step);
    missing.empty() ? showStarUpButton(*step, canPay) : showPlaceAll(missing);
}

void HeroStarUpPanel::showStarUpButton(const table::HeroStarInfo& step, bool canPay)
{
    bool hasPlayerLevel = app.roleModel->getRoleLevel() >= step.require_level();
    if (!hasPlayerLevel)
        showLimit(text(WORD_NEEDS_PLAYER_LEVEL, {step.require_level()}), /*isBelowCard=*/true);
    bool isPossible = canPay && hasPlayerLevel;
    // Touches are locked before the request goes out, so that a second tap can't send another one
    // while the first is under way.
    starBtn_ = showAction(text(TEXT_STAR_UP), isPossible, [this] {
        lockTouchesUntilResult();
        hero().upStar();
    });
    if (isPossible)
        kit::dot(*starBtn_);
}

/// What the highest step grants.
void HeroStarUpPanel::showAllBonuses(const table::HeroStarInfo& step)
{
    constexpr int BELOW_THE_STARS = 4;
    // Goes only as far as both lists reach, and passes over class 0, which stands for no
    // attribute.
    for (int i = 0; i < std::min(step.attr_class_size(), step.attr_value_size()); i++)
        if (step.attr_class(i))
            showAttributeBonus(BELOW_THE_STARS + i, step.attr_class(i), step.attr_value(i));
}

void HeroStarUpPanel::showPlaceAll(const std::vector<int64_t>& missing)
{
    // One owned item is enough to enable the button, even if other places will stay empty
    // afterwards.
    bool ownsAny = std::ranges::any_of(missing, [](int64_t item) { return app.roleModel->getItemNum(item) > 0; });
    constexpr int64_t ANY_SLOT = 0;
    auto button = showAction(text(TEXT_LAY_ALL), ownsAny,
                             [this] { model.itemComposeReq(hero().entry(), ANY_SLOT, /*onekey=*/true); });
    if (ownsAny && hero().isHeroOwned())
        kit::dot(*button);
}

/// The bonuses that the hero's present step and the placed items grant, by attribute class.
std::map<int64_t, double> HeroStarUpPanel::presentBonuses(const table::HeroStarInfo& step) const
{
    // Values of the same class are added up, whether they come from the step or from several
    // placed items.
    std::map<int64_t, double> present;
    for (auto [kind, value] : vz::zip(step.attr_class(), step.attr_value()))
        present[kind] += value;
    // An entry of 0 is an empty place.
    for (int64_t item : hero().record.star_items())
        if (auto placed = item ? app.configUtils->getItemAttrInfo(item) : nullptr)
            for (auto [kind, value] : vz::zip(placed->attr_class(), placed->attr_value()))
                present[kind] += value;
    return present;
}

void HeroStarUpPanel::showNextBonuses(const table::HeroStarInfo& step)
{
    // If star 2 has no step after the present one, the next row is that of star 3 at step 0.
    auto next = app.configUtils->getHeroStarInfo(hero().star(), hero().starLevel() + 1);
    if (!next) // this was the last step of the star
        next = app.configUtils->getHeroStarInfo(hero().star() + 1, 0);
    if (!next)
        return;
    auto present = presentBonuses(step);
    constexpr int MOST_IN_LINE = 3;
    float x = 24;
    for (int i = 0; i < std::min({next->attr_class_size(), next->attr_value_size(), MOST_IN_LINE}); i++) {
        // Placed items count as present, since the step uses them up. If the next step grants 50,
        // the present one 30 and an item 8, the gain shown is 12. A class that the hero doesn't
        // have yet counts as 0.
        double gain = next->attr_value(i) - present[next->attr_class(i)];
        if (!next->attr_class(i) || gain <= 0)
            continue;
        auto label = kit::label(*card, {.at = {x, 24}, .anchor = {0, .5f}}, bonusName(next->attr_class(i)),
                                style::PAPER.colored(style::INK_LABEL));
        kit::label(*card, {.at = {x + label->size.w + 8, 24}, .anchor = {0, .5f}},
                   "+" + bonusValueText(next->attr_class(i), gain), style::PAPER.colored(style::GAIN));
        x += 160;
    }
}

std::vector<int64_t> HeroStarUpPanel::missingItems(const table::HeroStarInfo& step) const
{
    std::vector<int64_t> missing;
    // Places count from 1, the table's list from 0. An item needed in two empty places is listed
    // twice, and `makeItem` relies on that when it counts what the others need.
    for (int place = 1; place <= step.star_item_size(); place++)
        if (int64_t item = step.star_item(place - 1); item && hero().getStarItem(place) != item)
            missing.push_back(item);
    return missing;
}

/// Asks first if the item takes more than its own material, because those in between have to be made, too (that can use
/// up dozens), or if it takes what another empty place needs.
static void makeItem(int64_t item, const std::vector<int64_t>& allMissing)
{
    auto make = [item] { app.roleModel->inventoryComposeReq(item, 1); };
    // The recipe is dereferenced unchecked, so this may be called only for items that can be
    // composed; `showItems` ensures that with `canMake`.
    auto own = materialOf(*app.configUtils->getItemCompose(item));
    // If the recipe takes 3 of a material that also belongs in one empty place, composing without
    // a question needs 4 of it.
    if (app.roleModel->getItemNum(own.item) >= own.amount + std::ranges::count(allMissing, own.item))
        return make();
    std::string materials;
    int64_t missing = 1;
    // Walks down the chain of recipes until the stock covers the rest. Say the item takes 3 B, the
    // player has 1, and each B takes 4 C: 2 B are missing, so 8 C are needed, and with those in
    // the bag the text lists B×1 and C×8.
    for (auto recipe = app.configUtils->getItemCompose(item); recipe && missing > 0;) {
        auto [material, amount] = materialOf(*recipe);
        int64_t needed = amount * missing, used = std::min(needed, app.roleModel->getItemNum(material));
        if (used > 0)
            materials += fmt::format("{}{}×{}", materials.empty() ? "" : "、", displayInfo(material).name, used);
        missing = needed - used;
        recipe = app.configUtils->getItemCompose(material);
    }
    vz::make<BaseConfirmDialog>(
        ConfirmDialogData{.alertTxt = text(TEXT_ASK_TO_COMPOSE, {displayInfo(item).name, materials}), .okFun = make})
        ->open();
}

/// Placed items are in colour. The others can be placed, composed from smaller ones, or looked up.
void HeroStarUpPanel::showItems(const table::HeroStarInfo& step)
{
    constexpr float STEP = 104;
    // Centres four places: they lie 156 and 52 to the left of the middle, and as far to the right.
    float x = CARD.w / 2 - STEP * 1.5f;
    // `x` advances in the loop's head, so that places skipped by `continue` keep their space.
    for (int place = 1; place <= step.star_item_size(); place++, x += STEP) {
        int64_t item = step.star_item(place - 1);
        if (!item)
            continue;
        auto icon = card->add<Item>({.at = {x, 104}, .anchor = {.5f, .5f}}, Item::Data{item}, 82.f);
        if (hero().getStarItem(place) == item)
            continue;
        icon->showNeed(1);
        icon->gray = !icon->isEnough();
        // Composing is offered only if the item itself is lacking; otherwise a tap places it.
        bool canMake = !icon->isEnough() && HeroModel::calItemCompose(item, 1);
        if (canMake || icon->isEnough())
            kit::dot(*icon);
        else
            noteLacking(item, 1); // a tap on the grey button shows where to get it
        if (canMake)
            kit::tag(*icon, {.at = {icon->size.w / 2, 14}, .anchor = {.5f, .5f}, .z = 6}, text(TEXT_COMPOSE), "green");
        // `step` is captured by reference and must outlive the icon; `show` passes a row that it
        // got from `configUtils`. The missing items are worked out anew at the tap. The request
        // counts places from 0, unlike `getStarItem`.
        icon->onClick = [this, &step, place, item, canMake](Item& tapped) {
            if (tapped.isEnough() && checkHeroOwned())
                model.itemComposeReq(hero().entry(), place - 1); // places the item, in spite of the name
            else if (canMake)
                makeItem(item, missingItems(step));
            else if (!tapped.isEnough())
                app.scene->openPanel(GAIN_RESOURCE_PANEL, item, 1);
        };
    }
}

void HeroStarUpPanel::playEffects(std::function<void()> done)
{
    vz::Place place{.at = {SIZE.w / 2, SIZE.h - 72}, .z = 20, .scale = .2f};
    auto light = add<vz::Sprite>(place, "ui/fx_rays");
    auto star = add<vz::Sprite>(place, "ui/star_big_on");
    star->z = 21;
    light->run(vz::spawn(vz::scaleTo(1.2f, .5f, vz::Ease::BackOut), vz::rotateBy(60, .8f)));
    star->run(vz::scaleTo(1.2f, .4f, vz::Ease::BackOut));
    // The wait is as long as the longest animation, the .8 seconds of the turning rays, and has to
    // grow with it. Both sprites are gone before `done` runs. It is called without a check, so it
    // mustn't be empty.
    run(seq(vz::wait(.8f), vz::call([light = vz::Ref(light), star = vz::Ref(star), done] {
                light->remove();
                star->remove();
                done();
            })));
}

}
