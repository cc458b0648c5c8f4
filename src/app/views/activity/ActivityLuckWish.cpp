#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/manager/toast.h"
#include "app/models/PayingModel.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/luckywish.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "message/activity.pb.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 9129,
    TEXT_CHOSEN = 48130,
    TEXT_OVER = 48131,
    TEXT_TOMORROW = 48132,
    TEXT_RESULT = 48133,
    TEXT_TAB_GUESS = 48134,
    TEXT_YESTERDAY = 48135,
    TEXT_NOT_DRAWN = 48136,
    TEXT_MINE = 48137,
    TEXT_CLOSED = 48138,
    TEXT_PICK = 48139,
    TEXT_GUESS = 48140,
    TEXT_UNTIL = 48141,
    TEXT_ALL_RIGHT = 48162,
    TEXT_SOME_RIGHT = 48163,
    TEXT_WHICH = 48200,
    TEXT_NONE_YESTERDAY = 48201,
};

using Picks = std::array<int64_t, WISH_HEROES>;

/// Chooses the hero for a slot.
class ActivityWishSelect : public BaseConfirmDialog
{
public:
    struct Options
    {
        int slot; // from 0
        int64_t entry, yesterday;
        std::function<void(int64_t entry)> closed;
    };
    explicit ActivityWishSelect(Options options)
        : BaseConfirmDialog({.titleTxt = vz::format(text(TEXT_WHICH), options.slot + 1),
                             .closeHandle = [this](BaseDialog::Answer) { options_.closed(options_.entry); },
                             .size = {611, 505}}),
          options_(std::move(options))
    {}
    void build() override
    {
        BaseConfirmDialog::build();
        removeAllBtn();
        setInfoBgSize(); // the parchment takes the buttons' place
        grid_ =
            add<vz::GridView<int64_t>>({.at = {size.w / 2, size.h / 2 + 24}, .anchor = {.5f, .5f}, .z = 3},
                                       vz::GridOptions{.view = {520, 300}, .cell = HEAD, .columns = 5, .gap = {10, 8}},
                                       [this](int64_t hero, int) { return iconOf(hero); });
        std::vector<int64_t> heroes;
        for (double hero : app.configUtils->getVariable("LOTTERY_HERO_NUMBER").numbers())
            heroes.push_back(static_cast<int64_t>(hero));
        grid_->onFilled = [this] { pick(options_.entry); };
        grid_->fill(heroes);
        kit::button(
            *this, {.at = {size.w / 2 - 110, 56}, .z = 3}, text(TEXT_YESTERDAY), kit::ButtonKind::Small,
            [this] { ticks_.contains(options_.yesterday) ? pick(options_.yesterday) : toast(TEXT_NONE_YESTERDAY); },
            180);
        kit::button(
            *this, {.at = {size.w / 2 + 110, 56}, .z = 3}, text(WORD_ALL_RIGHT), kit::ButtonKind::SmallYellow,
            [this] { close(); }, 180);
    }

private:
    static constexpr Size HEAD{94, 94};

    /// An icon that picks the hero, with the tick that shows whether he is picked.
    vz::Ptr<HeroIcon> iconOf(int64_t hero)
    {
        auto icon = vz::make<HeroIcon>(HeroIcon::Data{.entry = hero}, HEAD.w);
        auto tick = icon->add<vz::Sprite>({.at = {HEAD.w - 16, 16}, .z = 9}, "ui/row_check_done");
        tick->size = {40, 40};
        ticks_[hero] = tick;
        icon->onClick = [this, hero] { pick(hero); };
        return icon;
    }
    void pick(int64_t hero)
    {
        options_.entry = hero;
        for (auto& [each, tick] : ticks_)
            tick->visible = each == hero;
    }

    Options options_;
    vz::GridView<int64_t>* grid_ = nullptr;
    std::map<int64_t, vz::Sprite*> ticks_;
};

class WishModel : public PayingModel
{
public:
    WishModel()
    {
        onReply(&WishModel::onLotteryBuyRes);
        onReply(&WishModel::onLotteryAwardRes);
    }
    std::function<void()> onGuessAccepted;
    std::function<void(const msg::LotteryAwardRes&)> onPaid;

    void guess(const Picks& picks)
    {
        msg::LotteryBuyReq request;
        request.set_nickname(app.roleModel->getNickName()); // part of the protocol, though the server knows who asks
        for (int64_t pick : picks)
            request.add_numbers(pick);
        send(request);
    }
    void claimPrize() { send(msg::LotteryAwardReq()); }

private:
    void query() override { app.roleModel->reqLuckWish(); }
    void onLotteryBuyRes(const msg::LotteryBuyRes&) { onGuessAccepted(); }
    void onLotteryAwardRes(const msg::LotteryAwardRes& reply) { onPaid(reply); }
};

/// Three heroes are drawn every day. Players who guessed them the day before get a prize for each.
class ActivityLuckWish : public ActivityPanel
{
public:
    void build() override;
    bool hasUnsavedChanges() const override { return filled_ > 0 && filled_ < WISH_HEROES; }

private:
    enum Tab { Result, Guess };
    void onLotteryQueryRes(const msg::LotteryQueryRes& reply);
    void showTabs();
    void showWinners();
    void show(Tab tab);
    void showRow(float y, const std::string& title, const Picks& heroes, const Picks& drawn = {},
                 const std::function<void(int)>& click = {});
    void showPrizeRows();
    void pick(int slot);
    void updateGuide();
    void clearPageDot(); // the dot for this page in the hub
    void showNextWinner();
    int matches() const;
    /// Whether yesterday's prize, if the player has won one, is still to be claimed.
    bool mayHavePrize() const { return !wish_.award_status() && !wish_.yesterday_numbers().empty(); }
    bool hasGuessedToday() const { return wish_.today_numbers_size() == WISH_HEROES || filled_ == WISH_HEROES; }
    static Picks picksOf(const google::protobuf::RepeatedField<int64_t>& numbers);

    WishModel model_;
    msg::LotteryQueryRes wish_;
    Picks picks_{};
    int filled_ = 0; // number of filled slots, since the player picked one here
    bool isOver_ = false;
    vz::TabGroup<Tab>* tabs_ = nullptr;
    Node* rows_ = nullptr;
    Node* prizes_ = nullptr;
    vz::Label* bubble_ = nullptr;
    vz::Label* winner_ = nullptr;
    int shownWinners_ = 0;           // number of winners shown so far
    vz::Sprite* guessDot_ = nullptr; // on the tab for guesses, while today's guess is missing
};

const vz::RegisterScreen<ActivityLuckWish> registration{vz::Screen<>{"ActivityLuckWish"}};
const Door door{FUNCTION_LUCKY_WISH, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_LUCKY_WISH}};

constexpr float LEFT = 306; // beside the guide

void ActivityLuckWish::build()
{
    showTitle(text(TEXT_TITLE));
    auto guide = add<vz::Sprite>({.at = {140, 0}, .anchor = {.5f, 0}}, "image/common/other/reward_npc.png");
    guide->size = {300, 300};
    auto talk = add<vz::NinePatch>({.at = {140, 366}}, "ui/talk_bubble_1", Size{264, 92});
    talk->add<vz::Sprite>({.at = {talk->size.w / 2, 11}, .anchor = {.5f, 1}}, "ui/talk_tail_1");
    bubble_ =
        kit::label(*talk, {.at = talk->center()}, "", style::PAPER.sized(18).wrapped(240).aligned(vz::Align::Center));
    kit::field(*this, {.at = {(LEFT + SIZE.w) / 2, 222}}, {SIZE.w - LEFT, 444}, .8f);
    rows_ = add<Node>({.anchor = {0, 0}}, SIZE);
    prizes_ = add<Node>({.anchor = {0, 0}}, SIZE);
    listen(app.events, WISH_LUCK_PANEL_OPEN, &ActivityLuckWish::onLotteryQueryRes); // the reply to `reqLuckWish`
    model_.onGuessAccepted = [this] {
        if (!mayHavePrize())
            clearPageDot();
        guessDot_->visible = false;
    };
    model_.onPaid = [this](const msg::LotteryAwardRes& reply) {
        if (reply.prizes().empty())
            return;
        RewardsPanel::show(prizesOf(reply));
        wish_.set_award_status(true);
        showPrizeRows();
        if (hasGuessedToday())
            clearPageDot();
    };
    updateGuide();
    app.roleModel->reqLuckWish();
}

Picks ActivityLuckWish::picksOf(const google::protobuf::RepeatedField<int64_t>& numbers)
{
    Picks picks{};
    for (int i = 0; i < std::min(WISH_HEROES, numbers.size()); i++)
        picks[static_cast<size_t>(i)] = numbers[i];
    return picks;
}

void ActivityLuckWish::onLotteryQueryRes(const msg::LotteryQueryRes& reply)
{
    wish_ = reply;
    picks_ = picksOf(reply.today_numbers());
    showTabs();
    showPrizeRows();
    if (!reply.winners().empty() && !winner_)
        showWinners();
}

/// Builds the tabs anew after each reply: with that, the first one opens and shows the new state.
void ActivityLuckWish::showTabs()
{
    if (tabs_)
        tabs_->remove();
    tabs_ = add<vz::TabGroup<Tab>>(
        {.at = {LEFT + 20, SIZE.h - 68}, .anchor = {0, 0}}, vz::TabGroup<Tab>::Options{.gap = 8},
        [](Tab tab, int) { return kit::topTab(text(tab == Result ? TEXT_RESULT : TEXT_TAB_GUESS), 150); });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](Tab tab) { show(tab); };
    tabs_->fill({Result, Guess});
    guessDot_ = kit::dot(*tabs_->tab(Guess));
    guessDot_->visible = wish_.today_numbers().empty();
}

void ActivityLuckWish::showWinners()
{
    winner_ = kit::label(*this, {.at = {LEFT + 350, SIZE.h - 46}, .anchor = {0, .5f}}, "",
                         style::LABEL.sized(17).colored(vz::Color(0xffe27a)));
    winner_->opacity = 0;
    winner_->run(vz::forever(vz::seq(vz::call([this] { showNextWinner(); }), vz::wait(.7f), vz::fadeIn(.3f),
                                     vz::wait(3), vz::fadeOut(1.5f))));
}

void ActivityLuckWish::showNextWinner()
{
    if (wish_.winners().empty())
        return;
    auto& winner = wish_.winners(shownWinners_++ % wish_.winners_size());
    winner_->setText(
        fmt::format("{}{}-{} {}", text(WORD_CONGRATULATIONS), winner.district(), winner.nickname(), text(TEXT_CHOSEN)));
    winner_->shrinkTo(230);
}

/// Shows two rows of heroes: those that were drawn, and below them the player's guess. One tab is about yesterday, the
/// other about today, whose heroes are still unknown.
void ActivityLuckWish::show(Tab tab)
{
    constexpr float DRAWN = 384, GUESSED = 284; // height of the rows
    constexpr Picks UNKNOWN{};
    rows_->removeChildren();
    if (tab == Result) {
        auto drawn = picksOf(wish_.winning_numbers());
        showRow(DRAWN, text(TEXT_RESULT), drawn);
        showRow(GUESSED, text(TEXT_YESTERDAY), picksOf(wish_.yesterday_numbers()), drawn);
    } else {
        showRow(DRAWN, text(TEXT_NOT_DRAWN), UNKNOWN);
        showRow(GUESSED, text(TEXT_MINE), picks_, UNKNOWN, [this](int slot) { pick(slot); });
    }
    updateGuide();
}

/// Shows three heroes, or question marks for none. Those that were drawn in the same place glow.
void ActivityLuckWish::showRow(float y, const std::string& title, const Picks& heroes, const Picks& drawn,
                               const std::function<void(int)>& click)
{
    constexpr float HEAD = 84;
    kit::label(*rows_, {.at = {LEFT + 24, y}, .anchor = {0, .5f}}, title, style::LABEL.sized(21));
    for (int slot = 0; slot < WISH_HEROES; slot++) {
        auto hero = heroes[static_cast<size_t>(slot)];
        auto icon = rows_->add<HeroIcon>({.at = {LEFT + 230 + 110 * static_cast<float>(slot), y}, .anchor = {.5f, .5f}},
                                         HeroIcon::Data{.entry = hero}, HEAD);
        if (hero && hero == drawn[static_cast<size_t>(slot)])
            kit::glow(*icon, icon->size);
        if (!hero)
            kit::label(*icon, {.at = icon->center(), .z = 5}, click ? "+" : "?", style::TITLE.sized(40));
        if (click)
            icon->onClick = [click, slot] { click(slot); };
    }
}

/// How many of yesterday's guesses were right; -1 without any.
int ActivityLuckWish::matches() const
{
    return wish_.yesterday_numbers().empty() ? -1 : rightGuesses(wish_);
}

/// Shows prizes in a row, with each amount beside its icon: on icons of this size it couldn't be read.
void showSmallPrizes(vz::Node& row, const Prizes& prizes)
{
    float x = 150;
    for (auto& prize : prizes) {
        auto item = itemOf(prize, 42);
        item->numLabel()->visible = false;
        row.add({.at = {x, 27}, .anchor = {0, .5f}}, item);
        x += 48;
        auto amount = kit::label(row, {.at = {x, 27}, .anchor = {0, .5f}}, "×" + std::to_string(prize.amount()),
                                 style::PAPER.sized(18));
        x += amount->size.w + 14;
    }
}

/// Shows the prize for each number of right guesses. The player can claim the one that he has won.
void ActivityLuckWish::showPrizeRows()
{
    constexpr Size ROW{566, 54};
    prizes_->removeChildren();
    for (int i = 0; i < wish_.awards_size(); i++) {
        int right = WISH_HEROES - i; // the first row is for those who were right about all
        bool isMine = matches() == right;
        auto row = prizes_->add<Node>(
            {.at = {(LEFT + SIZE.w) / 2, 202 - 57 * static_cast<float>(i)}, .anchor = {.5f, .5f}}, ROW);
        kit::row(*row, {.at = row->center()}, ROW, isMine ? kit::Row::Gold : kit::Row::Plain);
        kit::label(*row, {.at = {22, 27}, .anchor = {0, .5f}},
                   i == 0 ? text(TEXT_ALL_RIGHT) : vz::format(text(TEXT_SOME_RIGHT), right), style::PAPER.sized(20));
        if (wish_.awards(i) > 0)
            showSmallPrizes(*row, app.roleModel->getItemsByDropId(wish_.awards(i)));
        auto button = kit::button(
            *row, {.at = {ROW.w - 72, 27}}, text(isMine && wish_.award_status() ? WORD_PRIZES_CLAIMED : WORD_FETCH),
            kit::ButtonKind::SmallYellow, [this] { model_.claimPrize(); }, 112);
        button->scale = {.88f, .88f};
        button->setEnabled(isMine && !wish_.award_status());
    }
}

void ActivityLuckWish::pick(int slot)
{
    if (isOver_)
        return toast(TEXT_CLOSED);
    auto place = static_cast<size_t>(slot);
    auto chosen = [self = vz::Ref<ActivityLuckWish>(this), place](int64_t hero) {
        if (!self || !hero)
            return;
        self->picks_[place] = hero;
        self->show(Guess);
        self->filled_ = static_cast<int>(WISH_HEROES - std::ranges::count(self->picks_, 0));
        if (self->filled_ == WISH_HEROES)
            self->model_.guess(self->picks_);
    };
    vz::make<ActivityWishSelect>(
        ActivityWishSelect::Options{slot, picks_[place], picksOf(wish_.yesterday_numbers())[place], chosen})
        ->open();
}

/// Changes the guide's words. On the tab for guesses she says how much time is left for them today; on the other one
/// she explains the game.
void ActivityLuckWish::updateGuide()
{
    int left = WISHES_UNTIL - app.timeUtils.getDateBySec().secondsOfDay();
    isOver_ = isOver_ || left <= 0; // stays so after midnight, until the page is opened again
    bool isGuessing = tabs_ && tabs_->chosen() == Guess;
    stopCountDown(*bubble_);
    if (!isGuessing)
        bubble_->setText(text(TEXT_PICK) + "\n" + text(TEXT_GUESS));
    else if (isOver_)
        bubble_->setText(text(TEXT_OVER) + "\n" + text(TEXT_TOMORROW));
    else
        countDown(*bubble_, vz::Clock::get().serverTime() + left, text(TEXT_UNTIL) + "\n", [this] { updateGuide(); });
}

void ActivityLuckWish::clearPageDot()
{
    app.roleModel->setLuckWishRed(0);
    app.events.dispatch(RED_POINT_CHANGED);
}

}
