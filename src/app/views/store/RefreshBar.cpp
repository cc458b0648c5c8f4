#include "app/views/store/RefreshBar.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/store/StoreModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "table/stores.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

namespace store {

namespace {

enum Text : int64_t {
    TEXT_NEXT = 2026,
    TEXT_TODAY = 2030,
    TEXT_TOMORROW = 2031,
    TEXT_FREE = 2331,
    TEXT_LOSES_HERO = 2636,
    TEXT_LOSES_NEED = 2637,
};

constexpr vz::Color GREEN{0x8be07a};
constexpr vz::TextStyle CAPTION = style::LABEL.colored(vz::Color(0xb9c8ff)),
                        COUNT = style::LABEL.sized(20).colored(GREEN);

/// A value of the player that a prize store shows, with its caption.
struct RoleValue
{
    StoreArgument key;
    int caption;
};
const std::map<int64_t, RoleValue> ROLE_VALUES{
    {STORE_JING_JI_CHANG_REWARD_ENTRY, {ARENA_RANK, 2716}},   {STORE_QUENMARO_REWARD_ENTRY, {PAGODA_FLOOR, 2717}},
    {STORE_MI_JING_REWARD_ENTRY, {EXPLORATION_STEPS, 14063}}, {STORE_JUE_XING_REWARD_ENTRY, {AWAKENING_DRAWS, 48837}},
    {STORE_TOWER_REWARD_ENTRY, {TOWER_FLOOR, 48838}},
};

std::string clockNow()
{
    return vz::dateText("%H:%M", vz::localDate(vz::Clock::get().serverTime()));
}

}

RefreshBar::RefreshBar(StoreModel& model) : Node(vz::Size{vz::Stage::get().size.w - 203, 68}), model_(model) {}

void RefreshBar::build()
{
    add<vz::NinePatch>({.at = {0, size.h}, .anchor = {0, 1}}, "ui/bottom", vz::Size{size.w, 96});
    content_ = add<vz::Node>({}, size);
    every(5, [this] { reloadWhenChanged(); });
    listen(app.events, ITEM_INFO_CHANGED, [this] {
        if (!store_)
            return;
        if (tokens_)
            tokens_->setText(fmt::format("×{}", tokens()));
        showCost();
    });
    listen(app.events, STORE_FREE_TIME_CHANGE, &RefreshBar::showFree);
}

vz::Label* RefreshBar::append(const std::string& words, const vz::TextStyle& style)
{
    constexpr float GAP = 8;
    auto label = kit::label(*content_, {.at = {end_, 26}, .anchor = {0, .5f}}, words, style);
    end_ += label->size.w + GAP;
    return label;
}

vz::Label* RefreshBar::addInMiddle(const std::string& words)
{
    return kit::label(*content_, {.at = {size.w * .52f, 26}}, words, CAPTION);
}

void RefreshBar::show(const table::StoreInfo& store)
{
    store_ = &store;
    rule_ = RefreshRule(store.refresh_rule());
    content_->removeChildren();
    tokens_ = nextChangeLabel_ = freeLabel_ = nextFreeLabel_ = nullptr;
    cost_ = nullptr;
    end_ = 22;
    bool canChange = rule_.mode != RefreshRule::Never;
    bool changesByTime = rule_.mode == RefreshRule::ByTimeAndButton || rule_.mode == RefreshRule::ByTime;
    bool hasFreeRefreshes = canChange && rule_.freeInterval;
    // One time is enough: that of the next free refresh, or else that of the next change.
    bool showsTimeOfChange = changesByTime && !rule_.times.empty() && !hasFreeRefreshes;
    if (auto reached = reachedText(); !reached.empty()) {
        if (showsTimeOfChange)
            append(reached, CAPTION); // the middle is for the time
        else
            addInMiddle(reached);
    }
    if (canChange && rule_.limit)
        showRefreshesLeft();
    if (store.rep_cost_item())
        showTokens();
    if (rule_.hasButton())
        showButton();
    if (showsTimeOfChange) {
        nextChangeLabel_ = addInMiddle("");
        showNextChange();
    }
    if (hasFreeRefreshes) {
        append(text(WORD_FREE_TIMES), CAPTION);
        freeLabel_ = append("0/0", COUNT);
        nextFreeLabel_ = append("", CAPTION);
        showFree();
    }
}

/// What the player has reached for the goods of a prize store; empty for other stores.
std::string RefreshBar::reachedText() const
{
    auto value = ROLE_VALUES.find(store_->entry());
    if (value == ROLE_VALUES.end())
        return "";
    auto [key, caption] = value->second;
    int64_t reached = model_.getRoleArg(key);
    bool isUnranked = key == ARENA_RANK && !reached;
    return text(caption) + (isUnranked ? "--" : std::to_string(reached));
}

void RefreshBar::showRefreshesLeft()
{
    append(text(WORD_TIMES_LEFT), CAPTION);
    append(std::to_string(model_.getRestPayRefreshTimes()), COUNT);
    end_ += 14;
}

/// Tokens are used up before diamonds.
void RefreshBar::showTokens()
{
    auto picture = displayInfo(store_->rep_cost_item()).picture;
    content_->add<vz::Sprite>({.at = {end_ + 16, 26}}, picture)->size = {34, 34};
    end_ += 38;
    tokens_ = append(fmt::format("×{}", tokens()), style::LABEL);
    end_ += 14;
}

void RefreshBar::showButton()
{
    constexpr float WIDTH = 166;
    auto button = kit::button(
        *content_, {.at = {size.w - WIDTH / 2 - 20, 27}}, text(WORD_REFRESH), kit::ButtonKind::SmallYellow,
        [this] { onButton(); }, WIDTH);
    button->setCoolDown(1); // each refresh may cost more than the one before
    cost_ = content_->add<vz::Node>({.at = {size.w - WIDTH - 36, 26}});
    showCost();
}

int64_t RefreshBar::tokens() const
{
    return store_->rep_cost_item() ? app.roleModel->getItemNum(store_->rep_cost_item()) : 0;
}

int64_t RefreshBar::freeRefreshes() const
{
    return rule_.freeInterval ? app.roleModel->getStoreFreeTimeByEntry(store_->entry()) : 0;
}

/// The price of a refresh. A token is used first.
RefreshBar::Cost RefreshBar::cost() const
{
    if (tokens() > 0)
        return {store_->rep_cost_item(), 1};
    return {store_->refresh_cost_item(), model_.getCurRefreshCost()};
}

void RefreshBar::showCost()
{
    if (!cost_)
        return;
    cost_->removeChildren();
    if (freeRefreshes() > 0) {
        kit::label(*cost_, {.anchor = {1, .5f}}, text(TEXT_FREE), style::LABEL.sized(21).colored(GREEN));
        return;
    }
    auto price = cost();
    kit::price(*cost_, {.anchor = {1, .5f}}, displayInfo(price.item).picture, fmt::format("×{}", price.amount),
               style::LABEL.sized(20));
}

// --- changes by time

void RefreshBar::showNextChange()
{
    auto now = clockNow();
    auto next = std::ranges::find_if(rule_.times, [&](auto& time) { return time > now; });
    bool isToday = next != rule_.times.end();
    nextChange_ = isToday ? *next : rule_.times.front();
    nextChangeLabel_->setText(text(TEXT_NEXT) + text(isToday ? TEXT_TODAY : TEXT_TOMORROW) + nextChange_);
}

/// Loads the shown store again, unless another tab is being loaded.
void RefreshBar::reload()
{
    if (model_.store() == store_->entry())
        model_.StoreQueryReq(store_->entry());
}

/// Asks for the new goods when the time of their change has come. Times are texts such as "09:30". Goods that change at
/// midnight, at "24:00", are only loaded when the player next opens the store, since no clock shows that time.
void RefreshBar::reloadWhenChanged()
{
    auto now = clockNow(), before = std::exchange(lastCheck_, now);
    bool hasChanged = !before.empty() && before < nextChange_ && nextChange_ <= now;
    if (!hasChanged)
        return;
    reload();
    if (nextChangeLabel_)
        showNextChange();
}

// --- free refreshes

/// The first free refresh of a day comes one second after midnight.
int64_t RefreshBar::nextFreeRefresh() const
{
    int64_t now = vz::Clock::get().serverTime(), first = vz::startOfDay(now) + 1, interval = rule_.freeInterval;
    int64_t sinceLast = (now - first + interval) % interval; // not negative at midnight, either
    return now + interval - sinceLast;
}

/// How many free refreshes the player has, and when the next one comes. If there are as many as possible, none comes.
void RefreshBar::showFree()
{
    if (!freeLabel_)
        return;
    showCost();
    int64_t held = freeRefreshes();
    freeLabel_->setText(fmt::format("{}/{}", held, rule_.maxFree));
    nextFreeLabel_->position.x = freeLabel_->position.x + freeLabel_->size.w + 8;
    constexpr int64_t NEVER = 0; // a time long past, for which nothing is counted down
    bool isFull = held >= rule_.maxFree;
    nextFreeLabel_->visible = !isFull;
    countDown(*nextFreeLabel_, isFull ? NEVER : nextFreeRefresh(), "(%{1})", [this] {
        showFree();
        reload(); // the server tells the new number with its reply
    });
}

// --- the button

/// Whether the store still sells an item that passes the test.
bool RefreshBar::sells(bool (*test)(int64_t item)) const
{
    return std::ranges::any_of(model_.getStoreGoodsDatas(), [test](auto& slot) {
        auto goods = app.configUtils->getStoreGoodsInfo(slot.goods_entry());
        bool isLeft = goods && (goods->limit() == 0 || slot.sell_cnt() < goods->limit());
        return isLeft && test(goods->item());
    });
}

/// Refreshes the goods. Some stores first warn the player if soul stones of "online" heroes, that is of those in the
/// line-up, would disappear. Others warn if something would disappear that the player needs.
void RefreshBar::onButton()
{
    // The game also takes taps while it loads goods, as after a change of the tab. They may come with another price.
    if (model_.isLoading())
        return;
    auto store = static_cast<int>(store_->entry());
    bool warnsOfHeroes = vz::contains(SHOW_ONLINE_STORE_ENTRY, store);
    bool warnsOfNeeds = !warnsOfHeroes && vz::contains(SHOW_NEED_STORE_ENTRY, store);
    if (warnsOfHeroes && sells(StoreModel::isOnlineItem))
        warn(TEXT_LOSES_HERO, "_STORE_ONLINE_KEY_");
    else if (warnsOfNeeds && sells(StoreModel::isNeededItem))
        warn(TEXT_LOSES_NEED, "_STORE_NEED_KEY_");
    else
        pay();
}

/// The store may be closed before the player answers, for example by a fight.
void RefreshBar::confirm(RefreshConfirm::Options question, void (RefreshBar::*goOn)())
{
    question.pay = [self = vz::Ref<RefreshBar>(this), goOn] {
        if (self)
            (self.get()->*goOn)();
    };
    vz::make<RefreshConfirm>(std::move(question))->open();
}

void RefreshBar::warn(int64_t question, const std::string& silenceKey)
{
    if (BaseConfirmDialog::isSilencedToday(silenceKey))
        return pay();
    confirm({.message = text(question), .storageKey = silenceKey}, &RefreshBar::pay);
}

/// Tells the player that the price is too high. For diamonds, offers the recharge screen.
void RefreshBar::showLack(const Cost& price)
{
    if (price.item == ITEM_DIAMOND_ENTRY)
        diamondEnoughJudge(price.amount);
    else
        toast(text(WORD_NOT_ENOUGH, {displayInfo(price.item).name}));
}

/// Refreshes the goods if the player can pay for it and agrees to the price.
void RefreshBar::pay()
{
    constexpr const char* SILENCED = "_store_";
    auto price = cost();
    bool isFree = freeRefreshes() > 0, canPay = app.roleModel->getItemNum(price.item) >= price.amount;
    if (!isFree && !canPay)
        return showLack(price);
    if (isFree || BaseConfirmDialog::isSilencedToday(SILENCED))
        return refresh();
    confirm({.costs = {{price.item, std::to_string(price.amount)}}, .storageKey = SILENCED}, &RefreshBar::refresh);
}

void RefreshBar::refresh()
{
    model_.StoreRefreshReq(store_->entry());
}

}
