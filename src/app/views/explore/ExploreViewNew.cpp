#include "app/config/tables.h"
#include "app/manager/Resumable.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/explore.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/vip.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/ranks.h"
#include "app/views/common/stage.h"
#include "app/views/explore/BonusTime.h"
#include "app/views/explore/BossList.h"
#include "app/views/explore/BossStage.h"
#include "app/views/explore/PrizesDialog.h"
#include "app/views/explore/attack.h"
#include "app/views/explore/openRankings.h"
#include "app/views/explore/questions.h"
#include "table/player.pb.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Storage.h"

using vz::Size;
using vz::Vec2;

namespace explore {

namespace {

enum More : int64_t {
    TEXT_EXPERIENCE = 4044,
    TEXT_TOUCH_TO_STOP = 4310,
    TEXT_AUTO = 4312,
    TEXT_WON = 4376,
    TEXT_NOBODY = 4377,
    TEXT_COST = 48489,
    TEXT_NO_AUTO = 48490,
};

constexpr const char* AUTO_KEY = "EXPLORE_ISAUTO";
constexpr float WALK_STEP = .32f; // seconds for a step of the heroes

}

/// The exploration of a valley. Each step costs something, and finds items or a boss.
class ExploreViewNew : public BaseView, public Resumable
{
public:
    explicit ExploreViewNew(ExploreReturn back = {}) : back_(std::move(back)) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override
    {
        app.guideModel->unsetCheckPoint(FUNCTION_EXPLORE_PALACE);
        return .31; // seconds that it stays visible, until the next screen covers it
    }
    std::any arguments() const override { return EXPLORE_VIEW.with({}); }

private:
    // --- the picture
    void showLand();
    void showSnore();
    void showTeamFigures();
    void showLevel();
    void showBest();
    void showControls();
    void showAuto();
    void showFooter();
    void showBossButton();
    void showCancel();
    void listenToModel();
    void refreshBosses();

    // --- a step
    void explore();
    void startStep();
    void onStepFailed();
    void onFound(const msg::ExploreBossRes& found);
    void resetLand();
    void walk(std::function<void()> then);
    void enlargeLand(float step);
    void fadeToNextLand();
    void showBag(const Prizes& prizes);
    void showExperience();
    void open(vz::Node& bag, const Prizes& prizes);
    void finishStep();
    void endStep();
    void setAuto(bool isAuto);

    // --- bosses
    void onBossesLoaded();
    void showBoss(const Boss& boss);
    void leaveBoss();
    void flyToBossButton(const Boss& boss);
    void showList();

    ExploreReturn back_;
    std::shared_ptr<ExploreModel> model_;
    vz::Sprite *far_[2] = {}, *near_[2] = {}; // two of each: the second one fades in at the end of a step
    float coverScale_ = 1;
    vz::Node* company_ = nullptr;
    std::vector<Role*> team_;

    vz::Node* hud_ = nullptr; // everything that is hidden during a step
    vz::Node *controls_ = nullptr, *best_ = nullptr, *auto_ = nullptr;
    PublicPanel* header_ = nullptr;
    vz::Button *go_ = nullptr, *bossButton_ = nullptr;
    vz::Sprite *bossHead_ = nullptr, *bossDot_ = nullptr, *prizeDot_ = nullptr;
    vz::Label* bossCount_ = nullptr;
    vz::Node* cancel_ = nullptr;
    vz::Label* hint_ = nullptr;
    BossStage* stage_ = nullptr;
    BossList* list_ = nullptr;

    bool isExploring_ = false; // a step is in progress
    bool isAuto_ = false;      // the next step follows by itself
    bool isCancelled_ = false;
};

static const vz::RegisterScreen<ExploreViewNew> registration{EXPLORE_VIEW};
static const Door door{FUNCTION_EXPLORE_PALACE, EXPLORE_VIEW};

void ExploreViewNew::build()
{
    model_ = std::make_shared<ExploreModel>();
    isAuto_ = vz::Storage::get().isOn(AUTO_KEY) && ExploreModel::canAutoExplore();
    vz::Storage::get().setItem(AUTO_KEY, isAuto_); // switched off for good if the player may no longer
    showLand();
    onBackKey(*this, [] {}); // the header handles the key; while a step hides it, the key does nothing
    hud_ = add<Node>({.anchor = {0, 0}, .z = 10}, size);
    header_ = hud_->attach(vz::make<PublicPanel>(PublicPanel::Options{
        .resType = {ITEM_DIAMOND_ENTRY, ITEM_VITALITY_ENTRY, ITEM_EXPLORE_FIGHT}, .hideBg = true}));
    showLevel();
    best_ = hud_->add<Node>({.anchor = {0, 0}}, Size{220, size.h});
    constexpr float BESIDE_HEROES = 226; // keeps clear of the heroes in the middle
    hud_->add<SimpleChatPanel>({.at = {8, 140}, .anchor = {0, 0}},
                               Size{std::min(342.f, size.w / 2 - BESIDE_HEROES), 108});
    showControls();
    showFooter();
    showCancel();
    listenToModel();
    model_->sendEnterExploreReq();
    model_->queryPoints();
    model_->rankReq();
    if (back_.outcome == ExploreReturn::Won)
        delay(.3, [] { toast(TEXT_WON); });
    // Later, because dialogs open on the top screen, and this one isn't there yet.
    if (back_.rankings.rank_type)
        delay(0, [shown = back_.rankings] { openRankings(shown); });
}

void ExploreViewNew::listenToModel()
{
    auto& events = model_->events;
    listen(events, ExploreModel::ENTER_EXPLORE_SUCCESS, &ExploreViewNew::onBossesLoaded);
    listen(events, ExploreModel::EXPLORE_RESULT, &ExploreViewNew::onFound);
    listen(events, ExploreModel::EXPLORE_BOSS_INFO_CHANGE, &ExploreViewNew::refreshBosses);
    listen(events, ExploreModel::EXPLORE_SHARE_NTF, [this] {
        vz::playButtonSound(UI_EFFECT_MUSIC::UI_ENEMY);
        refreshBosses();
    });
    listen(events, ExploreModel::EXPLORE_AWARD_LIST_RES, [this] { prizeDot_->visible = model_->canClaim(); });
    listen(events, ExploreModel::EXPLORE_AWARD_GET_RES, [this](const Prizes& prizes) {
        prizeDot_->visible = model_->canClaim();
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(events, ExploreModel::RANK_RES, &ExploreViewNew::showBest);
    every(1, [this] { refreshBosses(); }); // no event tells when a boss's time is over
}

void ExploreViewNew::onFocus()
{
    header_->showEnterAction();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_ISLAND);
    showTeamFigures();
    if (stage_) {
        // The heroes in front of the boss may be others now. `showBoss` removes the old stage, so the boss is copied.
        Boss boss = stage_->boss();
        showBoss(boss);
    }
    constexpr int64_t GUIDE_EXPLORE = 20760; // a step of the tutorial, which points at this button
    app.guideModel->setCheckPoint(GUIDE_EXPLORE, go_, FUNCTION_EXPLORE_PALACE);
    delay(0, [] { app.guideModel->check(GUIDE_EXPLORE); }); // by then the screen is complete
}

// --- the picture

void ExploreViewNew::showLand()
{
    int z = -10;
    for (auto [layers, picture] : {std::pair(far_, "ui/bg_explore"), std::pair(near_, "ui/bg_explore_front")})
        for (int i = 0; i < 2; i++) {
            auto layer = add<vz::Sprite>({.at = center(), .z = z++}, picture);
            coverScale_ = std::max(1.f, size.w / std::max(1.f, layer->size.w));
            layer->scale = {coverScale_, coverScale_};
            layer->opacity = i == 0 ? 1.f : 0.f;
            layers[i] = layer;
        }
    showSnore();
}

/// The breath of the giant who sleeps in the picture.
void ExploreViewNew::showSnore()
{
    constexpr float BREATH = 110;
    auto snore =
        add<vz::Sprite>({.at = {std::min(size.w / 2 + 440, size.w - BREATH / 2), 496}, .z = -2}, "ui/fx_buff_sleep_1");
    snore->size = {BREATH, BREATH};
    snore->every(.7, [snore, breath = 1]() mutable {
        constexpr int PICTURES = 3;
        breath = breath % PICTURES + 1;
        snore->show(fmt::format("ui/fx_buff_sleep_{}", breath));
        snore->size = {BREATH, BREATH};
    });
}

void ExploreViewNew::showTeamFigures()
{
    if (company_)
        company_->remove();
    company_ = add<Node>({.anchor = {0, 0}, .z = -1}, size);
    float middle = size.w / 2;
    const Stand stands[] = {{.at = {middle + 184, 118}, .zoom = 1.2f, .looksLeft = true},
                            {.at = {middle - 160, 132}, .zoom = 1.1f},
                            {.at = {middle + 320, 140}, .zoom = 1.02f, .looksLeft = true}};
    team_ = showTeam(*company_, stands);
}

void ExploreViewNew::showLevel()
{
    constexpr float OPACITY = .85f;
    auto ground = kit::field(*hud_, {.at = {139, 608}}, {262, 44}, OPACITY);
    auto level = kit::label(*ground, {.at = {14, 22}, .anchor = {0, .5f}}, "", style::LABEL.sized(20));
    auto bar = kit::bar(*ground, {.at = {164, 22}}, kit::Bar::Experience, {172, 22});
    auto experience = kit::label(*bar, {.at = bar->center(), .z = 3}, "", style::LABEL.sized(16));
    auto refresh = [=] {
        auto& role = *app.roleModel;
        auto row = app.configUtils->getPlayerInfo(role.getRoleLevel());
        int64_t needed = std::max<int64_t>(1, row ? row->need_exp() : 1);
        level->setText(text(WORD_LV_OF, {role.getRoleLevel()}));
        bar->setPercent(100 * static_cast<float>(role.getRoleExp()) / static_cast<float>(needed));
        experience->setText(fmt::format("{}/{}", role.getRoleExp(), needed));
    };
    refresh();
    hud_->listen(app.events, PLAYER_INFO_CHANGED, [this, refresh] {
        refresh();
        if (!ExploreModel::canAutoExplore()) // developers can lower their level and VIP level
            isAuto_ = false;
    });
}

/// The three best players of the day.
void ExploreViewNew::showBest()
{
    constexpr Size ROW{206, 76};
    constexpr int64_t FINEST = 6; // quality of the best one's frame
    best_->removeChildren();
    float y = 536;
    int64_t rank = 1;
    for (auto& who : model_->getRankList()) {
        auto button = best_->add<vz::Button>({.at = {109, y}}, vz::Button::Options{.picture = "", .size = ROW});
        button->onClick = [] { openRankings({.rank_type = RANKING_EXPLORE_SCORE}); };
        auto& face = *button->face();
        kit::row(face, {.at = ROW.center()}, ROW, kit::Row::Blue);
        showRank(face, {.at = {25, 38}, .z = 1}, rank, 46);
        face.add<PlayerHeadIcon>(
                {.at = {70, 38}, .anchor = {.5f, .5f}, .z = 1},
                PlayerHeadIcon::Data{.avatar = who.avatar, .frame = who.frame, .quality = FINEST + 1 - rank}, 58.f)
            ->touchable = false;
        kit::label(face, {.at = {106, 50}, .anchor = {0, .5f}, .z = 1}, who.name, style::LABEL.sized(17))
            ->shrinkTo(92, 11);
        kit::label(face, {.at = {106, 24}, .anchor = {0, .5f}, .z = 1}, std::to_string(who.score),
                   style::LABEL.colored(GOLD))
            ->shrinkTo(92, 11);
        rank++;
        y -= 82;
    }
}

void ExploreViewNew::showControls()
{
    controls_ = hud_->add<Node>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, Size{240, 400});
    float middle = 120;
    controls_->add<vz::Sprite>({.at = {middle, 304}, .z = -1}, "ui/glow_soft_gold")->size = {290, 290};
    auto map = controls_->add<vz::Button>({.at = {middle, 304}},
                                          vz::Button::Options{.picture = "ui/round", .size = {164, 164}});
    map->face()->add<vz::Sprite>({.at = map->center()}, "ui/func_explore")->size = {112, 112};
    map->onClick = [this] { explore(); };
    map->run(vz::forever(
        vz::seq(vz::scaleTo(1.05f, .5f, vz::Ease::SineInOut), vz::scaleTo(.96f, .5f, vz::Ease::SineInOut))));
    go_ = kit::button(
        *controls_, {.at = {middle, 224}, .z = 1}, text(WORD_EXPLORE), kit::ButtonKind::Yellow, [this] { explore(); },
        200);
    constexpr float OPACITY = .7f;
    auto cost = kit::field(*controls_, {.at = {middle, 173}}, {168, 30}, OPACITY);
    kit::label(*cost, {.at = {62, 15}}, text(TEXT_COST), style::LABEL.sized(17));
    kit::price(*cost, {.at = {112, 15}}, displayInfo(ITEM_VITALITY_ENTRY).picture, "1", style::LABEL.sized(17));
    auto_ = kit::row(*controls_, {.at = {middle, 129}}, {192, 52}, kit::Row::Blue);
    showAuto();
}

void ExploreViewNew::showAuto()
{
    auto_->removeChildren();
    kit::check(
        *auto_, {.at = {20, 26}}, text(TEXT_AUTO), isAuto_,
        [this](bool wants) {
            if (!wants || ExploreModel::canAutoExplore())
                return setAuto(wants);
            toast(vz::format(text(TEXT_NO_AUTO), setting("EXPLORE_AUTO_LEVEL"), firstVipWith(EXPLORE_AUTO_VIP_ENTRY)));
            setAuto(false); // takes the tick away
        },
        style::LABEL.sized(20));
}

void ExploreViewNew::setAuto(bool isAuto)
{
    isAuto_ = isAuto;
    vz::Storage::get().setItem(AUTO_KEY, isAuto);
    delay(0, [this] { showAuto(); }); // after the tap, since it replaces the box that was tapped
}

void ExploreViewNew::showFooter()
{
    auto bar = addFooterRow(
        *hud_->add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 78}));
    bar->add<BonusTime>({.at = {12, 6}, .anchor = {0, 0}}, EXPLORE_HALF_TIME);
    bar->add<BonusTime>({.at = {212, 6}, .anchor = {0, 0}}, EXPLORE_DOUBLE_SCORE_TIME);
    struct
    {
        const char* picture;
        int64_t name;
        std::function<void()> click;
    } shortcuts[] = {{"ui/func_hero", WORD_HEROES, [] { app.scene->pushView(NEW_HERO_LIST_VIEW); }},
                     {"ui/func_rules", WORD_RULES,
                      [] {
                          vz::make<RulePanel>(text(WORD_RULES), text(WORD_EXPLORE_RULES), Size{620, 520})->open();
                      }},
                     {"ui/func_rank", WORD_LEADERBOARD, [] { openRankings({.rank_type = RANKING_EXPLORE_SCORE}); }},
                     {"ui/func_gift", WORD_POINT_PRIZES, [this] { vz::make<PrizesDialog>(*model_)->open(this); }}};
    float x = bar->size.w - 636;
    for (auto& shortcut : shortcuts) {
        auto button = bar->add<vz::Button>({.at = {x, 46}}, vz::Button::Options{.picture = "", .size = {84, 88}});
        button->onClick = shortcut.click;
        button->face()->add<vz::Sprite>({.at = {42, 54}}, shortcut.picture)->size = {58, 58};
        kit::label(*button->face(), {.at = {42, 12}, .z = 1}, text(shortcut.name), style::LABEL);
        if (shortcut.name == WORD_POINT_PRIZES)
            prizeDot_ = kit::dot(*button);
        x += 104;
    }
    prizeDot_->visible = false;
    showBossButton();
}

void ExploreViewNew::showBossButton()
{
    bossButton_ = hud_->add<vz::Button>({.at = {size.w - 96, 80}, .z = 2},
                                        vz::Button::Options{.picture = "ui/round", .size = {144, 144}});
    bossButton_->onClick = [this] { model_->getBossList().empty() ? toast(TEXT_NOBODY) : showList(); };
    auto& face = *bossButton_->face();
    bossHead_ = face.add<vz::Sprite>({.at = {72, 78}}, "");
    auto ribbon = face.add<vz::NinePatch>({.at = {72, 14}, .z = 1}, "ui/title", Size{270, 62});
    ribbon->scale = {.64f, .64f};
    kit::label(*ribbon, {.at = ribbon->center() + Vec2{0, 2}}, text(TEXT_BOSSES), style::TITLE.sized(32));
    bossDot_ = face.add<vz::Sprite>({.at = {124, 128}, .z = 2}, "ui/dot");
    bossDot_->size = {38, 38};
    bossCount_ = kit::label(*bossDot_, {.at = bossDot_->center()}, "", style::LABEL.sized(20));
    refreshBosses();
}

/// The boss that was found last, of those that can still be fought; null if there is none.
static const Boss* newestAlive(const std::vector<Boss>& bosses)
{
    const Boss* newest = nullptr;
    for (auto& boss : bosses)
        if (ExploreModel::isAlive(boss) && (!newest || boss.boss_create_time() >= newest->boss_create_time()))
            newest = &boss;
    return newest;
}

void ExploreViewNew::refreshBosses()
{
    size_t alive = model_->getBossListCount();
    auto newest = newestAlive(model_->getBossList());
    // While no boss is alive, the button shows the head of the first kind in grey.
    auto row = app.configUtils->getExploreEventInfo(newest ? newest->boss_entry() : 1);
    auto picture = fmt::format("image/configImage/explore/bosshead/{}", row ? row->image_id() : 1);
    if (bossHead_->path() != picture) {
        bossHead_->show(picture);
        auto drawn = bossHead_->pictureSize();
        float zoom = 100 / std::max({1.f, drawn.w, drawn.h});
        bossHead_->size = {drawn.w * zoom, drawn.h * zoom};
    }
    bossHead_->gray = alive == 0;
    bossDot_->visible = alive > 0;
    bossCount_->setText(std::to_string(alive));
}

/// During automatic exploration, a touch anywhere ends it.
void ExploreViewNew::showCancel()
{
    cancel_ = add<Node>({.anchor = {0, 0}, .z = 1000}, size);
    cancel_->touchable = true;
    cancel_->onTouch = [this](auto&) { return isCancelled_ = true; };
    hint_ = kit::label(*cancel_, {.at = {size.w / 2, 26}}, text(TEXT_TOUCH_TO_STOP), style::LABEL.sized(22));
    hint_->run(vz::forever(vz::seq(vz::fadeIn(1), vz::fadeTo(.7f, 1))));
    cancel_->visible = false;
}

// --- a step

/// Begins a step. If many bosses are waiting, the player is asked first whether to go on.
void ExploreViewNew::explore()
{
    if (isExploring_)
        return;
    vz::Ref<ExploreViewNew> self(this); // when the player answers, this screen may have been closed
    auto go = [self] {
        if (self)
            self->startStep();
    };
    auto stay = [self] {
        if (self)
            self->endStep();
    };
    remindOfBosses(*model_, go, stay);
}

void ExploreViewNew::startStep()
{
    isCancelled_ = false;
    if (app.roleModel->getVitality() < 1)
        return app.scene->openPanel(
            BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY, .closeHandle = [self = vz::Ref<ExploreViewNew>(this)] {
                                    if (self)
                                        self->endStep();
                                }});
    isExploring_ = true;
    hud_->visible = false;
    model_->sendExploreReq();
}

/// Shows everything again that was hidden during a step.
void ExploreViewNew::endStep()
{
    isExploring_ = false;
    cancel_->visible = false;
    hud_->visible = controls_->visible = true;
    refreshBosses();
}

/// The server has refused the step, or the connection was lost before it replied. In that case the heroes may have
/// found a boss all the same, so the bosses are loaded again.
void ExploreViewNew::onStepFailed()
{
    setAuto(false);
    model_->sendEnterExploreReq();
    endStep();
}

/// The heroes walk, then find a bag or a boss.
void ExploreViewNew::onFound(const msg::ExploreBossRes& found)
{
    auto row = app.configUtils->getExploreEventInfo(found.entry());
    if (!row) // an empty reply: the step has failed
        return onStepFailed();
    cancel_->visible = hint_->visible = isAuto_;
    walk([this, found, isBoss = row->class_() == EXPLORE_BOSS] {
        hint_->visible = false;
        if (!isBoss)
            return showBag(prizesOf(found.award()));
        cancel_->visible = false;
        vz::playButtonSound(UI_EFFECT_MUSIC::UI_ENEMY);
        showBoss(found.boss());
        stage_->playEntrance();
    });
}

void ExploreViewNew::resetLand()
{
    for (auto layers : {far_, near_})
        for (int i = 0; i < 2; i++) {
            layers[i]->stopActions();
            layers[i]->position = center();
            layers[i]->scale = {coverScale_, coverScale_};
            layers[i]->opacity = i == 0 ? 1.f : 0.f;
        }
}

/// The heroes walk on the spot while the picture is enlarged with each step. Then its second copy, in the original
/// size, fades in over it.
void ExploreViewNew::walk(std::function<void()> then)
{
    constexpr float STEPS = 4;
    resetLand();
    for (auto role : team_)
        role->playAction("move");
    for (float step = 1; step <= STEPS; step++)
        delay(WALK_STEP * (step - 1), [this, step] { enlargeLand(step); });
    delay(WALK_STEP * (STEPS - 1) + .1, [this] { fadeToNextLand(); });
    delay(WALK_STEP * STEPS, [this, then = std::move(then)] {
        for (auto role : team_)
            role->playAction("idle");
        then();
    });
}

/// Enlarges the picture as it looks after so many steps, the near layer more than the far one. Both bob up and down.
void ExploreViewNew::enlargeLand(float step)
{
    constexpr float NEAR = .044f, FAR = .015f, HALF = WALK_STEP / 2;
    near_[0]->run(
        vz::spawn(vz::scaleTo(coverScale_ * (1 + NEAR * step), WALK_STEP),
                  vz::seq(vz::moveBy({0, 5}, HALF, vz::Ease::SineOut), vz::moveBy({0, -8}, HALF, vz::Ease::SineIn))));
    far_[0]->run(
        vz::spawn(vz::scaleTo(coverScale_ * (1 + FAR * step), WALK_STEP),
                  vz::seq(vz::moveBy({0, 3}, HALF, vz::Ease::SineIn), vz::moveBy({0, -2}, HALF, vz::Ease::SineOut))));
}

void ExploreViewNew::fadeToNextLand()
{
    for (auto layers : {far_, near_}) {
        layers[0]->run(vz::fadeOut(2 * WALK_STEP));
        layers[1]->opacity = .64f;
        layers[1]->run(vz::fadeIn(.6f));
    }
}

void ExploreViewNew::showBag(const Prizes& prizes)
{
    constexpr float HOP = .5f;
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_TRESURE);
    auto mask = add({.z = 20}, createMaskPanel());
    showExperience();
    auto shadow =
        mask->add<vz::Sprite>({.at = center() - Vec2{0, 110}, .scale = .1f}, "image/common/other/shadow_1.png");
    shadow->run(vz::scaleTo(1.4f, HOP));
    auto bag =
        mask->add<vz::Sprite>({.at = center() - Vec2{0, 30}, .z = 1, .scale = .1f}, "image/common/other/bu_dai.png");
    bag->opacity = 0;
    bag->run(vz::spawn(vz::fadeIn(HOP), vz::scaleTo(1, HOP),
                       vz::seq(vz::moveTo(center() + Vec2{0, 60}, .2f, vz::Ease::SineIn),
                               vz::moveTo(center() - Vec2{0, 50}, .3f, vz::Ease::SineOut))));
    mask->delay(HOP + .1f, [this, mask, shadow, bag, prizes] {
        shadow->remove();
        bag->remove();
        open(*mask, prizes);
    });
}

/// Says for a moment how much experience the player gets for each point of vitality, which is what a step costs.
void ExploreViewNew::showExperience()
{
    int64_t experiencePerVitality = setting("POWER_EXP_RATE");
    auto label = kit::label(*this, {.at = {size.w / 2 + 230, size.h / 2 + 40}, .z = 21},
                            text(TEXT_EXPERIENCE, {experiencePerVitality}), style::LABEL.sized(22).colored(GOOD));
    label->opacity = 0;
    label->run(vz::seq(vz::fadeIn(.5f), vz::wait(.4f), vz::fadeOut(.3f),
                       vz::call([] { vz::playButtonSound(UI_EFFECT_MUSIC::UI_ISLAND); }), vz::removeSelf()));
}

/// The prizes come out of the bag, one after the other.
void ExploreViewNew::open(vz::Node& mask, const Prizes& prizes)
{
    constexpr float APART = .2f, SHOWN = 1.2f;
    float wait = .1f;
    int z = 1;
    for (auto& prize : prizes) {
        auto icon =
            mask.add({.at = center() - Vec2{0, 50}, .anchor = {.5f, .5f}, .z = z++, .scale = 0}, itemOf(prize, 110));
        auto name = kit::label(*icon, {.at = {55, -18}}, displayInfo(prize).name, style::LABEL.sized(20));
        name->visible = false;
        icon->run(vz::seq(vz::wait(wait), vz::scaleTo(1, APART, vz::Ease::SineIn), vz::call([icon, name] {
                              name->visible = true;
                              icon->add<vz::Effect>({.at = icon->center(), .z = 9, .scale = 2},
                                                    "effects/effect_ui_skill_up9/skeleton")
                                  ->playAndRemove();
                          })));
        wait += APART;
    }
    delay(SHOWN, [this, &mask] {
        mask.remove();
        finishStep();
    });
}

/// With automatic exploration the next step follows, unless the player has touched the screen.
void ExploreViewNew::finishStep()
{
    isExploring_ = false;
    if (isAuto_ && !isCancelled_)
        return explore();
    if (isAuto_)
        setAuto(false);
    endStep();
}

// --- bosses

/// After a fight, brings the player back to where he began it: to the list of bosses, or to the boss if it has won.
void ExploreViewNew::onBossesLoaded()
{
    refreshBosses();
    auto back = std::exchange(back_, {}); // only once: after midnight the bosses are loaded again
    if (back.outcome == ExploreReturn::NoFight)
        return;
    if (back.isFromList && !model_->getBossList().empty())
        showList();
    auto boss = model_->getBossDataById(back.boss_id, back.boss_level);
    if (back.outcome == ExploreReturn::Won || !boss) // it is beaten, or gone
        return;
    if (!back.isFromList)
        showBoss(*boss);
    offerToShare(model_, back, *boss);
}

void ExploreViewNew::showBoss(const Boss& boss)
{
    if (stage_)
        stage_->remove();
    hud_->visible = false;
    stage_ = add<BossStage>({.anchor = {0, 0}, .z = 15}, *model_, boss);
    stage_->onBack = [this] { leaveBoss(); };
}

void ExploreViewNew::leaveBoss()
{
    Boss boss = stage_->boss();
    std::exchange(stage_, nullptr)->remove();
    endStep();
    if (auto now = model_->getBossDataById(boss.boss_id(), boss.boss_level()); now && ExploreModel::isAlive(*now))
        flyToBossButton(boss);
}

/// The boss's head appears in the middle, then flies to the button where the player finds the boss again. Until it has
/// arrived, the screen takes no taps.
void ExploreViewNew::flyToBossButton(const Boss& boss)
{
    auto row = app.configUtils->getExploreEventInfo(boss.boss_entry());
    controls_->visible = false;
    enableTouch(false);
    auto frame = add<Node>({.at = center(), .anchor = {.5f, .5f}, .z = 30}, Size{110, 110});
    kit::framedIcon(*frame, fmt::format("image/configImage/explore/bosshead/{}", row ? row->image_id() : 1),
                    bossDetailsOf(boss).quality);
    frame->opacity = 0;
    Vec2 to = bossButton_->position, lifted = center() + Vec2{0, 20};
    frame->run(vz::seq(
        vz::wait(.5f), vz::spawn(vz::fadeIn(.2f), vz::moveBy({0, 20}, .2f)), vz::wait(.3f),
        vz::spawn(vz::scaleTo(.5f, .3f), vz::fadeTo(.3f, .3f), vz::curveTo(lifted, lifted + Vec2{50, 80}, to, .3f)),
        vz::call([this] {
            vz::playButtonSound(UI_EFFECT_MUSIC::UI_HERO01);
            bossButton_->run(vz::seq(vz::scaleTo(.9f, .1f), vz::scaleTo(1, .3f, vz::Ease::BounceOut)));
            controls_->visible = true;
            enableTouch(true);
        }),
        vz::removeSelf()));
}

void ExploreViewNew::showList()
{
    if (list_)
        return;
    hud_->visible = false;
    list_ = add<BossList>({.anchor = {0, 0}, .z = 15}, *model_);
    list_->onBack = [this] {
        std::exchange(list_, nullptr)->remove();
        endStep();
    };
}

}
