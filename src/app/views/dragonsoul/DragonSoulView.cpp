#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/dragonsoul.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/protocol.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/stage.h"
#include "app/views/dragonsoul/CrystalSide.h"
#include "app/views/dragonsoul/Dragon.h"
#include "app/views/dragonsoul/SoulSide.h"
#include "app/views/growth/AttrStyleType1.h"
#include "vz/Audio.h"

namespace dragonsoul {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_RULES_BODY = 9870001;
enum Step : int64_t { STEP_FIRST_SOUL = 41020, STEP_CRYSTALS = 41030, STEP_BACK = 41040 };
enum Side { Souls = 1, Crystals = 2 };

constexpr vz::TextStyle POWER{.size = 32,
                              .color = vz::Color(0xffd45a),
                              .face = vz::Face::Serif,
                              .outline = 3,
                              .outlineColor = vz::Color(0x7a2a0c),
                              .align = vz::Align::Left};

}

/// The screen of the sleeping dragon, with its souls and crystals.
class DragonSoulView : public BaseView
{
public:
    explicit DragonSoulView(int kind = Souls) : type_(kind == Crystals ? Crystals : Souls) {}
    void build() override;
    void onFocus() override;
    void left() override;

private:
    void createAbilityNode();
    void createTabs();
    void setGuideSteps();
    void listenToModels();
    void show(Side side);
    void showDragon();
    void topRedPotHandler();

    void onSlotFilled();
    void onAwakened();
    void showAbilityChange();
    void showAddAbilityAction2(int64_t gain);

    std::shared_ptr<DragonSoulModel> model_;
    Side type_;
    bool needRequestCrystal_ = false; // the crystals have to be loaded again when their side is shown
    Node* stage_ = nullptr;           // as wide as the design, in the middle of the screen
    PublicPanel* header_ = nullptr;
    Dragon* dragon_ = nullptr;
    vz::TabGroup<std::string>* tabs_ = nullptr;
    std::vector<Node*> dots_;
    SoulSide* souls_ = nullptr;
    CrystalSide* crystals_ = nullptr;

    Node* ability_ = nullptr;
    vz::Label* power_ = nullptr;
    int64_t oldAbility_ = 0;
    vz::Ref<Node> gain_;
};

static const vz::RegisterScreen<DragonSoulView> registration{DRAGON_SOUL_VIEW};
static const Door souls{FUNCTION_DRAGON_SOUL, DRAGON_SOUL_VIEW, Souls};
static const Door crystals{FUNCTION_DRAGON_CRYSTAL, DRAGON_SOUL_VIEW, Crystals};

void DragonSoulView::build()
{
    app.dragonSoulModel = model_ = std::make_shared<DragonSoulModel>();
    app.attrStyleType1 = std::make_shared<AttrStyleType1>(); // shows on this screen what an upgrade has brought
    showBg("ui/bg_dragonsoul");
    stage_ = addDesignNodeAtBottom(*this);
    dragon_ = stage_->add<Dragon>({.at = {0, 97}, .anchor = {0, 0}});
    dragon_->onChoose = [this](int64_t soul) {
        if (type_ == Souls)
            souls_->choose(soul);
    };
    souls_ = stage_->add<SoulSide>({.anchor = {0, 0}}, *model_);
    crystals_ = stage_->add<CrystalSide>({.anchor = {0, 0}}, *model_);
    souls_->onRefresh = [this] { showDragon(); };
    crystals_->onRefresh = [this] { topRedPotHandler(); };
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}));
    rulesButton(*this, {.at = {40, 534}}, WORD_RULES, TEXT_RULES_BODY);
    createAbilityNode();
    createTabs();
    listenToModels();
    model_->init();                 // loads the souls
    model_->requestDragonCrystal(); // the souls' side needs them too, for the dot on the crystals' tab
    tabs_->fill({text(WORD_DRAGON_SOULS), text(WORD_DRAGON_CRYSTALS)}, type_ - Souls);
    setGuideSteps();
}

/// Tells the tutorial where its buttons are. The first soul can only be pointed at when it has slid in.
void DragonSoulView::setGuideSteps()
{
    app.guideModel->setCheckPoint(STEP_BACK, header_->backBtn(), FUNCTION_DRAGON_SOUL);
    app.guideModel->setCheckPoint(STEP_CRYSTALS, tabs_->tab(1), FUNCTION_DRAGON_SOUL);
    app.guideModel->check(STEP_CRYSTALS);
    souls_->slideIn([this] {
        app.guideModel->setCheckPoint(STEP_FIRST_SOUL, souls_->firstSoul(), FUNCTION_DRAGON_SOUL);
        app.guideModel->check(STEP_FIRST_SOUL);
    });
}

void DragonSoulView::listenToModels()
{
    auto& events = model_->events;
    listen(events, DragonSoulModel::UPDATE_DRAGONVIEW, [this] { souls_->updateDragonSoul(); });
    listen(events, DragonSoulModel::DRAGON_HOLE_SET_SUCCESS, &DragonSoulView::onSlotFilled);
    listen(events, DragonSoulModel::DRAGON_UPGRADE_SUCCESS, &DragonSoulView::onAwakened);
    listen(events, DragonSoulModel::UPDATE_DRAGON_CRYSTAL,
           [this](bool showAttr) { crystals_->updateDragonCrystal(showAttr); });
    listen(events, DragonSoulModel::DRAGON_CRYSTAL_SET_SUCCESS, [this] {
        crystals_->closeDragonCrystalBag();
        crystals_->updateDragonCrystal();
    });
    listen(events, DragonSoulModel::GO_TO_DRAGON_SOUL, [this] { tabs_->choose(0); });
    listen(events, DragonSoulModel::GO_TO_DRAGON_CRYSTAL, [this] { tabs_->choose(1); });
    listen(app.events, DRAGON_CRYSTAL_CHANGED, [this] { crystals_->updateDragonCrystal(); });
    listen(app.events, PLAYER_INFO_CHANGED, [this](const FieldValues& before) { // a new level may open a slot
        if (before.contains(proto::PLAYER_LEVEL))
            model_->requestDragonCrystal();
    });
    // By then, all values that the server has changed are known here, and so is the new power of the line-up.
    listen(app.events, NOTIFY_DEAL_COMPLETED, &DragonSoulView::showAbilityChange);
    listen(app.events, ITEM_INFO_CHANGED, [this](const ItemChange& change) { // the player may have got more oil
        // Of an item that is new to him, the event tells the new amount.
        if (std::ranges::any_of(change.amounts,
                                [](auto& old) { return app.role().getItemNum(old.first) >= old.second; }))
            souls_->updateDragonSoul();
    });
}

void DragonSoulView::onFocus()
{
    vz::Audio::get().playMusic("Scene_Trial");
    header_->showEnterAction();
    souls_->updateDragonSoul(); // the player may have been to a store
    crystals_->updateDragonCrystal();
}

void DragonSoulView::left()
{
    BaseView::left();
    app.guideModel->unsetCheckPoint(FUNCTION_DRAGON_SOUL);
    bool isReplaced = app.dragonSoulModel != model_; // another screen of this kind has opened since, with its own model
    if (!isReplaced)
        app.dragonSoulModel.reset();
}

// --- the two sides

void DragonSoulView::createTabs()
{
    constexpr float WIDTH = 150;
    tabs_ = stage_->add<vz::TabGroup<std::string>>({.at = {744, 514}, .z = -1},
                                                   vz::TabGroup<std::string>::Options{.gap = 6},
                                                   [this](const std::string& title, int) {
                                                       auto tab = kit::topTab(title, WIDTH);
                                                       dots_.push_back(kit::dot(*tab));
                                                       dots_.back()->visible = false;
                                                       return tab;
                                                   });
    tabs_->onLook = kit::styleTab;
    // The crystals can be looked at before their own function is unlocked: their side opens as early as the
    // strengthening of equipment.
    tabs_->beforeChange = [this](auto&) {
        bool goesToSouls = type_ == Crystals; // these are always open
        return goesToSouls || app.role().conditionsTest(FUNCTION_EQUIP_STRONG, RoleBase::TellIfLocked).isOpen;
    };
    tabs_->onChange = [this](auto&) { show(static_cast<Side>(Souls + tabs_->chosen())); };
}

void DragonSoulView::show(Side side)
{
    type_ = side;
    souls_->visible = side == Souls;
    crystals_->visible = side == Crystals;
    tabs_->position.x = side == Souls ? 744 : 718;
    dragon_->position.y = side == Souls ? 97 : 123; // leaves room for the slots
    showDragon();
    if (side == Souls)
        return;
    crystals_->openFirstTab();
    if (std::exchange(needRequestCrystal_, false))
        model_->requestDragonCrystal();
}

void DragonSoulView::showDragon()
{
    Dragon::Levels levels{};
    for (auto& [entry, soul] : model_->getDragonSoulInfo())
        if (entry >= 1 && entry <= SOULS)
            levels[static_cast<size_t>(entry - 1)] = soul.dragon_soul_level();
    dragon_->show(levels, type_ == Souls ? souls_->chosen() : 0);
    topRedPotHandler();
}

/// The dots on the two tabs.
void DragonSoulView::topRedPotHandler()
{
    if (dots_.empty()) // `build` is still at work: it adds the tabs last
        return;
    dots_[0]->visible = souls_->soulRedPot();
    dots_[1]->visible = crystals_->crystalRedPot();
}

/// The player has filled one of the chosen soul's slots with oil.
void DragonSoulView::onSlotFilled()
{
    souls_->updateDragonSoul();
    souls_->celebrate();
}

void DragonSoulView::onAwakened()
{
    souls_->updateDragonSoul();
    souls_->celebrate();
    dragon_->celebrate();
    needRequestCrystal_ = true; // the server decides whether this opens another slot for a crystal
}

// --- power of the line-up

void DragonSoulView::createAbilityNode()
{
    ability_ = add<Node>({.at = {-300, size.h - 32}, .anchor = {0, .5f}, .z = 101}, Size{290, 56});
    kit::field(*ability_, {.at = {160, 28}}, {252, 44}, .9f);
    ability_->add<vz::Sprite>({.at = {47, 28}}, "ui/func_power")->size = {50, 50};
    ability_->add<vz::Sprite>({.at = {98, 28}}, "image/dragonSoul/ability.png")->size = {48, 24};
    oldAbility_ = app.role().getTotalAbility();
    power_ = kit::label(*ability_, {.at = {134, 28}, .anchor = {0, .5f}}, std::to_string(oldAbility_), POWER);
    ability_->run(vz::seq(vz::wait(.5f), vz::moveTo({0, size.h - 32}, .3f)));
}

void DragonSoulView::showAbilityChange()
{
    int64_t now = app.role().getTotalAbility();
    if (now == oldAbility_)
        return;
    constexpr int GROWTH = 1; // a tag: the next change replaces this animation
    ability_->run(vz::seq(vz::scaleTo(1.2f, .1f), vz::scaleTo(1, .1f)), GROWTH);
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_GUNDONG);
    int64_t before = std::exchange(oldAbility_, now);
    kit::countTo(*power_, before, now, .5f);
    after(.5, [this, gain = now - before] { showAddAbilityAction2(gain); });
}

/// Shows "+123" beside the power for a moment.
void DragonSoulView::showAddAbilityAction2(int64_t gain)
{
    if (gain <= 0)
        return;
    if (gain_)
        gain_->remove();
    auto label = kit::label(*ability_, {.at = {142 + power_->size.w, 28}, .anchor = {0, .5f}, .scale = .8f},
                            "+" + std::to_string(gain), POWER.colored(vz::Color(0x8be07a)));
    label->run(vz::seq(vz::scaleTo(1.4f, .08f), vz::scaleTo(1, .2f), vz::wait(.5f), vz::removeSelf()));
    gain_ = label;
}

}
