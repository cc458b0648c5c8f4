#include "server/Bots.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/rules/lineup.h"
#include "app/rules/profile.h"
#include "message/lineup.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "server/bot_remarks.h"
#include "server/chat.h"
#include "server/days.h"
#include "server/growth.h"
#include "server/guild.h"
#include "server/lineup.h"
#include "server/playerSearch.h"
#include "server/sortedByKey.h"
#include "server/strength.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include <cmath>

namespace server {

namespace {

struct BotProfile
{
    const char* name;
    int64_t hero;      // the favourite, shown as the portrait
    double levelShare; // level, as a share of the highest that a bot can have
    int64_t vip;
};
constexpr BotProfile FIRST_BOTS[] = {
    {"月下霜", 3071, .88, 12},    {"阿澈", 3131, .83, 0},     {"小滿", 3141, .86, 9},
    {"半糖去冰", 3151, .21, 0},   {"老船長", 3271, .50, 2},   {"貓有九條命", 4011, .94, 10},
    {"今天不加班", 1031, .32, 1}, {"紙飛機", 2041, .39, 0},   {"豆漿油條", 2061, .27, 0},
    {"北風以北", 3161, .71, 5},   {"醒來再說", 3211, .58, 3}, {"一葉知秋", 3021, .77, 6},
    {"雨天收傘", 3061, .44, 0},   {"鹽港小販", 4401, .36, 0}, {"第七盞燈", 2091, .67, 4},
    {"星星數到百", 3041, .53, 0}, {"山有木兮", 3081, 1, 11},  {"咕嚕咕嚕", 3221, .18, 0},
    {"橫著走", 4101, .80, 7},     {"路過的熊", 3101, .47, 1}, {"慢半拍", 4201, .24, 0},
    {"明天見", 3111, .62, 2},     {"不是九尾", 2031, .91, 8}, {"晨跑的魚", 3031, .41, 0},
};

/// Names like those that players choose. The lengths of the lists have no common factor, so no two bots get the same.
std::string nameOf(uint64_t number)
{
    constexpr const char* WHICH[] = {"迷路的", "會飛的", "吃飽的", "想家的", "害羞的", "追風的", "很忙的",
                                     "早起的", "打嗝的", "好奇的", "暈船的", "怕黑的", "路過的"};
    constexpr const char* WHO[] = {"水獺", "企鵝", "郵差", "番茄", "魚丸", "刺蝟",
                                   "木匠", "蘿蔔", "烏龜", "松鼠", "糰子"};
    constexpr const char* FIRST[] = {"青", "白", "夜", "雨", "風", "霜", "墨", "竹", "南", "晴", "遠"};
    constexpr const char* SECOND[] = {"川", "眠", "舟", "歸", "溪", "渡", "橋", "嵐", "笙"};
    constexpr const char* FRIEND[] = {"豆豆", "阿福", "米米", "老周", "小梅", "阿光",
                                      "妮妮", "大寶", "阿滿", "小魚", "阿蘭"};
    constexpr const char* DOES[] = {"愛喝茶", "不吃蔥", "又輸了", "等天亮", "在路上",
                                    "睡著了", "不加糖", "上山了", "買菜去"};
    auto join = [number = number / 3](auto& first, auto& second) {
        return std::string(first[number % std::size(first)]) + second[number % std::size(second)];
    };
    return number % 3 == 0 ? join(WHICH, WHO) : number % 3 == 1 ? join(FIRST, SECOND) : join(FRIEND, DOES);
}

/// A number that looks random, but is always the same for the same value.
uint64_t mix(uint64_t value)
{
    value = (value ^ value >> 30) * 0xbf58476d1ce4e5b9;
    value = (value ^ value >> 27) * 0x94d049bb133111eb;
    return value ^ value >> 31;
}

/// Bots are spread evenly over all levels, so that every player finds some of the same strength.
BotProfile botProfile(int64_t number)
{
    if (number < static_cast<int64_t>(std::size(FIRST_BOTS)))
        return FIRST_BOTS[number];
    // The fractions of this number's multiples lie evenly between 0 and 1.
    constexpr double GOLDEN_RATIO = .6180339887498949, LOWEST = .1;
    double multiple = static_cast<double>(number) * GOLDEN_RATIO;
    double levelShare = LOWEST + (1 - LOWEST) * (multiple - std::floor(multiple));
    uint64_t luck = mix(static_cast<uint64_t>(number));
    int64_t vip = luck % 3 ? 0 : static_cast<int64_t>(luck / 3 % 8); // every third has paid something
    constexpr int64_t ANY_HERO = 0;
    return {.name = "", .hero = ANY_HERO, .levelShare = levelShare, .vip = vip};
}

/// Linear interpolation between points that are sorted by their first number.
double interpolate(std::span<const std::pair<double, double>> points, double place)
{
    for (size_t i = 1; i < points.size(); i++)
        if (place < points[i].first) {
            auto [from, low] = points[i - 1];
            auto [to, high] = points[i];
            return low + (high - low) * std::max(0.0, (place - from) / (to - from));
        }
    return points.back().second;
}

/// The highest level of any bot after some days. Each level takes longer than the one before.
double highestBotLevel(double days)
{
    static const std::vector<std::pair<double, double>> levels{
        {std::log(1), 21}, {std::log(7), 43}, {std::log(30), 64}, {std::log(90), 87}, {std::log(180), 100}};
    return interpolate(levels, std::log(days));
}

// --- heroes

constexpr size_t TEAM = 6;

/// All heroes, in an order that is always the same for this bot, the favourite first.
std::vector<const table::HeroInfo*> shuffledHeroes(int64_t id, int64_t favourite)
{
    std::vector<const table::HeroInfo*> heroes;
    for (auto& row : tables().getCanActiveHero())
        heroes.push_back(&row);
    std::shuffle(heroes.begin(), heroes.end(), std::mt19937_64(static_cast<uint64_t>(id)));
    if (auto first = std::ranges::find(heroes, favourite, &table::HeroInfo::entry); first != heroes.end())
        std::rotate(heroes.begin(), first, first + 1);
    return heroes;
}

/// Twelve heroes that make two balanced teams, the favourite first.
std::vector<int64_t> heroesOfBot(int64_t id, int64_t favourite)
{
    constexpr int64_t ROLES[TEAM] = {DEFEND_HERO, ATTACK_HERO, CONTROL_HERO, SPELL_HERO, ATTACK_HERO, DEFEND_HERO};
    auto available = shuffledHeroes(id, favourite);
    std::vector<int64_t> heroes;
    if (available.empty())
        return heroes;
    auto take = [&](auto hero) {
        heroes.push_back((*hero)->entry());
        available.erase(hero);
    };
    // The roles that are still free: those of two teams, without the favourite's.
    std::vector<int64_t> roles(std::begin(ROLES), std::end(ROLES));
    roles.insert(roles.end(), std::begin(ROLES), std::end(ROLES));
    auto ofFavourite = std::ranges::find(roles, available.front()->vocation_id());
    roles.erase(ofFavourite == roles.end() ? roles.end() - 1 : ofFavourite);
    take(available.begin());
    for (int64_t role : roles) {
        if (available.empty())
            break;
        auto hero = std::ranges::find(available, role, &table::HeroInfo::vocation_id);
        take(hero == available.end() ? available.begin() : hero); // any hero if nobody has this role
    }
    return heroes;
}

constexpr int64_t PRACTICE = 3; // levels after which a player makes use of what a level has unlocked

void developEquipment(msg::HeroRecord& hero, int64_t level)
{
    for (auto& equip : *hero.mutable_equips()) {
        equip.set_level(level * 3 / 2); // it can have up to twice the player's level
        for (auto& row : tables().getEquipQualityConfig(equip.position()))
            if (row.next_quality() && row.required_player_level() + PRACTICE <= level)
                equip.set_quality(std::max(equip.quality(), row.next_quality()));
    }
}

/// At higher levels, players get attributes from spirits, dragon souls, artifacts and more. Bots don't develop these,
/// and get about the same attributes directly.
void addAttributes(msg::HeroRecord& hero, int64_t level)
{
    // How much is added at these levels.
    constexpr std::pair<double, double> ADDED[] = {{42, 0}, {50, 4000}, {60, 7000}, {80, 15000}, {100, 30000}};
    constexpr int64_t SHARES[] = {1002, 2002, 3002}; // of life, attack and defence, in ten-thousandths
    auto& added = *hero.mutable_talent_info()->mutable_attr();
    added.clear_attrs();
    for (int64_t kind : SHARES) {
        auto& attribute = *added.add_attrs();
        attribute.set_type(kind);
        attribute.set_value(std::llround(interpolate(ADDED, static_cast<double>(level))));
    }
}

/// Develops a hero as far as a keen player of that level would.
void developHero(msg::HeroRecord& hero, int64_t level)
{
    constexpr int64_t GRADES[] = {5, 17, 29, 39, 46, 52, 58, 65, 72, 80, 89, 98}; // the level that each needs
    constexpr int64_t BLUE = 3, BLUE_LEVEL = 25;
    constexpr int64_t FIRST_BREAKTHROUGH = 38, LEVELS_EACH = 6;
    hero.set_level(level);
    hero.set_grade(std::ranges::count_if(GRADES, [level](int64_t needed) { return level >= needed; }));
    if (level >= BLUE_LEVEL && tables().getHeroQualityInfo(hero.entry(), BLUE))
        hero.set_quality(std::max(BLUE, hero.quality()));
    if (level >= FIRST_BREAKTHROUGH)
        hero.set_advance_level(1 + (level - FIRST_BREAKTHROUGH) / LEVELS_EACH);
    for (auto& row : tables().getTable<table::HeroStarInfo>())
        if (row.require_level() + PRACTICE <= level) {
            hero.set_star(row.star());
            hero.set_star_level(row.level());
        }
    addAttributes(hero, level);
    developEquipment(hero, level);
}

void setLineup(Player& bot, int64_t lineup, std::span<const int64_t> heroes)
{
    auto& units = *lineupOf(bot, lineup).mutable_units();
    for (int i = 0; i < static_cast<int>(TEAM); i++)
        units[i] = i < static_cast<int>(heroes.size()) ? heroes[static_cast<size_t>(i)] : 0;
}

/// The last team spell that a player of that level has got. The setting has pairs of a spell and its level.
int64_t teamSpellAt(int64_t level)
{
    int64_t spell = 0;
    for (auto& step : tables().getVariable("PLAYER_TEAM_SPELL").pairs())
        if (step.size() == 2 && static_cast<double>(level) >= step[1])
            spell = static_cast<int64_t>(step[0]);
    return spell;
}

/// Gives a bot the heroes and line-ups of a player of that level.
void equipBot(Player& bot, int64_t level)
{
    constexpr int64_t SECOND_TEAM_LEVEL = 28;
    auto heroes = heroesOfBot(bot.info().id(), bot.info().avatar());
    auto lineupSize = static_cast<size_t>(lineupSizeAt(level).now);
    size_t inFirstTeam = std::min({heroes.size(), TEAM, lineupSize});
    if (level < SECOND_TEAM_LEVEL)
        heroes.resize(inFirstTeam);
    for (int64_t entry : heroes)
        developHero(bot.hero(entry) ? *bot.changeHero(entry) : bot.addHero(entry), level);
    std::span all(heroes);
    setLineup(bot, LINEUP_TYPE_MAIN, all.first(inFirstTeam));
    if (heroes.size() > TEAM)
        for (int64_t second : {LINEUP_TYPE_MATCH_B, LINEUP_MINING_B})
            setLineup(bot, second, all.subspan(TEAM));
    auto& info = bot.changeInfo();
    auto& main = lineupOf(bot, LINEUP_TYPE_MAIN);
    main.set_team_spell(teamSpellAt(level));
    info.set_level(level);
    info.set_team_spell(main.team_spell());
    *info.mutable_units() = main.units();
    updateStrength(bot);
}

// --- belongings

/// Filled up every day, so that bots can pay for what they do.
constexpr Price PURSE[] = {
    {ITEM_GOLD_ENTRY, 5000000}, {ITEM_ENERGY_ENTRY, 500}, {ITEM_DIAMOND_ENTRY, 3000}, {ITEM_VITALITY_ENTRY, 200}};

void fillPurse(Player& bot)
{
    for (auto [item, plenty] : PURSE)
        bot.add(item, std::max<int64_t>(0, plenty - bot.amount(item)));
}

// --- routines

/// Sorted by name, since the order of registration depends on the linker.
auto& botRoutines()
{
    static std::map<std::string_view, BotRoutine::Options> botRoutines;
    return botRoutines;
}

}

BotRoutine::BotRoutine(const Options& options)
{
    botRoutines()[options.name] = options;
}

// --- finding bots

std::string Bots::randomName(vz::Random& random)
{
    return nameOf(static_cast<uint64_t>(random.between(0, 1'000'000)));
}

bool isBot(int64_t id)
{
    return id >= Bots::FIRST_ID && id < Bots::FIRST_ID + Bots::COUNT;
}

/// The level of the best bot: at least that of the best player, so that even that one finds opponents. This is called
/// so often that players' levels are only queried once a step. Those who have risen since then are in `toSave`.
double Bots::levelOfBestBot()
{
    double now = vz::Clock::get().now(); // stands still during a step
    bool isNewStep = std::exchange(highestCheckedAt_, now) != now;
    if (isNewStep)
        highestPlayerLevel_ = highestLevel(server_);
    for (auto* changed : server_.toSave)
        if (changed->owner && !isBot(changed->owner))
            highestPlayerLevel_ = std::max(highestPlayerLevel_, changed->get<msg::QueryMyselfRes>().player().level());
    auto age = static_cast<double>(std::max<int64_t>(0, server_.now() - server_.opened()));
    return std::max(highestBotLevel(1 + age / vz::DAY), static_cast<double>(highestPlayerLevel_));
}

/// The level of a bot while the best one has the highest.
static int64_t levelOf(int64_t number, double highest)
{
    return std::max<int64_t>(1, std::llround(highest * botProfile(number).levelShare));
}

std::shared_ptr<Player> Bots::create(int64_t number)
{
    constexpr const char* NO_ACCOUNT = ""; // nobody signs in as a bot
    auto who = botProfile(number);
    int64_t id = FIRST_ID + number;
    auto bot = std::make_shared<Player>(server_, NO_ACCOUNT);
    bot->state.owner = id;
    bot->state.read(server_.world.read(id));
    auto& info = bot->changeInfo();
    info.set_id(id);
    info.set_district(server_.options().district);
    info.set_server_name(server_.options().name);
    info.set_guid(guidOf(id, info.district()));
    bool isListed = who.hero != 0; // in `FIRST_BOTS`
    info.set_nickname(isListed ? who.name : nameOf(static_cast<uint64_t>(number)));
    auto heroes = heroesOfBot(id, who.hero);
    info.set_avatar(heroes.empty() ? who.hero : heroes.front());
    info.set_frame(DEFAULT_FRAME);
    info.set_vip(who.vip);
    info.set_created(server_.opened());
    fillPurse(*bot);
    updateMembership(*bot);
    return bot;
}

/// Brings a bot up to that level, and begins its day if that is a new one.
static void updateBot(Player& bot, int64_t level, int64_t today)
{
    int64_t before = bot.level();
    bool isNewDay = today > bot.state.get<save::Day>().midnight();
    if (level > before)
        equipBot(bot, level);
    if (isNewDay) {
        bot.state.change<save::Day>().set_midnight(today);
        fillPurse(bot);
        updateMembership(bot);
    }
    if (!isNewDay && level <= before)
        return;
    // When a bot reaches the level for a mode in the middle of a day, its day in that mode begins at once.
    for (auto& [name, routine] : botRoutines())
        if (routine.beginDay && bot.level() >= routine.from && (isNewDay || before < routine.from))
            attempt(name, bot.state.owner, [&] { routine.beginDay(bot); });
}

/// A clock that was ahead has begun the bots' day too early. With yesterday as their last day, they begin it again.
static void restartDay(Server& server)
{
    for (auto& bot : server.bots.all())
        bot->state.change<save::Day>().set_midnight(dayAfter(server.now(), -1));
}
static const Feature days(ALWAYS_OPEN, [] { onClockCorrected(restartDay); });

/// Creates the bot on first use.
const std::shared_ptr<Player>& Bots::getBot(int64_t number, int64_t level, int64_t today)
{
    Transaction::Pause pause; // the bot stays, even when the request is refused
    auto& bot = bots_[static_cast<size_t>(number)];
    if (!bot)
        bot = create(number);
    updateBot(*bot, level, today);
    return bot;
}

std::shared_ptr<Player> Bots::find(int64_t id)
{
    if (!isBot(id))
        return nullptr;
    int64_t number = id - FIRST_ID;
    return getBot(number, levelOf(number, levelOfBestBot()), vz::startOfDay(server_.now()));
}

std::vector<std::shared_ptr<Player>> Bots::all()
{
    std::vector<std::shared_ptr<Player>> all;
    double highest = levelOfBestBot();
    int64_t today = vz::startOfDay(server_.now());
    for (int64_t number = 0; number < COUNT; number++)
        all.push_back(getBot(number, levelOf(number, highest), today));
    return all;
}

std::shared_ptr<Player> Bots::random()
{
    return find(FIRST_ID + server_.botRandom.between(0, COUNT - 1));
}

std::vector<std::shared_ptr<Player>> Bots::ofGuild(int64_t guild)
{
    std::vector<std::shared_ptr<Player>> members;
    auto found = guildById(server_, guild);
    if (!found)
        return members;
    // In a fixed order, so that the same random numbers always choose the same bots.
    for (auto [id, job] : sortedByKey(found->jobs()))
        if (auto bot = find(id))
            members.push_back(std::move(bot));
    return members;
}

std::vector<std::shared_ptr<Player>> Bots::bestMatches(Player& player, size_t count, const Test& test,
                                                       std::optional<int64_t> power)
{
    constexpr double ONE_LEVEL = .03; // a level of difference counts as much as 3% of power
    struct Match
    {
        double distance;
        std::shared_ptr<Player> who;
    };
    std::vector<Match> matches;
    auto scaled = [](int64_t power) { return std::log(static_cast<double>(std::max<int64_t>(1, power))); };
    // The recent power, so that nobody gets weak opponents by taking heroes out for a moment.
    double own = scaled(power ? *power : recentPower(player));
    for (auto& who : all())
        if (who.get() != &player && (!test || test(*who)))
            matches.push_back({std::abs(scaled(who->info().ability()) - own) +
                                   ONE_LEVEL * static_cast<double>(std::abs(who->level() - player.level())),
                               who});
    std::ranges::stable_sort(matches, {}, &Match::distance);
    std::vector<std::shared_ptr<Player>> nearest;
    for (size_t i = 0; i < std::min(count, matches.size()); i++)
        nearest.push_back(std::move(matches[i].who));
    return nearest;
}

/// Random players of about the same level who pass the test.
static std::vector<std::shared_ptr<Player>> playersNear(Player& player, size_t most, const Bots::Test& test)
{
    constexpr size_t CANDIDATES = 8; // for each that is wanted
    auto found = playersOfSimilarLevel(player, CANDIDATES * most);
    std::erase_if(found, [&](auto& other) { return test && !test(*other); });
    found.resize(std::min(found.size(), most));
    return found;
}

std::vector<std::shared_ptr<Player>> Bots::similarPlayers(Player& player, size_t count, const Test& test)
{
    constexpr size_t CANDIDATES = 4; // for each that is wanted
    auto some = bestMatches(player, CANDIDATES * count, test);
    // Bots find only each other here: their routines decide what they do to players.
    if (!isBot(player))
        for (auto& other : playersNear(player, CANDIDATES * count, test))
            some.push_back(std::move(other));
    std::shuffle(some.begin(), some.end(), std::mt19937_64(server_.botRandom.between(0, INT64_MAX)));
    some.resize(std::min(some.size(), count));
    return some;
}

std::vector<std::shared_ptr<Player>> Bots::similarBots(Player& player, size_t count)
{
    return similarPlayers(player, count, [](Player& other) { return isBot(other); });
}

bool wouldWin(Player& attacker, Player& defender)
{
    constexpr double POWER_EXPONENT = 4; // a fifth more power wins two times out of three
    auto power = [](Player& who) { return std::pow(static_cast<double>(who.info().ability()) + 1, POWER_EXPONENT); };
    return attacker.server.botRandom.real() * (power(attacker) + power(defender)) < power(attacker);
}

// --- activity

/// The moments until `until` at which a routine is due. `last` is the number of its last turn, and is updated.
static std::vector<int64_t> dueMoments(const BotRoutine::Options& routine, int64_t until, int64_t& last)
{
    // Each routine has an offset of its own, so that not everything happens on the hour.
    auto hash = std::hash<std::string_view>()(routine.name);
    auto offset = static_cast<int64_t>(hash % static_cast<uint64_t>(routine.every));
    int64_t newest = (until - offset) / routine.every;
    int64_t first = std::max(last, newest - routine.atMost) + 1; // after an outage, only `atMost` turns are made up for
    last = newest;                                               // also when the clock was put back
    std::vector<int64_t> moments;
    for (int64_t turn = first; turn <= newest; turn++)
        moments.push_back(turn * routine.every + offset);
    return moments;
}

/// Schedules what the bots do until then. They take part in a mode once a player has reached it.
void Bots::schedule(int64_t until)
{
    if (std::exchange(scheduledUntil_, until) == until)
        return;
    std::erase_if(turns_, [until](auto& turn) { return turn.moment > until; }); // the clock was put back
    int64_t highest = highestLevel(server_);
    std::vector<Turn> turns;
    auto& lastTurns = *server_.state.change<save::Habits>().mutable_lived(); // by routine
    for (auto& [name, routine] : botRoutines()) {
        if (highest < routine.from)
            continue;
        for (int64_t moment : dueMoments(routine, until, lastTurns[std::string(name)]))
            if (moment >= server_.opened())
                turns.push_back({moment, &routine});
    }
    std::ranges::stable_sort(turns, {}, &Turn::moment);
    std::ranges::copy(turns, std::back_inserter(turns_));
}

bool Bots::catchUp(int64_t until, size_t most)
{
    schedule(until);
    for (; !turns_.empty() && most > 0; most--) {
        auto [moment, routine] = turns_.front();
        turns_.pop_front();
        attempt(routine->name, NO_PLAYER, [&] { run(*routine, moment); }); // `run` chooses the bot
    }
    return turns_.empty();
}

/// A bot of at least that level. When there are few of them, the best others are chosen, too.
static int64_t numberOfRandomBot(vz::Random& random, int64_t level, double highest)
{
    constexpr ptrdiff_t MIN_CANDIDATES = 20;
    std::vector<std::pair<int64_t, int64_t>> bots; // minus the level, so that the best come first; the number
    for (int64_t number = 0; number < Bots::COUNT; number++)
        bots.emplace_back(-levelOf(number, highest), number);
    std::ranges::sort(bots);
    auto able = std::ranges::count_if(bots, [level](auto& bot) { return -bot.first >= level; });
    bots.resize(static_cast<size_t>(std::max(MIN_CANDIDATES, able)));
    return random.oneOf(bots).second;
}

/// Lets a random bot act as if it were that moment. Its random numbers follow from the routine and the moment, so they
/// don't depend on when the server gets to it.
void Bots::run(const BotRoutine::Options& routine, int64_t moment)
{
    uint64_t seed = mix(server_.seed ^ std::hash<std::string_view>()(routine.name) ^ static_cast<uint64_t>(moment));
    server_.runAsOf(moment, seed, [&] {
        auto bot = find(FIRST_ID + numberOfRandomBot(server_.botRandom, routine.from, levelOfBestBot()));
        // Errors are caught here already, so that the log names the bot.
        auto act = [&] { return attempt(routine.name, bot->state.owner, [&] { return routine.act(*bot); }); };
        server_.change(*bot, act);
    });
}

/// Creates or updates a few bots in each step. Otherwise whoever first opens a ranking would have to wait for all three
/// hundred.
void Bots::updateSome()
{
    constexpr int AT_ONCE = 5;
    for (int i = 0; i < AT_ONCE; i++)
        find(FIRST_ID + std::exchange(nextUpdated_, (nextUpdated_ + 1) % COUNT));
}

bool Bots::step(size_t most)
{
    if (!catchUp(server_.now(), most))
        return false;
    updateSome();
    chat();
    return true;
}

/// Now and then a bot says something, if a player is there to read it.
void Bots::chat()
{
    constexpr int64_t MIN_DELAY = 45, MAX_DELAY = 150; // seconds
    double now = vz::Clock::get().now();
    if (now < nextRemarkAt_)
        return;
    bool hasJustStarted = nextRemarkAt_ == 0;
    nextRemarkAt_ = now + static_cast<double>(server_.botRandom.between(MIN_DELAY, MAX_DELAY));
    auto listeners = server_.onlinePlayers();
    if (hasJustStarted || listeners.empty()) // the first remark comes after a while
        return;
    if (auto answer = std::exchange(answer_, nullptr)) // to the last remark, or to a player
        return say(answer);
    chooseChannel(*listeners.front());
    sayNextRemark();
}

/// Mostly bots write to everybody, sometimes to the guild of a player who can read it.
void Bots::chooseChannel(Player& reader)
{
    bool isForGuild = server_.botRandom.between(1, 3) == 1;
    guild_ = isForGuild ? reader.stats().guild_id() : 0;
    if (ofGuild(guild_).empty()) // no bot could say it there
        guild_ = 0;
}

/// Some remarks get an answer of another bot soon after.
void Bots::sayNextRemark()
{
    constexpr double ANSWER_DELAY = 12; // seconds
    if (remark_ == 0)
        remark_ = server_.botRandom.between(1, 1000); // the list begins elsewhere after each start
    auto& remark = remarkOf(guild_ != 0, remark_++, vz::localDate(server_.now()).hour);
    say(remark.words);
    answer_ = remark.answer;
    if (answer_)
        nextRemarkAt_ = vz::Clock::get().now() + ANSWER_DELAY;
}

/// Lets a bot that is online say something, but not the same bot twice in a row.
void Bots::say(const std::string& words)
{
    constexpr int TRIES = 20;
    auto members = ofGuild(guild_);
    if (guild_ && members.empty())
        return; // what is said in a guild isn't answered elsewhere
    std::shared_ptr<Player> speaker;
    for (int tries = 0; tries < TRIES; tries++) {
        speaker = guild_ ? server_.botRandom.oneOf(members) : random();
        if (speaker->info().id() != lastSpeaker_ && !awaySince(speaker->info().id(), server_.now()))
            break;
    }
    lastSpeaker_ = speaker->info().id();
    server::say(*speaker, guild_ ? GUILD : WORLD, lineOf(words));
}

void Bots::answerLater(int64_t guild, const std::string& words)
{
    constexpr int64_t MIN_DELAY = 4, MAX_DELAY = 12; // seconds
    if (server_.onlinePlayers().size() > 1)
        return; // players talk to each other
    guild_ = guild;
    answer_ = answerTo(words, server_.botRandom);
    nextRemarkAt_ = vz::Clock::get().now() + static_cast<double>(server_.botRandom.between(MIN_DELAY, MAX_DELAY));
}

int64_t Bots::awaySince(int64_t id, int64_t now)
{
    uint64_t habits = mix(static_cast<uint64_t>(id));
    int64_t interval = 3 * HOUR + static_cast<int64_t>(habits % 480) * MINUTE; // it signs in every 3 to 11 hours
    int64_t offset = static_cast<int64_t>(habits / 480 % 1000) * MINUTE; // so that they don't all come at once
    int64_t stay = interval / 3, sinceSignIn = (now + offset) % interval;
    return sinceSignIn < stay ? 0 : now - (sinceSignIn - stay);
}

// --- saving

/// A bot's guild isn't saved here: the guild itself lists its members.
static void setStatsWithoutGuild(msg::RoleStats stats, msg::QueryMyselfRes& self)
{
    stats.clear_guild_id();
    stats.clear_guild_name();
    stats.clear_guild_job();
    stats.clear_guild_level();
    if (stats.ByteSizeLong() > 0) // even an empty field would take up a row in the file
        *self.mutable_player_stats() = std::move(stats);
}

static msg::QueryMyselfRes savedPart(const msg::QueryMyselfRes& self)
{
    msg::QueryMyselfRes saved;
    for (auto& item : self.inventory()) {
        bool isInPurse = std::ranges::find(PURSE, item.entry(), &Price::item) != std::end(PURSE); // it is filled anyway
        if (item.amount() && !isInPurse)
            *saved.add_inventory() = item;
    }
    if (self.has_daily_stats())
        *saved.mutable_daily_stats() = self.daily_stats();
    if (self.has_player_stats())
        setStatsWithoutGuild(self.player_stats(), saved);
    return saved;
}

/// Bots don't develop these things. But they win some as prizes, which can't be computed again from their level.
static msg::QueryMyselfHeroRes savedPart(const msg::QueryMyselfHeroRes& heroes)
{
    msg::QueryMyselfHeroRes saved;
    *saved.mutable_artifacts() = heroes.artifacts();
    *saved.mutable_element_sprite() = heroes.element_sprite();
    *saved.mutable_element_jewel() = heroes.element_jewel();
    *saved.mutable_dragon_crystal() = heroes.dragon_crystal();
    return saved;
}

std::string Bots::bytesOf(const google::protobuf::Message& message)
{
    if (dynamic_cast<const msg::QueryLineupMoreRes*>(&message))
        return "";
    if (auto self = dynamic_cast<const msg::QueryMyselfRes*>(&message))
        return savedPart(*self).SerializePartialAsString();
    if (auto heroes = dynamic_cast<const msg::QueryMyselfHeroRes*>(&message))
        return savedPart(*heroes).SerializePartialAsString();
    return message.SerializePartialAsString();
}

}
