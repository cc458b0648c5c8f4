#include "server/calendar.h"
#include "app/config/ConfigUtils.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/tasks.h"
#include "message/activity.pb.h"
#include "save/festival.pb.h"
#include "server/Server.h"
#include "server/tasks.h"
#include "table/heroes.pb.h"
#include "table/texts.pb.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include "vz/ranges.h"
#include "vz/trim.h"
#include <cmath>
#include <ranges>
#include <stdexcept>

namespace server {

namespace {

using Row = Activity::Row;
using Names = std::map<std::string, int64_t, std::less<>>;

const Names KINDS{{"tasks", Activity::Tasks},       {"exchange", Activity::Exchange}, {"stall", Activity::Stall},
                  {"notice", Activity::Notice},     {"flip", Activity::Flip},         {"eggs", Activity::Eggs},
                  {"recharge", Activity::Recharge}, {"double", Activity::Double}};
const Names PLACES{{"own", Activity::Own},
                   {"hub", Activity::Hub},
                   {"festival", Activity::Festival},
                   {"returning", Activity::Returning}};
/// Tasks that are counted, and for which there is a text.
const Names TASKS{{"LOGIN", TASK_LOGIN},
                  {"PLAYER_LEVEL", TASK_PLAYER_LEVEL},
                  {"RECHARGE", TASK_RECHARGE},
                  {"RECHARGE_DAILY", TASK_RECHARGE_DAILY},
                  {"STAGE", TASK_STAGE},
                  {"ELITE", TASK_ELITE},
                  {"ARENA", TASK_ARENA},
                  {"PAGODA", TASK_PAGODA},
                  {"EXPLORE", TASK_EXPLORE},
                  {"RECRUIT", TASK_RECRUIT},
                  {"EQUIP_STRONG", TASK_EQUIP_STRONG},
                  {"HERO_LEVEL_UP", TASK_HERO_LEVEL_UP},
                  {"HERO_NUMBER", TASK_HERO_NUMBER},
                  {"HERO_UPGRADE", TASK_HERO_UPGRADE},
                  {"STAR_UP", TASK_STAR_UP},
                  {"POWER", TASK_POWER},
                  {"DONATE", TASK_DONATE},
                  {"RESOURCE", TASK_RESOURCE},
                  {"TRIALS", TASK_TRIALS},
                  {"TRANSPORT", TASK_TRANSPORT},
                  {"BOUNTY", TASK_BOUNTY},
                  {"LAMP_OIL", LAMP_OIL_SPENT}};
const Names DROPS{
    {"PARADISEBOX", ACTIVITY_PARADISEBOX}, {"NORLEVEL", ACTIVITY_NORLEVEL}, {"ELILEVEL", ACTIVITY_ELILEVEL},
    {"TRANSPORT", ACTIVITY_TRANSPORT},     {"TEAM", ACTIVITY_TEAM},         {"TRIALSDROP", ACTIVITY_TRIALSDROP},
    {"ARENAPOINTS", ACTIVITY_ARENAPOINTS}};

// --- reading an entry; errors are thrown, with a message for the operator who wrote it

void require(bool truth, const std::string& complaint)
{
    if (!truth)
        throw std::invalid_argument(complaint);
}

int64_t numberIn(std::string_view text)
{
    constexpr double MAXIMUM = 1e9;
    auto number = vz::toNumber(text);
    require(number && *number > 0 && *number <= MAXIMUM && *number == std::floor(*number),
            fmt::format("\"{}\" is no number", text));
    return static_cast<int64_t>(*number);
}

int64_t lookUp(const Names& names, std::string_view name, const char* what)
{
    auto found = names.find(name);
    require(found != names.end(), fmt::format("there is no {} \"{}\"", what, name));
    return found->second;
}

std::string_view leadingDigits(std::string_view text)
{
    return text.substr(0, text.find_first_not_of("0123456789"));
}

constexpr std::string_view TIMES = "×";

/// "451招呼券×5, 3鑽石×20": the numbers count, not the names.
std::vector<Price> thingsIn(std::string_view text)
{
    std::vector<Price> things;
    for (auto& part : vz::split(text, ",")) {
        auto thing = vz::trimmed(part);
        auto times = thing.find(TIMES);
        require(times != std::string::npos, fmt::format("\"{}\" should be number×amount", thing));
        auto item = numberIn(leadingDigits(thing));
        require(tables().getItemInfoByEntry(item), fmt::format("there is no item {}", item));
        things.push_back({item, numberIn(std::string_view(thing).substr(times + TIMES.size()))});
    }
    return things;
}

Activity::Week weekIn(std::string_view text)
{
    auto parts = vz::split(text, ".");
    require(parts.size() == 2, fmt::format("\"{}\" should be month.week", text));
    Activity::Week week{static_cast<int>(numberIn(parts[0])), static_cast<int>(numberIn(parts[1]))};
    require(week.month <= 12 && week.week <= 4, fmt::format("there is no week {}", text));
    return week;
}

/// The pictures of all heroes by their names in the operators' language.
Names heroFigures()
{
    // The texts are loaded once more, because those of `tables()` may be in another language: that of a client in the
    // same process.
    Configs ownTables;
    ownTables.open(tableFiles().folder());
    Names figures;
    if (auto texts = ownTables.table(*table::LangTw::descriptor()))
        for (auto& hero : tables().getTable<table::HeroInfo>())
            if (auto words = texts->row<table::LangTw>({hero.name()}))
                figures.emplace(words->text(), hero.image_id());
    return figures;
}

/// The picture of the hero with that name, to stand beside an activity.
int64_t figureOf(const std::string& name)
{
    static const Names figures = heroFigures();
    return lookUp(figures, name, "keeper");
}

std::vector<std::string> fieldsOf(std::string_view line, size_t count)
{
    auto fields = vz::split(line, "\t");
    for (auto& field : fields)
        field = vz::trimmed(field);
    fields.resize(std::max(fields.size(), count));
    return fields;
}

/// The first line of an activity, with tabs between its fields:
///     101  換新燈芯  1.1-1.2  tasks  festival  all  緋燈  一年的第一件事：把家裡的燈芯換新。  你先幫我拿著。
/// 緋燈 is the keeper, a hero who stands beside the activity and says the last text.
void readHead(Activity& activity, std::string_view line)
{
    enum { ID, NAME, WHEN, KIND, PLACE, FOR_WHOM, KEEPER, ABOUT, KEEPER_SAYS, FIELDS };
    auto fields = fieldsOf(line, FIELDS);
    activity.id = numberIn(fields[ID]);
    activity.name = fields[NAME];
    require(!activity.name.empty(), "it has no name");
    auto weeks = vz::split(fields[WHEN], "-");
    activity.first = weekIn(weeks.front());
    activity.last = weekIn(weeks.back());
    require(activity.first <= activity.last, "it ends before it begins");
    activity.kind = static_cast<Activity::Kind>(lookUp(KINDS, fields[KIND], "kind"));
    activity.place = static_cast<Activity::Place>(lookUp(PLACES, fields[PLACE], "place"));
    activity.isForReturned = fields[FOR_WHOM] == "returned";
    if (auto function = leadingDigits(fields[FOR_WHOM]); !function.empty()) { // for those who have unlocked it
        activity.function = numberIn(function);
        require(tables().getFunctionByEntry(activity.function), fmt::format("there is no function {}", function));
    } else {
        require(activity.isForReturned || fields[FOR_WHOM] == "all",
                fmt::format("\"{}\" should be all, returned or a function", fields[FOR_WHOM]));
    }
    if (!fields[KEEPER].empty() && fields[KEEPER] != "-")
        activity.keeper = figureOf(fields[KEEPER]);
    activity.about = fields[ABOUT];
    activity.says = fields[KEEPER_SAYS];
}

/// "3鑽石×60 (90)": what the player gives, and how many it cost before.
void readPrice(Row& row, std::string_view text)
{
    auto bracket = text.find('(');
    row.gives = thingsIn(text.substr(0, bracket));
    if (bracket == std::string_view::npos)
        return;
    row.priceBefore = numberIn(leadingDigits(text.substr(bracket + 1)));
}

/// What a row asks for: a price, or words that may end with how many, such as "STAGE 20" or "pair".
void readWhat(Row& row, std::string_view text)
{
    if (text.find(TIMES) != std::string_view::npos)
        return readPrice(row, text);
    auto blank = text.rfind(' ');
    auto last = blank == std::string_view::npos ? "" : text.substr(blank + 1);
    bool hasGoal = !last.empty() && leadingDigits(last) == last;
    row.what = text.substr(0, hasGoal ? blank : text.size());
    row.goal = hasGoal ? numberIn(last) : 0;
}

/// Reads how often a row can be done: "3", "daily" or "5 daily". False for anything else, such as "×2": what that means
/// depends on the activity's kind.
bool readOften(Row& row, std::string_view text)
{
    constexpr std::string_view DAILY = "daily";
    row.often = text;
    bool saysDaily = text.ends_with(DAILY);
    if (saysDaily)
        text.remove_suffix(DAILY.size());
    auto number = vz::trimmed(text); // what is left
    bool isNumber = !number.empty() && leadingDigits(number) == number;
    if (isNumber)
        row.times = numberIn(number);
    row.isDaily = saysDaily && (isNumber || number.empty());
    return isNumber || row.isDaily;
}

bool isFreeFlips(const Row& row)
{
    return row.what == Activity::FREE_FLIPS && row.goal > 0;
}

/// "×1 70, ×3 20, ×10 10"
std::vector<Row::Chance> chancesIn(std::string_view text)
{
    constexpr int64_t ALL = 100;
    std::vector<Row::Chance> chances;
    int64_t sum = 0;
    for (auto& part : vz::split(text, ",")) {
        auto words = vz::split(vz::trimmed(part), " ");
        require(words.size() == 2 && words[0].starts_with(TIMES),
                fmt::format("\"{}\" should be ×3 20", vz::trimmed(part)));
        chances.push_back({numberIn(std::string_view(words[0]).substr(TIMES.size())), numberIn(words[1])});
        sum += chances.back().percent;
    }
    require(sum == ALL, fmt::format("its chances are {} percent", sum));
    return chances;
}

/// Reads what only rows of this kind have, and checks what they need. Each kind has an example of its rows, with |
/// between the columns.
void readByKind(Row& row, Activity::Kind kind)
{
    bool isPayment = row.task() == TASK_RECHARGE || row.task() == TASK_RECHARGE_DAILY;
    switch (kind) {
    case Activity::Tasks: // STAGE 8 | daily | 1金幣×50000
        lookUp(TASKS, row.what, "task");
        require(row.goal > 0, "it doesn't say how many");
        require(!isPayment || row.goal % 100 == 0, "money is written in hundredths, and players read whole amounts");
        break;
    case Activity::Recharge:
        // For a day with a payment: RECHARGE_DAILY 3000 | day 1 | 451招呼券×5
        // For all five days: all five | 1 | 452邀請函×2
        require(row.what == Activity::ALL_DAYS || (row.task() == TASK_RECHARGE_DAILY && row.goal > 0),
                fmt::format("\"{}\" should be RECHARGE_DAILY or {}", row.what, Activity::ALL_DAYS));
        break;
    case Activity::Stall: // 3鑽石×60 (90) | 5 | 451招呼券×10
        require(row.gives.size() == 1 && row.gets.size() == 1, "one thing is sold at one price");
        require(row.priceBefore > row.gives[0].amount, "that is no bargain");
        break;
    case Activity::Exchange: // 48重逢幣×30 | 3 | 452邀請函×1
        require(!row.gives.empty(), "nothing is asked for it");
        break;
    case Activity::Double: // NORLEVEL | ×2
        lookUp(DROPS, row.what, "drop");
        require(row.often.starts_with(TIMES), fmt::format("\"{}\" should be ×2", row.often));
        row.times = numberIn(std::string_view(row.often).substr(TIMES.size()));
        break;
    case Activity::Notice:
        require(false, "a notice has no rows");
        break;
    case Activity::Flip:
        // Flips that cost nothing: free flips | daily | 6
        // A pair of cards, with its weight on the board: pair | 8 | 1金幣×60000
        require(isFreeFlips(row) || (row.what == Activity::PAIR && row.gets.size() == 1),
                "it should be free flips, or a pair of one thing");
        break;
    case Activity::Eggs:
        if (row.gives.empty()) { // what earns a hammer: RECHARGE 600 | 5 daily | 210鐵槌×1
            require(row.task() == TASK_RECHARGE && row.goal > 0, "a hammer is earned by RECHARGE");
        } else { // what a blow costs and brings: 210鐵槌×1 | ×1 70, ×3 30 | 3鑽石×6
            row.chances = chancesIn(row.often);
            require(row.gives.size() == 1 && row.gets.size() == 1, "one thing is paid for one thing");
        }
        break;
    }
}

/// Most rows need a number of times, or "daily", and things that the player gets. `readByKind` has checked what the
/// others need instead.
bool needsTimesAndThings(const Row& row, Activity::Kind kind)
{
    bool isDoubledDrop = kind == Activity::Double;
    bool isBlow = kind == Activity::Eggs && !row.gives.empty();
    bool isForFreeFlips = kind == Activity::Flip && isFreeFlips(row);
    return !isDoubledDrop && !isBlow && !isForFreeFlips;
}

/// Reads a row of an activity: what it asks for, how often, and what the player gets.
Row readRow(const Activity& activity, std::string_view line)
{
    enum { EMPTY, WHAT, OFTEN, GETS, FIELDS }; // a row begins with an empty cell
    auto fields = fieldsOf(line, FIELDS);
    Row row;
    readWhat(row, fields[WHAT]);
    bool saysHowOften = readOften(row, fields[OFTEN]);
    bool getsThings = fields[GETS].find(TIMES) != std::string::npos;
    if (getsThings)
        row.gets = thingsIn(fields[GETS]);
    else if (!fields[GETS].empty()) // such as the 6 of "free flips, daily, 6"
        row.goal = numberIn(fields[GETS]);
    readByKind(row, activity.kind);
    if (needsTimesAndThings(row, activity.kind)) {
        bool namesDay = activity.kind == Activity::Recharge; // instead of how often, it says "day 3"
        require(saysHowOften || namesDay, fmt::format("how often is \"{}\"?", row.often));
        require(!row.gets.empty(), "it brings nothing");
    }
    return row;
}

void checkRows(const Activity& activity)
{
    auto& rows = activity.rows;
    require(activity.kind == Activity::Notice || !rows.empty(), "it has no rows");
    if (activity.kind == Activity::Flip)
        require(static_cast<size_t>(std::ranges::count(rows, Activity::PAIR, &Row::what)) >= Activity::PAIRS,
                fmt::format("it has fewer than {} pairs", Activity::PAIRS));
    if (activity.kind == Activity::Eggs)
        require(rows.size() == Activity::EGG_ROWS && !rows[Activity::BLOW].gives.empty() &&
                    rows[Activity::HAMMER].task(),
                "it should have two rows: a blow, and what earns a hammer");
}

/// `line` counts the lines that are read, so that an error can name its own.
Activity readEntry(std::string_view text, int64_t& line)
{
    Activity activity;
    bool isHead = true;
    for (auto& each : vz::split(text, "\n")) {
        if (isHead)
            readHead(activity, each);
        else if (each.starts_with('\t') && !vz::trimmed(each).empty())
            activity.rows.push_back(readRow(activity, each));
        else
            require(vz::trimmed(each).empty() || each.starts_with('#'), "a row begins with a tab");
        isHead = false;
        line++;
    }
    checkRows(activity);
    return activity;
}

// --- the file

/// The file's entries, each from a line that begins with a number to the next.
std::vector<save::Activities::Entry> entriesOf(std::string_view file, std::vector<std::string>& faults)
{
    std::vector<save::Activities::Entry> entries;
    int64_t number = 0;
    for (auto& line : vz::split(file, "\n")) {
        number++;
        if (line.ends_with('\r'))
            line.pop_back();
        if (!leadingDigits(line).empty()) {
            entries.emplace_back().set_line(number);
            entries.back().set_text(line);
        } else if (!entries.empty()) {
            entries.back().mutable_text()->append("\n" + line);
        } else if (!line.starts_with('#') && !vz::trimmed(line).empty()) {
            faults.push_back(fmt::format("line {}: belongs to no activity", number));
        }
    }
    return entries;
}

int64_t numberOf(const save::Activities::Entry& entry)
{
    return static_cast<int64_t>(vz::toNumber(leadingDigits(entry.text())).value_or(0));
}

int64_t keyOf(const save::Activities::Entry& entry)
{
    return entry.key() ? entry.key() : numberOf(entry);
}

/// Reads an entry that was right when it was saved. Null if it names an item, a hero or a function that a newer version
/// of the game no longer has.
std::shared_ptr<Activity> readSaved(const save::Activities::Entry& entry)
{
    int64_t line = entry.line();
    try {
        auto activity = std::make_shared<Activity>(readEntry(entry.text(), line));
        activity->key = keyOf(entry);
        activity->ended = entry.ended();
        return activity;
    } catch (const std::invalid_argument& fault) {
        vz::logError("activity {}: {}", numberOf(entry), fault.what());
        return {};
    }
}

/// For messages to the operators; the name stands behind the number, whatever else is wrong in the entry.
std::string nameOf(const save::Activities::Entry& entry)
{
    constexpr size_t NAME = 1;
    auto head = entry.text().substr(0, entry.text().find('\n'));
    return fieldsOf(head, NAME + 1)[NAME];
}

using Entries = google::protobuf::RepeatedPtrField<save::Activities::Entry>;

/// Whether an activity with this window has begun by now. One that was taken out of the file before its first day never
/// does: its window ends before it begins.
bool hasBegun(const Window& window, int64_t now)
{
    bool isEmpty = window.to <= window.from;
    return !isEmpty && window.from < now;
}

/// Whether an activity is a new version of the one that had its number before: then players keep their progress. If
/// not, the number has been given to another activity, or the same one is held again at another time.
bool continues(const Activity& activity, const save::Activities::Entry& before, int64_t now)
{
    auto old = readSaved(before);
    if (!old) // the old version can't be read any more, so the same number is enough, unless that version has ended
        return !before.ended();
    if (old->isForReturned || activity.isForReturned) // each player has dates of his own there
        return old->isForReturned == activity.isForReturned;
    auto oldWindow = windowOf(*old, now), newWindow = windowOf(activity, now);
    // These are this year's dates. If the old version is still to come, the saved progress is last year's, and isn't
    // kept.
    if (!hasBegun(oldWindow, now))
        return false;
    bool isRunning = oldWindow.isOpen(now) || newWindow.isOpen(now);
    bool isHeldAgain = newWindow.from >= oldWindow.to; // later in the year
    return isRunning && !isHeldAgain;
}

/// The key under which players' progress is saved. A new version of an activity keeps the key of the old one. Any other
/// activity with the same number gets a new key: the number itself, or `STEP` more than the last one.
int64_t keyFor(const save::Activities::Entry& entry, const Activity& activity, const Entries& kept, int64_t now)
{
    constexpr int64_t STEP = 10'000'000'000; // more than any number, so that no two activities get the same key
    int64_t next = activity.id;
    // The oldest first: an activity that comes back into the file finds itself before the one that had replaced it.
    for (auto& old : kept | std::views::reverse) {
        if (numberOf(old) != activity.id)
            continue;
        bool isUnchanged = old.text() == entry.text();
        if (isUnchanged || continues(activity, old, now))
            return keyOf(old);
        next = std::max(next, keyOf(old) + STEP);
    }
    return next;
}

/// The file that operators edit; empty while there is none.
std::string file()
{
    return vz::readFile(vz::programFolder() + "/data/activities.tsv").value_or("");
}

/// Reads the operators' file again if it has changed. Runs whenever the calendar is needed, but opens the file at most
/// every ten seconds.
void reloadCalendar(Server& server)
{
    constexpr double INTERVAL = 10;
    static double looked = -INTERVAL;
    static std::string text;
    if (std::abs(vz::Clock::get().now() - looked) >= INTERVAL) {
        looked = vz::Clock::get().now();
        text = file();
    }
    auto digest = std::hash<std::string>()(text);
    if (text.empty() || digest == server.state.get<save::Activities>().file())
        return;
    Transaction::Pause pause; // the new calendar stays, even when the current request is refused
    server.state.change<save::Activities>().set_file(digest);
    for (auto& fault : loadActivities(server, text))
        vz::logError("activities.tsv, {}", fault);
}

/// Clients that are showing activities query them again.
void notifyActivityChange(Server& server)
{
    msg::ActivityDataNotify news;
    for (int kind : {activity_type::AC_N_ACTIVITY, activity_type::AC_EXCHANGE, activity_type::AC_TASK,
                     activity_type::AC_DISCOUNT}) {
        auto& changed = *news.add_activities_data();
        changed.set_ac_type(kind);
        changed.set_is_expired(true);
    }
    for (auto& player : server.onlinePlayers())
        player->send(news);
}

}

int64_t Row::task() const
{
    auto found = TASKS.find(what);
    return found == TASKS.end() ? 0 : found->second;
}

int64_t Row::drop() const
{
    auto found = DROPS.find(what);
    return found == DROPS.end() ? 0 : found->second;
}

Window windowOf(const Activity& activity, int64_t now)
{
    constexpr int DAYS = 7, LAST_WEEK = 4; // the last one goes on to the month's end
    int year = vz::localDate(now).year;
    auto [firstMonth, firstWeek] = activity.first;
    auto [lastMonth, lastWeek] = activity.last;
    Window window{vz::midnightOf(year, firstMonth, DAYS * (firstWeek - 1) + 1),
                  lastWeek < LAST_WEEK ? vz::midnightOf(year, lastMonth, DAYS * lastWeek + 1)
                                       : vz::midnightOf(year, lastMonth + 1, 1)};
    if (activity.ended)
        window.to = std::min(window.to, activity.ended);
    return window;
}

/// An activity that was removed from the file, or whose number was given to another one, is over. It is kept for
/// players who come late for what they have earned there.
static void keepEnded(Entries& entries, const Entries& before, int64_t now)
{
    constexpr int64_t KEPT = 100 * vz::DAY;
    for (auto& old : before) {
        bool isThere = vz::contains(entries, keyOf(old), keyOf);
        if (isThere || (old.ended() && old.ended() + KEPT <= now))
            continue;
        auto& over = *entries.Add() = old;
        over.set_ended(old.ended() ? old.ended() : now);
    }
}

std::vector<std::string> loadActivities(Server& server, std::string_view file)
{
    std::vector<std::string> faults;
    auto& all = server.state.change<save::Activities>();
    auto& kept = all.entries();
    Entries entries;
    std::set<int64_t> ids;
    for (auto& entry : entriesOf(file, faults)) {
        int64_t id = numberOf(entry), line = entry.line();
        try {
            require(ids.insert(id).second, fmt::format("the number {} stands twice", id));
            entry.set_key(keyFor(entry, readEntry(entry.text(), line), kept, server.now()));
            *entries.Add() = entry;
        } catch (const std::invalid_argument& fault) {
            faults.push_back(fmt::format("line {}, {} {}: {}", line, id, nameOf(entry), fault.what()));
            auto old = std::ranges::find(kept, id, numberOf);
            if (old != kept.end() && !vz::contains(entries, id, numberOf))
                *entries.Add() = *old;
        }
    }
    keepEnded(entries, kept, server.now());
    all.mutable_entries()->Swap(&entries);
    // The edition is a hash of everything else. When it changes, `calendarOf` reads the entries again.
    all.clear_edition();
    all.set_edition(std::hash<std::string>()(all.SerializeAsString()));
    notifyActivityChange(server);
    return faults;
}

const Calendar& calendarOf(Server& server)
{
    static Calendar calendar;
    static uint64_t edition = 0;
    reloadCalendar(server);
    auto& saved = server.state.get<save::Activities>();
    if (std::exchange(edition, saved.edition()) == saved.edition())
        return calendar; // it hasn't changed since the last call
    calendar.clear();
    for (auto& entry : saved.entries()) {
        if (auto activity = readSaved(entry)) {
            activity->order = std::ssize(calendar) + 1;
            calendar.push_back(std::move(activity));
        }
    }
    return calendar;
}

}
