/*
 * Plays the game as many simulated players and reports how far they came, what none of them
 * reached and what went wrong. The parent forks a child for each player, at most as many at once
 * as there are cores. A child draws its taps by weighted chance from what the screen shows, day
 * after day, and leaves what it gathered as a JSON file in /dev/shm. When the child ends, the
 * parent reads that file, or makes a fault of the last words that the child left in shared memory.
 * Then it merges the stories into tables; the exit status is 1 if there were errors or faults.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/Dialogs.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/views/guide/GuidePanel.h"
#include "player.h"
#include "save/save.pb.h"
#include "state.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "table/stores.pb.h"
#include "table/tasks.pb.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/ScrollView.h"
#include "vz/Stage.h"
#include <csignal>
#include <fstream>
#include <iostream>
#include <regex>
#include <set>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

/// Players who don't tire. Each begins like everybody else, taps what he sees for some days of game time, and tells in
/// the end how far he came and what he never found:
///     players [--days 30] [--players 20] [--seed 7] [--only 3]
/// His line drops, the server restarts, midnight comes while he plays. A run repeats from its seed.

namespace {

constexpr int64_t DAY = 86400, MORNING = 9 * 3600;
constexpr unsigned PATIENCE = 120; // real seconds for one thing that he does: more is a hang

// The order counts: the values index TEMPERS and the four likes of a Charm, and the constructor of
// Life casts number % 4 to them. A new temper needs an entry in each place.
enum class Temper { Thrifty, Greedy, Hasty, Social };
constexpr const char* TEMPERS[] = {"thrifty", "greedy", "hasty", "social"};
enum class Habit { Free, Casual, Paying };
constexpr const char* HABITS[] = {"free", "casual", "paying"};

/// What invites: words on a control, and how much each temper likes it.
struct Charm
{
    std::vector<std::string_view> words;
    std::array<double, 4> likes;
};
const std::vector<Charm>& charms()
{
    // A word is looked for anywhere in a control's name, and each row that matches multiplies the
    // weight. So 好友 meets both the row of 好 and its own: for the thrifty that makes 6 * 2 = 12.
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
/// What somebody goes out of the town for: the icons that lead there, what he does there, and how often.
struct Errand
{
    std::vector<std::string_view> icons, deeds;
    int64_t share;
};
// The index of the first errand below. isDone() gives it limits of its own, so that entry has to
// stay in front.
constexpr size_t ROAD = 0;
const std::vector<Errand>& errands()
{
    // The shares add up to 100, because chooseErrand() draws from 1 to 100 and takes them off one
    // by one. The deed #-# matches a label such as 3-12, since the names of spots have their
    // numbers replaced.
    static const std::vector<Errand> all{
        {{"出征"}, {"挑戰", "繼續", "確定", "使用"}, 34},
        {{"出征"}, {"掃蕩", "#-#", "確定"}, 10},
        {{"魔導士"}, {"上陣", "一鍵", "升級", "進階", "升品", "突破", "覺醒", "升星"}, 18},
        {{"任務", "信箱", "福利", "活動", "嘉年華", "累計登入", "首儲"}, {"領取", "收下", "一鍵"}, 12},
        {{"召喚"}, {"免費", "召喚"}, 4},
        {{"隊伍"}, {"確定"}, 2},
        {{"試煉", "競技", "跨服"}, {"挑戰", "掃蕩", "開始", "出發", "免費"}, 11},
        {{"公會", "好友", "圖鑑", "更多", "商店", "許願樹", "煥新坊", "背包"}, {"免費", "領取", "捐獻", "許願"}, 9},
    };
    return all;
}
/// What money opens tempts only who has it.
constexpr std::string_view DEAR[] = {"儲值", "VIP", "¥", "ui/plus", "月卡"};
/// Who does these isn't playing.
constexpr std::string_view SHUNNED[] = {"¥",    "重溫",     "登出", "切換",   "刪除", "退出", "解散",
                                        "註銷", "重新登入", "編輯", "伺服器", "语言", "語言", "简体"};

bool has(std::string_view text, std::string_view part)
{
    // An empty part is found in every text, so a caller that cuts the part out of something must
    // make sure that a character is left.
    return text.find(part) != text.npos;
}

constexpr std::string_view DIGITS = "0123456789";

/// Each number becomes one sign.
std::string withoutNumbers(std::string_view text)
{
    // 12/30 becomes #/#. Controls and messages that differ only in their numbers thus share one
    // key in the statistics. Going byte by byte is fine for UTF-8, where no byte of a longer
    // character equals a digit.
    std::string plain;
    for (size_t i = 0; i < text.size(); i++)
        if (!has(DIGITS, text.substr(i, 1)))
            plain += text[i];
        else if (i == 0 || !has(DIGITS, text.substr(i - 1, 1)))
            plain += '#';
    return plain;
}

/// What runs down by itself is no change: the numbers of a label with a time in it.
std::string withoutTimes(const std::string& text)
{
    auto colon = text.find(':');
    // The comparison also fails without a colon, and for an empty text, where size() - 1 wraps
    // round to npos; so has() gets a real character here. 3:05 is a time, but a colon with a space
    // after it isn't.
    bool isTime = has(text, "秒") || (colon < text.size() - 1 && has(DIGITS, text.substr(colon + 1, 1)));
    return isTime ? withoutNumbers(text) : text;
}

// Appends in depth-first order; an invisible node hides everything below it. The space after each
// entry is relied on: seenPower() expects one between the word and its number, and find() looks
// for "ui/dot " with it, so that only a path with this very ending matches.
void collect(const vz::Node& node, std::string& texts, std::string& pictures)
{
    if (!node.visible)
        return;
    if (auto label = dynamic_cast<const vz::Label*>(&node))
        texts += withoutTimes(label->text()) + " ";
    if (auto picture = dynamic_cast<const vz::Sprite*>(&node))
        pictures += picture->path() + " ";
    for (auto& child : node.children())
        collect(*child, texts, pictures);
}

/// Something that can be tapped where it stands.
struct Spot
{
    vz::Vec2 at;
    std::string name; // its words, else its picture
    bool isLit;       // a button that promises to do something
    bool hasDot;
    bool isGround; // as large as the screen: a tap beside everything
};

// Appends a spot for each node that a tap can reach. One that takes no taps or is covered is left
// out itself, but its children are still searched, as they may be what lies on top of it.
void find(vz::Node& node, std::vector<Spot>& spots)
{
    if (!node.visible)
        return;
    auto& stage = vz::Stage::get();
    auto button = dynamic_cast<vz::Button*>(&node);
    bool takesTaps = node.touchable && !dynamic_cast<vz::ScrollView*>(&node) && (!button || button->isEnabled());
    if (takesTaps) {
        // In its middle, or wherever it isn't covered; what is as large as the screen at its edge, beside what it
        // shows.
        bool isGround = node.size.w > stage.size.w * .8f && node.size.h > stage.size.h * .8f;
        std::vector<vz::Vec2> parts{{.1f, .1f}, {.9f, .9f}, {.1f, .9f}, {.9f, .1f}};
        // The first free point wins, so the order is a preference: the middle comes first for a
        // common control, last for a ground, whose middle is likely to be under its dialog.
        parts.insert(isGround ? parts.end() : parts.begin(), {.5f, .5f});
        // A point counts only if this node comes first in the list of those hit there. A child or
        // a pop-up in front of it rules the point out, and so does a place outside the stage.
        auto isFree = [&](vz::Vec2 at) {
            std::vector<vz::Ptr<vz::Node>> hit;
            if (at.x > 0 && at.y > 0 && at.x < stage.size.w && at.y < stage.size.h)
                stage.root->collect(at, hit);
            return !hit.empty() && hit[0].get() == &node;
        };
        // Marks that no point was found yet. A free point has x above 0, so it can't be mistaken
        // for this, and once it is set the loop below tries no other.
        vz::Vec2 at{-1, -1};
        for (auto part : parts)
            if (auto there = node.onScreen({node.size.w * part.x, node.size.h * part.y}); at.x < 0 && isFree(there))
                at = there;
        if (at.x >= 0) {
            std::string words, pictures;
            collect(node, words, pictures);
            bool hasDot = has(pictures, "ui/dot ");
            // A control without words goes by the path of its first picture, which is how appeal()
            // can recognize ui/close or ui/back.
            if (words.find_first_not_of(" \n") == words.npos)
                words = pictures.substr(0, pictures.find(' '));
            spots.push_back({at, isGround ? "beside it" : withoutNumbers(words), button && !button->gray,
                             hasDot && !isGround, isGround});
        }
    }
    for (auto& child : node.children())
        find(*child, spots);
}

/// What somebody would notice.
std::string look()
{
    std::string texts, pictures;
    auto toasts = app.scene->getLayerTop();
    // Toasts are hidden while the texts are collected, so that a message alone doesn't pass for a
    // change. tap() needs this to tell a refusal from a success; it reads the message through
    // hearToast().
    bool wasVisible = std::exchange(toasts->visible, false);
    collect(*vz::Stage::get().root, texts, pictures);
    toasts->visible = wasVisible;
    return texts + pictures + app.scene->getTopViewName();
}

/// The power that the screen shows.
int64_t seenPower()
{
    std::string texts, pictures;
    collect(*vz::Stage::get().root, texts, pictures);
    static const std::regex POWER(R"(戰力\s+(\d+))");
    std::smatch found;
    // 0 stands for a screen that shows no power; tap() then skips its comparison.
    return std::regex_search(texts, found, POWER) ? std::stoll(found[1]) : 0;
}

char* lastWords; // shared with the parent, for whom crashes

class Life
{
public:
    // Temper and habit follow from the number: 7 gives 7 % 4 = 3, social, and 7 % 5 % 3 = 2,
    // paying. Of five in a row two are free, two casual and one paying, and the pairs repeat after
    // 20. With seed 7, player 3 gets 7003 for himself and his server, so he lives the same life
    // alone with --only as among the others.
    Life(int number, uint64_t seed)
        : number_(number), temper_(static_cast<Temper>(number % 4)), habit_(static_cast<Habit>(number % 5 % 3)),
          random_(seed * 1000 + static_cast<uint64_t>(number)),
          player_({.name = fmt::format("旅人{}", number),
                   .learns = true,
                   .world = {.seed = seed * 1000 + static_cast<uint64_t>(number)}})
    {
        if (std::getenv("TELL"))
            player_.listens = [](auto line) { std::cerr << fmt::format("    {}\n", line); };
    }

    vz::Json live(int64_t days)
    {
        story_["who"] = fmt::format("{} {}", HABITS[static_cast<int>(habit_)], TEMPERS[static_cast<int>(temper_)]);
        for (day_ = 1; day_ <= days; day_++) {
            // The casual come on days 1, 3 and 6 of each week. On the other days note() and
            // sleep() still run: tellTable() finds a day by its index, so none may be left out.
            constexpr int CASUAL_DAYS[] = {1, 0, 1, 0, 0, 1, 0};
            bool comes = habit_ != Habit::Casual || CASUAL_DAYS[(day_ - 1) % 7];
            if (comes)
                spendDay();
            note();
            sleep();
        }
        for (auto& row : app.configUtils->getTable<table::Function>())
            if (std::ranges::any_of(useful_, [name = text(row.name())](auto& control) { return has(control, name); }))
                functions_.insert(row.entry()); // by a control of that name, not through its door
        story_["screens"] = screens_;
        story_["functions"] = functions_;
        story_["items"] = items_;
        story_["tasks"] = tasks_;
        story_["stores"] = stores_;
        story_["dull"] = dull_;
        story_["useful"] = useful_;
        story_["refusals"] = refusals_;
        story_["errors"] = errors_;
        story_["faults"] = faults_;
        story_["taps"] = taps_;
        story_["all"] = catalog();
        return story_;
    }

    /// All that there is to reach, with the level from which it can be.
    static vz::Json catalog()
    {
        // Each finished story carries this list, because the tables are read through the child's
        // game. The parent never starts one and knows only what the stories tell.
        vz::Json all;
        auto add = [&all](const char* kind, int64_t entry, const std::string& name, int64_t level) {
            all[kind].push_back({{"entry", entry}, {"name", name}, {"level", level}});
        };
        auto levelOf = [](int64_t function) {
            auto row = app.configUtils->getFunctionByEntry(function);
            return row ? row->player_level() : 0;
        };
        // Functions from level NEVER on are left out. Items with the tag HIDDEN are left out too,
        // unless their class has that value as well.
        constexpr int64_t NEVER = 255, HIDDEN = 100;
        for (auto& row : app.configUtils->getTable<table::Function>())
            if (Door::has(row.entry()) && row.player_level() < NEVER)
                add("functions", row.entry(), text(row.name()), row.player_level());
        for (auto& row : app.configUtils->getTable<table::TaskInfo>())
            if (row.valid())
                add("tasks", row.entry(), text(row.name()), row.player_level());
        for (auto& row : app.configUtils->getTable<table::StoreInfo>())
            if (Door::has(row.function_id()))
                add("stores", row.entry(), text(row.name()), levelOf(row.function_id()));
        for (auto& row : app.configUtils->getTable<table::ItemInfo>())
            if (row.tag() != HIDDEN || row.class_() == HIDDEN)
                add("items", row.entry(), text(row.name()), row.required_level());
        return all;
    }

private:
    void spendDay()
    {
        if (habit_ == Habit::Paying) // both month cards
            player_.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 320); });
        // Only the weariness of the day is forgotten. What he has tried stays in tried_ for life,
        // so the bonus for something new is given once.
        tired_.clear();
        // Who plays daily comes for each meal; the energy that comes back meanwhile would be lost in one go.
        constexpr int64_t LATER[] = {13 * 3600, 19 * 3600};
        // With the visits below, the free play 14 + 13 + 13 = 40 minutes a day and the paying 27 +
        // 26 + 26 = 79. The casual come once, for 15.
        play(habit_ == Habit::Casual ? 15 : habit_ == Habit::Free ? 14 : 27);
        if (habit_ != Habit::Casual)
            for (int64_t hour : LATER) {
                comesBack(hour);
                play(habit_ == Habit::Free ? 13 : 26);
            }
        if (day_ % 5 == 0)
            stayOverMidnight();
        settle();
    }

    void comesBack(int64_t hour)
    {
        say("comes back");
        player_.restartsGame();
        // The clock jumps while he is at the first screen, and startAgain() signs him in only
        // afterwards. The hour must lie ahead of the server's time: he begins at 9, then come 13
        // and 19 o'clock.
        player_.server->setTime(vz::startOfDay(player_.server->now()) + hour);
        startAgain();
    }

    void play(double minutes)
    {
        constexpr double BAD_DAYS = 3; // on one of so many something happens to him
        auto now = [] { return vz::Clock::get().now(); };
        // The moment is drawn from a span nine times as long as the visit. For 14 minutes it lies
        // somewhere in the next 126, so about one visit in nine is hit, which makes one day in
        // three for those who come three times.
        double begin = now(), badMoment = begin + 60 * random_.real() * minutes * 3 * BAD_DAYS;
        // This is game time, which passes only while actions step the game. The alarm counts real
        // seconds and is set anew for each action, so it ends the process only if a single one
        // gets stuck.
        while (now() < begin + 60 * minutes) {
            ::alarm(PATIENCE);
            try {
                if (now() > badMoment) {
                    // Far beyond the end of the visit: nothing happens twice in one. It is set
                    // before suffer(), so an exception from there doesn't bring the same trouble
                    // again.
                    badMoment = 1e18;
                    suffer();
                }
                act();
            } catch (const std::exception& error) {
                // A failed action costs him only a restart. But if startAgain() gives up too, its
                // exception leaves live(), and liveAlone() stores that one fault in place of the
                // whole story.
                fault(error.what());
                startAgain();
            }
        }
    }

    /// The line drops, or the server restarts.
    void suffer()
    {
        say(day_ % 2 ? "the line drops" : "the server restarts");
        if (day_ % 2)
            player_.server->cut();
        else
            player_.restartsServer(2);
        rest(8);
    }

    void stayOverMidnight()
    {
        say("midnight comes");
        auto& server = *player_.server;
        // Goes to one minute before the next midnight. From 19:30, 25 hours on is 20:30 tomorrow;
        // the start of that day less 60 seconds is 23:59 today. The two minutes of play then lead
        // across.
        server.setTime(vz::startOfDay(server.now() + DAY + DAY / 24) - 60);
        play(2);
        isPastMidnight_ = true;
    }

    void sleep()
    {
        ::alarm(PATIENCE);
        say("sleeps");
        player_.restartsGame();
        auto& server = *player_.server;
        // After an evening over midnight the new day has already begun, and another jump would
        // skip a day. Otherwise the clock first stops at midnight and then goes on to the morning.
        if (!std::exchange(isPastMidnight_, false))
            server.setTime(vz::startOfDay(server.now() + DAY + DAY / 24));
        server.setTime(vz::startOfDay(server.now()) + MORNING);
        startAgain();
    }

    /// In longer steps than a screen's: nobody looks.
    void rest(double seconds)
    {
        constexpr double STEP = .1;
        // Repeated subtraction of .1 leaves a tiny remainder: from 1 about 1e-16 is left after ten
        // steps. The limit keeps that from becoming an eleventh.
        for (double left = seconds; left > 1e-9; left -= STEP)
            player_.step(std::min(left, STEP));
    }

    void startAgain()
    {
        // The server may still be down or the line broken, so he waits five seconds between tries.
        // The third failure is passed on to the caller.
        for (int tries = 0; tries < 3; tries++)
            try {
                player_.restartsGame().signsIn();
                return;
            } catch (const std::exception& error) {
                if (tries == 2)
                    throw;
                rest(5);
            }
    }

    // --- what he does next

    void act()
    {
        auto& stage = vz::Stage::get();
        auto top = app.scene->getTopViewName();
        screens_.insert(top);
        constexpr int LONG = 4; // he thinks of something else
        // He picks an errand when he arrives at home, and again after each few taps that left him
        // there, so that an errand whose icon he can't find doesn't hold him for good.
        if (top == HOME_VIEW.name && (lastTop_ != top || sameScreen_ % LONG == LONG - 1))
            chooseErrand();
        lastTop_ = top;
        if (auto writer = stage.writer())
            writer->typed("晨風");
        // The tutorial goes first, then a running fight; only without both does he choose freely
        // among the spots.
        if (followHand())
            return;
        if (top == BATTLE_VIEW.name && isFighting())
            return watchFight();
        std::vector<Spot> spots;
        find(*stage.root, spots);
        std::vector<double> weights;
        double sum = 0;
        for (auto& spot : spots)
            sum += weights.emplace_back(appeal(spot, top));
        // Happens when there is no spot or all are shunned. He taps the middle, goes back at each
        // fifth try, and at the 61st throws, which play() records as a fault and answers with a
        // restart.
        if (sum <= 0) {
            say("sees nothing to tap on " + top);
            stage.tap(stage.center());
            rest(1);
            if (++idle_ % 5 == 0)
                player_.goesBack();
            if (idle_ > 60)
                throw std::runtime_error("nothing can be tapped on " + top + ": " + player_.reads());
            return;
        }
        idle_ = 0;
        double drawn = random_.real() * sum;
        size_t chosen = 0;
        // Walks through the weights until the drawn amount is used up. With weights 1, 3 and 6 and
        // 3.5 drawn, 2.5 is left after the first and nothing after the second, which is taken. The
        // bound on the index keeps a rounding error from running past the last.
        while (chosen + 1 < spots.size() && (drawn -= weights[chosen]) > 0)
            chosen++;
        tap(spots[chosen], top);
    }

    void chooseErrand()
    {
        int64_t drawn = random_.between(1, 100);
        errand_ = 0;
        errandTaps_ = losses_ = 0;
        // A draw of 40 leaves 6 after the first share of 34, and the second share of 10 uses that
        // up: errand 1. The last errand gets whatever is left.
        while (errand_ + 1 < errands().size() && (drawn -= errands()[errand_].share) > 0)
            errand_++;
    }

    /// He has seen enough there, or can't go on.
    bool isDone() const
    {
        // Both of the first limits are compared with errandTaps_, which counts taps of any kind
        // since the errand was chosen. Once one is passed, isDeed() finds nothing more to do and
        // appeal() draws him to the way out.
        constexpr int MOST_TAPS = 35, MOST_FIGHTS = 200, MOST_LOSSES = 2, ONE_FIGHT = 6;
        if (errand_ == ROAD)
            return errandTaps_ > MOST_FIGHTS || losses_ >= MOST_LOSSES || app.roleModel->getEnergy() < ONE_FIGHT;
        return errandTaps_ > MOST_TAPS;
    }

    static bool names(const Spot& spot, const std::vector<std::string_view>& words)
    {
        return std::ranges::any_of(words, [&](auto word) { return has(spot.name, word); });
    }
    /// What he came for.
    bool isDeed(const Spot& spot, const std::string& top) const
    {
        return top != HOME_VIEW.name && !isDone() && names(spot, errands()[errand_].deeds);
    }

    // The chance of a spot relative to the others on the screen; 0 means never. The factors
    // multiply: an unused, lit 領取 with a dot gives the thrifty 8 * 3 * 16 * 2 = 768, and 40 times
    // that if it is what he came for. SHUNNED is checked before the habit, so it binds the paying
    // as well.
    double appeal(const Spot& spot, const std::string& top)
    {
        for (auto word : SHUNNED)
            if (has(spot.name, word))
                return 0;
        if (top == LINE_VIEW.name && has(spot.name, "ui/shadow"))
            return 0; // who stands in the line-up stays there
        if (habit_ != Habit::Paying)
            for (auto word : DEAR)
                if (has(spot.name, word))
                    return .05;
        double weight = spot.isLit ? 1 : .4;
        if (spot.isGround)
            weight = .1;
        // Replaces the weight so far, whether lit or not. While he is busy the way out grows with
        // the square of his taps here: .2 at first, 2.2 after 10, 8.2 after 20. No screen can hold
        // him forever.
        if (has(spot.name, "ui/close") || has(spot.name, "ui/back") || has(spot.name, "ui/home"))
            weight = isDone()
                         ? 60
                         : .2 + .02 * sameScreen_ * sameScreen_; // the longer he is here, the more he wants to go on
        if (spot.hasDot)
            weight *= 8;
        if (top == HOME_VIEW.name)
            for (auto icon : errands()[errand_].icons)
                if (has(spot.name, icon))
                    weight *= 30;
        if (isDeed(spot, top))
            weight *= 40;
        if (!tried_.contains(top + "/" + spot.name))
            weight *= 3;
        for (auto& charm : charms())
            if (names(spot, charm.words))
                weight *= charm.likes[static_cast<size_t>(temper_)];
        // Weariness divides by 1 plus its square. One tap in vain adds 1.5 and leaves 1 / 3.25 of
        // the weight, a second one 1 / 10. A deed that works adds only .1, so ten of them merely
        // halve it and he can go on fighting or upgrading.
        auto tired = tired_.find(top + "/" + spot.name);
        return tired == tired_.end() ? weight * 2 : weight / (1 + tired->second * tired->second);
    }

    void tap(const Spot& spot, const std::string& top)
    {
        auto key = top + "/" + spot.name;
        say("taps " + key);
        taps_++;
        errandTaps_++;
        if (has(spot.name, "挑戰"))
            losses_ =
                std::exchange(stage_, app.roleModel->getRoleStats().last_stage_entry()) == stage_ ? losses_ + 1 : 0;
        // Look, wanted and power have to be taken before the tap, which may change the screen and
        // so the answers.
        auto before = look();
        bool isWanted = isDeed(spot, top);
        int64_t power = top == LINE_VIEW.name ? seenPower() : 0;
        vz::Stage::get().tap(spot.at);
        rest(.6);
        bool hasChanged = look() != before;
        // An answer from the server may take longer than the first wait, so he looks once more
        // before he calls the tap useless.
        if (!hasChanged) {
            rest(1);
            hasChanged = look() != before;
        }
        auto toast = hearToast();
        tired_[key] += !hasChanged ? 1.5 : isWanted ? .1 : .5;
        tried_.insert(key);
        // An unchanged screen is a refusal if a message explains it, and dull if a lit button says
        // nothing. An unlit control without a message is in neither list.
        if (!hasChanged && !toast.empty())
            refusals_[fmt::format("{}<- {}", toast, key)]++;
        else if (!hasChanged && spot.isLit)
            dull_[key]++;
        else if (hasChanged)
            useful_.insert(key);
        // Only on the same screen can the two powers be compared. A fall to 0, when the number is
        // no longer shown, counts as weaker too.
        if (power > 0 && app.scene->getTopViewName() == top && seenPower() < power)
            takeBack(spot);
        sameScreen_ = app.scene->getTopViewName() == top ? sameScreen_ + 1 : 0;
    }

    /// Somebody else in the line-up made it weaker.
    void takeBack(const Spot& spot)
    {
        std::vector<Spot> spots;
        find(*vz::Stage::get().root, spots);
        // The tap may have moved things, so the control is looked up again by its name. If several
        // share the name the first is taken; if none is left the line-up stays as it is.
        auto same = std::ranges::find(spots, spot.name, &Spot::name);
        if (same == spots.end())
            return;
        say("takes it back");
        vz::Stage::get().tap(same->at);
        rest(.6);
    }

    /// The tutorial points at one thing only, which wants a tap, or a finger that moves up.
    bool followHand()
    {
        auto& stage = vz::Stage::get();
        // Only a visible panel with an opening of some width counts; without one there is nothing
        // to point at.
        auto lesson = dynamic_cast<guide::GuidePanel*>(stage.root->find([](vz::Node& node) {
            auto panel = dynamic_cast<guide::GuidePanel*>(&node);
            return panel && panel->isSeen() && panel->window().w > 0;
        }));
        if (!lesson)
            return false;
        say("follows the hand");
        vz::Vec2 at = lesson->window().center();
        // He can't tell which of the two the lesson wants, so he alternates: two taps, then a
        // drag. The drag moves up in seven steps of 15 to 105 and lets go at 120.
        if (hands_++ % 3 == 2) {
            stage.touch(vz::Touch::Began, at);
            for (int i = 1; i < 8; i++)
                stage.touch(vz::Touch::Moved, at + vz::Vec2{0, 15.f * static_cast<float>(i)});
            stage.touch(vz::Touch::Ended, at + vz::Vec2{0, 120});
        } else {
            stage.tap(at);
        }
        rest(1);
        return true;
    }

    // Either word is taken for the sign that the fight is over. act() then goes on to the spots,
    // where he can tap that button.
    bool isFighting() const { return !player_.sees("確定") && !player_.sees("繼續"); }

    void watchFight()
    {
        say("fights");
        auto& stage = vz::Stage::get();
        auto skip = stage.root->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with("fight_btn_text_pass.png");
        });
        if (skip)
            player_.taps(*skip);
        auto speed = stage.root->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with("fight_btn_text_speed1.png");
        });
        if (speed)
            player_.taps(*speed);
        // Six taps, at x from 196 to 836, made without looking whether anything is there.
        for (float x = 196; x < 900; x += 128) // those who are ready
            stage.tap({x, 80});
        rest(3);
        if (player_.sees("跳過"))
            player_.taps("跳過");
    }

    // --- what he notices

    static std::string hearToast()
    {
        std::string words, pictures;
        collect(*app.scene->getLayerTop(), words, pictures);
        return words.find_first_not_of(" \n") == words.npos ? "" : withoutNumbers(words);
    }

    void say(const std::string& what)
    {
        auto line = fmt::format("player {}, day {}: {}", number_, day_, what);
        // Written before the deed, so after a crash or a hang it names what he was just doing. At
        // most 999 bytes are copied and strncpy fills up with zeros, so nothing of a longer
        // sentence stays and the last byte of the slice remains 0.
        std::strncpy(lastWords, line.c_str(), 999);
        if (std::getenv("TELL"))
            std::cerr << line + "\n";
    }

    void fault(const std::string& what)
    {
        faults_.push_back(fmt::format("player {}, day {}: {}", number_, day_, what));
    }

    /// His client knows what a fresh login would tell. What it is made of ends with the day: he sleeps next.
    void settle()
    {
        rest(30); // after a broken line he is back by then
        // This has to be read before signIn(), after which known() tells the fresh state. The two
        // are compared in both directions as sets of lines, so neither order nor repeats matter.
        auto seen = linesOf(known());
        signIn(player_.role().state);
        auto kept = linesOf(known());
        auto tell = [this](const char* who, const std::set<std::string>& lines, const std::set<std::string>& others) {
            constexpr int MOST = 5;
            int told = 0;
            // told counts only the lines that the other side lacks, and at most five of them are
            // reported for each side, so one big difference doesn't flood the faults.
            for (auto& line : lines)
                if (!others.contains(line) && told++ < MOST)
                    fault(fmt::format("only {} knows {}", who, line));
        };
        tell("the client", seen, kept);
        tell("the server", kept, seen);
    }

    /// Without fields that are 0: who hasn't heard of one takes it for that.
    static std::set<std::string> linesOf(const std::string& text)
    {
        static const std::regex NOTHING(R"( ?\w+: 0\b)");
        // A line "id: 5 count: 0" becomes "id: 5" and so equals one that never mentioned the
        // count.
        std::set<std::string> lines;
        std::istringstream all(std::regex_replace(text, NOTHING, ""));
        for (std::string line; std::getline(all, line);)
            lines.insert(line);
        return lines;
    }

    void note()
    {
        auto& role = player_.role();
        int64_t last = 0;
        // Looks for the highest entry below 100000 with at least one star. Without any, last stays
        // 0 and the stage is told as 0 if the table has no such row.
        for (auto& stage : role.state.get<msg::QueryMyselfStageRes>().stages())
            if (stage.star() > 0 && stage.entry() < 100000)
                last = std::max(last, stage.entry());
        auto row = app.configUtils->getStageInfoByEntry(last);
        auto chapter = row ? app.configUtils->getChapterInfo(row->chapter()) : nullptr;
        story_["days"].push_back({{"level", role.level()},
                                  {"stage", chapter ? fmt::format("{}-{}", chapter->idx(), row->idx()) : "0"},
                                  {"power", role.info().ability()},
                                  {"gold", role.amount(ITEM_GOLD_ENTRY)},
                                  {"diamonds", role.amount(ITEM_DIAMOND_ENTRY)},
                                  {"energy", role.amount(ITEM_ENERGY_ENTRY)},
                                  {"heroes", role.state.get<msg::QueryMyselfHeroRes>().heroes_size()}});
        // Added to the sets once a day, so something that he later uses up still counts as
        // reached, but what he gets and spends between two notes doesn't.
        for (auto& item : role.state.get<msg::QueryMyselfRes>().inventory())
            items_.insert(item.entry());
        for (auto& task : role.state.get<msg::QueryMyselfActivityRes>().tasks())
            if (task.status() > 1)
                tasks_.insert(task.entry());
        for (auto& [store, shelf] : role.state.get<save::Shelves>().stores())
            stores_.insert(store);
        // Reads only what was logged since the last note. The minimum keeps substr from throwing
        // should the log be shorter than what he has heard.
        std::istringstream log(player_.logged().substr(std::min(heard_, player_.logged().size())));
        heard_ = player_.logged().size();
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("error"))
                errors_[withoutNumbers(line)]++;
            else if (line.starts_with("door: "))
                functions_.insert(std::stoll(line.substr(6)));
    }

    int number_;
    Temper temper_;
    Habit habit_;
    vz::Random random_;
    Player player_;
    int64_t day_ = 1;
    bool isPastMidnight_ = false;
    std::map<std::string, double> tired_; // of a control, today
    int sameScreen_ = 0, idle_ = 0, hands_ = 0;
    int64_t taps_ = 0;
    size_t heard_ = 0;
    std::string lastTop_;
    size_t errand_ = 0;
    int errandTaps_ = 0, losses_ = 0;
    int64_t stage_ = 0; // that he fought for last
    vz::Json story_;
    std::set<std::string> screens_, useful_, tried_;
    std::set<int64_t> functions_, items_, tasks_, stores_;
    std::map<std::string, int64_t> dull_, refusals_, errors_;
    std::vector<std::string> faults_;
};

// --- all of them

struct Wish
{
    int64_t days = 30, players = 20, seed = 7, only = -1;
};

std::string placeOf(int64_t number)
{
    // Runs in the child, whose parent's process number is the one that mourn() puts in the path
    // with getpid(). Both must build the same name.
    return fmt::format("/dev/shm/players-{}-{}", getppid(), number);
}

[[noreturn]] void liveAlone(const Wish& wish, int64_t number)
{
    // A hang ends with status 3 and leaves no file; mourn() calls each exit other than 0 that
    // wasn't by a signal hung.
    std::signal(SIGALRM, [](int) { std::_Exit(3); });
    vz::showLogTag("error", false);
    vz::Json story;
    try {
        story = Life(static_cast<int>(number), static_cast<uint64_t>(wish.seed)).live(wish.days);
    } catch (const std::exception& error) {
        story["faults"] = {fmt::format("{}: {}", lastWords, error.what())};
    }
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before _Exit, which would flush nothing. The handler replaces broken UTF-8, such as a
    // character cut in half by say(), where dump would otherwise throw.
    std::ofstream(placeOf(number)) << story.dump(-1, ' ', false, vz::Json::error_handler_t::replace);
    std::_Exit(0);
}

/// As many at a time as there are cores.
std::vector<vz::Json> liveAll(const Wish& wish)
{
    size_t cores = std::max(1u, std::thread::hardware_concurrency());
    // Indexed by the player's number. With --only the others stay null, and the tables skip them
    // because contains() is false for null.
    std::vector<vz::Json> stories(static_cast<size_t>(wish.players));
    std::map<pid_t, int64_t> living;
    auto words = static_cast<char*>(mmap(nullptr, static_cast<size_t>(wish.players) * 1000, PROT_READ | PROT_WRITE,
                                         MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    // Waits for whichever child ends next and takes over its story, so a place becomes free as
    // soon as any is done, in whatever order.
    auto mourn = [&] {
        int status = 0;
        pid_t who = wait(&status);
        int64_t number = living[who];
        living.erase(who);
        auto path = fmt::format("/dev/shm/players-{}-{}", getpid(), number);
        auto& story = stories[static_cast<size_t>(number)];
        if (status == 0)
            story = vz::readJson((std::ostringstream() << std::ifstream(path).rdbuf()).str());
        else
            story["faults"] = {
                fmt::format("{} after: {}", WIFSIGNALED(status) ? "crashed" : "hung", words + number * 1000)};
        unlink(path.c_str());
        for (auto& file : server::WorldFile::files(fmt::format("/dev/shm/player-{}", who))) // of who couldn't tidy up
            unlink(file.c_str());
    };
    for (int64_t number = 0; number < wish.players; number++) {
        if (wish.only >= 0 && number != wish.only)
            continue;
        if (living.size() >= cores)
            mourn();
        // Set before the fork, so the child inherits a pointer to a slice of its own: player 3
        // writes to bytes 3000 to 3999, where the parent finds his last words.
        lastWords = words + number * 1000;
        // A fork copies what is still in the buffer of cout, and both processes could then print
        // it.
        std::cout.flush();
        if (pid_t child = fork())
            living[child] = number;
        else
            liveAlone(wish, number);
    }
    while (!living.empty())
        mourn();
    return stories;
}

template<class Key>
std::map<Key, int64_t> together(const std::vector<vz::Json>& stories, const char* what)
{
    // Takes three shapes. In a list of numbers or names each entry adds one, so for a story's sets
    // the result is how many players have it. An object of counts, such as the refusals, adds its
    // counts instead. Stories without the key are passed over, as a const story may only be asked
    // for keys that it has.
    std::map<Key, int64_t> all;
    for (auto& story : stories)
        if (story.contains(what)) {
            if constexpr (std::is_same_v<Key, int64_t>)
                for (auto& one : story[what])
                    all[one.template get<int64_t>()]++;
            else if (story[what].is_object())
                for (auto& [name, count] : story[what].items())
                    all[name] += count.template get<int64_t>();
            else
                for (auto& one : story[what])
                    all[one.template get<std::string>()]++;
        }
    return all;
}

void tellMost(const char* title, const std::map<std::string, int64_t>& all, size_t most, size_t letters = 160)
{
    auto shorten = [letters](std::string text) {
        if (text.size() > letters) {
            text.resize(letters);
            while (!text.empty() && (text.back() & 0x80)) // no half characters
                text.pop_back();
        }
        return text;
    };
    std::vector<std::pair<int64_t, std::string>> sorted;
    // The negated count puts the most frequent first in an ascending sort; equal counts follow by
    // name.
    for (auto& [name, count] : all)
        sorted.emplace_back(-count, name);
    std::ranges::sort(sorted);
    std::cout << fmt::format("\n{}: {}\n", title, all.size());
    for (size_t i = 0; i < std::min(most, sorted.size()); i++)
        std::cout << fmt::format("{:6} {}\n", -sorted[i].first, shorten(sorted[i].second));
}

/// What nobody came to, and whether anybody could have.
void tellMissing(const std::vector<vz::Json>& stories, const char* kind)
{
    auto reached = together<int64_t>(stories, kind);
    const vz::Json* all = nullptr;
    int64_t highest = 0;
    for (auto& story : stories) {
        // The catalogs of finished players come from the same tables, so any one will do, and the
        // last is kept. If nobody finished there is none, and nothing is told.
        if (story.contains("all"))
            all = &story["all"][kind];
        if (story.contains("days"))
            for (auto& day : story["days"])
                highest = std::max(highest, day["level"].get<int64_t>());
    }
    if (!all)
        return;
    std::string early, late;
    size_t missing = 0;
    // Compares with the highest level that anybody noted at the end of a day. If that is 42,
    // something from level 42 counts as possible, and something from 50 is listed as later with
    // its level.
    for (auto& one : *all)
        if (!reached.contains(one["entry"].get<int64_t>())) {
            missing++;
            int64_t level = one["level"].get<int64_t>();
            auto name = fmt::format("{} {}", one["entry"].get<int64_t>(), one["name"].get<std::string>());
            (level > highest ? late : early) += name + (level > highest ? fmt::format(" ({})", level) : "") + ", ";
        }
    std::cout << fmt::format("\nNobody reached {} of {} {}\n  though he could: {}\n  from a higher level on: {}\n",
                             missing, all->size(), kind, early, late);
}

void tellTable(const std::vector<vz::Json>& stories, int64_t days)
{
    std::vector<int64_t> shown;
    for (int64_t day : {1, 3, 7, 14, 30, 60, 90})
        if (day <= days)
            shown.push_back(day);
    // The last day is shown in any case: for 10 days the columns are 1, 3, 7 and 10.
    if (shown.empty() || shown.back() != days)
        shown.push_back(days);
    std::cout << fmt::format("{:18}", "");
    for (int64_t day : shown)
        std::cout << fmt::format("| {:42}", fmt::format("day {}: level, stage, power, heroes", day));
    std::cout << "\n";
    for (size_t i = 0; i < stories.size(); i++) {
        if (!stories[i].contains("days"))
            continue;
        std::cout << fmt::format("{:2} {:15}", i, stories[i]["who"].get<std::string>());
        for (int64_t day : shown) {
            // Day 1 is at index 0. This holds because live() notes each day, also those on which
            // the player stays away.
            auto& state = stories[i]["days"][static_cast<size_t>(day - 1)];
            std::cout << fmt::format("| {:3} {:>5} {:9} {:3} {:10}g {:5}d {:4}e", state["level"].get<int64_t>(),
                                     state["stage"].get<std::string>(), state["power"].get<int64_t>(),
                                     state["heroes"].get<int64_t>(), state["gold"].get<int64_t>(),
                                     state["diamonds"].get<int64_t>(), state["energy"].get<int64_t>());
        }
        std::cout << "\n";
    }
}

}

int main(int count, char** arguments)
{
    Wish wish;
    // Names and values come in pairs; a name at the end without a value is ignored.
    for (int i = 1; i + 1 < count; i += 2) {
        std::string name = arguments[i];
        (name == "--days"      ? wish.days
         : name == "--players" ? wish.players
         : name == "--seed"    ? wish.seed
                               : wish.only) = std::atoll(arguments[i + 1]);
    }
    auto stories = liveAll(wish);
    tellTable(stories, wish.days);
    auto screens = together<std::string>(stories, "screens");
    tellMost("Screens", screens, 200);
    std::cout << "\nScreens that nobody saw as such (pop-ups too):";
    for (auto& name : vz::Screens::names())
        if (!screens.contains(name))
            std::cout << " " << name;
    std::cout << "\n";
    for (auto kind : {"functions", "stores", "tasks", "items"})
        tellMissing(stories, kind);
    auto dull = together<std::string>(stories, "dull"), useful = together<std::string>(stories, "useful");
    std::erase_if(dull, [&](auto& control) { return useful.contains(control.first); }); // a page that is open already
    tellMost("Lit controls that never changed anything", dull, 60);
    tellMost("Refusals", together<std::string>(stories, "refusals"), 40);
    auto errors = together<std::string>(stories, "errors"), faults = together<std::string>(stories, "faults");
    tellMost("Errors in the log", errors, 40);
    tellMost("Faults", faults, 100, 3000);
    // Only errors in the log and faults make the run fail. Refusals, dull controls and things that
    // nobody reached are for reading.
    return !errors.empty() || !faults.empty();
}
