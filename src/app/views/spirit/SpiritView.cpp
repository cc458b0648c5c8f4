#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Resumable.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/spirit.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/spirit/SpiritBookPanel.h"
#include "app/views/spirit/SpiritSelectPanel.h"
#include "app/views/spirit/SpiritUpGradePanel.h"
#include "app/views/spirit/SpiritUpLevelPanel.h"
#include "app/views/spirit/jewels.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/tabs.h"
#include "app/views/spirit/texts.h"
#include "table/spirit.pb.h"
#include "vz/Figure.h"
#include "vz/TabGroup.h"
#include "vz/runInstead.h"
#include <typeindex>

namespace spirit {

using vz::Size;
using vz::Vec2;

namespace {

enum OwnText : int64_t {
    TEXT_TALENTS = 48494,
    TEXT_PUT_DOWN = 48802,
    TEXT_ATTRIBUTES = 48833,
    TEXT_AWOKEN = 48835,
};

constexpr int64_t STEP_CHOOSE = 40020;
constexpr float MIDDLE = 892; // x of the lamp's burner in the picture

}

/// The screen of spirits: a hero, and the hero's spirit above the burner of an old lamp.
class SpiritView : public BaseView, public Resumable
{
public:
    explicit SpiritView(SpiritViewData data = {}) : data_(data) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override
    {
        return SPIRIT_VIEW.with({.hero_entry = model_->hero_entry, .hero_tab_index = data_.hero_tab_index});
    }
    void left() override;

private:
    enum Tab { ATTRIBUTES, JEWELS, TALENTS };

    void createTabs();
    void showTab(int tab);
    void createDisplay();
    void createArrows();
    void createStrip();
    void listenToAll();

    bool select(size_t place);
    void turnPage(int step);
    void refresh();
    void showHero();
    void showSpirit(const SpiritModel::Sprite* spirit);
    void showBody(int64_t kind);
    void addTakeOffButton();
    void offerSpirits();
    void showHalo();
    void showEmbers();
    void findNewTalents(const SpiritModel::Sprite* spirit);
    void updatePanels();
    void updateDot();
    void onSpiritChanged();

    template<class Panel, class... Arguments>
    void openPanel(Arguments... arguments);

    SpiritViewData data_;
    std::shared_ptr<SpiritModel> model_;
    RoleModel::Heroes heroes_;
    size_t place_ = 0;
    struct
    {
        int64_t spirit = 0, grades = 0;
    } shown_; // the spirit and the sum of its jewels' grades when last shown
    bool hasSpiritChanged_ = false;

    Node* stage_ = nullptr; // as wide as the design, in the middle of the screen
    Node* card_ = nullptr;
    Node* halo_ = nullptr; // the spirit's glow, behind everything
    vz::Ref<SpiritTab> tab_;
    Node* display_ = nullptr;
    vz::Button* arrows_[2] = {};
    vz::ScrollView* strip_ = nullptr;
    std::vector<HeroCard*> cards_;
    std::vector<Node*> signs_; // the heroes' spirits, on their cards
    Node* choice_ = nullptr;
    Node* bookDot_ = nullptr;
    std::map<std::type_index, vz::Ref<SpiritPanel>> panels_;
};

static const vz::RegisterScreen<SpiritView> registration{SPIRIT_VIEW};
static const Door door{FUNCTION_ANGLE, SPIRIT_VIEW};

void SpiritView::build()
{
    app.spiritModel = model_ = std::make_shared<SpiritModel>();
    heroes_ = app.roleModel->getOrderHeroesData(RoleModel::Order::SpritesFirst);
    auto first = std::ranges::find(heroes_, data_.hero_entry, &HeroModel::entry);
    place_ = first == heroes_.end() ? 0 : static_cast<size_t>(first - heroes_.begin());
    model_->hero_entry = heroes_.empty() ? 0 : heroes_[place_]->entry();

    showBg("ui/bg_spirit");
    constexpr float STRIP = 140; // height of the row of heroes
    // On tablets the stage is smaller. It shrinks towards the row, so that what stands on the row's edge stays there.
    stage_ = add<Node>(
        {.at = {size.w / 2, STRIP}, .anchor = {.5f, STRIP / DESIGN_SIZE.h}, .scale = designScale(size.w)}, DESIGN_SIZE);
    createDisplay();
    createArrows();
    createStrip();
    createTabs();
    auto header = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}, .hideBg = true}));
    header->z = 5;
    listenToAll();
}

/// The tabs are inside the window's frame; the chosen one sticks out.
void SpiritView::createTabs()
{
    auto panel = kit::panel(*stage_, {.at = {286, 354}}, {560, 420});
    constexpr float WIDTH = 118;
    auto tabs = panel->add<vz::TabGroup<int>>(
        {.at = {26, 334}}, vz::TabGroup<int>::Options{.column = true, .gap = 32}, [](int tab, int) {
            constexpr int64_t TITLES[] = {TEXT_ATTRIBUTES, TEXT_JEWELS, TEXT_TALENTS};
            return kit::sideTab(text(TITLES[tab]), WIDTH);
        });
    tabs->onLook = [](vz::Button& tab, bool chosen) {
        kit::styleTab(tab, chosen);
        tab.position.x = chosen ? -6 : 0;
    };
    card_ = kit::card(*panel, {.at = {335, 210}}, SpiritTab::SIZE);
    tabs->onChange = [this](int tab) { showTab(tab); };
    int first = data_.hero_tab_index - 1; // screens are opened with a number from 1
    tabs->fill({ATTRIBUTES, JEWELS, TALENTS}, first);
}

void SpiritView::showTab(int tab)
{
    if (tab_)
        tab_->remove();
    vz::Place at{.anchor = {0, 0}};
    if (tab == ATTRIBUTES)
        tab_ = card_->add<SpiritAttrPanel>(at, *model_);
    else if (tab == JEWELS)
        tab_ = card_->add<SpiritJewelPanel>(at, *model_);
    else
        tab_ = card_->add<SpiritTalentPanel>(at, *model_);
}

void SpiritView::createDisplay()
{
    halo_ = stage_->add<Node>({.anchor = {0, 0}}, stage_->size);
    stage_->add<vz::Sprite>({.at = {MIDDLE, 194}, .scale = .88f}, "ui/spirit_burner");
    display_ = stage_->add<Node>({.anchor = {0, 0}}, stage_->size);
    auto book = stage_->add<vz::Button>({.at = {1087, 479}},
                                        vz::Button::Options{.picture = "ui/func_collection", .size = {64, 64}});
    book->onClick = [this] { openPanel<SpiritBookPanel>(); };
    bookDot_ = kit::dot(*book);
    kit::label(*stage_, {.at = {1087, 438}}, text(TEXT_BOOK), style::LABEL.sized(17));

    // A swipe over the picture leads to the next hero.
    auto area = stage_->add<Node>({.at = {846, 320}, .anchor = {.5f, .5f}, .z = -1}, Size{460, 300});
    area->touchable = true;
    area->onTouch = [this](const vz::Touch& touch) {
        constexpr float FAR = 20;
        float way = touch.at.x - touch.from.x;
        // A swipe counts as cancelled if it ends while the game waits for the server. It turns the page all the same.
        bool isOver = touch.phase == vz::Touch::Ended || touch.phase == vz::Touch::Cancelled;
        if (isOver && std::abs(way) > FAR)
            turnPage(way > 0 ? -1 : 1);
        return true;
    };
}

void SpiritView::createArrows()
{
    for (int side : {0, 1}) {
        float out = side ? 1 : -1;
        auto arrow = stage_->add<vz::Button>({.at = {side ? 1110.f : 592.f, 350}, .z = 1},
                                             vz::Button::Options{.picture = "ui/arrow"});
        arrow->scale = {out, 1};
        arrow->run(vz::forever(vz::seq(vz::spawn(vz::fadeTo(.4f, .4f), vz::moveBy({5 * out, 0}, .4f)),
                                       vz::spawn(vz::fadeIn(.4f), vz::moveBy({-5 * out, 0}, .4f)), vz::wait(.1f))));
        arrow->onClick = [this, side] { turnPage(side ? 1 : -1); };
        arrows_[side] = arrow;
    }
}

void SpiritView::createStrip()
{
    constexpr Size CARD{100, 120};
    constexpr float SIDE = 8, WIDTH = 112;
    // The distance is chosen so that only whole cards are visible.
    const float pitch = (size.w - 2 * SIDE) / std::round((size.w - 2 * SIDE) / WIDTH), first = SIDE + pitch / 2;
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 140});
    strip_ =
        add<vz::ScrollView>({.at = {0, 2}, .anchor = {0, 0}, .z = 2}, Size{size.w, 134}, vz::ScrollView::Way::Sideways);
    strip_->setContentSize({std::max(size.w, 2 * SIDE + pitch * static_cast<float>(heroes_.size())), 134});
    // Free places hint that more heroes can be added.
    for (float x = first + pitch * static_cast<float>(heroes_.size()); x - CARD.w / 2 < size.w; x += pitch) {
        auto place = kit::field(*strip_->content(), {.at = {x, 58}}, {CARD.w, CARD.h - 16}, .8f);
        auto shadow = place->add<vz::Sprite>({.at = place->center()}, "ui/func_hero");
        shadow->size = {44, 44};
        shadow->opacity = .13f;
    }
    for (size_t i = 0; i < heroes_.size(); i++) {
        auto card = strip_->content()->add<HeroCard>(
            {.at = {first + pitch * static_cast<float>(i), 66}, .anchor = {.5f, .5f}}, *heroes_[i], CARD);
        card->onClick = [this, i] { select(i); };
        auto sign = card->add<Node>({.at = {84, 104}, .anchor = {.5f, .5f}, .z = 4}, Size{30, 30});
        cards_.push_back(card);
        signs_.push_back(sign);
    }
}

void SpiritView::listenToAll()
{
    auto& events = model_->events;
    listen(events, SpiritModel::OPEN_SPRITE_UPGRADE_LEVEL_PANEL_EVENT, [this] { openPanel<SpiritUpLevelPanel>(); });
    listen(events, SpiritModel::OPEN_SPRITE_UPGRADE_GRADE_PANEL_EVENT, [this] { openPanel<SpiritUpGradePanel>(); });
    listen(events, SpiritModel::OPEN_JEWEL_BAG_PANEL_EVENT,
           [this](int64_t slot) { openPanel<SpiritJewelBagPanel>(slot); });
    listen(events, SpiritModel::OPEN_JEWEL_ATTR_PANEL_EVENT,
           [this](int64_t jewel) { openPanel<SpiritJewelAttrPanel>(jewel); });
    listen(events, SpiritModel::OPEN_JEWEL_UPLEVEL_PANEL_EVENT,
           [this](int64_t jewel) { openPanel<SpiritJewelUpLevelPanel>(jewel); });
    listen(events, SpiritModel::OPEN_JEWEL_UPGRADE_PANEL_EVENT,
           [this](int64_t jewel) { openPanel<SpiritJewelUpGradePanel>(jewel); });
    auto updateBook = [this] {
        if (auto& book = panels_[typeid(SpiritBookPanel)])
            book->updateUI();
        updateDot();
    };
    listen(events, SpiritModel::UPDATE_SPRITE_BOOK_PANEL_EVENT, updateBook);
    listen(events, SpiritModel::UPDATE_SPRITE_BOOK_REWARD_EVENT, updateBook);
    listen(events, SpiritModel::SHOW_ELEMENT_SPRITE_REWARDS, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    // One message can change many spirits and jewels. The screen is updated once, when all of it has been applied.
    listen(app.events, ELEMENT_SPRITE_CHANGED, [this] { hasSpiritChanged_ = true; });
    listen(app.events, ELEMENT_JEWEL_CHANGED, [this] { hasSpiritChanged_ = true; });
    listen(app.events, RED_POINT_CHANGED, &SpiritView::updateDot);
    listen(app.events, NOTIFY_DEAL_COMPLETED, &SpiritView::onSpiritChanged);
}

/// Opens a panel, unless one of its class is open.
template<class Panel, class... Arguments>
void SpiritView::openPanel(Arguments... arguments)
{
    auto& open = panels_[typeid(Panel)];
    if (open)
        return;
    auto panel = vz::make<Panel>(*model_, arguments...);
    open = std::static_pointer_cast<SpiritPanel>(panel);
    panel->open(this);
}

void SpiritView::onFocus()
{
    refresh();
    updatePanels();
}

/// When another screen covers this one, panels about single jewels close. The others are still open when the player
/// comes back.
double SpiritView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_ANGLE); // the tutorial can't point at this screen any more
    for (auto jewels :
         {std::type_index(typeid(SpiritJewelBagPanel)), std::type_index(typeid(SpiritJewelAttrPanel)),
          std::type_index(typeid(SpiritJewelUpLevelPanel)), std::type_index(typeid(SpiritJewelUpGradePanel))})
        if (auto& panel = panels_[jewels])
            panel->close();
    return BaseView::onLoseFocus();
}

void SpiritView::left()
{
    BaseView::left();
    if (app.spiritModel == model_) // else the screen that followed has set its own
        app.spiritModel.reset();
}

// --- the hero

/// Shows the hero of the card at this place. He slides in from the side on which his card is. Returns false if nothing
/// changes.
bool SpiritView::select(size_t place)
{
    if (place == place_ || place >= heroes_.size())
        return false;
    bool isForward = place > place_;
    place_ = place;
    refresh();
    updatePanels();
    display_->position.x = isForward ? 90 : -90;
    display_->opacity = 0;
    runInstead(*display_, vz::spawn(vz::moveTo({0, 0}, .2f, vz::Ease::QuadOut), vz::fadeIn(.2f)));
    return true;
}

/// Shows the next hero, or with -1 the one before, if there is one.
void SpiritView::turnPage(int step)
{
    int place = static_cast<int>(place_) + step;
    if (place >= 0 && select(static_cast<size_t>(place)))
        strip_->scrollToChild(*cards_[place_]);
}

void SpiritView::refresh()
{
    if (heroes_.empty())
        return;
    model_->hero_entry = heroes_[place_]->entry();
    arrows_[0]->visible = place_ > 0;
    arrows_[1]->visible = place_ + 1 < heroes_.size();
    if (choice_)
        choice_->remove();
    choice_ = kit::glow(*cards_[place_], cards_[place_]->size);
    for (size_t i = 0; i < heroes_.size(); i++) {
        signs_[i]->removeChildren();
        auto spirit = SpiritModel::getHeroElementSprite(heroes_[i]->entry());
        if (!spirit)
            continue;
        auto sign =
            signs_[i]->add<vz::Sprite>({.at = signs_[i]->center()}, displayInfo(spirit->entry(), TYPE_SPRITE).picture);
        sign->size = signs_[i]->size;
    }
    auto spirit = SpiritModel::getHeroElementSprite(model_->hero_entry);
    showSpirit(spirit);
    findNewTalents(spirit);
    updateDot();
}

/// Offers the spare spirits, and marks the button when there are any.
void SpiritView::offerSpirits()
{
    auto choose = kit::button(
        *display_, {.at = {MIDDLE, 320}}, text(TEXT_CHOOSE), kit::ButtonKind::Yellow,
        [this] { openPanel<SpiritSelectPanel>(); }, 216);
    if (!SpiritModel::getSortElementSprites().empty())
        kit::dot(*choose);
    // The tutorial points at this button, if this step's turn has come.
    app.guideModel->setCheckPoint(STEP_CHOOSE, choose, FUNCTION_ANGLE);
    app.guideModel->check(STEP_CHOOSE);
}

void SpiritView::showHalo()
{
    auto light = halo_->add<vz::Sprite>({.at = {MIDDLE, 370}}, "ui/light_round_white");
    light->size = {428, 428};
    auto rays = halo_->add<vz::Sprite>({.at = {MIDDLE, 372}}, "ui/fx_rays");
    rays->size = {440, 440};
    rays->opacity = .5f;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
    light->run(
        vz::forever(vz::seq(vz::scaleTo(1.06f, 1.6f, vz::Ease::SineInOut), vz::scaleTo(1, 1.6f, vz::Ease::SineInOut))));
}

void SpiritView::showHero()
{
    display_->add<vz::Sprite>({.at = {672, 164}}, "ui/shadow")->size = {170, 36};
    auto hero = display_->add<vz::Figure>({.at = {672, 164}, .scale = 1.9f},
                                          std::to_string(heroes_[place_]->info().image_id()));
    hero->play("idle");
}

/// The hero, and the spirit above the lamp. Without a spirit: a button to choose one.
void SpiritView::showSpirit(const SpiritModel::Sprite* spirit)
{
    display_->removeChildren();
    halo_->removeChildren();
    showHero();
    auto plate = display_->add<vz::NinePatch>({.at = {MIDDLE, 546}, .z = 2}, "ui/ribbon_toast", Size{360, 56});
    auto row = spirit ? app.configUtils->getSpiritInfoById(spirit->entry()) : nullptr;
    if (!row) {
        kit::label(*plate, {.at = plate->center()}, text(TEXT_NONE), style::LABEL.sized(20));
        return offerSpirits();
    }
    kit::label(*plate, {.at = {184, 28}}, fullName(*row), nameStyle(row->quality(), 28))->shrinkTo(180, 16);
    plate->add<vz::Sprite>({.at = {314, 28}}, displayInfo(spirit->entry(), TYPE_SPRITE).picture)->size = {40, 40};
    kit::label(*plate, {.at = {62, 28}}, fmt::format("Lv.{}", spirit->level()), style::LABEL.sized(20));
    showHalo();
    showEmbers();
    showBody(row->kind());
    addTakeOffButton();
}

void SpiritView::showBody(int64_t kind)
{
    auto body = figure(*display_, {.at = {MIDDLE, 250}, .z = 1, .scale = 1.65f}, kind);
    body->run(vz::forever(
        vz::seq(vz::moveBy({0, 8}, .8f, vz::Ease::SineInOut), vz::moveBy({0, -8}, .8f, vz::Ease::SineInOut))));
}

void SpiritView::addTakeOffButton()
{
    kit::button(
        *display_, {.at = {1070, 181}}, text(TEXT_PUT_DOWN), kit::ButtonKind::Small,
        [this] {
            if (auto spirit = SpiritModel::getHeroElementSprite(model_->hero_entry))
                model_->removeSpiritReq(model_->hero_entry, spirit->id());
        },
        108);
}

void SpiritView::showEmbers()
{
    constexpr float RISES = 2.4f;
    constexpr Vec2 FROM[] = {{-110, 250}, {108, 270}, {-80, 380}, {86, 390}, {-132, 330}};
    float later = 0;
    for (auto at : FROM) {
        auto ember = display_->add<vz::Sprite>({.at = Vec2{MIDDLE, 0} + at}, "ui/fx_spark");
        ember->size = {22, 22};
        ember->tint = vz::Color(0xffa83c);
        ember->opacity = 0;
        ember->run(vz::forever(
            vz::seq(vz::wait(later += .4f), vz::spawn(vz::fadeIn(.3f), vz::moveBy({6, 30}, RISES / 2)),
                    vz::spawn(vz::fadeOut(RISES / 2), vz::moveBy({-6, 30}, RISES / 2)), vz::moveBy({0, -60}, 0))));
    }
}

/// Announces talents that have been unlocked while this spirit was on the screen.
void SpiritView::findNewTalents(const SpiritModel::Sprite* spirit)
{
    int64_t id = spirit ? spirit->id() : 0, grades = SpiritModel::getAllJewelsGrade(id);
    if (id && id == shown_.spirit) {
        std::string names;
        for (auto& each : SpiritModel::getNewActivedTalent(model_->hero_entry, shown_.grades, grades))
            names += (names.empty() ? "" : "、") + text(each.talent->name());
        if (!names.empty())
            model_->content = {text(TEXT_AWOKEN) + names}; // for the next notice of gained attributes
    }
    shown_ = {id, grades};
}

// --- what has changed

/// The book is updated by events of its own.
void SpiritView::updatePanels()
{
    if (tab_)
        tab_->updatePanelData();
    for (auto& [kind, panel] : panels_)
        if (panel && kind != typeid(SpiritBookPanel))
            panel->updateUI();
}

void SpiritView::updateDot()
{
    constexpr int64_t HAS_GIFT = 1; // the same dot also says when a spirit can be upgraded
    bookDot_->visible = app.roleModel->getRedPointState(FUNCTION_ANGLE) == HAS_GIFT;
}

/// Called after each change of the player's state. If the spirit's level has risen, shows what that has brought.
void SpiritView::onSpiritChanged()
{
    bool concernsSpirits = std::exchange(hasSpiritChanged_, false);
    if (!concernsSpirits)
        return;
    refresh();
    updatePanels();
    // `attrStyleType` is the kind of upgrade that still has to be announced. `GameScene` has already done it, and set
    // this to 0, if the player's power has risen.
    if (model_->attrStyleType != AttrStyleTYPE::SPIRIT_UPGRADE)
        return;
    model_->attrStyleType = 0;
    auto &before = app.roleModel->getOldElementSprites(), &now = app.roleModel->getElementSprites();
    auto old = before.find(model_->sprite_id), risen = now.find(model_->sprite_id);
    if (old != before.end() && risen != now.end())
        AttrStyleType2::show(SpiritGrowth{old->second, risen->second});
}

}
