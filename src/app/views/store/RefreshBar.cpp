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
#include "vz/Json.h"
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

constexpr vz::Color PALE{0xb9c8ff};
constexpr vz::Color GREEN{0x8be07a};

/// A value of the player that a prize store shows, with its caption.
struct RoleValue
{
    int key;
    int caption;
    bool isRank = false;
};
const std::map<int64_t, RoleValue> ROLE_VALUES{
    {STORE_JING_JI_CHANG_REWARD_ENTRY, {10, 2716, true}},
    {STORE_QUENMARO_REWARD_ENTRY, {11, 2717}},
    {STORE_MI_JING_REWARD_ENTRY, {13, 14063}},
    {STORE_JUE_XING_REWARD_ENTRY, {14, 48837}},
    {STORE_TOWER_REWARD_ENTRY, {15, 48838}},
};

std::string clockNow()
{
    return vz::dateText("%H:%M", vz::localDate(vz::Clock::get().serverTime()));
}

}

RefreshBar::Rule::Rule(const std::string& text)
{
    auto parts = vz::readJson(text);
    isThere = parts.is_array();
    auto number = [&](size_t part, size_t place) -> int64_t {
        bool has = isThere && part < parts.size() && place < parts[part].size() && parts[part][place].is_number();
        return has ? parts[part][place].get<int64_t>() : 0;
    };
    if (!isThere)
        return;
    mode = static_cast<int>(number(0, 0));
    if (parts.size() > 1)
        for (auto& time : parts[1])
            if (time.is_string())
                times.push_back(time);
    isLimited = number(3, 2) != 0;
    freeRefreshInterval = number(4, 1);
    maxFreeRefreshes = number(4, 2);
}

RefreshBar::RefreshBar(StoreModel& model) : Node(vz::Size{vz::Stage::get().size.w - 203, 68}), model_(model) {}

void RefreshBar::build()
{
    add<vz::NinePatch>({.at = {0, size.h}, .anchor = {0, 1}}, "ui/bottom", vz::Size{size.w, 96});
    content_ = add<vz::Node>({}, size);
    every(5, [this] { watchTime(); });
    listen(app.events, ITEM_INFO_CHANGED, [this] {
        if (!store_)
            return;
        if (tokens_)
            tokens_->setText(fmt::format("×{}", tokens()));
        showCost();
    });
    listen(app.events, STORE_FREE_TIME_CHANGE, &RefreshBar::showFree);
}

vz::Label* RefreshBar::addText(float x, const std::string& words, const vz::TextStyle& style, float anchor)
{
    return kit::label(*content_, {.at = {x, 26}, .anchor = {anchor, .5f}}, words, style);
}

/// From left to right: refreshes left, tokens and free refreshes, the player's value or the next change, the price.
void RefreshBar::show(const table::StoreInfo& store)
{
    store_ = &store;
    content_->removeChildren();
    tokens_ = time_ = free_ = nextFreeLabel_ = nullptr;
    cost_ = nullptr;
    auto caption = style::LABEL.colored(PALE);
    float middle = size.w * .52f;
    rule_ = Rule(store.refresh_rule());
    float x = 22;
    auto put = [&](const std::string& words, const vz::TextStyle& style) {
        auto label = addText(x, words, style);
        x += label->size.w + 8;
        return label;
    };
    bool hasControls = rule_.isThere && rule_.mode != 3;
    bool hasTime = hasControls && !rule_.times.empty() && !rule_.freeRefreshInterval && rule_.mode != 2;
    if (auto value = ROLE_VALUES.find(store.entry()); value != ROLE_VALUES.end()) {
        int64_t reached = model_.getRoleArg(value->second.key);
        bool isUnranked = value->second.isRank && !reached;
        auto words = text(value->second.caption) + (isUnranked ? "--" : std::to_string(reached));
        hasTime ? put(words, caption) : addText(middle, words, caption, .5f);
    }
    if (hasControls && rule_.isLimited) {
        put(text(WORD_TIMES_LEFT), caption);
        put(std::to_string(model_.getRestPayRefreshTimes()), style::LABEL.sized(20).colored(GREEN));
        x += 14;
    }
    if (store.rep_cost_item()) {
        content_->add<vz::Sprite>({.at = {x + 16, 26}}, displayInfo(store.rep_cost_item()).picture)->size = {34, 34};
        x += 38;
        tokens_ = put(fmt::format("×{}", tokens()), style::LABEL);
        x += 14;
    }
    if (!hasControls)
        return;
    if (rule_.hasButton())
        showButton();
    if (hasTime) {
        time_ = addText(middle, "", caption, .5f);
        showNextTime();
    }
    if (rule_.freeRefreshInterval) {
        put(text(WORD_FREE_TIMES), caption);
        free_ = put("0/0", style::LABEL.sized(20).colored(GREEN));
        nextFreeLabel_ = put("", caption);
        showFree();
    }
}

void RefreshBar::showButton()
{
    constexpr float WIDTH = 166;
    auto button = kit::button(
        *content_, {.at = {size.w - WIDTH / 2 - 20, 27}}, text(WORD_REFRESH), kit::ButtonKind::SmallYellow,
        [this] { onButton(); }, WIDTH);
    button->setCoolDown(1);
    cost_ = content_->add<vz::Node>({.at = {size.w - WIDTH - 36, 26}});
    showCost();
}

int64_t RefreshBar::tokens() const
{
    return store_->rep_cost_item() ? app.roleModel->getItemNum(store_->rep_cost_item()) : 0;
}

int64_t RefreshBar::freeRefreshes() const
{
    return rule_.freeRefreshInterval ? app.roleModel->getStoreFreeTimeByEntry(store_->entry()) : 0;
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

void RefreshBar::showNextTime()
{
    if (!time_)
        return;
    auto now = clockNow();
    auto next = std::ranges::find_if(rule_.times, [&](auto& time) { return time > now; });
    bool isToday = next != rule_.times.end();
    next_ = isToday ? *next : rule_.times.front();
    time_->setText(text(TEXT_NEXT) + text(isToday ? TEXT_TODAY : TEXT_TOMORROW) + next_);
}

/// Loads the shown store again, unless another tab is being loaded.
void RefreshBar::reload()
{
    if (model_.store() == store_->entry())
        model_.StoreQueryReq(store_->entry());
}

/// When the time of a change has passed, asks for the new goods.
void RefreshBar::watchTime()
{
    auto now = clockNow();
    if (store_ && !clock_.empty() && !next_.empty() && clock_ < next_ && now >= next_) {
        reload();
        showNextTime();
    }
    clock_ = now;
}

// --- free refreshes

void RefreshBar::showFree()
{
    if (!free_)
        return;
    showCost();
    int64_t held = freeRefreshes();
    free_->setText(fmt::format("{}/{}", held, rule_.maxFreeRefreshes));
    nextFreeLabel_->position.x = free_->position.x + free_->size.w + 8;
    nextFreeLabel_->visible = held < rule_.maxFreeRefreshes;
    // Free refreshes come in fixed intervals, counted from midnight.
    int64_t now = vz::Clock::get().serverTime(), begin = vz::startOfDay(now) + 1, period = rule_.freeRefreshInterval;
    int64_t passed = ((now - begin) % period + period) % period;
    countDown(*nextFreeLabel_, nextFreeLabel_->visible ? now + period - passed : 0, "(%{1})", [this] {
        showFree();
        reload(); // the server tells the new number with its reply
    });
}

// --- the button

/// Asks for confirmation if goods would disappear that the line-up can use.
void RefreshBar::onButton()
{
    if (model_.isLoading()) // the next refresh may cost more
        return;
    auto has = [this](bool (*test)(int64_t)) {
        return std::ranges::any_of(model_.getStoreGoodsDatas(), [test](auto& slot) {
            auto goods = app.configUtils->getStoreGoodsInfo(slot.goods_entry());
            return goods && (goods->limit() == 0 || slot.sell_cnt() < goods->limit()) && test(goods->item());
        });
    };
    auto store = static_cast<int>(store_->entry());
    if (vz::contains(SHOW_ONLINE_STORE_ENTRY, store))
        return has(StoreModel::isOnlineItem) ? warn(TEXT_LOSES_HERO, "_STORE_ONLINE_KEY_") : pay();
    if (vz::contains(SHOW_NEED_STORE_ENTRY, store) && has(StoreModel::isNeededItem))
        return warn(TEXT_LOSES_NEED, "_STORE_NEED_KEY_");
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

void RefreshBar::pay()
{
    constexpr const char* SILENCED = "_store_";
    auto price = cost();
    bool isFree = freeRefreshes() > 0;
    if (!isFree && app.roleModel->getItemNum(price.item) < price.amount) {
        if (price.item == ITEM_DIAMOND_ENTRY)
            diamondEnoughJudge(price.amount);
        else
            toast(text(WORD_NOT_ENOUGH, {displayInfo(price.item).name}));
        return;
    }
    if (isFree || BaseConfirmDialog::isSilencedToday(SILENCED))
        return refresh();
    confirm({.costs = {{price.item, std::to_string(price.amount)}}, .storageKey = SILENCED}, &RefreshBar::refresh);
}

void RefreshBar::refresh()
{
    model_.StoreRefreshReq(store_->entry());
}

}
