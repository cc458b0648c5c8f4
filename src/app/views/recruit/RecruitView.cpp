#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guide.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/purchases.h"
#include "app/views/recruit/DrawView.h"
#include "app/views/recruit/RecruitItem.h"
#include "app/views/recruit/addDrawButton.h"
#include "table/functions.pb.h"
#include "vz/Effect.h"
#include "vz/Stage.h"

namespace recruit {

using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_COMMON = 2549,
    TEXT_DIAMOND,
    TEXT_MYSTERY_LOCKED = 2560,
    TEXT_GIFT = 2743,
    TEXT_REST = 2744,
    TEXT_WORTH = 990043,
    TEXT_RULES_BODY = 9504508,
};

enum GuideStep {
    GUIDE_COMMON = 1002,
    GUIDE_ONE,
    GUIDE_BACK,
    GUIDE_DIAMOND = 10100,
    GUIDE_ONE_DIAMOND = 10110,
    GUIDE_BACK_DIAMOND = 10120,
};

constexpr int COMMON = 1, DIAMOND = 2, MYSTERY = 3; // class types; there is no card for mysteries yet
const RecruitPoolRow POOLS[]{{COMMON, RecruitModel::COMMON, TEXT_COMMON, 4},
                             {DIAMOND, RecruitModel::DIAMOND, TEXT_DIAMOND, 6}};

constexpr float HEIGHT = 350; // of the cards' middle

}

/// The screen for calling heroes: the pools as cards; the unfolded one has buttons for draws.
class RecruitView : public DrawView
{
public:
    explicit RecruitView(int selection) : curSelect_(selection) {}
    void build() override;
    double onLoseFocus() override;

protected:
    void showContent(bool isShown) override;
    void onPrizesShown(RecruitRewardsPanel& prizes) override;

private:
    void checkMysteryLevel();
    void createHeader();
    void createRecruit();
    void onCardsArrived();
    Vec2 placeOf(const RecruitItem& card) const;
    RecruitItem* card(int classType) const;

    void foldOrUnfold(const RecruitItemClick& click);
    void unfold(RecruitItem& chosen);
    void onUnfolded();
    void fold();

    void createButtons();
    vz::Button* createButton(bool ten);
    void showGift();
    void showRest();
    bool costJudgeByEntry(int64_t pool, bool ten) const;
    void draw(int64_t pool, bool ten);

    void showResult(const GachaShowData& result);

    int curSelect_;        // the pool that is unfolded at the start; 0: none
    int curClassType_ = 0; // the unfolded pool
    bool isUnfolded_ = false;
    std::shared_ptr<RecruitModel> model_;
    PublicPanel* header_ = nullptr;
    vz::Node* foldArea_ = nullptr; // takes taps beside the unfolded pool, which fold it
    vz::Node* pools_ = nullptr;
    vz::Node* buttons_ = nullptr;
};

static const vz::RegisterScreen<RecruitView> registration{RECRUIT_VIEW};
static const Door door{FUNCTION_CARD, RECRUIT_VIEW};

void RecruitView::build()
{
    DrawView::build();
    checkMysteryLevel();
    model_ = std::make_shared<RecruitModel>();
    showBg("image/common/bg/recruit.png");
    for (float x : {.2f, .5f, .8f})
        add<vz::Effect>({.at = {size.w * x, size.h / 2}, .z = -1, .scale = 1.6f}, "particle/sea")
            ->play("effect", vz::LOOPS);

    foldArea_ = add<vz::ColorRect>({.anchor = {0, 0}}, size, vz::Color(0x0c0a28, 90));
    foldArea_->touchable = true;
    foldArea_->visible = false;
    foldArea_->onTouch = [this](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended)
            fold();
        return true;
    };
    pools_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    buttons_ = pools_->add<Node>({.anchor = {0, 0}, .z = 2}, size);
    rulesButton(*pools_, {.at = {41, 42}, .z = 3}, WORD_EXPLANATION, TEXT_RULES_BODY);
    createHeader();

    listen(app.events, RECRUIT_ITEM_CLICKED, &RecruitView::foldOrUnfold);
    listen(app.events, CHANGE_GACHA_DATA, &RecruitView::createButtons);
    listen(app.events, ITEM_INFO_CHANGED, &RecruitView::createButtons);
    listen(app.events, GACHA_RES_OVER, &RecruitView::showResult);
    createRecruit();
    model_->QueryGachaReq();
}

/// The pool of mysteries needs a VIP level; with a lower one, no pool is unfolded. Nothing leads to that pool.
void RecruitView::checkMysteryLevel()
{
    int64_t needed = app.configUtils->getMysteryLimitedVip();
    bool isLocked = app.role().getVip() < needed;
    if (curSelect_ != MYSTERY || !isLocked)
        return;
    curSelect_ = 0;
    toast(text(TEXT_MYSTERY_LOCKED, {needed}));
}

void RecruitView::createHeader()
{
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = functionName(FUNCTION_CARD),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_TAVERN_NORMAL_TICKET, ITEM_TAVERN_DIAMONT_TICKET}}));
    // Going back first folds the unfolded pool.
    header_->backPreCall = [this] {
        bool leaves = !isUnfolded_;
        fold();
        return leaves;
    };
    header_->showEnterAction();
}

double RecruitView::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_CARD);
    return DrawView::onLoseFocus();
}

// --- the cards

Vec2 RecruitView::placeOf(const RecruitItem& card) const
{
    constexpr float BESIDE = 220;
    return {size.w / 2 + (card.row().classType == COMMON ? -BESIDE : BESIDE), size.h / 2 - 16};
}

/// The card of a pool; null if the pool has none.
RecruitItem* RecruitView::card(int classType) const
{
    for (auto& node : pools_->children()) // among them are also the buttons
        if (auto card = dynamic_cast<RecruitItem*>(node.get()); card && card->row().classType == classType)
            return card;
    return nullptr;
}

/// The cards come out of the gate. Touches are ignored until they have arrived.
void RecruitView::createRecruit()
{
    enableTouch(false);
    for (auto& row : POOLS) {
        auto card = pools_->add<RecruitItem>({.at = {size.w / 2, size.h / 2 + 150}, .z = 1, .scale = 0}, row, model_);
        bool isLast = &row == std::end(POOLS) - 1;
        card->run(seq(vz::wait(.2f),
                      spawn(vz::moveTo(placeOf(*card), .2f, vz::Ease::SineIn), vz::scaleTo(1, .2f, vz::Ease::SineIn)),
                      vz::call([this, isLast] {
                          if (isLast)
                              onCardsArrived();
                      })));
    }
}

/// Now the cards take taps. The tutorial points at one of them if the step for it is due, and the card with which the
/// screen was opened unfolds.
void RecruitView::onCardsArrived()
{
    enableTouch(true);
    for (auto [step, pool] : {std::pair(GUIDE_DIAMOND, DIAMOND), {GUIDE_COMMON, COMMON}}) {
        auto tap = [pool = pool] { app.events.dispatch(RECRUIT_ITEM_CLICKED, {.classType = pool, .status = false}); };
        app.guideModel->setCheckPoint(step, card(pool), FUNCTION_CARD, tap);
        app.guideModel->check(step); // points at the card, if the step is due
    }
    if (int selection = std::exchange(curSelect_, 0))
        app.events.dispatch(RECRUIT_ITEM_CLICKED, {.classType = selection, .status = false});
}

/// A tap on a card shows its pool's heroes and draws. A tap on a card that shows them already hides them again.
void RecruitView::foldOrUnfold(const RecruitItemClick& click)
{
    auto chosen = card(click.classType);
    if (!chosen)
        return;
    bool wasUnfolded = click.status;
    wasUnfolded ? fold() : unfold(*chosen);
}

/// The chosen card unfolds to its right, and both parts together stand in the middle of the screen. The other card
/// leaves the screen on its own side.
void RecruitView::unfold(RecruitItem& chosen)
{
    constexpr float WHOLE = 1010; // width of a card with its unfolded part
    constexpr float LEFT = 317;   // from the middle of the whole to the middle of the card
    float fits = std::min(1.f, size.w / WHOLE);
    constexpr float FAR = 920, HALF_CARD = 220;
    float outside = std::max(FAR, size.w / 2 + HALF_CARD); // from the middle of the screen; more on very wide ones
    curClassType_ = chosen.row().classType;
    isUnfolded_ = true;
    for (auto& row : POOLS) {
        auto& each = *card(row.classType);
        if (&each == &chosen)
            each.moveToPosition({size.w / 2 - LEFT * fits, HEIGHT}, [this] { onUnfolded(); });
        else
            each.moveToPosition({size.w / 2 + (row.classType == COMMON ? -outside : outside), HEIGHT});
        each.scale = {fits, fits};
        each.unfoldAction(&each == &chosen);
    }
}

/// The unfolded card has reached its place: the buttons for draws appear, and the tutorial points at one of them.
void RecruitView::onUnfolded()
{
    if (!isUnfolded_) // folded again while the card was moving
        return;
    foldArea_->visible = true;
    createButtons();
    buttons_->opacity = 0;
    buttons_->run(seq(vz::fadeIn(.2f), vz::call([] {
                          app.guideModel->check(GUIDE_ONE_DIAMOND);
                          app.guideModel->check(GUIDE_ONE);
                      })));
}

void RecruitView::fold()
{
    isUnfolded_ = false;
    foldArea_->visible = false;
    buttons_->removeChildren();
    for (auto& row : POOLS) {
        card(row.classType)->moveToPosition(placeOf(*card(row.classType)));
        card(row.classType)->scale = {1, 1};
        card(row.classType)->unfoldAction(false);
    }
}

// --- the draws of the unfolded pool

void RecruitView::createButtons()
{
    buttons_->removeChildren();
    if (!isUnfolded_ || !model_->getGachaDataByEntry(card(curClassType_)->row().entry))
        return;
    auto one = createButton(/*ten=*/false);
    createButton(/*ten=*/true);
    for (int step : {GUIDE_ONE_DIAMOND, GUIDE_ONE})
        app.guideModel->setCheckPoint(step, one, FUNCTION_CARD);
    if (curClassType_ == DIAMOND) { // only its draws give a present, and are limited to so many a day
        showGift();
        showRest();
    }
}

vz::Button* RecruitView::createButton(bool ten)
{
    int64_t pool = card(curClassType_)->row().entry;
    auto [item, amount] = model_->getCostInfoByEntry(pool, ten);
    auto button = addDrawButton(*buttons_, {.title = text(ten ? WORD_DRAW_TEN : WORD_DRAW_ONE),
                                            .isTen = ten,
                                            .isFree = !ten && model_->isFree(pool),
                                            .item = item,
                                            .amount = amount,
                                            .draw = [this, pool, ten] { draw(pool, ten); }});
    // The tag says that ten draws together are cheaper than ten single ones. With a ticket in hand they aren't.
    bool oneCostsDiamonds = model_->getCostInfoByEntry(pool, /*ten=*/false).item == ITEM_DIAMOND_ENTRY;
    if (ten && oneCostsDiamonds)
        kit::tag(*button, {.at = {button->size.w - 8, button->size.h - 2}, .z = 5}, text(TEXT_WORTH));
    return button;
}

/// Shows the present that comes with every draw for diamonds.
void RecruitView::showGift()
{
    auto gifts = prizesOf(app.configUtils->getVariable("CALL_GIVEBACK_ITEM"));
    if (gifts.empty())
        return;
    auto gift = displayInfo(gifts.front());
    // The text ends with places for a colour and the item's name. They stay empty: the name has its own label.
    const TextArguments NO_COLOUR_NO_NAME{"", ""};
    auto lead = kit::label(*buttons_, {.at = {size.w / 2 - 112, HEIGHT + 190}, .anchor = {0, .5f}},
                           text(TEXT_GIFT, NO_COLOUR_NO_NAME), style::LABEL.sized(20));
    kit::label(*buttons_, {.at = lead->position + Vec2{lead->size.w + 6, 0}, .anchor = {0, .5f}}, gift.name,
               style::LABEL.sized(20).colored(style::quality(static_cast<int>(gift.quality))));
}

/// How many draws for diamonds are left today.
void RecruitView::showRest()
{
    int64_t allowed = app.role().getVipTimes(VIP_DIAMOND_DRAWS);
    int64_t rest = std::max<int64_t>(0, allowed - model_->getGachaDataByEntry(RecruitModel::DIAMOND)->dmd_num());
    kit::label(*buttons_, {.at = {size.w / 2, 16}}, text(TEXT_REST, {fmt::format("{}/{}", rest, allowed)}),
               style::LABEL.sized(17).colored(vz::Color(0xd4deff)));
}

/// Whether the player can pay. If not, shows where to get more.
bool RecruitView::costJudgeByEntry(int64_t pool, bool ten) const
{
    auto [item, amount] = model_->getCostInfoByEntry(pool, ten);
    if (item == ITEM_DIAMOND_ENTRY)
        return diamondEnoughJudge(amount);
    if (app.role().getItemNum(item) >= amount)
        return true;
    app.scene->openPanel(GAIN_RESOURCE_PANEL, item, amount);
    return false;
}

void RecruitView::draw(int64_t pool, bool ten)
{
    bool isFree = !ten && model_->isFree(pool);
    if (!isFree && !costJudgeByEntry(pool, ten))
        return;
    model_->GachaReq(pool, ten);
    vz::playButtonSound(curClassType_ == MYSTERY ? UI_EFFECT_MUSIC::TAVERN_SUPREME : UI_EFFECT_MUSIC::TAVERN_SENIOR);
}

// --- results

void RecruitView::showResult(const GachaShowData& result)
{
    reveal(result, [this, pool = result.gachaEntry, ten = result.gachaTenFlag] {
        auto [item, amount] = model_->getCostInfoByEntry(pool, ten);
        return RepeatDraw{item, amount, [this, pool, ten] { draw(pool, ten); }};
    });
}

void RecruitView::showContent(bool isShown)
{
    pools_->visible = header_->visible = isShown;
    foldArea_->visible = isShown && isUnfolded_;
    if (isShown)
        createButtons(); // while they were hidden, the player may have bought a VIP level, which allows more draws
}

void RecruitView::onPrizesShown(RecruitRewardsPanel& prizes)
{
    const GuideModel::Click OWN_CLICK; // the button does what it always does
    auto subject = prizes.firstCard(); // the step's text doesn't cover it
    for (int step : {GUIDE_BACK, GUIDE_BACK_DIAMOND})
        app.guideModel->setCheckPoint(step, prizes.backBtn(), FUNCTION_CARD, OWN_CLICK, subject);
    prizes.listen(app.events, RECRUIT_REWARDS_PANEL_REWARDS_SHOW_OVER, [] {
        app.guideModel->check(GUIDE_BACK);
        app.guideModel->check(GUIDE_BACK_DIAMOND);
    });
}

}
