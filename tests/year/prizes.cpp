#include "prizes.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "message/arena.pb.h"
#include "message/hero.pb.h"
#include "save/rankings.pb.h"
#include "save/save.pb.h"
#include "server/Server.h"
#include "server/guild.h"
#include "server/playerSearch.h"
#include "server/season.h"
#include "table/contests.pb.h"
#include "table/player.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"
#include <fmt/ranges.h>
#include <set>

namespace year {

namespace {

/// Letters that pay for a place at the end of a day, a week or a round.
struct PaidPlace
{
    const char* measure;
    int64_t letter;
    const char* places; // a setting
};
constexpr PaidPlace PAID_PLACES[] = {{"mine", 25, nullptr},
                                     {"halvane", 134, "FINAL_BATTLE_RANK_COINS"},
                                     {"ladder", 22, "REALTIME_RANK_AWARD"},
                                     {"explore", 132, "EXPLORE_PLAYER_RANK_PRIZE"},
                                     {"explore damage", 133, "EXPLORE_DAMAGE_RANK_PRIZE"}};

/// Letters that come once: ever, once for each place or step that they name, or once a day.
enum Once { Ever, Each, Daily };
const std::map<int64_t, Once> ONCE{{20, Daily},  {31, Each},   {36, Ever}, {37, Ever},
                                   {150, Daily}, {151, Daily}, {160, Each}};
constexpr int64_t ARENA_NIGHT = 20, ROBBED = 149;

bool brings(const PaidPlace& paid, int64_t rank)
{
    if (paid.places)
        return dropOfRank(tables().getVariable(paid.places).pairs(), rank) > 0;
    return std::ranges::any_of(tables().getMineRankAwards(),
                               [rank](auto& band) { return rank >= band.rank_min() && rank <= band.rank_max(); });
}

std::vector<msg::ClientMail> newLetters(const Life& life, server::Player& player)
{
    std::vector<msg::ClientMail> letters;
    auto& box = player.state.get<save::Letters>();
    for (auto list : {&box.read(), &box.unread()})
        for (auto& letter : *list)
            if (letter.id() > life.lastLetter)
                letters.push_back(letter);
    std::ranges::sort(letters, {}, &msg::ClientMail::id);
    return letters;
}

/// False when it was there already.
bool add(std::vector<std::string>& all, const std::string& one)
{
    if (vz::contains(all, one))
        return false;
    all.push_back(one);
    return true;
}

std::string dateOf(int64_t time)
{
    return vz::dateText("%Y-%m-%d", vz::localDate(time));
}

/// Where he stood when something ended that pays by places, and what came of it.
void checkPlaces(Life& life, server::Player& player, const std::vector<msg::ClientMail>& letters,
                 std::vector<std::string>& faults)
{
    auto& past = player.server.state.get<save::PastRankings>().all();
    for (auto& paid : PAID_PLACES) {
        std::multiset<std::string> earned, got;
        for (auto& [name, ranking] : past) {
            auto blank = name.rfind(' ');
            auto measure = std::ranges::find(server::measures(), name.substr(0, blank), &server::Measure::name);
            if (name.substr(0, blank) != paid.measure || measure == server::measures().end())
                continue;
            auto place = std::ranges::find(ranking.players(), player.info().id()) - ranking.players().begin() + 1;
            // What a clock that was ahead has ended goes on, unless he has had his letter.
            bool isOver = std::stoll(name.substr(blank + 1)) < (*measure)->now(player.server);
            if (!isOver && std::ranges::none_of(letters, [&](auto& letter) {
                    return letter.entry() == paid.letter && letter.body() == std::to_string(place);
                }))
                continue;
            if (place <= ranking.players_size() && brings(paid, place) &&
                add(life.paid, fmt::format("{} {}", paid.letter, name.substr(blank + 1))))
                earned.insert(std::to_string(place));
        }
        for (auto& letter : letters)
            if (letter.entry() == paid.letter)
                got.insert(letter.body());
        if (earned != got)
            faults.push_back(fmt::format("stood in \"{}\" at [{}] and was paid for [{}]", paid.measure,
                                         fmt::join(earned, ","), fmt::join(got, ",")));
    }
}

/// Fights among several that he leaves go on without him: a duel is lost, one of five against five brings its points.
bool hasEndedAFight(const std::string& measure, int64_t before, int64_t now, server::Player& player)
{
    constexpr int64_t DUEL = 15, DOUBLED_AND_HELPED = 3;
    if (measure.starts_with("ladder"))
        return now < before && ((before - now) % DUEL == 0 || now == 0);
    auto row = tables().getPlayerInfo(player.level());
    return measure == "halvane" && row && now > before &&
           now - before <= row->final_battle_winner_score_base() * DOUBLED_AND_HELPED;
}

/// What he had gathered in a day, a week or a round counts when it ends, though nobody was there.
void checkStandings(const Life& life, server::Player& player, std::vector<std::string>& faults)
{
    auto& past = player.server.state.get<save::PastRankings>().all();
    for (auto measure : server::measures()) {
        auto own = life.standings.find(measure->name);
        if (own == life.standings.end() || !own->second.period || !own->second.value ||
            own->second.period >= measure->now(player.server))
            continue;
        auto noted = past.find(fmt::format("{} {}", measure->name, own->second.period));
        if (noted == past.end()) {
            faults.push_back(
                fmt::format("finds nothing of \"{}\" since {}", measure->name, dateOf(own->second.period)));
            continue;
        }
        auto place = std::ranges::find(noted->second.players(), player.info().id()) - noted->second.players().begin();
        int64_t value = place < noted->second.players_size() ? noted->second.values(static_cast<int>(place)) : 0;
        if (value != own->second.value && !hasEndedAFight(own->first, own->second.value, value, player))
            faults.push_back(fmt::format("had {} in \"{}\" of {}, and it ended with {}", own->second.value,
                                         measure->name, dateOf(own->second.period), value));
    }
}

void checkNights(const Life& life, server::Player& player, std::vector<std::string>& faults)
{
    constexpr int64_t SAFE = 5000, KEPT = 7; // any place up to it is paid for
    int64_t today = vz::startOfDay(player.server.now());
    if (!life.arenaRank || life.arenaRank > SAFE)
        return;
    for (int64_t night = std::max(server::dayAfter(life.day, 1), server::dayAfter(today, 1 - KEPT)); night <= today;
         night = server::dayAfter(night, 1))
        if (!vz::contains(life.paid, fmt::format("{} {}", ARENA_NIGHT, dateOf(night))))
            faults.push_back(fmt::format("isn't paid for the arena's night of {}", dateOf(night)));
}

}

void remember(Life& life, server::Player& player)
{
    auto& role = player.state.get<msg::QueryMyselfRes>();
    life.id = role.player().id();
    life.level = role.player().level();
    life.guild = server::guildIdOf(player);
    life.day = player.day();
    life.arenaRank = player.state.get<msg::ArenaEnterRes>().player().rank();
    life.lastLetter = player.state.get<save::Letters>().last();
    life.items.clear();
    for (auto& item : role.inventory())
        life.items[item.entry()] += item.amount();
    life.heroes.clear();
    for (auto& hero : player.state.get<msg::QueryMyselfHeroRes>().heroes())
        life.heroes.push_back(hero.entry());
    life.standings.clear();
    for (auto& measured : server::measuresOf(player))
        life.standings[measured.name] = {measured.period, measured.value};
}

std::vector<std::string> losses(const Life& before, server::Player& player)
{
    constexpr int64_t COME_AND_GO[] = {ITEM_WISH_ENTRY}; // begin anew by themselves
    std::vector<std::string> losses;
    Life now;
    remember(now, player);
    for (auto& letter : newLetters(before, player))
        if (letter.entry() == ROBBED)
            now.items[std::stoll(letter.body())]++;
    for (auto [item, amount] : before.items)
        if (now.items[item] < amount && !vz::contains(COME_AND_GO, item))
            losses.push_back(fmt::format("had {} of item {} and has {}", amount, item, now.items[item]));
    for (int64_t hero : before.heroes)
        if (!vz::contains(now.heroes, hero))
            losses.push_back(fmt::format("has lost hero {}", hero));
    if (now.level < before.level)
        losses.push_back(fmt::format("was at level {} and is at {}", before.level, now.level));
    if (before.guild && now.guild != before.guild)
        losses.push_back(fmt::format("was in guild {} and is in {}", before.guild, now.guild));
    return losses;
}

std::vector<std::string> prizeFaults(Life& life, server::Player& player, std::map<std::string, int64_t>& count)
{
    std::vector<std::string> faults;
    auto letters = newLetters(life, player);
    for (auto& letter : letters) {
        count[std::to_string(letter.entry())]++;
        auto once = ONCE.find(letter.entry());
        if (once == ONCE.end())
            continue;
        auto what = std::to_string(letter.entry());
        if (once->second == Each)
            what += " " + letter.body();
        if (once->second == Daily)
            what += " " + dateOf(letter.created());
        if (!add(life.paid, what))
            faults.push_back(fmt::format("gets letter {} once more", what));
    }
    if (life.id) {
        checkStandings(life, player, faults);
        checkNights(life, player, faults);
    }
    checkPlaces(life, player, letters, faults);
    life.lastLetter = player.state.get<save::Letters>().last();
    return faults;
}

}
