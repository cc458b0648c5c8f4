/*
 * Draws one hero in three layers that build makes once: the stage with the figure, the gear icons
 * and the facts. updatePanelData then refills them for each hero, so build must have run first.
 * The figure is replaced only when the picture changes, while gear and facts are made anew on
 * every call. Taps leave through the callbacks onGear and onOtherHero, and the panel itself
 * changes no hero. The selection and the red dots are kept in step with the icons through slots_,
 * which is rebuilt together with them.
 */
#include "app/views/heroes/HeroAttrDetailPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/events/role.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/equipment.h"
#include "app/rules/stars.h"
#include "app/views/common/gear.h"
#include "table/heroes.pb.h"

namespace heroes {

using vz::Size;

namespace {

constexpr float ICON = 66;
// Shared by the shadow and the figure, so that the hero stands on the shadow; move both together.
constexpr float FEET = 132;
constexpr int SHAKE = 1; // tag of an action

}

void HeroAttrDetailPanel::build()
{
    auto frame = add<vz::NinePatch>({.at = center()}, "ui/inset", size);
    stage_ = frame->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, Size{size.w - 8, size.h - 8});
    stage_->clips = true;
    stage_->add<vz::Sprite>({.at = {stage_->size.w / 2, stage_->size.h / 2 + 36}, .scale = .8f}, "ui/home_dawn");
    stage_->add<vz::Sprite>({.at = {stage_->size.w / 2, FEET}, .z = 1, .scale = 1.7f}, "ui/shadow");
    gear_ = add<Node>({.anchor = {0, 0}, .z = 3}, size);
    facts_ = add<Node>({.anchor = {0, 0}, .z = 4}, size);
    for (int step : {-1, 1}) { // arrows to the previous and the next hero
        auto arrow = add<vz::Button>({.at = {step < 0 ? 34 : size.w - 34, 96}, .z = 9},
                                     vz::Button::Options{.picture = "", .size = {56, 60}, .coolDown = .1});
        // One picture serves both directions: the negative horizontal scale mirrors it for step
        // -1.
        arrow->face()->add<vz::Sprite>({.at = arrow->size.center()}, "ui/arrow")->scale = {step < 0 ? -.8f : .8f, .8f};
        // The callback is tested at the click and not here, so the owner may set it after build.
        arrow->onClick = [this, step] {
            if (onOtherHero)
                onOtherHero(step);
        };
    }
    // Dots exist only for the player's own heroes. The event names one hero, and those not on
    // display are ignored.
    if (isOwn_)
        listen(app.events, HERO_RED_POT_REFRESH, [this](int64_t hero) {
            if (hero == entry_)
                refreshDots();
        });
}

void HeroAttrDetailPanel::updatePanelData(const HeroModel& hero)
{
    // Must be set before showGear, which ends in refreshDots, and that looks the hero up by this
    // entry.
    entry_ = hero.entry();
    // An update of the same hero keeps the figure, so its animation doesn't start again whenever
    // gear or grade changes.
    if (image_ != hero.info().image_id()) {
        image_ = hero.info().image_id();
        if (figure_)
            figure_->remove();
        figure_ =
            stage_->add<vz::Figure>({.at = {stage_->size.w / 2, FEET}, .z = 2, .scale = 1.7f}, std::to_string(image_));
        figure_->play("idle");
    }
    showFacts(hero);
    showGear(hero);
}

void HeroAttrDetailPanel::cheer()
{
    // The callback holds its own reference to the figure and tests it, because updatePanelData can
    // remove that figure while the animation is still running.
    if (figure_)
        figure_->play("style", vz::ONCE, [figure = figure_] {
            if (figure)
                figure->play("idle");
        });
}

void HeroAttrDetailPanel::showFacts(const HeroModel& hero)
{
    facts_->removeChildren();
    auto name = text(hero.info().name());
    if (hero.grade() > 0)
        name += fmt::format("+{}", hero.grade());
    auto label = kit::label(*facts_, {.at = {size.w / 2, size.h - 36}}, name,
                            style::TITLE.colored(style::quality(static_cast<int>(hero.quality()))));
    // The width is 374 - 120 = 254, which leaves 60 on each side. The vocation sign, 48 wide
    // around x = 36, ends exactly there.
    label->shrinkTo(size.w - 120, 18);
    int64_t vocation = hero.info().vocation_id();
    bool hasSign = vocation >= 1 && vocation <= 5; // there are pictures for these
    if (hasSign)
        facts_->add<vz::Sprite>({.at = {36, size.h - 36}}, fmt::format("ui/card_job_{}", vocation))->size = {48, 48};
    constexpr float STAR = 30;
    kit::stars(*facts_, {.at = {size.w / 2, 88}}, static_cast<int>(hero.star()), MAX_HERO_STARS, STAR);
}

/// Adds the icon of a slot to the left or right of the hero. Equipment takes the upper two rows, artifacts the third.
void HeroAttrDetailPanel::addGearIcon(Gear gear, int position, const vz::Ptr<GearIcon>& icon)
{
    // Even positions go left and odd ones right. Equipment 3 gets row 3 / 2 = 1 and so stands on
    // the right at height 392 - 78 = 314. Artifacts ignore the division and share row 2, at height
    // 236.
    constexpr float TOP = 392, STEP = 78;
    constexpr int ARTIFACT_ROW = 2;
    int row = gear == Artifact ? ARTIFACT_ROW : position / 2;
    bool isOnRight = position % 2;
    gear_->add({.at = {isOnRight ? size.w - 46 : 46, TOP - STEP * static_cast<float>(row)}}, icon);
    icon->onClick = [this, gear, position] {
        if (onGear)
            onGear(gear, position);
    };
    // Icons are new after every update, so the remembered choice has to be applied to them again.
    icon->setSelected(gear == chosenGear_ && position == chosen_);
    auto dot = kit::dot(*icon);
    dot->visible = false;
    slots_.push_back({gear, position, icon.get(), dot});
}

void HeroAttrDetailPanel::showGear(const HeroModel& hero)
{
    // slots_ holds plain pointers to children of gear_, so both must be emptied together;
    // otherwise refreshDots and setSelected would reach removed icons.
    gear_->removeChildren();
    slots_.clear();
    for (int position = 0; position < EQUIP_SLOTS; position++)
        if (auto equip = hero.getEquip(position))
            addGearIcon(Equip, position, vz::make<EquipItem>(*equip, ICON));
    // The player sees the artifact slots as soon as they can be filled; on heroes of others, if one of them is.
    bool wearsArtifact = hero.getArtifact(0) || hero.getArtifact(1);
    bool showsArtifactSlots = isOwn_ ? app.role().isOpen(FUNCTION_ARTIFACT_ATTR) : wearsArtifact;
    // An empty artifact slot still gets an icon, made from a null artifact, whereas an empty
    // equipment slot gets none.
    if (showsArtifactSlots)
        for (int position = 0; position < ARTIFACT_SLOTS; position++)
            addGearIcon(Artifact, position, vz::make<ArtifactItem>(hero.getArtifact(position), ICON));
    refreshDots();
}

/// An icon has a red dot if the player can improve what is in its slot, in any of the ways listed here.
void HeroAttrDetailPanel::refreshDots()
{
    static const std::vector<int> EQUIP_DOTS{HERO_EQUIP_STRONG_LV_UP, HERO_EQUIP_QUALITY_RED_POT,
                                             HERO_EQUIP_AWAKEN_RED_POT};
    static const std::vector<int> ARTIFACT_DOTS{HERO_ARTIFACT_ATTR_RED_POT, HERO_ARTIFACT_STRONG_RED_POT,
                                                HERO_ARTIFACT_REFINE_RED_POT, HERO_ARTIFACT_FUSHI_RED_POT};
    // Null for heroes of other players. The test of `hero` below must stay in front of any_of,
    // because the lambda uses the pointer unchecked.
    auto hero = isOwn_ ? app.role().getHeroByHeroEntry(entry_) : nullptr;
    for (auto& slot : slots_) {
        int number = slot.position + 1; // dots count slots from 1
        auto& kinds = slot.gear == Equip ? EQUIP_DOTS : ARTIFACT_DOTS;
        auto has = [&](int kind) { return hero->getHeroEquipRedPot(kind, number); };
        slot.dot->visible = hero && std::ranges::any_of(kinds, has);
    }
}

// Remembers the choice as well as marking the present icons, so it may be called before the first
// update. No slot has the gear None, so passing that clears the selection.
void HeroAttrDetailPanel::setSelected(Gear gear, int position)
{
    chosenGear_ = gear;
    chosen_ = position;
    for (auto& slot : slots_)
        slot.icon->setSelected(slot.gear == gear && slot.position == position);
}

vz::Button* HeroAttrDetailPanel::addFunction(const std::string& title, std::function<void()> click)
{
    // With a panel width of 374 the buttons are centred at 69, 187 and 305. A fourth would be
    // centred at 423, outside the panel.
    constexpr float WIDTH = 112, GAP = 6;
    float left = size.w / 2 - (WIDTH + GAP); // the middle of the first button
    float x = left + static_cast<float>(functions_.size()) * (WIDTH + GAP);
    functions_.push_back(
        kit::button(*this, {.at = {x, 38}, .z = 5}, title, kit::ButtonKind::Small, std::move(click), WIDTH));
    return functions_.back();
}

/// Draws attention to the first button, which opens the masteries, when one of them has risen.
void HeroAttrDetailPanel::shakeFirstButton()
{
    if (functions_.empty())
        return;
    // After the wait, the five turns take 0.05 + 3 × 0.1 + 0.05 = 0.4 in all. The last one goes
    // back to 0, so the button ends upright.
    functions_[0]->run(seq(vz::wait(2), vz::rotateTo(20, .05f), vz::rotateTo(-20, .1f), vz::rotateTo(20, .1f),
                           vz::rotateTo(-20, .1f), vz::rotateTo(0, .05f)),
                       SHAKE);
}

}
