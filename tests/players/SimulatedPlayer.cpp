/*
 * Plays the game as one simulated player, day after day, and gathers what he reached, tapped and
 * found broken in one JSON result. Each played day is split into sessions, in which play() repeats
 * act() until the simulated minutes are over or the strategy is finished. act() reads the screen
 * and lets the strategy choose a control; tap() uses it, judges the outcome by comparing the
 * screen before and after, and tells the strategy. recordDay() empties the daily counters and must
 * run before writeDiary(), which copies its entry; only then may the shared changesByRequest() be
 * cleared. log() writes to currentAction, so that must point to a buffer first.
 */
#include "SimulatedPlayer.h"
#include "../client_state.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/home/Door.h"
#include "app/rules/refill.h"
#include "app/views/guide/GuidePanel.h"
#include "diary.h"
#include "evenings.h"
#include "fights.h"
#include "message/login.pb.h"
#include "message/tower.pb.h"
#include "prizes.h"
#include "report.h"
#include "save/pagoda.pb.h"
#include "save/save.pb.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "table/stores.pb.h"
#include "table/tasks.pb.h"
#include "table/towers.pb.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <cstring>
#include <filesystem>
#include <fstream>
#include <google/protobuf/util/message_differencer.h>
#include <iostream>
#include <regex>
#include <unistd.h>

namespace players {

namespace {

// Seconds since the start of the day, as startSession() expects them.
constexpr int64_t MORNING = 9 * 3600, EVENING = 19 * 3600;
constexpr unsigned TIMEOUT = 120; // real seconds for an action; longer is a hang
constexpr std::string_view WITHOUT_VISIBLE_EFFECT[] = {"配音", "使用中"}; // plays a sound, or is selected already
constexpr const char* PERSONALITIES[] = {"thrifty", "greedy", "hasty", "social"};
constexpr const char* PLAY_STYLES[] = {"free", "casual", "paying"};

/// The player's progress, or that another task comes first.
std::string progressOf(const table::TaskInfo& task)
{
    // An empty result means that nothing is in the way: a task without a parent that the player
    // doesn't have yet, and one with progress 0, both give it.
    auto& tasks = app.roleModel->getTasks();
    auto found = tasks.find(task.entry());
    if (found == tasks.end())
        return task.parent() ? "another task comes first" : "";
    int64_t progress = found->second.progress();
    return progress > 0 ? fmt::format("{}/{}", progress, task.progress()) : "";
}

/// The functions in which the item can be earned.
std::vector<const table::Function*> waysTo(const table::ItemInfo& item)
{
    // The first value of each pair in the access setting is the entry of a function. Empty pairs
    // and entries without a row in the table are skipped, so an item with no known way gives an
    // empty list.
    std::vector<const table::Function*> ways;
    for (auto& way : Setting(item.access()).pairs())
        if (auto row = way.empty() ? nullptr : app.configUtils->getFunctionByEntry(static_cast<int64_t>(way[0])))
            ways.push_back(row);
    return ways;
}

/// The material of an item that can only be made, if it takes more than a month to collect.
std::string materialsOf(const table::ItemInfo& item)
{
    // Follows the recipes down to the basic material and multiplies the amounts on the way. If an
    // item takes 5 of a part, and that part takes 30 of a stone, the result names 150 stones,
    // which is above 100; exactly 100 would still give an empty text. Only the first material of a
    // recipe counts.
    constexpr int64_t IN_A_MONTH = 100;
    int64_t amount = 1;
    auto row = &item;
    for (auto recipe = app.configUtils->getItemCompose(row->entry()); recipe && recipe->amount_size();
         recipe = app.configUtils->getItemCompose(row->entry())) {
        // A material that is earned in other ways than the item itself ends the chain, because the
        // limit is about one source.
        auto material = app.configUtils->getItemInfoByEntry(recipe->material(0));
        if (!material || material->access() != item.access())
            break;
        amount *= recipe->amount(0);
        row = material;
    }
    return amount > IN_A_MONTH ? fmt::format("{} {}", amount, text(row->name())) : "";
}

/// Everything that a player can reach, with the required level and what is in the way now.
vz::Json catalog()
{
    vz::Json all;
    auto add = [&all](const char* kind, int64_t entry, const std::string& name, int64_t level,
                      const std::string& why = "") {
        all[kind].push_back({{"entry", entry}, {"name", name}, {"level", level}, {"why", why}});
    };
    auto levelOf = [](int64_t function) {
        auto row = app.configUtils->getFunctionByEntry(function);
        return row ? row->player_level() : 0;
    };
    // Functions at level 255 are left out as unreachable. Items with the tag 100 are left out too,
    // unless their class is also 100.
    constexpr int64_t NEVER = 255, HIDDEN = 100;
    for (auto& row : app.configUtils->getTable<table::Function>())
        if (Door::has(row.entry()) && row.player_level() < NEVER) {
            auto unlock = app.roleModel->conditionsTest(row.entry(), RoleModel::TellNothing);
            add("functions", row.entry(), text(row.name()), row.player_level(), unlock ? "" : unlock.lockText);
        }
    for (auto& row : app.configUtils->getTable<table::TaskInfo>())
        if (row.valid())
            add("tasks", row.entry(), text(row.name()), row.player_level(), progressOf(row));
    for (auto& row : app.configUtils->getTable<table::StoreInfo>())
        if (Door::has(row.function_id()))
            add("stores", row.entry(), text(row.name()), levelOf(row.function_id()));
    // The trial classes count from 1 and their functions stand in a row, so class 1 is
    // FUNCTION_GOLD_TRAIN itself and class 2 the one after it.
    for (auto& row : app.configUtils->getTable<table::TrialsInfo>())
        if (auto trial = app.configUtils->getFunctionByEntry(FUNCTION_GOLD_TRAIN + row.class_() - 1))
            add("trials", row.npc_group(), fmt::format("{} {}", text(trial->name()), row.difficulty()),
                row.unlock_level());
    constexpr int64_t NOT_IN_BAG[] = {ITEM_GUILD_MONEY, MINE_SCORE_ITEM_ENTRY};
    for (auto& row : app.configUtils->getTable<table::ItemInfo>())
        if (auto ways = waysTo(row); !ways.empty() && !vz::contains(NOT_IN_BAG, row.entry()) &&
                                     (row.tag() != HIDDEN || row.class_() == HIDDEN)) {
            // The item is within reach once its own level and that of its earliest function are
            // both met. With a required level of 20 and functions at 15 and 30, that is max(20,
            // 15) = 20.
            auto first = *std::ranges::min_element(ways, {}, &table::Function::player_level);
            // One open function is enough. Then only a long collection of material can be in the
            // way; otherwise the earliest function is named as the obstacle.
            bool isOpen = std::ranges::any_of(ways, [](auto way) { return app.roleModel->isOpen(way->entry()); });
            add("items", row.entry(), text(row.name()), std::max(row.required_level(), first->player_level()),
                isOpen ? materialsOf(row) : text(first->name()));
        }
    return all;
}

/// The player's saved state by type of message.
std::map<std::string, std::string> savedState(server::Player& player)
{
    google::protobuf::RepeatedPtrField<save::Kept> all;
    player.state.write(&all);
    std::map<std::string, std::string> kept;
    for (auto& each : all)
        kept[each.type()] = each.value();
    return kept;
}

/// Compares the messages, because the order of maps may differ in the bytes.
bool areSame(const std::string& type, const std::string& one, const std::string& other)
{
    // Equal bytes settle it without parsing. Otherwise both are parsed as the message `type`,
    // which must be the full name of a message compiled into the program. An empty string parses
    // as a message with default values, so a type that is missing on one side equals one that
    // holds nothing but defaults.
    if (one == other)
        return true;
    auto form = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(type);
    auto example = google::protobuf::MessageFactory::generated_factory()->GetPrototype(form);
    std::unique_ptr<google::protobuf::Message> first(example->New()), second(example->New());
    return first->ParsePartialFromString(one) && second->ParsePartialFromString(other) &&
           google::protobuf::util::MessageDifferencer::Equals(*first, *second);
}

}

/// Of five players two pay nothing, two are casual, and one pays.
static PlayStyle playStyleOf(int64_t number)
{
    // The numbers 0 to 4 give the values 0, 1, 2, 0, 1, and then it starts again.
    return static_cast<PlayStyle>(number % 5 % 3);
}

// Ranks players by how long they play: a paying one has 79 minutes a day, a free one 40, and a
// casual one a single session on some days.
int64_t costOf(int64_t number)
{
    auto playStyle = playStyleOf(number);
    return playStyle == PlayStyle::Paying ? 2 : playStyle == PlayStyle::Free ? 1 : 0;
}

// log() copies the latest action here. It must point to ACTION_SIZE characters before the first
// call, the last of them zero, because log() fills only those before it.
char* SimulatedPlayer::currentAction = nullptr;

// The number decides everything about the player, so the same number and seed give the same one
// again. Number 7 has 7 % 4 = 3, social, and 7 % 5 % 3 = 2, paying; with seed 2 his random seed is
// 2007, which stays unique as long as numbers are below 1000. A new world starts on day 1, a saved
// one on the day after it was saved.
SimulatedPlayer::SimulatedPlayer(int number, uint64_t seed, const SavedWorld& start)
    : number_(number), playStyle_(playStyleOf(number)), random_(seed * 1000 + static_cast<uint64_t>(number)),
      strategy_(static_cast<Personality>(number % 4), playStyle_, random_),
      player_({.name = fmt::format("旅人{}", number),
               .hasTutorial = true,
               .world = {.save = start.file, .seed = seed * 1000 + static_cast<uint64_t>(number)},
               // In different months, so that every festival is played.
               .time = start.day ? start.time : Player::Options().time + number * 31 * vz::DAY}),
      day_(start.day + 1)
{
    result_["who"] = fmt::format("{} {}", PLAY_STYLES[static_cast<int>(playStyle_)], PERSONALITIES[number % 4]);
    if (std::getenv("VERBOSE"))
        player_.onLogLine = [](auto line) { std::cerr << fmt::format("    {}\n", line); };
    watchVisits();
    // What the check of the prizes reports ends up among the faults, with the player and the day.
    checkPrizes([this](auto& what) { addFault(what); });
}

// --- days

vz::Json SimulatedPlayer::run(int64_t days, const std::string& worlds, const std::string& diaries)
{
    // Casual players play on three days of seven: the 1st, 3rd and 6th, then the 8th, 10th and
    // 13th. The first entry must stay 1, because a skipped day repeats the record of the day
    // before.
    constexpr int CASUAL_DAYS[] = {1, 0, 1, 0, 0, 1, 0};
    constexpr int64_t ABSENCE_DAY = 10, ABSENCE = 31 * vz::DAY;
    bool isNew = day_ == 1;
    if (!isNew) {
        // Fills the days before the saved world with copies of its present state, so that the
        // entry at index day - 1 always belongs to that day. When play resumes on day 8 there are
        // seven copies, and day 8 goes to index 7.
        recordDay();
        result_["days"] = vz::Json::array_t(static_cast<size_t>(day_ - 1), result_["days"].back());
    }
    for (; day_ <= days; day_++) {
        // Saves after each full week, before the next day is played: on days 8, 15 and so on. The
        // file then carries the number of days already played, 7 or 14.
        if (!worlds.empty() && day_ > 1 && day_ % 7 == 1)
            saveWorld(worlds);
        // A skipped day still gets an entry, equal to the last one, which keeps the list at one
        // entry a day.
        if (playStyle_ == PlayStyle::Casual && !CASUAL_DAYS[(day_ - 1) % 7]) {
            result_["days"].push_back(result_["days"].back());
            skipToNextDay();
            continue;
        }
        // Numbers that end in 4 belong to casual players, as 4 % 5 % 3 = 1, and day 10 is one of
        // those on which they play. If either the day or the number changes, check that the
        // absence isn't on a skipped day.
        if (day_ == ABSENCE_DAY && number_ % 10 == 4) // makes him a returning player
            player_.server->setTime(player_.server->now() + ABSENCE);
        if (day_ > 1)
            startSession(playStyle_ == PlayStyle::Casual ? EVENING : MORNING);
        playDay();
        recordDay();
        if (!diaries.empty())
            writeDiary(diaries);
        // recordDay() takes the gold from these changes and writeDiary() all items, so they can be
        // cleared only after both. If they were kept, the next day would count them again.
        changesByRequest().clear();
        endDay();
    }
    if (!worlds.empty())
        saveWorld(worlds);
    recordTotals();
    if (isNew) // a saved world doesn't say what he has used before
        result_["evenings"] = firstEvenings();
    return result_;
}

void SimulatedPlayer::playDay()
{
    // This happens on every played day, so the diamonds add up, while the VIP level and its points
    // are just set to the same values again.
    if (playStyle_ == PlayStyle::Paying) // what both monthly cards bring
        player_.changes([](server::Player& role) {
            role.add(ITEM_DIAMOND_ENTRY, 320);
            role.changeInfo().set_vip(2);
            role.changeInfo().set_vip_xp(300);
        });
    strategy_.beginDay();
    // Daily players come three times a day, because energy isn't restored beyond its limit. Together they play 40
    // minutes, or 79 if they pay.
    constexpr int64_t LATER[] = {13 * 3600, EVENING};
    constexpr double FIRST_SESSION = 40; // minutes
    // The later sessions add 13 minutes twice for a free player, 14 + 13 + 13 = 40, and 26 twice
    // for a paying one, 27 + 26 + 26 = 79. A casual player has only this one session, longer on
    // the first day.
    play(playStyle_ == PlayStyle::Casual ? (day_ == 1 ? FIRST_SESSION : 15) : playStyle_ == PlayStyle::Free ? 14 : 27);
    if (playStyle_ != PlayStyle::Casual)
        for (int64_t hour : LATER) {
            startSession(hour);
            play(playStyle_ == PlayStyle::Free ? 13 : 26);
        }
    endEvening(player_.role());
    if (day_ % 5 == 0)
        playOverMidnight();
    // Each day replaces the catalog of the day before, so the result keeps what was in the
    // player's way at the end of the last day he played.
    result_["catalog"] = catalog();
    compareWithServer();
    checkNeglect();
}

// `hour` is given in seconds since the start of the day, for example 13 * 3600.
void SimulatedPlayer::startSession(int64_t hour)
{
    log("starts the game");
    player_.restartsGame(); // signs out, so that he is offline while the time jumps
    player_.server->setTime(vz::startOfDay(player_.server->now()) + hour);
    restartAndSignIn();
}

// Time here is that of the simulated clock, not real time. The failure is drawn from a span of
// nine sessions: with 14 minutes that is 126, so about one session in nine has one, or one day in
// three for somebody who plays three times a day.
void SimulatedPlayer::play(double minutes)
{
    constexpr double DAYS_BETWEEN_FAILURES = 3, SESSIONS_A_DAY = 3, NEVER = 1e18;
    auto now = [] { return vz::Clock::get().now(); };
    double end = now() + 60 * minutes;
    double nextFailure = now() + random_.real() * DAYS_BETWEEN_FAILURES * SESSIONS_A_DAY * 60 * minutes;
    // Every action gets a fresh alarm, which replaces the one before, so the limit holds for a
    // single action and not for the session.
    for (strategy_.beginSession(); now() < end && !strategy_.isFinished();) {
        ::alarm(TIMEOUT);
        try {
            if (now() > nextFailure) {
                // Set before the disturbance, so that an exception in it can't bring on the next
                // one at once. A session has one failure at most.
                nextFailure = NEVER;
                disturb();
            }
            act();
        } catch (const std::exception& error) {
            // An error costs the player his session on the server but not the rest of his day: it
            // is noted, and he goes on after a new sign-in. If that fails too, the exception
            // leaves play().
            addFault(error.what());
            restartAndSignIn();
        }
    }
}

void SimulatedPlayer::disturb()
{
    log(day_ % 2 ? "the connection breaks" : "the server restarts");
    // Odd days lose only the connection, even days the whole server, which also tests what it has
    // saved. The wait afterwards gives the client time to reconnect.
    if (day_ % 2)
        player_.server->cut();
    else
        restartServer();
    wait(8);
}

/// The server must have the same state after a restart.
void SimulatedPlayer::restartServer()
{
    // Only the types from before the restart are compared. One that is missing afterwards reads as
    // an empty string, which counts as lost unless the message held nothing but defaults.
    auto before = savedState(player_.role());
    player_.restartsServer(2);
    auto after = savedState(player_.role());
    for (auto& [type, kept] : before)
        if (!areSame(type, kept, after[type]))
            addFault("the server has lost state: " + type);
}

void SimulatedPlayer::playOverMidnight()
{
    log("midnight comes");
    auto& server = *player_.server;
    // Sets the clock to 23:59 while the player stays signed in, so that the date changes during
    // the two minutes that follow.
    server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24) - 60);
    play(2);
    // Tells endDay() that the next day has already come. Without it the clock would be moved on
    // once more and a day would be lost.
    isPastMidnight_ = true;
}

/// Leaves the game until the next day has begun on the server.
void SimulatedPlayer::endDay()
{
    ::alarm(TIMEOUT);
    log("ends the day");
    // Signs out first, so that the player is offline when the date changes.
    player_.restartsGame();
    wait(1);
    if (!std::exchange(isPastMidnight_, false))
        skipToNextDay();
}

void SimulatedPlayer::skipToNextDay()
{
    auto& server = *player_.server;
    // At 19:30, 25 hours more is 20:30 on the next date, and the start of that date is the coming
    // midnight. It works only before 23:00: from then on 25 hours reach past two midnights, and a
    // day would be skipped.
    server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24));
    wait(1);
}

/// Restarts the server first, because only then everything is in one file.
void SimulatedPlayer::saveWorld(const std::string& folder)
{
    player_.restartsServer(1);
    std::filesystem::create_directories(folder);
    // The name is made of the player, the days played and the server's time. With these a saved
    // world can be resumed on the right day and at the right date.
    std::filesystem::copy_file(player_.worldFile(),
                               fmt::format("{}/{}-{}-{}", folder, number_, day_ - 1, player_.server->now()),
                               std::filesystem::copy_options::overwrite_existing);
}

/// Waits in longer steps than frames, which is faster.
void SimulatedPlayer::wait(double seconds)
{
    // A wait of .9 seconds outside a fight takes four steps of .2 and one of .1. In a fight three
    // frames of four step the game alone, and only the fourth goes through player_.step().
    constexpr double STEP = .2;
    constexpr int FRAMES_PER_SERVER_STEP = 4;
    // A fight advances once a frame, however long the frame is.
    bool isFight = app.scene && app.scene->getTopViewName() == BATTLE_VIEW.name;
    double step = isFight ? app.frameInterval : STEP;
    int frames = 0;
    // Subtracting .2 from 1 five times leaves a tiny rest instead of 0; the bound keeps that from
    // becoming a step of its own.
    for (double left = seconds; left > 1e-9; left -= step)
        if (isFight && ++frames % FRAMES_PER_SERVER_STEP)
            player_.game->step(std::min(left, step));
        else
            player_.step(std::min(left, step));
}

void SimulatedPlayer::restartAndSignIn()
{
    // Tries three times with pauses of 5 simulated seconds. The error of the last try goes on to
    // the caller.
    for (int tries = 0; tries < 3; tries++)
        try {
            player_.restartsGame().signsIn();
            return;
        } catch (const std::exception& error) {
            if (tries == 2)
                throw;
            wait(5);
        }
}

// --- actions

void SimulatedPlayer::act()
{
    // The order matters: a lesson of the tutorial comes before everything, then a running fight,
    // then waiting for others. Only when none of these applies does the strategy choose, and just
    // what it chooses is counted as a tap.
    auto top = app.scene->getTopViewName();
    screens_.insert(top);
    if (followTutorial())
        return;
    if (top == BATTLE_VIEW.name && isFighting())
        return playFight();
    auto controls = findControls();
    if (waitForOthers(controls))
        return;
    auto seen = look();
    auto chosen = strategy_.choose(controls, top, seen);
    for (auto& control : controls)
        if (control.shows("ui/tab_on") || control.shows("ui/tab_side_on") || control.shows("ui/tab_right_on"))
            effective_.insert(top + "/" + control.name); // the tab of a page that was already open
    if (!chosen)
        return handleNothingToTap(top);
    nothingToTap_ = 0;
    constexpr std::string_view TAP_TO_CONTINUE = "點一下畫面繼續";
    constexpr int MAX_WAITS = 4;
    // Perhaps something appears by itself.
    if (chosen->isBackground && !has(seen, TAP_TO_CONTINUE) && waitedForChange_++ < MAX_WAITS) {
        log("waits for something to appear");
        return wait(1);
    }
    waitedForChange_ = 0;
    tap(*chosen, top, seen);
}

/// Waits while the player is ready for a team fight or explores automatically, instead of cancelling it.
bool SimulatedPlayer::waitForOthers(const std::vector<Control>& controls)
{
    constexpr int MAX_WAITS = 30, MAX_EXPLORATION = 200; // seconds
    auto top = app.scene->getTopViewName();
    bool isMatching = top == LEGEND_VIEW.name || top == LADDER_PVP_VIEW.name;
    bool isReady = std::ranges::any_of(controls, [isMatching](auto& control) {
        // The plain word for cancelling stands on many screens, so it counts only on the two where
        // players are matched.
        return control.shows("取消準備") || control.shows("不找了") || (isMatching && control.shows("取消"));
    });
    bool isExploring = player_.sees("正在自動探索");
    // Counts seconds in a row. Once the limit is passed the count keeps rising, so the player goes
    // on acting, and doesn't start to wait again until the state has ended and set it back to 0.
    waitedForOthers_ = isReady || isExploring ? waitedForOthers_ + 1 : 0;
    if (waitedForOthers_ == 0 || waitedForOthers_ > (isExploring ? MAX_EXPLORATION : MAX_WAITS))
        return false;
    log("waits for the others");
    wait(1);
    return true;
}

/// Waits for something to appear. After a while presses the back key.
void SimulatedPlayer::handleNothingToTap(const std::string& top)
{
    constexpr int BACK_AFTER = 5, FAIL_AFTER = 60; // seconds
    log("finds nothing to tap on " + top);
    auto& stage = vz::Stage::get();
    stage.tap({stage.center().x, stage.size.h - 10}); // hits no control, but closes pop-ups
    wait(1);
    // Counts the turns in a row without anything to tap, about one a second; act() sets it back
    // when there is a control again. The back key is pressed at every fifth.
    if (++nothingToTap_ % BACK_AFTER == 0)
        player_.goesBack();
    // The back key can bring up the question whether to leave the game, which has to be declined.
    if (player_.sees("退出遊戲"))
        player_.taps("取消");
    // play() turns this into a fault and signs in again.
    if (nothingToTap_ > FAIL_AFTER)
        throw std::runtime_error("nothing can be tapped on " + top + ": " + player_.reads());
}

void SimulatedPlayer::tap(const Control& control, const std::string& top, const std::string& before)
{
    auto key = top + "/" + control.name;
    log("taps " + key + (control.hasRedDot ? " with a red dot" : ""));
    taps_++;
    // Each of the three lists has one map for every DAYS_TOGETHER days, and back() is the current
    // one. They only grow, and when a saved world is resumed the earlier maps stay empty.
    for (auto counts : {&tapped_, &requests_, &neededTaps_})
        counts->resize(std::max(counts->size(), static_cast<size_t>((day_ - 1) / DAYS_TOGETHER + 1)));
    tapped_.back()[key]++;
    // Settles the requests that the previous tap has caused, before this screen joins the way. It
    // also empties effectiveRequests(), so that after the tap it holds only what this one has
    // caused.
    countRequests();
    // Without its numbers a screen stays the same when a countdown or an amount on it has changed.
    auto screen = withoutNumbers(before);
    // If this screen was shown before, the taps in between were a detour.
    screensOnTheWay_.erase(std::ranges::find(screensOnTheWay_, screen), screensOnTheWay_.end());
    screensOnTheWay_.push_back(screen);
    // Reported when the player leaves the result of the fight, so that one defeat counts once.
    if (top == BATTLE_VIEW.name && has(control.name, "繼續") && has(before, "word/defeat"))
        strategy_.onDefeat();
    // 0 on all other screens, which switches off the check of the line-up at the end.
    int64_t power = top == LINE_VIEW.name ? shownPower() : 0;
    constexpr int TAPS_PER_LONG_PRESS = 20; // in the list of heroes
    if (control.drag != vz::Vec2{})
        drag(control);
    else if (top == NEW_HERO_LIST_VIEW.name && random_.between(1, TAPS_PER_LONG_PRESS) == 1)
        hold(control);
    else
        vz::Stage::get().tap(control.at);
    constexpr double REACTION = .9; // seconds to look at the result
    if (auto writer = vz::Stage::get().textInput(); writer && control.name != "text field")
        writer->typed(TYPED_TEXT);
    wait(REACTION);
    if (app.scene->getTopViewName() != top) // until the next screen has opened
        wait(.8);
    // The look is compared up to three times: after the reaction, a second later for slow answers,
    // and after a second tap. That tap is left out when the control is disabled or a toast has
    // appeared, because then the game has already answered.
    bool hasChanged = look() != before;
    if (!hasChanged) {
        wait(1);
        hasChanged = look() != before;
    }
    if (!hasChanged && control.isEnabled && readToast().empty()) { // perhaps the first tap was too early
        vz::Stage::get().tap(control.at);
        wait(1);
        hasChanged = look() != before;
    }
    strategy_.onTapped(control, hasChanged, !effectiveRequests().empty());
    auto toast = readToast();
    if (!hasChanged)
        log("no effect: " + toast);
    // Each tap goes into one group at most. A change counts more than a toast, and a tap that does
    // nothing is held against the control only if it is enabled and not known to work without a
    // visible effect.
    if (hasChanged)
        effective_.insert(key);
    else if (!toast.empty())
        refusals_[fmt::format("{}<- {}", toast, key)]++, recordRefusal(toast);
    else if (control.isEnabled &&
             !std::ranges::any_of(WITHOUT_VISIBLE_EFFECT, [&](auto word) { return control.shows(word); }))
        ineffective_[key]++;
    // Compares only while the line-up is still open, since the power can't be read elsewhere.
    if (power > 0 && app.scene->getTopViewName() == top && shownPower() < power)
        undoLineupChange(control);
}

void SimulatedPlayer::hold(const Control& control)
{
    vz::Stage::get().touch(vz::Touch::Began, control.at);
    wait(.6);
    vz::Stage::get().touch(vz::Touch::Ended, control.at);
}

// Moves in six equal parts, the last of which reaches the full distance: a drag of 120 goes by 20
// each time. No time passes between the touches.
void SimulatedPlayer::drag(const Control& control)
{
    constexpr int STEPS = 6;
    auto& stage = vz::Stage::get();
    stage.touch(vz::Touch::Began, control.at);
    for (int i = 1; i <= STEPS; i++)
        stage.touch(vz::Touch::Moved, control.at + control.drag * (static_cast<float>(i) / STEPS));
    stage.touch(vz::Touch::Ended, control.at + control.drag);
}

/// Counts the taps on the way for the first of these requests.
void SimulatedPlayer::countRequests()
{
    // The first request takes the whole way and empties it, so the others of the same tap add 0.
    // After three screens with the requests X and Y, X gets 3 and Y nothing.
    for (auto& request : std::exchange(effectiveRequests(), {})) {
        requests_.back()[request]++;
        effectiveRequests_++;
        neededTaps_.back()[request] += static_cast<int64_t>(std::exchange(screensOnTheWay_, {}).size());
    }
}

/// Undoes a change of the line-up that has made it weaker.
void SimulatedPlayer::undoLineupChange(const Control& control)
{
    // Relies on the same control taking the change back. It is looked up again by name, because
    // its place may have changed; if it is gone, the change stays. This tap isn't counted.
    auto controls = findControls();
    auto same = std::ranges::find(controls, control.name, &Control::name);
    if (same == controls.end())
        return;
    log("undoes the change of the line-up");
    vz::Stage::get().tap(same->at);
    wait(.6);
}

/// Does what the tutorial points at: mostly a tap, sometimes an upward swipe.
bool SimulatedPlayer::followTutorial()
{
    auto lesson = dynamic_cast<guide::GuidePanel*>(vz::Stage::get().root->find([](vz::Node& node) {
        auto panel = dynamic_cast<guide::GuidePanel*>(&node);
        return panel && panel->isSeen() && panel->window().w > 0;
    }));
    if (!lesson)
        return false;
    log("follows the tutorial");
    vz::Vec2 at = lesson->window().center();
    // The swipe doesn't depend on the lesson: every third step is one. A lesson that needs it gets
    // it within three steps, and one that needs a tap is delayed by one step at most.
    if (tutorialSteps_++ % 3 == 2)
        drag({.at = at, .drag = {0, 120}});
    else
        vz::Stage::get().tap(at);
    wait(1);
    return true;
}

void SimulatedPlayer::playFight()
{
    log("fights");
    auto& stage = vz::Stage::get();
    auto tapButton = [&](std::string_view path) {
        auto shows = [path](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with(path);
        };
        // Finds a button by the picture inside it, which must be visible. Gray buttons are passed
        // over, so a label whose function is still locked is left alone.
        auto found = stage.root->find([&](vz::Node& node) {
            auto button = dynamic_cast<vz::Button*>(&node);
            return button && !button->gray && button->find(shows);
        });
        if (found)
            player_.taps(*found);
    };
    tapButton("fight_btn_text_pass.png");
    tapButton("fight_btn_text_manual.png"); // turns on the automatic fight once it is unlocked
    tapButton("fight_btn_text_speed1.png");
    // Taps six places, at 196, 324 and so on up to 836, whether or not a hero there is ready.
    for (float x = 196; x < 900; x += 128) // casts the spells of heroes that are ready
        stage.tap({x, 80});
    wait(1);
    if (player_.sees("跳過"))
        player_.taps("跳過");
}

// --- results

void SimulatedPlayer::log(const std::string& what)
{
    auto line = fmt::format("player {}, day {}: {}", number_, day_, what);
    std::strncpy(currentAction, line.c_str(), ACTION_SIZE - 1);
    if (std::getenv("VERBOSE"))
        std::cerr << line + "\n";
}

void SimulatedPlayer::addFault(const std::string& what)
{
    faults_.push_back(fmt::format("player {}, day {}: {}", number_, day_, what));
}

/// The lines of a state, without fields that are 0, because a missing field means the same.
static std::set<std::string> linesOf(const std::string& text)
{
    // Turns "entry: 5 level: 0" into "entry: 5". As a set, the lines compare without regard to
    // their order, and repeated lines count once.
    static const std::regex NOTHING(R"( ?\w+: 0\b)");
    std::set<std::string> lines;
    std::istringstream all(std::regex_replace(text, NOTHING, ""));
    for (std::string line; std::getline(all, line);)
        lines.insert(line);
    return lines;
}

/// The client must have the same state as after a new sign-in.
void SimulatedPlayer::compareWithServer()
{
    wait(30); // enough to reconnect after a broken connection
    std::set<std::string> seen, kept;
    // The two states are read up to three times, after waits of 0, 1 and 2 seconds, until they
    // agree. A difference that goes away by itself in that time is no fault.
    for (int tries = 0; tries < 3 && (seen.empty() || seen != kept); tries++) {
        wait(tries); // the last notification may still be on its way
        // Steps only the game and not the server, so that the client catches up while the server's
        // state stands still.
        for (int last = 0; last < 3; last++)
            player_.game->step(.001); // receives the server's last messages
        seen = linesOf(clientState());
        // The server's state is loaded into the client's models to be printed in the same form.
        // The player's own model has to be put back afterwards, because the game goes on with it.
        auto original = app.roleModel;
        loadClient(player_.role().state);
        kept = linesOf(clientState());
        app.roleModel = original;
    }
    auto report = [this](const char* who, const std::set<std::string>& lines, const std::set<std::string>& others) {
        constexpr int MAXIMUM = 5;
        int reported = 0;
        // Names at most five differences for each side, so that one large gap doesn't flood the
        // faults.
        for (auto& line : lines)
            if (!others.contains(line) && reported++ < MAXIMUM)
                addFault(fmt::format("only {} has {}", who, line));
    };
    report("the client", seen, kept);
    report("the server", kept, seen);
}

void SimulatedPlayer::checkNeglect()
{
    constexpr double MUCH_STRONGER = 3; // than recommended
    constexpr int STAGE_DAYS = 2, ENERGY_DAYS = 4;
    auto& campaign = *app.levelModel;
    auto stage = campaign.stage(campaign.getLastStageEntry(LevelModel::Normal));
    // Easy means that the stage is unlocked, has no star yet and recommends less than a third of
    // the player's power: with 1000 recommended he needs more than 3000.
    bool isStageEasy =
        stage && !campaign.lockOf(*stage) && campaign.starsOf(stage->entry) == 0 &&
        static_cast<double>(app.roleModel->getTotalAbility()) > MUCH_STRONGER * static_cast<double>(stage->ability);
    bool hasEnergy = app.roleModel->getEnergy() > refillLimit(ITEM_ENERGY_ENTRY);
    // Counts played days in a row; a day without the condition starts again from 0. Because the
    // limits below are compared with ==, a long neglect is reported once and not every day.
    daysWithEasyStage_ = isStageEasy ? daysWithEasyStage_ + 1 : 0;
    daysWithEnergy_ = hasEnergy ? daysWithEnergy_ + 1 : 0;
    if (daysWithEasyStage_ == STAGE_DAYS)
        addFault(fmt::format("doesn't fight at {}, though he could easily win", stage->place()));
    if (daysWithEnergy_ == ENERGY_DAYS)
        addFault("doesn't spend his energy");
}

void SimulatedPlayer::recordDay()
{
    auto& role = player_.role();
    int64_t last = 0;
    // All stages and floors that the player has passed.
    int64_t passed =
        role.state.get<msg::TowerQueryRes>().info().can_clean_fight_progress() + role.state.get<save::Pagoda>().best();
    for (auto& stage : role.state.get<msg::QueryMyselfStageRes>().stages()) {
        passed += stage.star() > 0;
        // Stages with entries from 100000 on count as passed, but don't decide how far the player
        // has come.
        if (stage.star() > 0 && stage.entry() < 100000)
            last = std::max(last, stage.entry());
    }
    auto row = app.configUtils->getStageInfoByEntry(last);
    auto chapter = row ? app.configUtils->getChapterInfo(row->chapter()) : nullptr;
    // Reading the taps and requests also sets them back to 0, so this must run once for each
    // played day. With no stage passed the stage is "0", otherwise chapter and stage such as
    // "3-5".
    result_["days"].push_back({{"level", role.level()},
                               {"stage", chapter ? fmt::format("{}-{}", chapter->idx(), row->idx()) : "0"},
                               {"passed", passed},
                               {"power", role.info().ability()},
                               {"gold", role.amount(ITEM_GOLD_ENTRY)},
                               {"diamonds", role.amount(ITEM_DIAMOND_ENTRY)},
                               {"energy", role.amount(ITEM_ENERGY_ENTRY)},
                               {"heroes", role.state.get<msg::QueryMyselfHeroRes>().heroes_size()},
                               {"seen", itemsOwned().size() + screens_.size()},
                               {"taps", std::exchange(taps_, 0)},
                               {"requests", std::exchange(effectiveRequests_, 0)}});
    for (auto& [request, items] : changesByRequest())
        if (auto gold = items.find(ITEM_GOLD_ENTRY); gold != items.end())
            gold_[request] += gold->second;
    for (auto& task : role.state.get<msg::QueryMyselfActivityRes>().tasks())
        if (task.status() > 1)
            tasks_.insert(task.entry());
    for (auto& [store, shelf] : role.state.get<save::Shelves>().stores())
        stores_.insert(store);
    // Reads only what was logged since the last call. The position is limited to the present
    // length, because substr throws when it starts beyond the end.
    std::istringstream log(player_.logged().substr(std::min(logPosition_, player_.logged().size())));
    logPosition_ = player_.logged().size();
    // Not an error: in a live fight a command may arrive when its hero can't act any more.
    constexpr std::string_view TOO_LATE = "invalid spell op";
    for (std::string line; std::getline(log, line);)
        if (line.starts_with("error") && !has(line, TOO_LATE))
            errors_[withoutNumbers(line)]++;
        else if (line.starts_with("door: "))
            functions_.insert(std::stoll(line.substr(6)));
}

void SimulatedPlayer::writeDiary(const std::string& folder)
{
    // Adds one line of JSON for the day, built from the player's state, the latest entry of
    // recordDay(), the changes by request and the new fights.
    auto line = describeState(player_.role());
    line.update(
        {{"day", day_}, {"who", result_["who"]}, {"changes", vz::Json::object()}, {"fights", vz::Json::array()}});
    line.update(result_["days"].back());
    for (auto& [request, items] : changesByRequest())
        for (auto& [item, amount] : items)
            line["changes"][request][std::to_string(item)] = amount;
    // The fights are recorded in one growing list, so the position is kept from day to day and
    // each fight appears in the diary once.
    for (; fightsInDiary_ < recordedFights().size(); fightsInDiary_++) {
        line["fights"].push_back(recordedFights()[fightsInDiary_]);
        line["fights"].back().erase("team");
    }
    std::filesystem::create_directories(folder);
    // Day 1 starts a new file, later days append. A run from a saved world therefore continues the
    // diary that is there.
    std::ofstream(fmt::format("{}/{}", folder, number_), day_ == 1 ? std::ios::trunc : std::ios::app) << line << "\n";
}

void SimulatedPlayer::recordTotals()
{
    // Functions are compared by name here, so when one is known to be opened, others with the same
    // name count as well.
    auto nameOf = [](int64_t function) {
        auto row = app.configUtils->getFunctionByEntry(function);
        return row ? text(row->name()) : "";
    };
    // Functions that were opened in another way than through their door are recognised by their name.
    for (auto& row : app.configUtils->getTable<table::Function>())
        if (auto name = text(row.name());
            std::ranges::any_of(effective_, [&](auto& control) { return has(control, name); }) ||
            std::ranges::count(functions_, name, nameOf))
            functions_.insert(row.entry());
    // Must come before the faults are copied into the result below, or these would be missing from
    // it.
    for (auto& button : coveredButtons())
        addFault("is covered by its own screen and can't be tapped: " + button);
    result_["screens"] = screens_;
    result_["functions"] = functions_;
    result_["items"] = itemsOwned();
    result_["gold"] = gold_;
    result_["tasks"] = tasks_;
    result_["stores"] = stores_;
    result_["ineffective"] = ineffective_;
    result_["effective"] = effective_;
    result_["refusals"] = refusals_;
    result_["tapped"] = tapped_;
    result_["requests"] = requests_;
    result_["neededTaps"] = neededTaps_;
    result_["errors"] = errors_;
    result_["faults"] = faults_;
    result_["fights"] = recordedFights();
}

}
