#include "Strategy.h"
#include "app/manager/App.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/modes.h"
#include "app/manager/screens/pagoda.h"
#include "app/manager/screens/rebirth.h"
#include "app/manager/screens/store.h"
#include "app/manager/screens/tournament.h"
#include "app/models/RoleModel.h"
#include "vz/ranges.h"

namespace players {

namespace {

/// How much each personality likes controls with these texts. Used for random taps.
struct Preference
{
    std::vector<std::string_view> words;
    std::array<double, 4> likes;
};
const std::vector<Preference>& preferences()
{
    static const std::vector<Preference> all{
        {{"領取", "收下"}, {16, 16, 12, 12}},
        {{"免費", "一鍵"}, {10, 10, 10, 8}},
        {{"挑戰", "開始", "出戰", "出發", "下一關", "繼續", "掃蕩", "連打"}, {10, 9, 14, 7}},
        {{"升級", "進階", "強化", "升品", "升星", "突破", "覺醒", "修練", "點亮", "激活", "合成"}, {7, 6, 4, 5}},
        {{"前往", "去看看"}, {4, 5, 4, 4}},
        {{"召喚", "抽", "許願", "翻", "轉"}, {2, 9, 4, 3}},
        {{"購買", "兌換", "買"}, {1, 5, 2, 2}},
        {{"確定", "確認", "好"}, {6, 8, 8, 6}},
        {{"公會", "好友", "聊天", "贈送", "捐獻", "加入", "申請"}, {2, 2, 1, 9}},
    };
    return all;
}
/// Only paying players tap these, except for days of the sign-in calendar that bring twice as much with a VIP level.
constexpr std::string_view COSTS_MONEY[] = {"儲值", "VIP", "¥", "月卡"}, BUYS_MORE = "ui/plus", DOUBLED = "雙倍";
/// Never tapped, because they leave the game, delete something, or cost real money.
constexpr std::string_view NEVER[] = {"¥",    "重溫", "登出", "切換",     "刪除",  "退出",
                                      "解散", "註銷", "收回", "重新登入", "編輯",  "選擇伺服器",
                                      "语言", "語言", "简体", "取消準備", "不找了"};

/// Locked, closed today, already open or already selected.
constexpr std::string_view USELESS[] = {"ui/func_lock",   "今天休息",        "未開放",           "ui/tab_on",
                                        "ui/tab_side_on", "ui/tab_right_on", "ui/row_check_done"};

constexpr std::string_view DOT = "ui/dot ";
/// Stands for a button with only a price, as stores have.
constexpr std::string_view PRICE = "a price";
constexpr std::string_view DIAMONDS = "itemIcon/3 ";
/// Constellations in the bag, whose pictures have numbers in thousands.
constexpr std::string_view CONSTELLATION = "000 ui/frame";
constexpr std::string_view EMPTY_SLOT = "ui/slot_1 ";
/// If several controls match one of these, the first is tapped; otherwise the last.
constexpr std::string_view FIRST_MATCH[] = {"ui/arrow", "前往", "card_job", "+#", CONSTELLATION};
/// A stage that can be swept.
constexpr std::string_view THREE_STARS = "ui/star_small_on ui/star_small_on ui/star_small_on ";
/// Ways to leave a screen, the most obvious first.
constexpr std::string_view EXITS[] = {"ui/close", "繼續",    "跳過",     "取消",    "確定",        "好 ",
                                      "離開",     "ui/back", "ui/round", "ui/home", "ui/flip_back"};
constexpr std::string_view CAMPAIGN = "出征";
/// Open a panel with more icons on the home screen.
constexpr std::string_view MORE_ICONS = "更多", SHOP_ICONS = "商店";
/// Screens with a list of modes, each of which is opened daily.
const std::set<std::string_view> HUBS{ARENA_SELECT_VIEW.name, CHALLENGE_SELECT_VIEW.name, PVP_SELECT_VIEW.name};

}

/// `always`: the goals of each session: claim prizes, upgrade heroes, play the campaign as far as possible. `round`:
/// goals for the rest of the time, which go on where the last session stopped.
const Strategy::Plan& Strategy::plan()
{
    static const Goal CLAIM{
        .icons = {"福利", "任務", "信箱", "老友重逢", "節日", "活動", "嘉年華", "累計登入", "成長基金", "限時", "好友"},
        .actions = {"全部領取", "金幣全部找回", "一鍵", "領取", "收下", "免費", "用金幣", "全部申請", "找朋友", "確定"},
        .pages = {MORE},
        .taps = 150,
        .patience = 60};
    static const Goal TRAVEL{.icons = {CAMPAIGN},
                             .actions = {"全部領取", "ui/star_box_ready", "挑戰", "繼續", "確定"},
                             .taps = 300,
                             .repeats = 100,
                             .reserve = 60, // for the dreams, which come later
                             .isFight = true,
                             .isCampaign = true,
                             .visits = 3};
    static const Goal GO_ON{.icons = {CAMPAIGN},
                            .actions = {"全部領取", "ui/star_box_ready", "挑戰", "繼續", "確定"},
                            .taps = 100,
                            .repeats = 100,
                            .isFight = true,
                            .isCampaign = true,
                            .visits = 3};
    static const Goal RAISE{.icons = {"魔導士"},
                            .actions = {"一鍵強化", "升級", "進階", "升品",      "突破",    "全部放入", "升星", "覺醒",
                                        "連續培養", "加深", "啟動", "自動放入",  "強化",    "精煉",     "寶石", "鑲嵌",
                                        "取得方式", "前往", "購買", HIGHLIGHTED, EMPTY_SLOT},
                            .pages = {"裝備"},
                            .taps = 250,
                            .repeats = 20,
                            .patience = 30};
    static const Goal LINE_UP{.icons = {"隊伍"}, .actions = {"card_job", "確定"}, .taps = 20, .patience = 2};
    static const Goal WISH{.icons = {"魔導士"},
                           .actions = {"確定", "購買", HIGHLIGHTED, "再掃蕩", "掃蕩", "挑戰", "繼續", "前往",
                                       "全部放入", "合成", TOO_FEW, "升星", "進階", "上陣"},
                           .pages = {"升星", "進階"},
                           .taps = 80,
                           .repeats = 1,
                           .energy = 24,
                           .isFight = true,
                           .visits = 1};
    static const Goal DREAM{.icons = {CAMPAIGN},
                            .actions = {"夢境", "再掃蕩", "掃蕩", "挑戰", "繼續", "全部領取", THREE_STARS, "ui/arrow"},
                            .taps = 80,
                            .repeats = 10,
                            .energy = 40,
                            .isFight = true,
                            .visits = 3};
    static const Goal LEARN{.icons = {CAMPAIGN}, // sweeps until the next stage of the campaign is unlocked
                            .actions = {"再掃蕩", "掃蕩", THREE_STARS, "ui/arrow"},
                            .taps = 30,
                            .repeats = 3,
                            .energy = 60,
                            .isFight = true,
                            .visits = 3};
    static const Goal SWEEP{.icons = {CAMPAIGN},
                            .actions = {"再掃蕩", "掃蕩", THREE_STARS, "ui/arrow", "挑戰", "繼續"},
                            .taps = 80,
                            .repeats = 20,
                            .isFight = true,
                            .visits = 3};
    static const Goal BUY{
        .icons = {"ui/plus"}, .actions = {"確定", "使用", "購買"}, .taps = 25, .repeats = 8, .visits = 3};
    static const Goal CONTESTS{
        .icons = {"試煉", "競技", "跨服"},
        .actions = {"全部領取", "領取",  "免費",  "準備",   "進 入",    "快速", "一鍵", "連打",   "掃蕩", "挑戰",
                    "駐守",     "派遣",  "出發 ", "護送",   "自動探索", "探索", "搶",   "選增益", PRICE,  "往上走",
                    "進 塔",    "開 箱", "打開",  "下一處", "自動",     "開始", "繼續", "收工",   "確定"},
        .taps = 600,
        .repeats = 5,
        .patience = 100,
        .isCurious = true};
    static const Goal CALL{.icons = {"召喚"}, .actions = {DOT, "召喚#次", "免費", "確定"}, .taps = 60, .repeats = 3};
    static const Goal REFINE{.icons = {"煥新坊"},
                             .actions = {"確定", "升品", "點這裡選擇", "card_job"},
                             .taps = 20,
                             .repeats = 1,
                             .visits = 1};
    static const Goal TIDY_UP{.icons = {"背包"},
                              .actions = {"確定", CONSTELLATION, "分解", "合成"},
                              .pages = {"星座"},
                              .taps = 40,
                              .repeats = 3};
    static const Goal COMPANY{.icons = {"許願樹", "煥新坊", "圖鑑", "背包", "好友", "公會"},
                              .actions = {"全部領取", "領取", "免費", "一鍵", "捐獻", "快速加入", "學習", "許願",
                                          "贈送", "啟動", "升品", "使用", "確定"},
                              .taps = 300,
                              .patience = 60,
                              .isCurious = true};
    static const Goal FEASTS{
        .icons = {"老友重逢", "節日", "砸金蛋", "翻翻樂", "戰力爭霸", "幸運轉盤", "搖鑽石", "競猜", "限時"},
        .actions = {"全部領取", "領取", "免費", "兌換", "敲", "啟動", "升級", "自動", "確定"},
        .taps = 100,
        .repeats = 10,
        .isCurious = true};
    static const Goal HOBBIES{.icons = {MORE_ICONS},
                              .actions = {"全部領取", "領取", "免費", "自動觀星", "喚醒", "啟動", "合成", "升級",
                                          "升星", "升品", "餵", "送禮物", "座 ", "+#", "選擇", "確定", TOO_FEW},
                              .taps = 250,
                              .repeats = 20,
                              .patience = 30,
                              .visits = 9,
                              .isCurious = true};
    static const Goal SHOPS{.icons = {SHOP_ICONS},
                            .actions = {"領取", "免費", "購買", "確定", PRICE},
                            .taps = 350,
                            .repeats = 20,
                            .patience = 20,
                            .isCurious = true};
    static const Goal WANDER{.taps = 40, .patience = 40};
    static const Plan all{
        .always = {CLAIM, LINE_UP, RAISE, TRAVEL, RAISE, TRAVEL, WISH, DREAM, GO_ON, LEARN, GO_ON, LEARN, GO_ON, SWEEP,
                   BUY, SWEEP, BUY, SWEEP, CALL},
        .round = {SHOPS, TIDY_UP, REFINE, RAISE, HOBBIES, CONTESTS, FEASTS, COMPANY, RAISE, TRAVEL, CLAIM, WANDER}};
    return all;
}

const Goal& Strategy::goal() const
{
    auto& [always, round] = plan();
    return goal_ < always.size() ? always[goal_] : round[(goal_ - always.size() + resumeAt_) % round.size()];
}

void Strategy::beginDay()
{
    visitedToday_.clear();
}

/// When the last session ended among the rotating goals, this one goes on with the goal that was interrupted.
void Strategy::beginSession()
{
    auto& [always, round] = plan();
    if (goal_ > always.size() && !isFinished())
        resumeAt_ = (goal_ - always.size() + resumeAt_) % round.size();
    goal_ = always.size() + round.size(); // finished, so that `next` begins with the first goal
    exhaustedUpgrades_.clear();
    next();
}

void Strategy::next()
{
    goal_ = isFinished() ? 0 : goal_ + 1;
    taps_ = ineffective_ = defeats_ = tapsBeforeMode_ = 0;
    energyAtStart_ = app.roleModel->getEnergy();
    tried_.clear();
}

/// Whether the current goal is finished or can't be pursued any further.
bool Strategy::isGoalDone() const
{
    constexpr int MAX_DEFEATS = 2;
    constexpr double STRONGER = 1.03;
    int64_t energy = app.roleModel->getEnergy();
    bool isSpent = goal().energy && energy <= energyAtStart_ - goal().energy;
    bool isTooWeak = goal().isCampaign && static_cast<double>(app.roleModel->getTotalAbility()) <
                                              STRONGER * static_cast<double>(powerAtDefeat_);
    return taps_ > goal().taps || ineffective_ > goal().patience || isSpent || isTooWeak ||
           (goal().isFight && (defeats_ >= MAX_DEFEATS || energy < goal().reserve));
}

void Strategy::onDefeat()
{
    defeats_++;
    if (goal().isCampaign)
        powerAtDefeat_ = app.roleModel->getTotalAbility();
}

/// Forgets failed taps on a screen when it is opened anew, but not when another screen above it closes.
void Strategy::enterScreen(const std::string& top)
{
    if (top == HOME_VIEW.name)
        path_.assign({top});
    if (path_.back() == top)
        return;
    auto known = std::ranges::find(path_, top);
    if (known != path_.end()) {
        path_.erase(known + 1, path_.end());
        return;
    }
    path_.push_back(top);
    std::erase_if(tried_, [&](auto& each) { return each.first.starts_with(top + "/"); });
}

/// Tells tabs at the side from those above a page, which may have the same text.
std::string Strategy::nameKey(const Control& control) const
{
    return path_.back() + "/" + control.name + (control.shows("ui/tab_side") ? "at the side" : "");
}

/// With the level, because a refused control may be unlocked some levels later.
std::string Strategy::refusalKey(const Control& control) const
{
    constexpr int64_t LATER = 10;
    return fmt::format("{} refused at {}", nameKey(control), app.roleModel->getRoleLevel() / LATER);
}

bool Strategy::isNew(const Control& control) const
{
    return !tappedEver_.contains(nameKey(control)) && !tappedEver_.contains(refusalKey(control));
}

/// With the position, because controls with the same text may do different things.
std::string Strategy::positionKey(const Control& control) const
{
    constexpr float GRID = 40;
    return fmt::format("{} {:.0f},{:.0f}", nameKey(control), control.at.x / GRID, control.at.y / GRID);
}

/// Whether the control was tapped often enough or has failed too often.
bool Strategy::isExhausted(const Control& control, int most)
{
    constexpr int MAX_FAILURES = 2, PAGES = 2, HEROES = 6, TEAM_FIGHTS = 2;
    if (control.shows("ui/tab_"))
        most = std::min(most, PAGES);
    if (matches(control, PRICE) || matches(control, EMPTY_SLOT))
        most = 1;
    if (control.shows("準備"))
        most = std::min(most, TEAM_FIGHTS);
    // The offers of a store look alike, so one that is too expensive says nothing about the others.
    if (path_.back() == STORE_VIEW.name && (matches(control, PRICE) || control.shows("購買")))
        return tried_[positionKey(control)].times >= most;
    bool isWanted = std::ranges::any_of(goal().pages, [&](auto page) { return control.shows(page); });
    if (path_.back() == HERO_VIEW.name && control.shows("ui/tab_right_off") && !control.hasRedDot && !isNew(control) &&
        !isWanted)
        return true; // the hero can't be upgraded there now
    auto spent = exhaustedUpgrades_.find(control.name);
    if (path_.back() == HERO_VIEW.name && !control.hasRedDot && spent != exhaustedUpgrades_.end() &&
        spent->second >= HEROES)
        return true; // nor can any other hero
    auto& same = tried_[nameKey(control)];
    return tried_[positionKey(control)].times >= most || same.ineffective >= MAX_FAILURES ||
           same.sameScreen >= MAX_FAILURES || same.deadEnds >= MAX_FAILURES;
}

bool Strategy::isExcluded(const Control& control) const
{
    auto shows = [&](auto word) { return control.shows(word); };
    return std::ranges::any_of(NEVER, shows) || std::ranges::any_of(USELESS, shows) ||
           (playStyle_ != PlayStyle::Paying &&
            ((std::ranges::any_of(COSTS_MONEY, shows) && !shows(DOUBLED)) || control.name == BUYS_MORE)) ||
           // Looks at the pages for resetting heroes and taking things apart, but gives nothing away.
           ((control.shows("重生") || (path_.back() == RENASCENCE_VIEW.name && control.shows("分解"))) &&
            !control.shows("ui/tab")) ||
           // Removes nobody from the line-up.
           ((path_.back() == LINE_VIEW.name || path_.back() == MELEE_LINE_VIEW.name) &&
            (control.shows("ui/shadow") || control.shows("上陣")));
}

const Control* Strategy::choose(const std::vector<Control>& controls, const std::string& top, const std::string& look)
{
    enterScreen(top);
    bool isUncovered = std::ranges::any_of(controls, [](auto& control) { return control.shows(CAMPAIGN); });
    if (top == HOME_VIEW.name && isUncovered) {
        auto icon = chooseIcon(controls);
        for (; !icon && !isFinished(); icon = isFinished() ? nullptr : chooseIcon(controls))
            next();
        if (icon) {
            icon_ = icon->name;
            tapsBeforeMode_ = goal().isCurious ? taps_ + 1 : 0;
        }
        return icon;
    }
    auto found = chooseAction(controls);
    if (!found && !last_.empty() && !hasChangedItems_)
        tried_[last_].deadEnds++;
    last_ = found ? nameKey(*found) : "";
    if (!found)
        return chooseExit(controls);
    auto& before = tried_[last_];
    auto seen = withoutNumbers(look);
    before.sameScreen = before.look == seen ? before.sameScreen + 1 : 0;
    before.look = std::move(seen);
    return found;
}

const Control* Strategy::chooseIcon(const std::vector<Control>& controls)
{
    if (isGoalDone())
        return nullptr;
    if (goal().icons.empty())
        return chooseAtRandom(controls);
    const Control* chosen = nullptr;
    for (auto icon : goal().icons) {
        auto found = find(controls, icon, std::max(1, goal().visits));
        if (!found || (!goal().visits && !found->hasRedDot && visitedToday_.contains(found->name)))
            continue;
        if (!chosen || uses_[found->name] < uses_[chosen->name])
            chosen = found;
        if (!goal().isCurious)
            break;
    }
    if (chosen) {
        if (!goal().visits)
            visitedToday_.insert(chosen->name);
        uses_[chosen->name] += goal().isCurious;
    }
    return chosen;
}

static bool isExit(const Control& control)
{
    return control.name.starts_with("ui/round") || control.name.starts_with("ui/close");
}

bool Strategy::matches(const Control& control, std::string_view word) const
{
    constexpr std::string_view NOT_YET_FULL = "待領取", FREE_LATER = "後免費";
    constexpr size_t MAX_LENGTH = 40; // a longer text only mentions the word
    if (word == CONSTELLATION)        // only in the bag, where an amount comes first
        return control.shows(word) && control.name.starts_with('#');
    if (word != PRICE)
        return control.shows(word) && (control.isEnabled || control.name.size() < MAX_LENGTH) &&
               !(word == "領取" && control.shows(NOT_YET_FULL)) && !(word == "免費" && control.shows(FREE_LATER));
    // Non-paying players don't spend diamonds here.
    bool isOfHeader = control.pictures.empty(); // an amount that the player has, which looks like a price
    bool isForSale = path_.back() == STORE_VIEW.name || (path_.back() == PARADISE_VIEW.name && !isOfHeader);
    return isForSale && control.isEnabled && control.name.starts_with('#') &&
           control.name.find(' ') + 1 == control.name.size() &&
           (playStyle_ == PlayStyle::Paying || !control.shows(DIAMONDS));
}

/// The matching control. Prefers enabled ones, then the last in drawing order, which is on top.
const Control* Strategy::find(const std::vector<Control>& controls, std::string_view word, int most)
{
    const Control* found = nullptr;
    bool isFirst = vz::contains(FIRST_MATCH, word);
    for (auto& control : controls)
        if (!control.isDisabled && !control.isBackground && !isExit(control) && matches(control, word) &&
            !isExcluded(control) && !isExhausted(control, most) &&
            (!found || control.isEnabled > found->isEnabled || (control.isEnabled == found->isEnabled && !isFirst)))
            found = &control;
    return found;
}

/// In this order: a mode of a hub, a wanted action, a control with a red dot, a new one, and one that once led to a
/// wanted action.
const Control* Strategy::chooseAction(const std::vector<Control>& controls)
{
    constexpr int MAX_DOTS = 1, MAX_PAGES = 4, MODE_TAPS = 40, FOLDER_TAPS = 160;
    if (isGoalDone())
        return nullptr;
    if (goal().icons.empty())
        return chooseAtRandom(controls);
    // No campaign fights where sweeping is possible: the next stage isn't unlocked yet.
    if (goal().isCampaign &&
        std::ranges::any_of(controls, [](auto& control) { return control.isEnabled && control.shows("掃蕩"); })) {
        taps_ = goal().taps + 1;
        return nullptr;
    }
    if (path_.back() == MELEE_LINE_VIEW.name)
        return fillTeams(controls);
    bool isFolder = goal().icons[0] == MORE_ICONS || goal().icons[0] == SHOP_ICONS;
    if (HUBS.contains(path_.back()) || (path_.back() == HOME_VIEW.name && isFolder)) {
        auto mode = chooseMode(controls); // words on a mode's card aren't actions
        return mode ? mode : find(controls, MORE, MAX_PAGES);
    }
    if (tapsBeforeMode_ && taps_ > tapsBeforeMode_ + (isFolder ? FOLDER_TAPS : MODE_TAPS))
        return nullptr; // leaves time for the other modes
    for (auto action : goal().actions)
        if (auto found = find(controls, action, goal().repeats)) {
            if (action != "確定") // a confirmation doesn't count
                waysToActions_.insert(last_);
            return found;
        }
    // Who looks for materials ignores everything else.
    bool isSearching = goal().isFight && vz::contains(goal().actions, TOO_FEW);
    if (auto found = isSearching ? nullptr : find(controls, DOT, MAX_DOTS))
        return found->shows("ui/tab_") ? openPage(*found) : found;
    for (auto page : goal().pages)
        if (auto found = find(controls, page, MAX_DOTS))
            return found;
    for (auto& control : controls)
        if (goal().isCurious && !control.isBackground && !isExit(control) && !isExcluded(control) &&
            control.name != MORE && isNew(control))
            return openPage(control);
    const Control* known = nullptr; // the one used least
    for (auto& control : controls)
        if (goal().isCurious && !control.isBackground && !isExit(control) &&
            waysToActions_.contains(nameKey(control)) && !isExcluded(control) &&
            !isExhausted(control, goal().repeats) && (!known || uses_[nameKey(control)] < uses_[nameKey(*known)]))
            known = &control;
    if (known) {
        uses_[nameKey(*known)]++;
        return openPage(*known);
    }
    return goal().isCurious ? find(controls, MORE, MAX_PAGES) : nullptr;
}

/// Fills both teams with three heroes each before leaving the screen.
const Control* Strategy::fillTeams(const std::vector<Control>& controls)
{
    constexpr ptrdiff_t TEAM = 3;
    auto isComplete = [&](std::string_view ribbon) {
        return std::ranges::count_if(controls, [&](auto& control) { return control.shows(ribbon); }) >= TEAM;
    };
    bool isFirstComplete = isComplete("ui/ribbon_tag_blue");
    if (isFirstComplete && isComplete("ui/ribbon_tag_red"))
        return nullptr;
    auto team = find(controls, isFirstComplete ? "乙隊" : "甲隊", 1);
    return team ? team : find(controls, "card_job", 1);
}

/// Opens a page or selects something. In a mode of a hub, the same actions are then tried again.
const Control* Strategy::openPage(const Control& control)
{
    auto isAction = [this](auto& tried) {
        return tried.first.starts_with(path_.back() + "/") && !tried.second.deadEnds &&
               std::ranges::any_of(goal().actions,
                                   [&](auto action) { return has(tried.first, action == PRICE ? "/#" : action); });
    };
    if (tapsBeforeMode_ && (path_.back() != STORE_VIEW.name || control.shows("ui/tab_")))
        std::erase_if(tried_, isAction);
    return &control;
}

const Control* Strategy::chooseMode(const std::vector<Control>& controls)
{
    constexpr std::string_view LOCKED = "級開啟";
    auto hub = path_.back() + "/";
    const Control* chosen = nullptr;
    for (auto& control : controls)
        if (control.isEnabled && !isExit(control) && !isExcluded(control) && !control.shows(LOCKED) &&
            !visitedToday_.contains(nameKey(control)) && (!chosen || uses_[nameKey(control)] < uses_[nameKey(*chosen)]))
            chosen = &control;
    if (!chosen)
        return nullptr;
    for (auto& [mode, uses] : uses_) // also those outside the visible part of the list
        if (mode.starts_with(hub) && !visitedToday_.contains(mode) && uses < uses_[nameKey(*chosen)])
            if (auto more = find(controls, MORE, 1))
                return more;
    tapsBeforeMode_ = taps_ + 1;
    visitedToday_.insert(nameKey(*chosen));
    uses_[nameKey(*chosen)]++;
    visitedToday_.erase(icon_); // so the hub is opened again for the next mode
    std::erase_if(tried_, [](auto& each) { return each.first.starts_with(HOME_VIEW.name); });
    return chosen;
}

/// Takes the most obvious exit, and others if it doesn't work.
const Control* Strategy::chooseExit(const std::vector<Control>& controls)
{
    constexpr int MAXIMUM = 20, OFTEN = 15;
    constexpr std::string_view QUESTION = "現在離開", YES = "好 ";
    if (std::ranges::any_of(controls, [=](auto& control) { return control.shows(QUESTION); }))
        if (auto yes = std::ranges::find_if(controls, [=](auto& control) { return control.name == YES; });
            yes != controls.end())
            return &*yes;
    auto ineffective = [this](const Control& control) {
        auto& tried = tried_[positionKey(control)];
        return tried.ineffective + tried.times / OFTEN;
    };
    for (int tries = 0; tries <= MAXIMUM; tries++) {
        for (auto word : EXITS) {
            const Control* highest = nullptr; // lower arrows with the same picture turn pages
            for (auto& control : controls)
                if (!control.isBackground && control.shows(word) && !isExcluded(control) &&
                    ineffective(control) <= tries && (!highest || control.at.y >= highest->at.y))
                    highest = &control;
            if (highest)
                return highest;
        }
        for (auto& control : controls | std::views::reverse)
            if (control.isBackground && ineffective(control) <= tries)
                return &control;
    }
    return nullptr;
}

/// A random control, weighted by personality.
const Control* Strategy::chooseAtRandom(const std::vector<Control>& controls)
{
    std::vector<double> weights;
    double sum = 0;
    for (auto& control : controls)
        sum += weights.emplace_back(isExcluded(control) ? 0 : weightOf(control));
    if (sum <= 0)
        return nullptr;
    double drawn = random_.real() * sum;
    size_t chosen = 0;
    while (chosen + 1 < controls.size() && (drawn -= weights[chosen]) > 0)
        chosen++;
    return &controls[chosen];
}

double Strategy::weightOf(const Control& control)
{
    double weight = control.isBackground ? .1 : control.isEnabled ? 1 : .4;
    if (control.hasRedDot)
        weight *= 8;
    if (isNew(control))
        weight *= 3;
    for (auto& preference : preferences())
        if (std::ranges::any_of(preference.words, [&](auto word) { return has(control.name, word); }))
            weight *= preference.likes[static_cast<size_t>(personality_)];
    auto& tried = tried_[positionKey(control)];
    return weight / (1 + tried.times + 5 * tried.ineffective);
}

void Strategy::onTapped(const Control& control, bool hasChanged, bool hasChangedItems)
{
    taps_++;
    hasChangedItems_ = hasChangedItems;
    ineffective_ += !hasChanged;
    auto& tried = tried_[positionKey(control)];
    tried.times++;
    tried.ineffective += !hasChanged;
    auto& same = tried_[nameKey(control)];
    same.ineffective = hasChanged ? 0 : same.ineffective + 1;
    if (path_.back() == HERO_VIEW.name && !control.shows("ui/tab_"))
        exhaustedUpgrades_[control.name] = hasChanged ? 0 : exhaustedUpgrades_[control.name] + 1;
    tappedEver_.insert(hasChanged ? nameKey(control) : refusalKey(control));
}

}
