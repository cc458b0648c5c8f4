#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/explore.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/explore/BonusTime.h"
#include "app/views/explore/BossCard.h"
#include "app/views/explore/BossStage.h"
#include "app/views/explore/PrizesDialog.h"
#include "app/views/explore/openRankings.h"
#include "app/views/explore/questions.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/older/RulesWithPrizes.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Random.h"

using vz::Size;
using vz::Vec2;

namespace explore {

namespace {

enum More : int64_t {
    TEXT_POINTS = 3134,
    TEXT_DAMAGE = 3135,
    TEXT_SET_OUT = 3136,
    TEXT_GO = 3137,
    TEXT_QUIET = 3138,
    TEXT_FOUND_GOLD = 3149, // the first of three texts that say where the gold was
    TEXT_POINT_PRIZES = 48485,
    TEXT_DAMAGE_PRIZES = 48486,
};

void buySteps()
{
    app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::STEPS});
}

void showRules()
{
    auto part = [](int64_t title, const char* prizes) {
        return rankings::RulesWithPrizes::Part{text(title),
                                               rankings::PrizeTab::bandsOf(app.configUtils->getVariable(prizes))};
    };
    vz::make<rankings::RulesWithPrizes>(text(WORD_RULES), text(WORD_EXPLORE_RULES),
                                        std::vector{part(TEXT_POINT_PRIZES, "EXPLORE_PLAYER_RANK_PRIZE"),
                                                    part(TEXT_DAMAGE_PRIZES, "EXPLORE_DAMAGE_RANK_PRIZE")})
        ->open();
}

}

/// The older exploration screen: the found bosses hang in a row, and each step costs an action.
class ExploreView : public BaseView
{
public:
    explicit ExploreView(ExploreReturn back = {}) : back_(std::move(back)) {}
    void build() override;

private:
    void showHeader();
    void showFooter();
    void buildBossPage();
    vz::Ptr<vz::Node> bossCard(const Boss& boss);
    void buildExplorePage();
    void openBossPage();
    void openExplorePage();
    void fill();

    void explore();
    void onFound(const msg::ExploreBossRes& found);
    void showFound(const msg::ExploreBossRes& found);
    void showFoundPrizes(const Prizes& prizes);
    void showBoss(const Boss& boss);
    void onBossesLoaded();

    ExploreReturn back_;
    std::shared_ptr<ExploreModel> model_ = std::make_shared<ExploreModel>(/*isOlder=*/true); // fights return here
    vz::Sprite* landscape_ = nullptr;
    vz::Node *bossPage_ = nullptr, *explorePage_ = nullptr; // one of them is visible
    vz::GridView<Boss>* bosses_ = nullptr;
    vz::Label *noBossesLabel_ = nullptr, *totals_ = nullptr;
    vz::Sprite* prizeDot_ = nullptr;
    BossStage* stage_ = nullptr;
};

static const vz::RegisterScreen<ExploreView> registration{OLDER_EXPLORE_VIEW};
static const OlderScreen older{"秘境", [] { app.scene->pushView(OLDER_EXPLORE_VIEW); }};

void ExploreView::build()
{
    landscape_ = showBg("image/common/bg/explore.jpg");
    showHeader();
    bossPage_ = add<Node>({.anchor = {0, 0}}, size);
    explorePage_ = add<Node>({.anchor = {0, 0}}, size);
    showFooter();
    buildBossPage();
    buildExplorePage();
    openBossPage();

    auto& events = model_->events;
    listen(events, ExploreModel::ENTER_EXPLORE_SUCCESS, &ExploreView::onBossesLoaded);
    listen(events, ExploreModel::EXPLORE_RESULT, &ExploreView::onFound);
    listen(events, ExploreModel::EXPLORE_SHARE_NTF, &ExploreView::fill);
    listen(events, ExploreModel::EXPLORE_AWARD_LIST_RES, [this] { prizeDot_->visible = model_->canClaim(); });
    listen(events, ExploreModel::EXPLORE_AWARD_GET_RES, [this](const Prizes& prizes) {
        prizeDot_->visible = model_->canClaim();
        RewardsPanel::show(prizes);
    });
    model_->sendEnterExploreReq();
    model_->queryPoints();
    // On the next frame, when this screen is on the stack and the rankings can lie above it.
    if (back_.rankings.rank_type)
        delay(0, [shown = back_.rankings] { openRankings(shown, OLDER_EXPLORE_VIEW); });
}

void ExploreView::showHeader()
{
    auto header = add({.z = 5}, vz::make<PublicPanel>(PublicPanel::Options{
                                    .pageName = text(WORD_EXPLORE_REALM),
                                    .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_EXPLORE_ACTION}}));
    header->showEnterAction();  // it slides in
    constexpr size_t STEPS = 2; // place of ITEM_EXPLORE_ACTION among the resources
    header->getResWidgetByIndex(STEPS)->onAdd = buySteps;
    // The back button leads from the page for exploring to the bosses, and from there out of the screen.
    header->backPreCall = [this] {
        constexpr bool LEAVES = true, STAYS = false;
        if (bossPage_->visible)
            return LEAVES;
        openBossPage();
        return STAYS;
    };
}

void ExploreView::showFooter()
{
    auto footer = bossPage_->add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom",
                                                Size{size.w, 84});
    totals_ = kit::label(*footer, {.at = {24, 42}, .anchor = {0, .5f}}, "", style::LABEL.colored(GOLD));
    footer->add<BonusTime>({.at = {260, 8}, .anchor = {0, 0}}, EXPLORE_HALF_TIME);
    footer->add<BonusTime>({.at = {470, 8}, .anchor = {0, 0}}, EXPLORE_DOUBLE_SCORE_TIME);
    smallFooterButton(*footer, size.w - 280, "ui/func_rules", text(WORD_RULES), showRules);
    smallFooterButton(*footer, size.w - 170, "ui/func_rank", text(WORD_LEADERBOARD),
                      [] { openRankings({.rank_type = RANKING_EXPLORE_SCORE}, OLDER_EXPLORE_VIEW); });
    prizeDot_ = kit::dot(*smallFooterButton(*footer, size.w - 60, "ui/func_gift", text(WORD_POINT_PRIZES),
                                            [this] { vz::make<PrizesDialog>(*model_)->open(this); }));
    prizeDot_->visible = false;
}

void ExploreView::buildBossPage()
{
    constexpr float LEFT = 280;
    auto start = kit::card(*bossPage_, {.at = {LEFT / 2, 316}}, {236, 430});
    kit::label(*start, {.at = {118, 390}}, text(TEXT_SET_OUT), style::PAPER.sized(25));
    start->add<vz::Sprite>({.at = {118, 226}}, "ui/func_explore")->size = {170, 170};
    kit::button(*start, {.at = {118, 60}}, text(TEXT_GO), kit::ButtonKind::Yellow,
                [this] { app.role().getItemNum(ITEM_EXPLORE_ACTION) > 0 ? openExplorePage() : buySteps(); });
    noBossesLabel_ =
        kit::label(*bossPage_, {.at = {(size.w + LEFT) / 2, 316}}, text(TEXT_QUIET), style::LABEL.sized(24));
    bosses_ = bossPage_->add<vz::GridView<Boss>>({.at = {LEFT, 90}, .anchor = {0, 0}}, BossCard::row(size.w - LEFT),
                                                 [this](const Boss& boss, int) { return bossCard(boss); });
}

vz::Ptr<vz::Node> ExploreView::bossCard(const Boss& boss)
{
    auto card = vz::make<BossCard>(*model_, boss);
    if (!ExploreModel::isAlive(boss))
        return card;
    // While the list is open, others may beat the boss, or its time may run out. It then moves to the end.
    card->healthBar()->onBossOver = [this] { fill(); };
    kit::button(*card, {.at = {card->size.w / 2, 48}, .z = 3}, text(WORD_CHALLENGE), kit::ButtonKind::Small,
                [this, boss] { showBoss(boss); });
    return card;
}

void ExploreView::fill()
{
    bosses_->refill(model_->aliveFirst());
    noBossesLabel_->visible = bosses_->count() == 0;
}

void ExploreView::buildExplorePage()
{
    auto picture =
        explorePage_->add<vz::Button>({.at = center()}, vz::Button::Options{.picture = "image/common/btn/explore.png"});
    picture->onClick = [this] { explore(); };
    kit::button(*explorePage_, {.at = {size.w / 2, size.h / 2 - 200}}, text(WORD_EXPLORE), kit::ButtonKind::Yellow,
                [this] { explore(); });
    kit::price(*explorePage_, {.at = {size.w / 2, size.h / 2 - 256}}, displayInfo(ITEM_EXPLORE_ACTION).picture, "1",
               style::LABEL.sized(21));
}

void ExploreView::openExplorePage()
{
    explorePage_->visible = true;
    bossPage_->visible = false;
}

void ExploreView::openBossPage()
{
    explorePage_->visible = false;
    bossPage_->visible = true;
}

// --- a step

/// Takes a step. If many bosses are still waiting, the player is asked first whether to go on.
void ExploreView::explore()
{
    if (app.role().getItemNum(ITEM_EXPLORE_ACTION) < 1)
        return buySteps();
    auto go = [self = vz::Ref<ExploreView>(this)] {
        if (!self) // the question can outlast this screen
            return;
        self->enableTouch(false); // until onFound has shown what the player has found
        self->model_->sendExploreReq();
    };
    auto stay = [] {};
    remindOfBosses(*model_, go, stay);
}

/// Shows what the player has found, after a short walk: the landscape moves up and down three times and comes nearer.
void ExploreView::onFound(const msg::ExploreBossRes& found)
{
    constexpr float BOB = .34f, NEARER = .1f;
    constexpr int BOBS = 3;
    auto scale = landscape_->scale; // to put the landscape back after the walk
    auto place = landscape_->position;
    explorePage_->visible = false;
    for (int bob = 0; bob < BOBS; bob++)
        delay(BOB * static_cast<float>(bob), [this, scale, bob] {
            landscape_->run(vz::scaleTo(scale.x * (1 + NEARER * static_cast<float>(bob + 1)), BOB));
            landscape_->run(vz::seq(vz::moveBy({0, 20}, BOB / 2, vz::Ease::SineOut),
                                    vz::moveBy({0, -20}, BOB / 2, vz::Ease::SineIn)));
        });
    delay(BOB * BOBS, [this, scale, place, found] {
        landscape_->stopActions();
        landscape_->scale = scale;
        landscape_->position = place;
        enableTouch(true);
        showFound(found);
    });
}

void ExploreView::showFound(const msg::ExploreBossRes& found)
{
    auto row = app.configUtils->getExploreEventInfo(found.entry());
    if (!row)
        return openExplorePage();
    if (row->class_() != EXPLORE_BOSS)
        return showFoundPrizes(prizesOf(found.award()));
    fill();
    showBoss(found.boss());
    stage_->playEntrance();
}

void ExploreView::showFoundPrizes(const Prizes& prizes)
{
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_TRESURE);
    auto mask = add({.z = 20}, createMaskPanel(.75f));
    auto close = [this, mask = vz::Ref<vz::Node>(mask)] {
        if (mask)
            mask->remove();
        openExplorePage();
    };
    mask->onClick = [close](Vec2) { close(); };
    mask->add<vz::Effect>({.at = center() + Vec2{0, 60}}, "effects/effect_ts_light/skeleton")->playAndRemove();
    mask->add<vz::Effect>({.at = center() + Vec2{0, 30}, .z = 1}, "effects/effect_ts_budai/skeleton")->playAndRemove();
    mask->delay(.95, [this, mask, prizes, close] {
        mask->add<vz::Sprite>({.at = center() + Vec2{0, 50}, .z = 1}, "image/common/other/bu_dai.png")->scale = {2, 2};
        float x = size.w / 2 - 60 * static_cast<float>(prizes.size()) + 60;
        for (auto& prize : prizes)
            mask->add({.at = {std::exchange(x, x + 120), size.h / 2 - 90}, .anchor = {.5f, .5f}, .z = 2},
                      itemOf(prize));
        bool isGold = !prizes.empty() && prizes[0].refer() == ITEM_GOLD_ENTRY;
        if (isGold) {
            auto whereItWas = text(TEXT_FOUND_GOLD + vz::Random::get().between(0, 2));
            kit::label(*mask, {.at = center() - Vec2{0, 170}, .z = 2}, whereItWas, style::LABEL.sized(21));
        }
        kit::button(*mask, {.at = center() - Vec2{0, 230}, .z = 2}, text(WORD_OK), kit::ButtonKind::Yellow, close);
    });
}

// --- bosses

void ExploreView::showBoss(const Boss& boss)
{
    stage_ = add<BossStage>({.anchor = {0, 0}, .z = 15}, *model_, boss);
    stage_->onBack = [this] {
        std::exchange(stage_, nullptr)->remove();
        openBossPage();
    };
}

/// After a lost fight it shows the boss again, and offers to share it.
void ExploreView::onBossesLoaded()
{
    auto& stats = model_->stats();
    totals_->setText(fmt::format("{}{}\n{}{}", text(TEXT_POINTS), stats.total_points(), text(TEXT_DAMAGE),
                                 vz::numberSwitch(static_cast<double>(stats.damage_value()))));
    fill();
    playEntrance(*bosses_);
    auto back = std::exchange(back_, {});
    auto boss = model_->getBossDataById(back.boss_id, back.boss_level);
    if (back.outcome != ExploreReturn::Lost || !boss)
        return;
    showBoss(*boss);
    offerToShare(model_, back, *boss);
}

}
