#include "Life.h"
#include "../state.h"
#include "Fights.h"
#include "Ledger.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/views/guide/GuidePanel.h"
#include "message/login.pb.h"
#include "message/tower.pb.h"
#include "report.h"
#include "save/pagoda.pb.h"
#include "save/save.pb.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "table/stores.pb.h"
#include "table/tasks.pb.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <cstring>
#include <filesystem>
#include <google/protobuf/util/message_differencer.h>
#include <iostream>
#include <regex>
#include <unistd.h>

namespace players {

namespace {

constexpr int64_t MORNING = 9 * 3600, EVENING = 19 * 3600;
constexpr unsigned PATIENCE = 120;                       // real seconds for one thing that he does: more is a hang
constexpr std::string_view QUIET[] = {"配音", "使用中"}; // is heard, or chosen already
constexpr const char* TEMPERS[] = {"thrifty", "greedy", "hasty", "social"};
constexpr const char* HABITS[] = {"free", "casual", "paying"};

/// How far the player is with it, when he has begun; what comes before it has to be done first.
std::string progressOf(const table::TaskInfo& task)
{
    auto& tasks = app.roleModel->getTasks();
    auto found = tasks.find(task.entry());
    if (found == tasks.end())
        return task.parent() ? "not his turn" : "";
    int64_t progress = found->second.progress();
    return progress > 0 ? fmt::format("{}/{}", progress, task.progress()) : "";
}

/// The functions by which it comes.
std::vector<const table::Function*> waysTo(const table::ItemInfo& item)
{
    std::vector<const table::Function*> ways;
    for (auto& way : Setting(item.access()).pairs())
        if (auto row = way.empty() ? nullptr : app.configUtils->getFunctionByEntry(static_cast<int64_t>(way[0])))
            ways.push_back(row);
    return ways;
}

/// What it is made of, when it comes in no other way and takes more than a month's.
std::string materialsOf(const table::ItemInfo& item)
{
    constexpr int64_t A_MONTHS = 100;
    int64_t amount = 1;
    auto row = &item;
    for (auto recipe = app.configUtils->getItemCompose(row->entry()); recipe && recipe->amount_size();
         recipe = app.configUtils->getItemCompose(row->entry())) {
        auto material = app.configUtils->getItemInfoByEntry(recipe->material(0));
        if (!material || material->access() != item.access())
            break;
        amount *= recipe->amount(0);
        row = material;
    }
    return amount > A_MONTHS ? fmt::format("{} {}", amount, text(row->name())) : "";
}

/// All that there is to reach, with the level from which it can be, and what is in the way now.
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
    constexpr int64_t NEVER = 255, HIDDEN = 100;
    for (auto& row : app.configUtils->getTable<table::Function>())
        if (Door::has(row.entry()) && row.player_level() < NEVER) {
            auto unlock = app.roleModel->conditionsTest(row.entry(), RoleModel::Nothing);
            add("functions", row.entry(), text(row.name()), row.player_level(), unlock ? "" : unlock.lockText);
        }
    for (auto& row : app.configUtils->getTable<table::TaskInfo>())
        if (row.valid())
            add("tasks", row.entry(), text(row.name()), row.player_level(), progressOf(row));
    for (auto& row : app.configUtils->getTable<table::StoreInfo>())
        if (Door::has(row.function_id()))
            add("stores", row.entry(), text(row.name()), levelOf(row.function_id()));
    constexpr int64_t IN_NO_BAG[] = {ITEM_GUILD_MONEY, MINE_SCORE_ITEM_ENTRY};
    for (auto& row : app.configUtils->getTable<table::ItemInfo>())
        if (auto ways = waysTo(row);
            !ways.empty() && !vz::contains(IN_NO_BAG, row.entry()) && (row.tag() != HIDDEN || row.class_() == HIDDEN)) {
            auto first = *std::ranges::min_element(ways, {}, &table::Function::player_level);
            bool isOpen = std::ranges::any_of(ways, [](auto way) { return app.roleModel->isOpen(way->entry()); });
            add("items", row.entry(), text(row.name()), std::max(row.required_level(), first->player_level()),
                isOpen ? materialsOf(row) : text(first->name()));
        }
    return all;
}

/// What the server keeps of a player, by the type of the message.
std::map<std::string, std::string> keptOf(server::Player& player)
{
    google::protobuf::RepeatedPtrField<save::Kept> all;
    player.state.write(&all);
    std::map<std::string, std::string> kept;
    for (auto& each : all)
        kept[each.type()] = each.value();
    return kept;
}

/// Maps in a message have no order.
bool areSame(const std::string& type, const std::string& one, const std::string& other)
{
    if (one == other)
        return true;
    auto form = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(type);
    auto example = google::protobuf::MessageFactory::generated_factory()->GetPrototype(form);
    std::unique_ptr<google::protobuf::Message> first(example->New()), second(example->New());
    return first->ParsePartialFromString(one) && second->ParsePartialFromString(other) &&
           google::protobuf::util::MessageDifferencer::Equals(*first, *second);
}

}

static Habit habitOf(int64_t number)
{
    return static_cast<Habit>(number % 5 % 3);
}

int64_t hoursOf(int64_t number)
{
    auto habit = habitOf(number);
    return habit == Habit::Paying ? 2 : habit == Habit::Free ? 1 : 0;
}

char* Life::lastWords = nullptr;

Life::Life(int number, uint64_t seed)
    : number_(number), habit_(habitOf(number)), random_(seed * 1000 + static_cast<uint64_t>(number)),
      mind_(static_cast<Temper>(number % 4), habit_, random_),
      player_({.name = fmt::format("旅人{}", number),
               .learns = true,
               .world = {.seed = seed * 1000 + static_cast<uint64_t>(number)},
               .time = Player::Options().time + number * 31 * vz::DAY}) // so that each feast of the year has its guests
{
    story_["who"] = fmt::format("{} {}", HABITS[static_cast<int>(habit_)], TEMPERS[number % 4]);
    if (std::getenv("TELL"))
        player_.listens = [](auto line) { std::cerr << fmt::format("    {}\n", line); };
    keepLedger([this](auto& what) { fault(what); });
}

// --- his days

vz::Json Life::live(int64_t days, const std::string& worlds)
{
    constexpr int CASUAL_DAYS[] = {1, 0, 1, 0, 0, 1, 0};
    constexpr int64_t LONG_WAY = 10, MONTH_AWAY = 31 * vz::DAY;
    for (day_ = 1; day_ <= days; day_++) {
        if (!worlds.empty() && day_ > 1 && day_ % 7 == 1)
            keepWorld(worlds);
        if (habit_ == Habit::Casual && !CASUAL_DAYS[(day_ - 1) % 7]) {
            story_["days"].push_back(story_["days"].back());
            tomorrow();
            continue;
        }
        if (day_ == LONG_WAY && number_ % LONG_WAY == 4) // and has to be welcomed back
            player_.server->setTime(player_.server->now() + MONTH_AWAY);
        if (day_ > 1)
            comesBack(habit_ == Habit::Casual ? EVENING : MORNING);
        spendDay();
        note();
        sleep();
    }
    if (!worlds.empty())
        keepWorld(worlds);
    tellStory();
    return story_;
}

void Life::spendDay()
{
    if (habit_ == Habit::Paying) // both month cards, and the rank that comes with them
        player_.changes([](server::Player& role) {
            role.add(ITEM_DIAMOND_ENTRY, 320);
            role.changeInfo().set_vip(2);
            role.changeInfo().set_vip_xp(300);
        });
    mind_.beginDay();
    // Whoever plays daily comes for each meal; the energy that comes back meanwhile would be lost in one go.
    constexpr int64_t LATER[] = {13 * 3600, EVENING};
    constexpr double FIRST_EVENING = 40; // everybody stays a little longer
    play(habit_ == Habit::Casual ? (day_ == 1 ? FIRST_EVENING : 15) : habit_ == Habit::Free ? 14 : 27);
    if (habit_ != Habit::Casual)
        for (int64_t hour : LATER) {
            comesBack(hour);
            play(habit_ == Habit::Free ? 13 : 26);
        }
    if (day_ % 5 == 0)
        stayOverMidnight();
    story_["all"] = catalog();
    settle();
}

void Life::comesBack(int64_t hour)
{
    say("comes back");
    player_.restartsGame();
    player_.server->setTime(vz::startOfDay(player_.server->now()) + hour);
    startAgain();
}

void Life::play(double minutes)
{
    constexpr double BAD_DAYS = 3; // on one of so many something happens to him
    auto now = [] { return vz::Clock::get().now(); };
    double end = now() + 60 * minutes, badMoment = now() + 60 * random_.real() * minutes * 3 * BAD_DAYS;
    for (mind_.begin(); now() < end && !mind_.isContent();) {
        ::alarm(PATIENCE);
        try {
            if (now() > badMoment) {
                badMoment = 1e18;
                suffer();
            }
            act();
        } catch (const std::exception& error) {
            fault(error.what());
            startAgain();
        }
    }
}

/// The line drops, or the server restarts.
void Life::suffer()
{
    say(day_ % 2 ? "the line drops" : "the server restarts");
    if (day_ % 2)
        player_.server->cut();
    else
        restartServer();
    rest(8);
}

/// It knows afterwards what it knew before.
void Life::restartServer()
{
    auto before = keptOf(player_.role());
    player_.restartsServer(2);
    auto after = keptOf(player_.role());
    for (auto& [type, kept] : before)
        if (!areSame(type, kept, after[type]))
            fault("the server has lost some of " + type);
}

void Life::stayOverMidnight()
{
    say("midnight comes");
    auto& server = *player_.server;
    server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24) - 60);
    play(2);
    isPastMidnight_ = true;
}

/// Out of the game, until the next day has begun there.
void Life::sleep()
{
    ::alarm(PATIENCE);
    say("sleeps");
    player_.restartsGame();
    rest(1);
    if (!std::exchange(isPastMidnight_, false))
        tomorrow();
}

void Life::tomorrow()
{
    auto& server = *player_.server;
    server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24));
    rest(1);
}

/// A server that has ended leaves everything in the one file.
void Life::keepWorld(const std::string& folder)
{
    player_.restartsServer(1);
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file(player_.savedWorld(),
                               fmt::format("{}/{}-{}-{}", folder, number_, day_ - 1, player_.server->now()),
                               std::filesystem::copy_options::overwrite_existing);
}

/// In longer steps than a screen's: nobody looks.
void Life::rest(double seconds)
{
    constexpr double STEP = .2;
    constexpr int ALONE = 4; // of so many pictures the server needs to see one
    // A fight goes on with each picture, however long that takes.
    bool isFight = app.scene && app.scene->getTopViewName() == BATTLE_VIEW.name;
    double step = isFight ? app.frameInterval : STEP;
    int pictures = 0;
    for (double left = seconds; left > 1e-9; left -= step)
        if (isFight && ++pictures % ALONE)
            player_.game->step(std::min(left, step));
        else
            player_.step(std::min(left, step));
}

void Life::startAgain()
{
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

void Life::act()
{
    auto top = app.scene->getTopViewName();
    screens_.insert(top);
    if (followHand())
        return;
    if (top == BATTLE_VIEW.name && isFighting())
        return watchFight();
    auto spots = findSpots();
    if (waitForOthers(spots))
        return;
    auto seen = look();
    auto chosen = mind_.choose(spots, top, seen);
    for (auto& spot : spots)
        if (spot.shows("ui/tab_on") || spot.shows("ui/tab_side_on") || spot.shows("ui/tab_right_on"))
            useful_.insert(top + "/" + spot.name); // a page that was open at once
    if (!chosen)
        return standStill(top);
    idle_ = 0;
    constexpr std::string_view GO_ON = "點一下畫面繼續";
    constexpr int WATCHES = 4;
    if (chosen->isGround && !has(seen, GO_ON) && watches_++ < WATCHES) { // something comes by itself
        say("watches");
        return rest(1);
    }
    watches_ = 0;
    tap(*chosen, top, seen);
}

/// Whoever is ready for a walk together doesn't run away before it begins, and whoever explores by himself isn't called
/// back.
bool Life::waitForOthers(const std::vector<Spot>& spots)
{
    constexpr int PATIENT = 30, EXPLORES = 200;
    bool isSought = app.scene->getTopViewName() == LEGEND_VIEW.name; // while he can call it off
    bool isReady = std::ranges::any_of(spots, [isSought](auto& spot) {
        return spot.shows("取消準備") || spot.shows("不找了") || (isSought && spot.shows("取消"));
    });
    bool isOnHisWay = player_.sees("正在自動探索");
    waits_ = isReady || isOnHisWay ? waits_ + 1 : 0;
    if (waits_ == 0 || waits_ > (isOnHisWay ? EXPLORES : PATIENT))
        return false;
    say("waits for the others");
    rest(1);
    return true;
}

/// Something is still on its way, or there is no other way out than the key.
void Life::standStill(const std::string& top)
{
    constexpr int SHORT = 5, LONG = 60;
    say("sees nothing to tap on " + top);
    auto& stage = vz::Stage::get();
    stage.tap({stage.center().x, stage.size.h - 10}); // above everything
    rest(1);
    if (++idle_ % SHORT == 0)
        player_.goesBack();
    if (player_.sees("退出遊戲"))
        player_.taps("取消");
    if (idle_ > LONG)
        throw std::runtime_error("nothing can be tapped on " + top + ": " + player_.reads());
}

void Life::tap(const Spot& spot, const std::string& top, const std::string& before)
{
    auto key = top + "/" + spot.name;
    say("taps " + key + (spot.hasDot ? " with a dot" : ""));
    taps_++;
    for (auto counts : {&tapped_, &done_, &needed_})
        counts->resize(std::max(counts->size(), static_cast<size_t>((day_ - 1) / DAYS_TOLD + 1)));
    tapped_.back()[key]++;
    arriveAtDeeds();
    auto place = withoutNumbers(before);
    way_.erase(std::ranges::find(way_, place), way_.end()); // he is back there: what lay between was a detour
    way_.push_back(place);
    if (top == BATTLE_VIEW.name && has(spot.name, "繼續") && has(before, "word/defeat"))
        mind_.lost();
    int64_t power = top == LINE_VIEW.name ? seenPower() : 0;
    constexpr int LINGERS = 20; // with one hero of so many
    if (spot.drag != vz::Vec2{})
        drag(spot);
    else if (top == NEW_HERO_LIST_VIEW.name && random_.between(1, LINGERS) == 1)
        hold(spot);
    else
        vz::Stage::get().tap(spot.at);
    constexpr double LOOKS = .9; // at what comes
    if (auto writer = vz::Stage::get().writer(); writer && spot.name != "written")
        writer->typed(WORDS);
    rest(LOOKS);
    if (app.scene->getTopViewName() != top) // nobody taps what is still on its way
        rest(.8);
    bool hasChanged = look() != before;
    if (!hasChanged) {
        rest(1);
        hasChanged = look() != before;
    }
    if (!hasChanged && spot.isLit && hearToast().empty()) { // perhaps he was too fast
        vz::Stage::get().tap(spot.at);
        rest(1);
        hasChanged = look() != before;
    }
    mind_.learn(spot, hasChanged, !deedsDone().empty());
    auto toast = hearToast();
    if (!hasChanged)
        say("in vain: " + toast);
    if (hasChanged)
        useful_.insert(key);
    else if (!toast.empty())
        refusals_[fmt::format("{}<- {}", toast, key)]++;
    else if (spot.isLit && !std::ranges::any_of(QUIET, [&](auto word) { return spot.shows(word); }))
        dull_[key]++;
    if (power > 0 && app.scene->getTopViewName() == top && seenPower() < power)
        takeBack(spot);
}

void Life::hold(const Spot& spot)
{
    vz::Stage::get().touch(vz::Touch::Began, spot.at);
    rest(.6);
    vz::Stage::get().touch(vz::Touch::Ended, spot.at);
}

void Life::drag(const Spot& spot)
{
    constexpr int STEPS = 6;
    auto& stage = vz::Stage::get();
    stage.touch(vz::Touch::Began, spot.at);
    for (int i = 1; i <= STEPS; i++)
        stage.touch(vz::Touch::Moved, spot.at + spot.drag * (static_cast<float>(i) / STEPS));
    stage.touch(vz::Touch::Ended, spot.at + spot.drag);
}

/// The taps of the way belong to what was done first.
void Life::arriveAtDeeds()
{
    for (auto& deed : std::exchange(deedsDone(), {})) {
        done_.back()[deed]++;
        deeds_++;
        needed_.back()[deed] += static_cast<int64_t>(std::exchange(way_, {}).size());
    }
}

/// Somebody else in the line-up made it weaker.
void Life::takeBack(const Spot& spot)
{
    auto spots = findSpots();
    auto same = std::ranges::find(spots, spot.name, &Spot::name);
    if (same == spots.end())
        return;
    say("takes it back");
    vz::Stage::get().tap(same->at);
    rest(.6);
}

/// The tutorial points at one thing only, which wants a tap, or a finger that moves up.
bool Life::followHand()
{
    auto lesson = dynamic_cast<guide::GuidePanel*>(vz::Stage::get().root->find([](vz::Node& node) {
        auto panel = dynamic_cast<guide::GuidePanel*>(&node);
        return panel && panel->isSeen() && panel->window().w > 0;
    }));
    if (!lesson)
        return false;
    say("follows the hand");
    vz::Vec2 at = lesson->window().center();
    if (hands_++ % 3 == 2)
        drag({.at = at, .drag = {0, 120}});
    else
        vz::Stage::get().tap(at);
    rest(1);
    return true;
}

void Life::watchFight()
{
    say("fights");
    auto& stage = vz::Stage::get();
    auto tapButton = [&](std::string_view path) {
        auto shows = [path](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with(path);
        };
        auto found = stage.root->find([&](vz::Node& node) {
            auto button = dynamic_cast<vz::Button*>(&node);
            return button && !button->gray && button->find(shows);
        });
        if (found)
            player_.taps(*found);
    };
    tapButton("fight_btn_text_pass.png");
    tapButton("fight_btn_text_manual.png"); // as soon as heroes may fight by themselves
    tapButton("fight_btn_text_speed1.png");
    for (float x = 196; x < 900; x += 128) // those who are ready
        stage.tap({x, 80});
    rest(1);
    if (player_.sees("跳過"))
        player_.taps("跳過");
}

// --- what he notices

void Life::say(const std::string& what)
{
    constexpr size_t MAXIMUM = 999;
    auto line = fmt::format("player {}, day {}: {}", number_, day_, what);
    std::strncpy(lastWords, line.c_str(), MAXIMUM);
    if (std::getenv("TELL"))
        std::cerr << line + "\n";
}

void Life::fault(const std::string& what)
{
    faults_.push_back(fmt::format("player {}, day {}: {}", number_, day_, what));
}

/// Without fields that are 0: who hasn't heard of one takes it for that.
static std::set<std::string> linesOf(const std::string& text)
{
    static const std::regex NOTHING(R"( ?\w+: 0\b)");
    std::set<std::string> lines;
    std::istringstream all(std::regex_replace(text, NOTHING, ""));
    for (std::string line; std::getline(all, line);)
        lines.insert(line);
    return lines;
}

/// His client knows what a fresh login would tell.
void Life::settle()
{
    rest(30); // after a broken line he is back by then
    std::set<std::string> seen, kept;
    for (int tries = 0; tries < 3 && (seen.empty() || seen != kept); tries++) {
        rest(tries); // the last news was still on its way
        for (int last = 0; last < 3; last++)
            player_.game->step(.001); // hears what the server has said last
        seen = linesOf(known());
        auto live = app.roleModel;
        signIn(player_.role().state);
        kept = linesOf(known());
        app.roleModel = live;
    }
    auto tell = [this](const char* who, const std::set<std::string>& lines, const std::set<std::string>& others) {
        constexpr int MAXIMUM = 5;
        int told = 0;
        for (auto& line : lines)
            if (!others.contains(line) && told++ < MAXIMUM)
                fault(fmt::format("only {} knows {}", who, line));
    };
    tell("the client", seen, kept);
    tell("the server", kept, seen);
}

void Life::note()
{
    auto& role = player_.role();
    int64_t last = 0;
    // With the towers' floors and the dreams' stages: what he has passed for the first time.
    int64_t passed =
        role.state.get<msg::TowerQueryRes>().info().can_clean_fight_progress() + role.state.get<save::Pagoda>().best();
    for (auto& stage : role.state.get<msg::QueryMyselfStageRes>().stages()) {
        passed += stage.star() > 0;
        if (stage.star() > 0 && stage.entry() < 100000)
            last = std::max(last, stage.entry());
    }
    auto row = app.configUtils->getStageInfoByEntry(last);
    auto chapter = row ? app.configUtils->getChapterInfo(row->chapter()) : nullptr;
    story_["days"].push_back({{"level", role.level()},
                              {"stage", chapter ? fmt::format("{}-{}", chapter->idx(), row->idx()) : "0"},
                              {"passed", passed},
                              {"power", role.info().ability()},
                              {"gold", role.amount(ITEM_GOLD_ENTRY)},
                              {"diamonds", role.amount(ITEM_DIAMOND_ENTRY)},
                              {"energy", role.amount(ITEM_ENERGY_ENTRY)},
                              {"heroes", role.state.get<msg::QueryMyselfHeroRes>().heroes_size()},
                              {"known", itemsSeen().size() + screens_.size()},
                              {"taps", std::exchange(taps_, 0)},
                              {"deeds", std::exchange(deeds_, 0)}});
    for (auto& task : role.state.get<msg::QueryMyselfActivityRes>().tasks())
        if (task.status() > 1)
            tasks_.insert(task.entry());
    for (auto& [store, shelf] : role.state.get<save::Shelves>().stores())
        stores_.insert(store);
    std::istringstream log(player_.logged().substr(std::min(heard_, player_.logged().size())));
    heard_ = player_.logged().size();
    // In a live fight a command may come when its hero can't act any more.
    constexpr std::string_view TOO_LATE = "invalid spell op";
    for (std::string line; std::getline(log, line);)
        if (line.starts_with("error") && !has(line, TOO_LATE))
            errors_[withoutNumbers(line)]++;
        else if (line.starts_with("door: "))
            functions_.insert(std::stoll(line.substr(6)));
}

void Life::tellStory()
{
    auto nameOf = [](int64_t function) {
        auto row = app.configUtils->getFunctionByEntry(function);
        return row ? text(row->name()) : "";
    };
    for (auto& row : app.configUtils->getTable<table::Function>()) // not through its door, or one of the same name
        if (auto name = text(row.name());
            std::ranges::any_of(useful_, [&](auto& control) { return has(control, name); }) ||
            std::ranges::count(functions_, name, nameOf))
            functions_.insert(row.entry());
    for (auto& thing : buriedThings())
        fault("lies behind its own screen, where nobody can tap it: " + thing);
    story_["screens"] = screens_;
    story_["functions"] = functions_;
    story_["items"] = itemsSeen();
    story_["gold"] = goldMoved();
    story_["tasks"] = tasks_;
    story_["stores"] = stores_;
    story_["dull"] = dull_;
    story_["useful"] = useful_;
    story_["refusals"] = refusals_;
    story_["tapped"] = tapped_;
    story_["done"] = done_;
    story_["needed"] = needed_;
    story_["errors"] = errors_;
    story_["faults"] = faults_;
    story_["fights"] = firstWins();
}

}
