#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/flip.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/amounts.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/common/stage.h"
#include "app/views/flip/RightCardsPanel.h"
#include "vz/Audio.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ALIKE = 8101,
    TEXT_TITLE = 48502,
    TEXT_RULE,
    TEXT_DOUBLE,
    TEXT_DARK,
    TEXT_PRIZES,
    TEXT_TICKETS,
    TEXT_REFRESHES,
    TEXT_DIAMONDS_SHORT,
    TEXT_ASK_REFRESH,
    TEXT_NO_REFRESH,
    TEXT_BUY_ONE,
    TEXT_NO_TICKET,
    TEXT_BUY,
    TEXT_FREE,
    TEXT_LIT,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0x8be07a}, RED{0xff8a86};
constexpr int64_t DEALER = 3141;

/// The card game's screen, with the dealer on her stage.
class FlipCardsView : public BaseView
{
public:
    void build() override;
    void onFocus() override { vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_FESTIVAL); }

private:
    void showPrizeWindow();
    void showFooter();
    void showBoard();
    void showPrizes();
    void showNumbers();
    void onCardTurned(const FlipCardsModel::Flip& flip);
    void buyNewCards();
    void askForTicket();
    void buyTickets();

    std::shared_ptr<FlipCardsModel> model_ = std::make_shared<FlipCardsModel>();
    Node *stage_ = nullptr, *prizes_ = nullptr;
    Role* dealer_ = nullptr;
    RightCardsPanel* cards_ = nullptr;
    vz::Sprite* box_ = nullptr;
    vz::Button* refresh_ = nullptr;
    vz::Label *double_ = nullptr, *time_ = nullptr;
    vz::Label *tickets_ = nullptr, *free_ = nullptr, *refreshes_ = nullptr;
};

const vz::RegisterScreen<FlipCardsView> registration{FLIP_CARDS_VIEW};
const Door door{FUNCTION_FLIP_CARDS, FLIP_CARDS_VIEW};

void FlipCardsView::build()
{
    showBg("ui/bg_flip");
    stage_ = addDesignNode(*this);
    stage_->add<vz::Sprite>({.at = {130, 260}}, "ui/glow_soft_gold")->size = {340, 480};
    stage_->add<vz::Sprite>({.at = {550, 329}}, "ui/flip_board");
    cards_ = stage_->add<RightCardsPanel>({.at = {549, 332}, .anchor = {.5f, .5f}, .z = 1}, model_);
    dealer_ = stage_->add<Role>({.at = {136, 92}}, DEALER, 1.9f);
    showPrizeWindow();
    showFooter();
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_DIAMOND_ENTRY}, .hideBg = true}));
    header->z = 2;
    header->showEnterAction();

    auto& events = model_->events; // the model has asked for the cards when it was made
    listen(events, FlipCardsModel::QUERY_CARDS_INFO_SUCESS, &FlipCardsView::showBoard);
    listen(events, FlipCardsModel::FLIP_ONE_CARD_SUCCESS, &FlipCardsView::onCardTurned);
    listen(events, FlipCardsModel::UPDATE_FLIP_CARD_UI, &FlipCardsView::showNumbers);
    listen(events, FlipCardsModel::FLIP_CARD_NOT_ENOUGH_TICKET, &FlipCardsView::askForTicket);
}

void FlipCardsView::showPrizeWindow()
{
    constexpr Size WINDOW{252, 470};
    constexpr float MIDDLE = WINDOW.w / 2;
    auto window = kit::panel(*stage_, {.at = {1002, 329}}, WINDOW);
    kit::label(*window, {.at = {MIDDLE, 431}}, text(TEXT_PRIZES), style::TITLE.sized(21).colored(GOLD));
    prizes_ = window->add<Node>({.anchor = {0, 0}}, WINDOW);
    auto field = kit::field(*window, {.at = {MIDDLE, 172}}, {208, 96});
    box_ = field->add<vz::Sprite>({.at = {50, 48}}, "ui/star_box_ready");
    kit::label(*field, {.at = {148, 62}}, text(TEXT_DOUBLE), style::LABEL.sized(20));
    double_ = kit::label(*field, {.at = {148, 32}}, "", style::LABEL.sized(20));
    kit::label(*window, {.at = {MIDDLE, 98}}, text(WORD_REMAINING_TIME), style::LABEL.colored(PALE));
    time_ = kit::label(*window, {.at = {MIDDLE, 68}}, "----------", style::LABEL.sized(23).colored(GOLD));
}

void FlipCardsView::showFooter()
{
    auto bar = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 84});
    auto footer =
        bar->add<Node>({.at = bar->center(), .anchor = {.5f, .5f}, .scale = stage_->scale.x}, Size{DESIGN_SIZE.w, 84});
    constexpr float MIDDLE = 35;
    auto number = [footer](float x, int64_t caption, const char* unknown) {
        auto words =
            kit::label(*footer, {.at = {x, MIDDLE}, .anchor = {0, .5f}}, text(caption), style::LABEL.colored(PALE));
        return kit::label(*footer, {.at = {x + words->size.w + 6, MIDDLE}, .anchor = {0, .5f}}, unknown,
                          style::LABEL.sized(25));
    };
    footer->add<vz::Sprite>({.at = {41, MIDDLE + 4}}, displayInfo(FLIP_TICKET).picture)->size = {58, 58};
    tickets_ = number(76, TEXT_TICKETS, "---");
    kit::plus(*footer, {.at = {214, MIDDLE}}, 44, [this] { buyTickets(); });
    free_ = number(254, TEXT_FREE, "--");
    constexpr vz::Color CREAM{0xffe6b6};
    kit::label(*footer, {.at = {560, 49}}, text(TEXT_RULE), style::LABEL.sized(17).colored(CREAM));
    kit::label(*footer, {.at = {560, 22}}, text(TEXT_ALIKE), style::LABEL.sized(17).colored(CREAM));
    refreshes_ = number(752, TEXT_REFRESHES, "--");
    constexpr float BUTTON = 226;
    refresh_ = kit::button(
        *footer, {.at = {1013, MIDDLE + 3}}, "", kit::ButtonKind::Blue, [this] { buyNewCards(); }, BUTTON);
    auto& face = *refresh_->face();
    kit::price(face, {.at = {80, face.size.h / 2}}, "ui/res_diamond", std::to_string(model_->prices.refresh),
               style::BLUE_BUTTON);
    kit::label(face, {.at = {162, face.size.h / 2}}, text(WORD_START_ANEW), style::BLUE_BUTTON);
}

// --- the game

/// Shows the cards that the server has dealt, with a gesture of the dealer, and everything around them.
void FlipCardsView::showBoard()
{
    cards_->updateUI();
    dealer_->playAction("skill0", vz::ONCE, [this] { dealer_->playAction("idle"); });
    if (auto& eventTime = app.roleModel->getTarotTime(); eventTime.has_end_time())
        countDown(*time_, eventTime.end_time(), [this] {
            time_->setText(text(WORD_EVENT_OVER));
            refresh_->setEnabled(false);
        });
    showPrizes();
    showNumbers();
}

void FlipCardsView::showPrizes()
{
    constexpr float CELL = 90;
    prizes_->removeChildren();
    auto& all = model_->rewardsData;
    for (size_t i = 0; i < all.size(); i++) {
        auto item =
            prizes_->add({.at = {81 + CELL * static_cast<float>(i % 2), 369 - CELL * static_cast<float>(i / 2)}},
                         itemOf(all[i], 82));
        size_t prize = i + 1; // the cards number the prizes from 1
        if (model_->isWon(prize))
            item->showDone();
    }
}

void FlipCardsView::showNumbers()
{
    bool isLit = model_->double_disabled; // in spite of its name: the next pair counts twice
    double_->setText(text(isLit ? TEXT_LIT : TEXT_DARK));
    double_->setColor(isLit ? GREEN : RED);
    box_->gray = !isLit;
    int64_t free = std::max<int64_t>(0, model_->free_times.value_or(0));
    free_->setText(std::to_string(free));
    free_->setColor(free ? GREEN : RED);
    tickets_->setText(std::to_string(model_->ticket_num.value_or(0)));
    refreshes_->setText(std::to_string(model_->left_refresh_times.value_or(0)));
    refresh_->gray = !model_->left_refresh_times.value_or(0); // a tap still says why
}

/// A card has been turned. When all prizes are won, the dealer deals again.
void FlipCardsView::onCardTurned(const FlipCardsModel::Flip& flip)
{
    constexpr double ADMIRED = 2;
    cards_->onFlipOneCardSuccess(flip);
    showPrizes();
    showNumbers();
    if (model_->isOver())
        delay(ADMIRED, [this] { model_->QueryCardsInfoReq(); });
}

// --- what is paid for

void FlipCardsView::buyNewCards()
{
    constexpr const char* SILENCED = "_flipCardsRefresh_";
    if (!model_->left_refresh_times) // nothing has loaded yet
        return;
    if (model_->isOver()) // once all prizes are won, new cards are free
        return model_->QueryCardsInfoReq();
    if (*model_->left_refresh_times <= 0)
        return toast(TEXT_NO_REFRESH);
    if (!diamondEnoughJudge(model_->prices.refresh)) // the player has been offered more
        return;
    auto pay = [model = model_] { model->requestRefreshCards(); };
    if (BaseConfirmDialog::isSilencedToday(SILENCED))
        return pay();
    vz::make<RefreshConfirm>(
        RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(model_->prices.refresh)}},
                                .question = text(TEXT_ASK_REFRESH),
                                .storageKey = SILENCED,
                                .pay = pay})
        ->open();
}

void FlipCardsView::askForTicket()
{
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_NO_TICKET),
                                            .alertTxt = text(TEXT_BUY_ONE),
                                            .okTxt = text(TEXT_BUY),
                                            .cancelTxt = text(WORD_CANCEL),
                                            .okFun =
                                                [self = vz::Ref<FlipCardsView>(this)] {
                                                    if (self)
                                                        self->buyTickets();
                                                }})
        ->open();
}

void FlipCardsView::buyTickets()
{
    int64_t diamonds = app.roleModel->getDiamond(), price = model_->prices.ticket;
    if (!model_->ticket_num) // nothing has loaded yet
        return;
    if (diamonds < price)
        return offerRecharge(text(TEXT_DIAMONDS_SHORT));
    vz::make<BuyGoodsDialog>(
        BuyGoodsDialog::Options{.good = {FLIP_TICKET, 1},
                                .price = {ITEM_DIAMOND_ENTRY, static_cast<double>(price)},
                                .max_num = std::min(diamonds / price, FLIP_TICKETS_AT_ONCE),
                                .callBack = [model = model_](int64_t count) { model->requestBuyTickets(count); }})
        ->open();
}
}
