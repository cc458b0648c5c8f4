#include "app/views/dragonsoul/CrystalSide.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/bag.h"
#include "app/manager/screens/modes.h"
#include "app/manager/toast.h"
#include "app/models/heroes/gains.h"
#include "app/models/home/Door.h"
#include "app/views/common/stage.h"
#include "app/views/growth/AttrStyleType1.h"
#include "app/views/growth/AttrStyleType3.h"
#include "table/dragonsoul.pb.h"
#include "table/spirit.pb.h"
#include "vz/Audio.h"

namespace dragonsoul {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_COLLECT = 996034,
    TEXT_HOLE = 996035, // the first slot's name; four more follow
    TEXT_OPENS_AT = 996040,
    TEXT_TABS = 996042, // "attributes"; three more follow
    TEXT_NONE = 996085,
    TEXT_NONE_LOOSE,
    TEXT_COMPOSE,
    TEXT_SEEK,
    TEXT_NUMBER = 996090,
};

constexpr float SINKS[] = {0, 8, 12, 8, 0}; // the slots form an arc
constexpr vz::Color CHOSEN{0xffe98a}, SHUT{0xb9bfe0};

Vec2 standPosition(int64_t hole)
{
    auto place = static_cast<float>(hole - 1);
    return {80 + 136 * place, 61 - SINKS[hole - 1]};
}

bool canCompose()
{
    return std::ranges::any_of(app.configUtils->getDragonCrystalInfo(), [](auto& row) {
        return row.compose_item_num() > 0 && app.role().getItemNum(row.compose_item_id()) >= row.compose_item_num();
    });
}

/// Shown when there is no spare crystal: says where to get one.
class NoCrystalDialog : public LayerDialog
{
public:
    NoCrystalDialog() : LayerDialog(text(TEXT_NONE), {460, 280}) {}
    void build() override
    {
        LayerDialog::build();
        kit::label(*bg, {.at = {230, 160}}, text(TEXT_NONE_LOOSE), style::LABEL.sized(21));
        auto addButton = [&](int64_t title, kit::ButtonKind kind, float x, std::function<void()> go) {
            kit::button(
                *bg, {.at = {x, 68}}, text(title), kind,
                [this, go] {
                    close();
                    go();
                },
                160);
        };
        // The mine has the ore that buys crystals, and a button to their shop.
        auto seek = [] { app.scene->pushView(PVP_SELECT_VIEW, PVP_CARD_MINE); };
        if (!canCompose())
            return addButton(TEXT_SEEK, kit::ButtonKind::Yellow, 230, seek);
        addButton(TEXT_COMPOSE, kit::ButtonKind::Yellow, 138,
                  [] { app.scene->pushView(BAG_VIEW, ITEM_TAG_DRAGON_CRYSTAL); });
        addButton(TEXT_SEEK, kit::ButtonKind::Blue, 322, seek);
    }
};

}

CrystalSide::CrystalSide(DragonSoulModel& model) : Node(DESIGN_SIZE), model_(model) {}

void CrystalSide::build()
{
    stands_ = add<Node>({.anchor = {0, 0}}, size);
    createTabs();
    createPanel();
    listen(model_.events, DragonSoulModel::DRAGON_CRYSTAL_STAR_UP, [this](int64_t feedings) {
        if (feedings > 0) // else it got a new star
            showFeedings(feedings);
    });
    // Last, since this already shows the first tab in the window.
    tabs_->fill({text(TEXT_TABS), text(TEXT_TABS + 1), text(TEXT_TABS + 2), text(TEXT_TABS + 3)});
}

/// Lets "×3" rise in the window: how many times the crystal has just been fed at once.
void CrystalSide::showFeedings(int64_t times)
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_GIFT);
    auto label =
        kit::label(*panel_, {.at = {168, 130}, .z = 5}, fmt::format("×{}", times), style::TITLE.colored(CHOSEN));
    label->run(vz::seq(vz::spawn(vz::moveBy({0, 60}, .7f, vz::Ease::QuadOut), vz::fadeOut(.7f)), vz::removeSelf()));
}

void CrystalSide::createPanel()
{
    panel_ = kit::panel(*this, {.at = {872, 265}}, {336, 510});
    cards_[Attributes] = panel_->add<DragonCrystalInfoCell>({.anchor = {0, 0}}, model_);
    cards_[LevelUp] = panel_->add<DragonCrystalUpgradePanel>({.anchor = {0, 0}}, model_);
    cards_[StarUp] = panel_->add<DragonCrystalStarPanel>({.anchor = {0, 0}}, model_);
    buttons_ = panel_->add<Node>({.anchor = {0, 0}, .z = 1}, panel_->size);
    kit::button(
        *buttons_, {.at = {92, 52}}, text(WORD_TAKE_OFF), kit::ButtonKind::Blue,
        [this] {
            if (position_)
                model_.dischargeCall(std::exchange(position_, 0));
        },
        142);
    kit::button(
        *buttons_, {.at = {244, 52}}, text(WORD_REPLACE), kit::ButtonKind::Yellow,
        [this] {
            if (position_)
                openDragonCrystalBag(position_, DragonCrystalBag::Replace);
        },
        142);
    nothing_ = panel_->add<Node>({.anchor = {0, 0}}, panel_->size); // shown while no slot has a crystal
    kit::label(*nothing_, {.at = {168, 310}}, text(TEXT_COLLECT), style::TITLE.sized(24));
    // The shop sells crystals for ore from the mine. `NoCrystalDialog` leads there, too, but by way of that mine.
    kit::button(*nothing_, {.at = {168, 240}}, text(TEXT_SEEK), kit::ButtonKind::Blue, [this] {
        if (canCompose() || !DragonCrystalBag::unequipped().empty()) // the player has one, or all its pieces
            return openDragonCrystalBag(1, DragonCrystalBag::Put);
        Door::open(FUNCTION_DRAGON_CRYSTAL_SHOP);
    });
}

/// The tabs stick out from behind the window, the chosen one further. The whole group is mirrored, so that the tabs
/// open to the window on their left, and their titles are mirrored back.
void CrystalSide::createTabs()
{
    constexpr float WIDTH = 110, FURTHER = 15;
    static constexpr Vec2 MIRRORED{-1, 1};
    tabs_ = add<vz::TabGroup<std::string>>({.at = {1120, 490}},
                                           vz::TabGroup<std::string>::Options{.column = true, .gap = 16},
                                           [this](const std::string& title, int) {
                                               auto tab = kit::sideTab(title, WIDTH);
                                               tab->label()->scale = MIRRORED;
                                               auto dot = kit::dot(*tab);
                                               dot->position = {12, tab->size.h - 8};
                                               dot->visible = false;
                                               dots_.push_back(dot);
                                               return tab;
                                           });
    tabs_->scale = MIRRORED;
    tabs_->onLook = [](vz::Button& tab, bool chosen) {
        kit::styleTab(tab, chosen);
        tab.position.x = chosen ? -FURTHER : 0;
    };
    tabs_->onChange = [this](auto&) {
        // Makes `showTab` note crystal and power anew, as the player may have upgraded something else since.
        crystalBefore_.reset();
        showTab();
    };
}

const msg::DragonCrystalRecord* CrystalSide::chosen() const
{
    return model_.getDragonCrystalInfo(position_);
}

void CrystalSide::updateDragonCrystal(bool showAttr)
{
    if (int64_t hole = model_.getNewSet(); hole && model_.getDragonCrystalInfo(hole)) { // has just been filled
        select(hole);
        model_.clearNewSet();
    }
    updateCrystalHoles();
    if (showAttr)
        showCrystalGrowth();
    showTab();
    redPotHandler();
    if (onRefresh)
        onRefresh();
}

// --- slots

/// Chooses the first filled slot if the chosen one is empty.
void CrystalSide::replaceEmptyChoice()
{
    if (chosen())
        return;
    position_ = 0;
    for (int64_t hole = 1; hole <= CRYSTAL_HOLES && !position_; hole++)
        if (model_.getDragonCrystalInfo(hole))
            position_ = hole;
}

void CrystalSide::updateCrystalHoles()
{
    stands_->removeChildren();
    crystalRedPot_ = false; // until `showCrystal` finds one that can be upgraded
    replaceEmptyChoice();
    int64_t open = model_.getDragonCrystalHoles().open;
    for (int64_t hole = 1; hole <= CRYSTAL_HOLES; hole++) {
        if (hole > open) {
            addStand(hole, "ui/dragonsoul_stand_lock", SHUT);
            showLock(hole, hole == open + 1);
        } else if (auto crystal = model_.getDragonCrystalInfo(hole)) {
            addStand(hole, "ui/dragonsoul_stand_on", hole == position_ ? CHOSEN : style::CREAM);
            showCrystal(hole, *crystal);
        } else {
            addStand(hole, "ui/dragonsoul_stand_off", style::CREAM);
            showPlus(hole);
        }
    }
}

void CrystalSide::addStand(int64_t hole, const char* picture, vz::Color color)
{
    auto at = standPosition(hole);
    stands_->add<vz::Sprite>({.at = at}, picture)->size = {132, 89};
    kit::label(*stands_, {.at = at - Vec2{0, 33}, .z = 3}, text(TEXT_NUMBER, {hole}),
               style::LABEL.sized(17).colored(color));
}

/// A free slot has a button to choose a crystal for it.
void CrystalSide::showPlus(int64_t hole)
{
    auto plus = stands_->add<vz::Button>({.at = standPosition(hole) + Vec2{0, 43}, .z = 2},
                                         vz::Button::Options{.picture = "ui/plus", .size = {48, 48}});
    plus->run(vz::forever(vz::seq(vz::scaleTo(1.1f, 1), vz::scaleTo(1, 1))));
    plus->onClick = [this, hole] { openDragonCrystalBag(hole, DragonCrystalBag::Put); };
}

void CrystalSide::showCrystal(int64_t hole, const msg::DragonCrystalRecord& crystal)
{
    bool isChosen = hole == position_;
    float side = isChosen ? 112 : 92;
    auto at = standPosition(hole) + Vec2{0, 22};
    if (isChosen) {
        auto light = stands_->add<vz::Sprite>({.at = at + Vec2{0, 52}}, "ui/glow_soft_gold");
        light->size = {220, 220};
    }
    auto place = stands_->add<vz::Button>({.at = at, .z = 1}, vz::Button::Options{.size = {128, 130}, .zooms = false});
    place->anchor = {.5f, .1f};
    place->onClick = [this, hole] {
        select(hole);
        updateDragonCrystal();
    };
    auto picture =
        place->add<vz::Sprite>({.at = {64, 16 + side / 2}}, displayInfo(crystal.entry(), TYPE_DRAGON_CRYSTAL).picture);
    picture->size = {side, side};
    float time = 1.4f + .13f * static_cast<float>(hole);
    picture->run(vz::forever(
        vz::seq(vz::moveBy({0, 5}, time, vz::Ease::SineInOut), vz::moveBy({0, -5}, time, vz::Ease::SineInOut))));
    kit::label(*place, {.at = {64, 16}, .z = 1}, std::to_string(crystal.level()), style::LABEL.sized(20));
    if (model_.dealDragonCrystalLevelRedPot(crystal.id()) || model_.dealDragonCrystalStarRedPot(crystal.id())) {
        crystalRedPot_ = true;
        kit::dot(*place)->position = {112, 100};
    }
}

/// A locked slot. The first one says which level opens it.
void CrystalSide::showLock(int64_t hole, bool isFirst)
{
    auto at = standPosition(hole);
    auto lock = stands_->add<vz::Button>({.at = at + Vec2{0, 31}, .z = 2},
                                         vz::Button::Options{.picture = "ui/func_lock", .size = {52, 52}});
    lock->onClick = [] { toast(WORD_DRAGON_LOCKED); };
    if (!isFirst)
        return;
    auto card = kit::card(*stands_, {.at = at + Vec2{0, 96}, .z = 3}, {170, 64});
    kit::label(*card, {.at = {85, 42}}, text(TEXT_HOLE + hole - 1), style::PAPER.sized(17));
    kit::label(*card, {.at = {85, 20}}, text(TEXT_OPENS_AT, {model_.getDragonCrystalHoles().nextLevel}),
               style::PAPER.sized(17).colored(style::NOT_ENOUGH));
}

/// Chooses a slot. If it is another one, forgets the crystal that was noted to show its growth after an upgrade.
void CrystalSide::select(int64_t hole)
{
    bool isNew = hole != position_;
    position_ = hole;
    if (isNew)
        crystalBefore_.reset();
}

// --- the window

/// Shows the chosen tab. The last one is an index of all crystals; the others are about the chosen crystal, and say so
/// if there is none.
void CrystalSide::showTab()
{
    int tab = tabs_->chosen();
    bool isIndex = tab == Index;
    auto crystal = chosen();
    for (int i = 0; i < Index; i++)
        cards_[i]->visible = i == tab && crystal;
    buttons_->visible = tab == Attributes && crystal;
    nothing_->visible = !isIndex && !crystal;
    if (isIndex && !index_)
        index_ = panel_->add<DragonCrystalIndex>({.anchor = {0, 0}});
    if (index_)
        index_->visible = isIndex;
    if (isIndex || !crystal)
        return;
    cards_[tab]->updateUI(*crystal);
    if (!crystalBefore_)
        remember();
}

/// The dots on the tabs for upgrades.
void CrystalSide::redPotHandler()
{
    auto crystal = chosen();
    dots_[LevelUp]->visible = crystal && model_.dealDragonCrystalLevelRedPot(crystal->id());
    dots_[StarUp]->visible = crystal && model_.dealDragonCrystalStarRedPot(crystal->id());
}

void CrystalSide::remember()
{
    crystalBefore_.reset();
    if (auto crystal = chosen())
        crystalBefore_ = *crystal;
    abilityBefore_ = app.role().getTotalAbility();
}

/// Shows which attributes an upgrade has raised: after a new star on the whole screen, else in a short notice.
void CrystalSide::showCrystalGrowth()
{
    auto now = chosen();
    bool isSameCrystal = now && crystalBefore_ && crystalBefore_->id() == now->id();
    if (!isSameCrystal)
        return remember();

    // The same attributes in the same order, before and after the upgrade.
    std::vector<AttributeBonus> bonusesBefore, bonusesNow;
    auto valuesBefore = bonusesOf(*crystalBefore_);
    for (auto [kind, value] : bonusesOf(*now)) {
        bonusesBefore.push_back({kind, valuesBefore[kind]});
        bonusesNow.push_back({kind, value});
    }
    bool hasNewStar = now->star_level() > crystalBefore_->star_level();
    if (hasNewStar) {
        CrystalGrowth step{*now, bonusesBefore, bonusesNow, abilityBefore_, app.role().getTotalAbility()};
        auto celebration = vz::make<AttrStyleType3>(step);
        app.scene->getTopView()->add({.z = 999}, celebration);
    } else if (auto lines = getTeamAttrList(bonusesBefore, bonusesNow); !lines.empty()) {
        app.attrStyleType1->showUpgrade(model_.attrStyleType, {.list = lines});
    }
    remember();
}

// --- the bag

void CrystalSide::openDragonCrystalBag(int64_t hole, DragonCrystalBag::Mode mode)
{
    if (DragonCrystalBag::unequipped().empty())
        return openTipsDialog();
    auto bag = vz::make<DragonCrystalBag>(hole, mode);
    bag_ = bag;
    bag->open();
}

void CrystalSide::closeDragonCrystalBag()
{
    if (bag_)
        bag_->close();
}

void CrystalSide::openTipsDialog()
{
    vz::make<NoCrystalDialog>()->open();
}

}
