/*
 * Chooses which spot of a screen a simulated player taps next and remembers what came of each tap.
 * A run walks through the errands of plan(): next() moves on when isDone() says the present one is
 * over, and begin() starts again from the head. choose() first notes the screen in path_, then
 * takes an icon in the town or asks wanted() elsewhere, and falls back on wayBack() when nothing
 * is wanted. learn() has to follow each tap before choose() sees the next screen, because names
 * are built from path_.back(). Its counts in tried_, spent_ and known_ are what isTired(),
 * isNew(), wayBack() and appeal() go by.
 */
#include "Mind.h"
#include "app/manager/App.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/modes.h"
#include "app/manager/screens/pagoda.h"
#include "app/manager/screens/store.h"
#include "app/manager/screens/tournament.h"
#include "app/models/RoleModel.h"
#include "vz/ranges.h"

namespace players {

namespace {

/// What invites who has nothing else to do: words on a control, and how much each temper likes it.
struct Charm
{
    // Looked for anywhere in a control's name; several hits in one row still count once.
    std::vector<std::string_view> words;
    // Factors indexed by temper_, so their order has to follow the values of that enum.
    std::array<double, 4> likes;
};
const std::vector<Charm>& charms()
{
    // Rows multiply: a control named 免費領取 gets 16 from the first row and 10 from the second for
    // temper 0, so 160 in all.
    static const std::vector<Charm> all{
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
/// What money opens tempts only who has it.
constexpr std::string_view DEAR[] = {"儲值", "VIP", "¥", "月卡"}, BUYS_MORE = "ui/plus";
/// Whoever does these isn't playing.
constexpr std::string_view SHUNNED[] = {"¥",    "重溫", "登出", "切換",     "刪除",  "退出",
                                        "解散", "註銷", "收回", "重新登入", "編輯",  "選擇伺服器",
                                        "语言", "語言", "简体", "取消準備", "不找了"};

/// Locked, closed today, open already, or chosen for good.
constexpr std::string_view NOTHING_NEW[] = {"ui/func_lock",   "今天休息",        "未開放",           "ui/tab_on",
                                            "ui/tab_side_on", "ui/tab_right_on", "ui/row_check_done"};

// Used both as a deed, in CALL, and by wanted() after an errand's own deeds have found nothing.
constexpr std::string_view DOT = "ui/dot ";
/// Only a price on a button: goods of a store.
constexpr std::string_view PRICE = "a price";
// The space at the end keeps longer numbers such as itemIcon/30 from matching.
constexpr std::string_view DIAMONDS = "itemIcon/3 ";
/// They are numbered by the thousand.
constexpr std::string_view CONSTELLATION = "000 ui/frame";
/// A place for a thing that isn't there yet.
constexpr std::string_view EMPTY = "ui/slot_1 ";
/// Of these the first is meant, of others the last.
constexpr std::string_view IN_ORDER[] = {"ui/arrow", "前往", "card_job", CONSTELLATION};
/// Of a stage that can be swept.
constexpr std::string_view THREE_STARS = "ui/star_small_on ui/star_small_on ui/star_small_on ";
/// From a screen, the plainest first.
constexpr std::string_view LEAVING[] = {"ui/close", "繼續",    "跳過",     "取消",    "確定",        "好 ",
                                        "離開",     "ui/back", "ui/round", "ui/home", "ui/flip_back"};
// Besides being an icon to tap, it tells choose() that the town lies open: without it among the
// spots the town is treated like other screens.
constexpr std::string_view ROAD = "出征";
/// Folds out over the town, with more doors.
constexpr std::string_view FOLDER = "更多", SHOPS_FOLDER = "商店";
/// Where each door is worth a look every day.
const std::set<std::string_view> HUBS{ARENA_SELECT_VIEW.name, CHALLENGE_SELECT_VIEW.name, PVP_SELECT_VIEW.name};

}

/// Each time the same at first: what is paid already, stronger heroes, the road as far as it goes. Then everything that
/// is there once a day, which goes on where he stopped the last time.
const Mind::Plan& Mind::plan()
{
    // The order of deeds is their rank, for wanted() takes the first that find() can serve. With
    // 確定 last, a question is confirmed when nothing better is left; errands that put it first
    // answer an open question before they start the next thing.
    static const Errand CLAIM{
        .icons = {"福利", "任務", "信箱", "老友重逢", "節日", "活動", "嘉年華", "累計登入", "成長基金", "限時", "好友"},
        .deeds = {"全部領取", "金幣全部找回", "一鍵", "領取", "收下", "免費", "用金幣", "確定"},
        .pages = {MORE},
        .taps = 150,
        .patience = 60};
    // As isRoad it ends in two more ways: a lit 掃蕩 shows up, or he lost on the road and hasn't
    // grown by 3 percent since. It also stops once his energy is below 60, which leaves that much
    // for DREAM.
    static const Errand TRAVEL{.icons = {ROAD},
                               .deeds = {"全部領取", "ui/star_box_ready", "挑戰", "繼續", "確定"},
                               .taps = 300,
                               .repeats = 100,
                               .keeps = 60, // for the dreams
                               .isFight = true,
                               .isRoad = true,
                               .visits = 3};
    // The road once more, without the reserve that TRAVEL keeps and with a third of its taps.
    static const Errand GO_ON{.icons = {ROAD},
                              .deeds = {"全部領取", "ui/star_box_ready", "挑戰", "繼續", "確定"},
                              .taps = 100,
                              .repeats = 100,
                              .isFight = true,
                              .isRoad = true,
                              .visits = 3};
    // The page 裝備 is looked for after deeds and dots. Being listed here also exempts its tab from
    // the rule in isTired() that skips known tabs without a dot on a hero's screen.
    static const Errand RAISE{.icons = {"魔導士"},
                              .deeds = {"一鍵強化", "升級",     "進階",     "升品", "突破",     "全部放入", "升星",
                                        "覺醒",     "連續培養", "加深",     "啟動", "自動放入", "強化",     "精煉",
                                        "寶石",     "鑲嵌",     "取得方式", "前往", "購買",     MARKED,     EMPTY},
                              .pages = {"裝備"},
                              .taps = 250,
                              .repeats = 20,
                              .patience = 30};
    // Over at the third tap in vain, since patience has to be exceeded and not just reached.
    static const Errand LINE_UP{.icons = {"隊伍"}, .deeds = {"card_job", "確定"}, .taps = 20, .patience = 2};
    // SHORT together with isFight makes wanted() ignore dots, so he isn't drawn away from what he
    // is collecting. The energy is a budget from the start of the errand: begun at 100, it is over
    // at 76.
    static const Errand WISH{.icons = {"魔導士"},
                             .deeds = {"確定", "購買", MARKED, "再掃蕩", "掃蕩", "挑戰", "繼續", "前往", "全部放入",
                                       "合成", SHORT, "升星", "進階", "上陣"},
                             .pages = {"升星", "進階"},
                             .taps = 80,
                             .repeats = 1,
                             .energy = 24,
                             .isFight = true,
                             .visits = 1};
    static const Errand DREAM{.icons = {ROAD},
                              .deeds = {"夢境", "再掃蕩", "掃蕩", "挑戰", "繼續", "全部領取", THREE_STARS, "ui/arrow"},
                              .taps = 80,
                              .repeats = 10,
                              .energy = 40,
                              .isFight = true,
                              .visits = 3};
    // Has no 挑戰 among its deeds and isn't isRoad, so a lit 掃蕩 is what it uses and not what ends
    // it. Each turn may spend about 60 energy, counted afresh by next().
    static const Errand LEARN{.icons = {ROAD}, // until the road may go on
                              .deeds = {"再掃蕩", "掃蕩", THREE_STARS, "ui/arrow"},
                              .taps = 30,
                              .repeats = 3,
                              .energy = 60,
                              .isFight = true,
                              .visits = 3};
    static const Errand SWEEP{.icons = {ROAD},
                              .deeds = {"再掃蕩", "掃蕩", THREE_STARS, "ui/arrow", "挑戰", "繼續"},
                              .taps = 80,
                              .repeats = 20,
                              .isFight = true,
                              .visits = 3};
    // For whoever isn't Paying, isOut() refuses a spot named exactly ui/plus, so this errand can
    // pass without a tap.
    static const Errand BUY{
        .icons = {"ui/plus"}, .deeds = {"確定", "使用", "購買"}, .taps = 25, .repeats = 8, .visits = 3};
    // The 600 taps are for the whole errand; behind a single door wanted() gives up after about
    // 40, so that the other doors get their turn.
    static const Errand CONTESTS{.icons = {"試煉", "競技", "跨服"},
                                 .deeds = {"全部領取", "領取",   "免費", "準備",   "進 入", "快速",   "一鍵",
                                           "連打",     "掃蕩",   "挑戰", "駐守",   "派遣",  "出發 ",  "護送",
                                           "自動探索", "探索",   "搶",   "選增益", PRICE,   "往上走", "進 塔",
                                           "開 箱",    "下一處", "自動", "開始",   "繼續",  "收工",   "確定"},
                                 .taps = 600,
                                 .repeats = 5,
                                 .patience = 100,
                                 .isCurious = true};
    static const Errand CALL{.icons = {"召喚"}, .deeds = {DOT, "召喚#次", "免費", "確定"}, .taps = 60, .repeats = 3};
    static const Errand REFINE{.icons = {"煥新坊"},
                               .deeds = {"確定", "升品", "點這裡選擇", "card_job"},
                               .taps = 20,
                               .repeats = 1,
                               .visits = 1};
    static const Errand TIDY_UP{.icons = {"背包"},
                                .deeds = {"確定", CONSTELLATION, "分解", "合成"},
                                .pages = {"星座"},
                                .taps = 40,
                                .repeats = 3};
    static const Errand COMPANY{.icons = {"許願樹", "煥新坊", "圖鑑", "背包", "好友", "公會"},
                                .deeds = {"全部領取", "領取", "免費", "一鍵", "捐獻", "快速加入", "學習", "許願",
                                          "贈送", "啟動", "升品", "使用", "確定"},
                                .taps = 300,
                                .patience = 60,
                                .isCurious = true};
    static const Errand FEASTS{
        .icons = {"老友重逢", "節日", "砸金蛋", "翻翻樂", "戰力爭霸", "幸運轉盤", "搖鑽石", "競猜", "限時"},
        .deeds = {"全部領取", "領取", "免費", "兌換", "敲", "啟動", "升級", "自動", "確定"},
        .taps = 100,
        .repeats = 10,
        .isCurious = true};
    // The folder opens over the town, and wanted() then treats the town like a hub whose doors are
    // taken in turn. SHORT doesn't silence the dots here, as the errand isn't isFight.
    static const Errand HOBBIES{.icons = {FOLDER},
                                .deeds = {"全部領取", "領取", "免費", "自動觀星", "喚醒", "啟動", "合成", "升級",
                                          "升星", "升品", "餵", "送禮物", "座 ", "確定", SHORT},
                                .taps = 250,
                                .repeats = 20,
                                .patience = 30,
                                .visits = 9,
                                .isCurious = true};
    // Opened like the other folder, but with 80 taps behind each door instead of 40.
    static const Errand SHOPS{.icons = {SHOPS_FOLDER},
                              .deeds = {"領取", "免費", "購買", "確定", PRICE},
                              .taps = 250,
                              .repeats = 20,
                              .patience = 20,
                              .isCurious = true};
    // Without icons both inTown() and wanted() leave the choice to anything().
    static const Errand WANDER{.taps = 40, .patience = 40};
    // RAISE stands before each TRAVEL for a reason: after a loss the road stays shut until he is 3
    // percent stronger, and a second TRAVEL without growth between would be done at once. The same
    // errand may stand here several times; errand_ counts places, not kinds.
    static const Plan all{
        .always = {CLAIM, LINE_UP, RAISE, TRAVEL, RAISE, TRAVEL, WISH, DREAM, GO_ON, LEARN, GO_ON, LEARN, GO_ON, SWEEP,
                   BUY, SWEEP, BUY, SWEEP, CALL},
        .round = {SHOPS, TIDY_UP, REFINE, RAISE, HOBBIES, CONTESTS, FEASTS, COMPANY, RAISE, TRAVEL, CLAIM, WANDER}};
    return all;
}

// errand_ runs through always first and then through round, turned by stopped_. With 19 and 12
// entries and stopped_ at 5, errand_ 19 is round[5], 25 is round[11] and 26 is round[0].
const Errand& Mind::errand() const
{
    auto& [always, round] = plan();
    return errand_ < always.size() ? always[errand_] : round[(errand_ - always.size() + stopped_) % round.size()];
}

// Opens the icons and doors again that are meant for once a day. What he knows, how often he used
// things and where the round stopped outlast the night.
void Mind::beginDay()
{
    today_.clear();
}

// stopped_ has to be worked out before errand_ is overwritten. Left at errand_ 24 with stopped_ 0,
// the round goes on at (24 - 19 + 0) % 12 = 5 the next time. Stopping right at 19 would give the
// same stopped_ again, so the comparison can be strict.
void Mind::begin()
{
    auto& [always, round] = plan();
    if (errand_ > always.size() && !isContent())
        stopped_ = (errand_ - always.size() + stopped_) % round.size();
    // Past the last errand, from where next() turns to the first instead of counting on.
    errand_ = always.size() + round.size();
    spent_.clear();
    next();
}

// Sets the counters of one errand back and notes the energy its budget is measured from. tried_ is
// emptied as well, so the same controls are open to the next errand; spent_, today_ and beaten_
// stay.
void Mind::next()
{
    errand_ = isContent() ? 0 : errand_ + 1;
    taps_ = inVain_ = losses_ = door_ = 0;
    energy_ = app.roleModel->getEnergy();
    tried_.clear();
}

/// He has seen enough, or can't go on.
bool Mind::isDone() const
{
    // The limits on taps and patience have to be exceeded: with taps = 150 the 151st ends it. An
    // energy of 0 means no budget. beaten_ outlives the errand, so a loss at a strength of 10000
    // keeps road errands shut until 10300.
    constexpr int MAX_LOSSES = 2;
    constexpr double STRONGER = 1.03;
    int64_t energy = app.roleModel->getEnergy();
    bool isSpent = errand().energy && energy <= energy_ - errand().energy;
    bool isTooStrong = errand().isRoad &&
                       static_cast<double>(app.roleModel->getTotalAbility()) < STRONGER * static_cast<double>(beaten_);
    return taps_ > errand().taps || inVain_ > errand().patience || isSpent || isTooStrong ||
           (errand().isFight && (losses_ >= MAX_LOSSES || energy < errand().keeps));
}

// Counts toward the two losses that end an errand with isFight. The strength is kept for the road
// alone, because a defeat elsewhere says nothing about how far the road is open.
void Mind::lost()
{
    losses_++;
    if (errand().isRoad)
        beaten_ = app.roleModel->getTotalAbility();
}

/// What he tried on a screen is worth another look when he comes to it anew, not when he comes back to it.
void Mind::arrive(const std::string& top)
{
    // The town is the root: coming home drops the rest of the way, but what he tried there stays
    // in tried_ until next() or todaysDoor() clears it.
    if (top == HOME_VIEW.name)
        path_.assign({top});
    if (path_.back() == top)
        return;
    // Coming back cuts the path behind that screen and keeps its counts. From town, A, B back to A
    // leaves town, A; reaching B again then counts as new and forgets what was tried on B. The
    // slash in the prefix spares screens whose names merely begin alike.
    auto known = std::ranges::find(path_, top);
    if (known != path_.end()) {
        path_.erase(known + 1, path_.end());
        return;
    }
    path_.push_back(top);
    std::erase_if(tried_, [&](auto& each) { return each.first.starts_with(top + "/"); });
}

// The key for known_, ways_, uses_ and part of tried_. path_ must not be empty here, and arrive()
// must have run for the present screen.
std::string Mind::nameOf(const Spot& spot) const
{
    return path_.back() + "/" + spot.name;
}

/// What was refused may be open some levels later.
std::string Mind::refusedNow(const Spot& spot) const
{
    // Whole division puts levels 20 to 29 under one key; at 30 the key changes, and isNew() holds
    // again for what was refused before.
    constexpr int64_t LATER = 10;
    return fmt::format("{} refused at {}", nameOf(spot), app.roleModel->getRoleLevel() / LATER);
}

bool Mind::isNew(const Spot& spot) const
{
    return !known_.contains(nameOf(spot)) && !known_.contains(refusedNow(spot));
}

/// Two of the same name may do different things.
std::string Mind::placeOf(const Spot& spot) const
{
    // Cells of 40 absorb small shifts: spots at 120,200 and 130,190 both end as 3,5. The key
    // begins with nameOf(), so clearing tried_ by screen catches both kinds of keys.
    constexpr float GRID = 40;
    return fmt::format("{} {:.0f},{:.0f}", nameOf(spot), spot.at.x / GRID, spot.at.y / GRID);
}

/// What refuses him twice does so everywhere on the screen.
bool Mind::isTired(const Spot& spot, int most)
{
    constexpr int MAX_IN_VAIN = 2, PAGES = 2, TEAM = 6, TOGETHER = 2; // walks: more are only help for others
    if (spot.shows("ui/tab_"))
        most = std::min(most, PAGES);
    if (isMeant(spot, PRICE) || isMeant(spot, EMPTY))
        most = 1;
    if (spot.shows("準備"))
        most = std::min(most, TOGETHER);
    // Pages the errand names stay open to him even when they are known and have no dot.
    bool isWanted = std::ranges::any_of(errand().pages, [&](auto page) { return spot.shows(page); });
    if (path_.back() == HERO_VIEW.name && spot.shows("ui/tab_right_off") && !spot.hasDot && !isNew(spot) && !isWanted)
        return true; // a hero can't grow there now
    // Counted by the bare name, so refusals add up across heroes. After six in a row the control
    // is left alone for the rest of the run, unless it has a dot or a change sets the count back
    // to 0.
    auto spent = spent_.find(spot.name);
    if (path_.back() == HERO_VIEW.name && !spot.hasDot && spent != spent_.end() && spent->second >= TEAM)
        return true; // nor can the others
    // The number of taps counts per place, the failures per name, so two refusals at one spot also
    // tire its namesakes. The reference is held while tried_ may take in another key, which needs
    // a container whose elements stay put.
    auto& same = tried_[nameOf(spot)];
    return tried_[placeOf(spot)].times >= most || same.inVain >= MAX_IN_VAIN || same.nowhere >= MAX_IN_VAIN ||
           same.fruitless >= MAX_IN_VAIN;
}

bool Mind::isOut(const Spot& spot) const
{
    // This goes before wishes: find(), wanted() and anything() pass over what is out. A Paying
    // player is let through to DEAR and BUYS_MORE, yet ¥ is also among SHUNNED and stays out for
    // him too.
    auto shows = [&](auto word) { return spot.shows(word); };
    return std::ranges::any_of(SHUNNED, shows) || std::ranges::any_of(NOTHING_NEW, shows) ||
           (habit_ != Habit::Paying && (std::ranges::any_of(DEAR, shows) || spot.name == BUYS_MORE)) ||
           (spot.shows("重生") && !spot.shows("ui/tab")) || // he looks, but keeps what he has
           // who stands in the line-up stays there
           ((path_.back() == LINE_VIEW.name || path_.back() == MELEE_LINE_VIEW.name) &&
            (spot.shows("ui/shadow") || spot.shows("上陣")));
}

// Returns a pointer into spots, good as long as that vector is unchanged, or null if nothing is
// left to tap. In the town null means that the errands are used up.
const Spot* Mind::choose(const std::vector<Spot>& spots, const std::string& top, const std::string& look)
{
    arrive(top);
    bool isFree = std::ranges::any_of(spots, [](auto& spot) { return spot.shows(ROAD); });
    if (top == HOME_VIEW.name && isFree) {
        auto icon = inTown(spots);
        // An errand that finds no icon, or is done, gives way to the next within the same call.
        // The test before the second look keeps him from starting over at the first errand.
        for (; !icon && !isContent(); icon = isContent() ? nullptr : inTown(spots))
            next();
        if (icon) {
            icon_ = icon->name;
            // One more than taps_, since learn() will count the tap on the icon itself, and so
            // that 0 can mean no door.
            door_ = errand().isCurious ? taps_ + 1 : 0;
        }
        return icon;
    }
    auto found = wanted(spots);
    // The last tap led to a screen where nothing is wanted. Two such ends make it tiring in
    // isTired(). last_ is emptied below, so the steps of the way back don't count it again.
    if (!found && !last_.empty() && !isDeed_)
        tried_[last_].fruitless++;
    last_ = found ? nameOf(*found) : "";
    if (!found)
        return wayBack(spots);
    // Catches what changes the screen but leads round in a circle. If the look without its numbers
    // is the same at the first, second and third choice, nowhere goes 0, 1, 2, and the control is
    // tired.
    auto& before = tried_[last_];
    auto seen = withoutNumbers(look);
    before.nowhere = before.look == seen ? before.nowhere + 1 : 0;
    before.look = std::move(seen);
    return found;
}

const Spot* Mind::inTown(const std::vector<Spot>& spots)
{
    if (isDone())
        return nullptr;
    if (errand().icons.empty())
        return anything(spots);
    const Spot* chosen = nullptr;
    // A plain errand takes the first icon in its list that is open; a curious one compares them
    // all and takes the least used, the earlier one on a tie. Without visits an icon serves once a
    // day, except when it has a dot.
    for (auto icon : errand().icons) {
        auto found = find(spots, icon, std::max(1, errand().visits));
        if (!found || (!errand().visits && !found->hasDot && today_.contains(found->name)))
            continue;
        if (!chosen || uses_[found->name] < uses_[chosen->name])
            chosen = found;
        if (!errand().isCurious)
            break;
    }
    if (chosen) {
        if (!errand().visits)
            today_.insert(chosen->name);
        uses_[chosen->name] += errand().isCurious;
    }
    return chosen;
}

// Kept apart so that find(), wanted() and todaysDoor() don't take the exit for a deed or a door.
static bool isWayOut(const Spot& spot)
{
    return spot.name.starts_with("ui/round") || spot.name.starts_with("ui/close");
}

bool Mind::isMeant(const Spot& spot, std::string_view word) const
{
    constexpr std::string_view GROWS = "待領取", LATER = "後免費"; // until somebody takes it; some hours from now
    // Measured in bytes: 13 Chinese characters in UTF-8 make 39 and still pass, 14 make 42 and
    // pass only on a lit spot.
    constexpr size_t A_TALE = 40;                                  // only mentions it
    if (word == CONSTELLATION)                                     // in the bag, with its amount
        return spot.shows(word) && spot.name.starts_with('#');
    if (word != PRICE)
        return spot.shows(word) && (spot.isLit || spot.name.size() < A_TALE) &&
               !(word == "領取" && spot.shows(GROWS)) && !(word == "免費" && spot.shows(LATER));
    // He keeps his diamonds for what only they can buy.
    bool isForSale = path_.back() == STORE_VIEW.name || path_.back() == PARADISE_VIEW.name;
    // The first space has to be the last character, so "# " is a price and "# 購買" isn't. Without a
    // space, find() gives npos, which becomes 0 when 1 is added and never equals the size of a
    // name that starts with #.
    return isForSale && spot.isLit && spot.name.starts_with('#') && spot.name.find(' ') + 1 == spot.name.size() &&
           (habit_ == Habit::Paying || !spot.shows(DIAMONDS));
}

/// What is lit, and of several the last one that is drawn: it lies above the others, or is the furthest.
const Spot* Mind::find(const std::vector<Spot>& spots, std::string_view word, int most)
{
    // Lit beats unlit; among equals the later one replaces the earlier, except for the words in
    // IN_ORDER. With lit, unlit, lit the third is found, but for ui/arrow the first.
    const Spot* found = nullptr;
    bool isFirst = vz::contains(IN_ORDER, word);
    for (auto& spot : spots)
        if (!spot.isGray && !spot.isGround && !isWayOut(spot) && isMeant(spot, word) && !isOut(spot) &&
            !isTired(spot, most) && (!found || spot.isLit > found->isLit || (spot.isLit == found->isLit && !isFirst)))
            found = &spot;
    return found;
}

/// Each door of a hub, the least known first, what he came for, what has a dot, what he hasn't tried in his life, and
/// what once led to something.
const Spot* Mind::wanted(const std::vector<Spot>& spots)
{
    constexpr int MAX_DOTS = 1, MAX_PAGES = 4, BEHIND_A_DOOR = 40, IN_A_SHOP = 80;
    if (isDone())
        return nullptr;
    if (errand().icons.empty())
        return anything(spots);
    // Where the road is closed he needn't fight again for what he can sweep.
    if (errand().isRoad && std::ranges::any_of(spots, [](auto& spot) { return spot.isLit && spot.shows("掃蕩"); })) {
        // Puts the errand over its limit, so isDone() holds until next() and he walks home.
        taps_ = errand().taps + 1;
        return nullptr;
    }
    if (path_.back() == MELEE_LINE_VIEW.name)
        return fillTeams(spots);
    bool isFolder = errand().icons[0] == FOLDER || errand().icons[0] == SHOPS_FOLDER;
    if (HUBS.contains(path_.back()) || (path_.back() == HOME_VIEW.name && isFolder)) {
        auto door = todaysDoor(spots); // what stands on its card is no deed
        return door ? door : find(spots, MORE, MAX_PAGES);
    }
    // Reached only outside the hubs. With door_ at 1 and a limit of 40 he turns back once taps_ is
    // 42.
    if (door_ && taps_ > door_ + (isFolder ? IN_A_SHOP : BEHIND_A_DOOR))
        return nullptr; // the others are worth a look too
    for (auto deed : errand().deeds)
        if (auto found = find(spots, deed, errand().repeats)) {
            // last_ is still the tap before this one, since choose() replaces it after wanted()
            // returns. So what is remembered is the way that led to the deed, not the deed.
            if (deed != "確定") // which only ends something
                ways_.insert(last_);
            return found;
        }
    bool isSearching = errand().isFight && vz::contains(errand().deeds, SHORT); // nothing else catches his eye
    if (auto found = isSearching ? nullptr : find(spots, DOT, MAX_DOTS))
        return found->shows("ui/tab_") ? turnTo(*found) : found;
    for (auto page : errand().pages)
        if (auto found = find(spots, page, MAX_DOTS))
            return found;
    // Gray and unlit controls count here too, unlike in find(). A refusal makes them known for the
    // present ten levels, so this comes to an end.
    for (auto& spot : spots)
        if (errand().isCurious && !spot.isGround && !isWayOut(spot) && !isOut(spot) && spot.name != MORE && isNew(spot))
            return turnTo(spot);
    const Spot* known = nullptr; // and least used
    for (auto& spot : spots)
        if (errand().isCurious && !spot.isGround && !isWayOut(spot) && ways_.contains(nameOf(spot)) && !isOut(spot) &&
            !isTired(spot, errand().repeats) && (!known || uses_[nameOf(spot)] < uses_[nameOf(*known)]))
            known = &spot;
    if (known) {
        uses_[nameOf(*known)]++;
        return turnTo(*known);
    }
    return errand().isCurious ? find(spots, MORE, MAX_PAGES) : nullptr;
}

/// Two of three heroes each: nobody leaves before both are whole.
const Spot* Mind::fillTeams(const std::vector<Spot>& spots)
{
    constexpr ptrdiff_t TEAM = 3;
    auto isWhole = [&](std::string_view ribbon) {
        return std::ranges::count_if(spots, [&](auto& spot) { return spot.shows(ribbon); }) >= TEAM;
    };
    // Three blue ribbons fill the first team. Until then 甲隊 is opened, afterwards 乙隊, once each,
    // and then cards are taken from the front. With both full, null sends choose() to the way out.
    bool isFirstWhole = isWhole("ui/ribbon_tag_blue");
    if (isFirstWhole && isWhole("ui/ribbon_tag_red"))
        return nullptr;
    auto team = find(spots, isFirstWhole ? "乙隊" : "甲隊", 1);
    return team ? team : find(spots, "card_job", 1);
}

/// Behind a hub's door it may be another thing to choose, for which the same is worth doing again.
const Spot* Mind::turnTo(const Spot& spot)
{
    // Forgets how often deeds were tapped on this screen, so they can be done again behind the new
    // tab. Entries with a fruitless count stay. PRICE is no text that occurs in names, hence the
    // search for /# in its place.
    auto isDeed = [this](auto& tried) {
        return tried.first.starts_with(path_.back() + "/") && !tried.second.fruitless &&
               std::ranges::any_of(errand().deeds,
                                   [&](auto deed) { return has(tried.first, deed == PRICE ? "/#" : deed); });
    };
    if (door_ && (path_.back() != STORE_VIEW.name || spot.shows("ui/tab_")))
        std::erase_if(tried_, isDeed);
    return &spot;
}

const Spot* Mind::todaysDoor(const std::vector<Spot>& spots)
{
    constexpr std::string_view LOCKED = "級開啟";
    auto hub = path_.back() + "/";
    const Spot* chosen = nullptr;
    for (auto& spot : spots)
        if (spot.isLit && !isWayOut(spot) && !isOut(spot) && !spot.shows(LOCKED) && !today_.contains(nameOf(spot)) &&
            (!chosen || uses_[nameOf(spot)] < uses_[nameOf(*chosen)]))
            chosen = &spot;
    if (!chosen)
        return nullptr;
    // The chosen door is the least used of those he can take here. If uses_ knows one of this hub
    // with fewer uses, say 2 against 3, and it is still open today, he turns the page first.
    for (auto& [door, uses] : uses_) // behind the edge of the screen
        if (door.starts_with(hub) && !today_.contains(door) && uses < uses_[nameOf(*chosen)])
            if (auto more = find(spots, MORE, 1))
                return more;
    // Starts the tap limit afresh for this door.
    door_ = taps_ + 1;
    today_.insert(nameOf(*chosen));
    uses_[nameOf(*chosen)]++;
    today_.erase(icon_); // he comes back for the next one, also when a fight led him home
    std::erase_if(tried_, [](auto& each) { return each.first.starts_with(HOME_VIEW.name); });
    return chosen;
}

/// The plainest way first; when it doesn't lead out, the others.
const Spot* Mind::wayBack(const std::vector<Spot>& spots)
{
    constexpr int MAXIMUM = 20, OFTEN = 15;
    constexpr std::string_view QUESTION = "現在離開", YES = "好 ";
    // The question whether to leave is answered before anything else, regardless of earlier
    // failures. YES must be the whole name.
    if (std::ranges::any_of(spots, [=](auto& spot) { return spot.shows(QUESTION); }))
        if (auto yes = std::ranges::find_if(spots, [=](auto& spot) { return spot.name == YES; }); yes != spots.end())
            return &*yes;
    // Fifteen taps weigh as much as one in vain, so a way that changes the screen without leading
    // out loses its rank in time.
    auto inVain = [this](const Spot& spot) {
        auto& tried = tried_[placeOf(spot)];
        return tried.inVain + tried.times / OFTEN;
    };
    // Each round allows one more failure. An exit that failed once waits until the other exits and
    // the ground without failures have had their turn; after 21 rounds there is none to offer.
    for (int tries = 0; tries <= MAXIMUM; tries++) {
        for (auto word : LEAVING) {
            const Spot* highest = nullptr; // others of the same look turn pages
            for (auto& spot : spots)
                if (!spot.isGround && spot.shows(word) && !isOut(spot) && inVain(spot) <= tries &&
                    (!highest || spot.at.y >= highest->at.y))
                    highest = &spot;
            if (highest)
                return highest;
        }
        for (auto& spot : spots | std::views::reverse)
            if (spot.isGround && inVain(spot) <= tries)
                return &spot;
    }
    return nullptr;
}

/// Whatever pleases him.
const Spot* Mind::anything(const std::vector<Spot>& spots)
{
    std::vector<double> weights;
    double sum = 0;
    for (auto& spot : spots)
        sum += weights.emplace_back(isOut(spot) ? 0 : appeal(spot));
    // Also covers an empty screen, for which the index below would be invalid.
    if (sum <= 0)
        return nullptr;
    // A draw by weight: with 1, 3 and 6 a draw of 4.5 falls to 3.5, then to 0.5, and ends at the
    // third. The bound keeps rounding from running past the end.
    double drawn = random_.real() * sum;
    size_t chosen = 0;
    while (chosen + 1 < spots.size() && (drawn -= weights[chosen]) > 0)
        chosen++;
    return &spots[chosen];
}

// A lit, new 免費 with a dot weighs 1 * 8 * 3 * 10 = 240 for temper 0. After one tap in vain it is
// no longer new and is divided by 1 + 1 + 5, which leaves about 11.
double Mind::appeal(const Spot& spot)
{
    double weight = spot.isGround ? .1 : spot.isLit ? 1 : .4;
    if (spot.hasDot)
        weight *= 8;
    if (isNew(spot))
        weight *= 3;
    for (auto& charm : charms())
        if (std::ranges::any_of(charm.words, [&](auto word) { return has(spot.name, word); }))
            weight *= charm.likes[static_cast<size_t>(temper_)];
    auto& tried = tried_[placeOf(spot)];
    return weight / (1 + tried.times + 5 * tried.inVain);
}

void Mind::learn(const Spot& spot, bool hasChanged, bool isDeed)
{
    taps_++;
    isDeed_ = isDeed;
    // Adds up over the whole errand, whereas same.inVain below starts again at 0 with each change.
    inVain_ += !hasChanged;
    auto& tried = tried_[placeOf(spot)];
    tried.times++;
    tried.inVain += !hasChanged;
    auto& same = tried_[nameOf(spot)];
    same.inVain = hasChanged ? 0 : same.inVain + 1;
    if (path_.back() == HERO_VIEW.name && !spot.shows("ui/tab_"))
        spent_[spot.name] = hasChanged ? 0 : spent_[spot.name] + 1;
    // What worked is known for good, what refused him only for the present ten levels.
    known_.insert(hasChanged ? nameOf(spot) : refusedNow(spot));
}

}
