#include "prizes.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "message/arena.pb.h"
#include "message/hero.pb.h"
#include "save/paid.pb.h"
#include "save/rankings.pb.h"
#include "save/save.pb.h"
#include "server/Measure.h"
#include "server/Server.h"
#include "server/days.h"
#include "server/guild.h"
#include "table/contests.pb.h"
#include "table/player.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"
#include <fmt/ranges.h>
#include <set>

namespace year {

namespace {

/// Mails with a prize for a place in a ranking, sent at the end of a day, a week or a round.
struct RankingMail
{
    const char* measure;
    int64_t entry;
    const char* prizes; // a setting; null: the mine's table
};
constexpr RankingMail RANKING_MAILS[] = {{"mine", 25, nullptr},
                                         {"halvane", 134, "FINAL_BATTLE_RANK_COINS"},
                                         {"ladder", 22, "REALTIME_RANK_AWARD"},
                                         {"explore", 132, "EXPLORE_PLAYER_RANK_PRIZE"},
                                         {"explore damage", 133, "EXPLORE_DAMAGE_RANK_PRIZE"}};

/// How often a mail template may come: once ever, once for each text, or once for each day that it pays for.
enum Limit { OnceEver, OncePerText, OncePerDay };
const std::map<int64_t, Limit> MAIL_LIMITS{{20, OncePerDay},  {31, OncePerText}, {36, OnceEver},    {37, OnceEver},
                                           {150, OncePerDay}, {151, OncePerDay}, {160, OncePerText}};
constexpr int64_t ARENA_MAIL = 20, RELIC_ROBBED_MAIL = 149;

bool hasPrize(const RankingMail& mail, int64_t rank)
{
    if (mail.prizes)
        return dropOfRank(tables().getVariable(mail.prizes).pairs(), rank) > 0;
    return std::ranges::any_of(tables().getMineRankAwards(),
                               [rank](auto& band) { return rank >= band.rank_min() && rank <= band.rank_max(); });
}

std::vector<msg::ClientMail> newMails(const PlayerRecord& record, server::Player& player)
{
    std::vector<msg::ClientMail> mails;
    auto& box = player.state.get<save::Letters>();
    for (auto list : {&box.read(), &box.unread()})
        for (auto& mail : *list)
            if (mail.id() > record.lastMail)
                mails.push_back(mail);
    std::ranges::sort(mails, {}, &msg::ClientMail::id);
    return mails;
}

/// False if it was there already.
bool insertNew(std::vector<std::string>& all, const std::string& one)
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

/// The day for which each of these mails pays, by the mail's id. A mail's own date can't tell that: if the clock was
/// ahead when it was sent, it gets the date on which the clock was right again. The server notes the day when it pays.
std::map<int64_t, std::string> paidDays(server::Player& player, const std::vector<msg::ClientMail>& mails)
{
    std::map<int64_t, std::string> days;
    auto& paid = player.state.get<save::Paid>().all();
    for (auto& [entry, limit] : MAIL_LIMITS) {
        auto next = paid.rbegin(); // both lists begin with the oldest
        for (auto mail = mails.rbegin(); mail != mails.rend() && limit == OncePerDay; ++mail) {
            if (mail->entry() != entry)
                continue;
            next = std::find_if(next, paid.rend(), [entry](auto& one) { return one.letter() == entry; });
            days[mail->id()] = next == paid.rend() ? "an unknown day" : dateOf((next++)->period());
        }
    }
    return days;
}

/// The player must have received a mail for each place that he had when a ranking ended.
void checkPlacePrizes(PlayerRecord& record, server::Player& player, const std::vector<msg::ClientMail>& mails,
                      std::vector<std::string>& faults)
{
    auto& past = player.server.state.get<save::PastRankings>().all();
    for (auto& paid : RANKING_MAILS) {
        std::multiset<std::string> earned, received;
        for (auto& [name, ranking] : past) {
            auto space = name.rfind(' '); // between the measure and its period
            auto measure = std::ranges::find(server::measures(), name.substr(0, space), &server::Measure::name);
            if (name.substr(0, space) != paid.measure || measure == server::measures().end())
                continue;
            auto place = std::ranges::find(ranking.players(), player.info().id()) - ranking.players().begin() + 1;
            // A ranking that ended only because the clock was ahead goes on, so it counts only if the mail has been
            // sent.
            bool isOver = std::stoll(name.substr(space + 1)) < (*measure)->currentPeriod(player.server);
            if (!isOver && std::ranges::none_of(mails, [&](auto& mail) {
                    return mail.entry() == paid.entry && mail.body() == std::to_string(place);
                }))
                continue;
            if (place <= ranking.players_size() && hasPrize(paid, place) &&
                insertNew(record.paidPrizes, fmt::format("{} {}", paid.entry, name.substr(space + 1))))
                earned.insert(std::to_string(place));
        }
        for (auto& mail : mails)
            if (mail.entry() == paid.entry)
                received.insert(mail.body());
        if (earned != received)
            faults.push_back(fmt::format("was at places [{1}] of ranking \"{0}\", but received prizes for [{2}]",
                                         paid.measure, fmt::join(earned, ","), fmt::join(received, ",")));
    }
}

/// A fight with several players that he has left may end without him: a lost duel costs points, and a team fight brings
/// some.
bool canComeFromFight(const std::string& measure, int64_t before, int64_t now, server::Player& player)
{
    constexpr int64_t DUEL = 15, MAX_FACTOR = 3; // of the base score, for double points and helpers
    if (measure.starts_with("ladder"))
        return now < before && ((before - now) % DUEL == 0 || now == 0);
    auto row = tables().getPlayerInfo(player.level());
    return measure == "halvane" && row && now > before &&
           now - before <= row->final_battle_winner_score_base() * MAX_FACTOR;
}

/// The player's last score must be his final one when the ranking ends, even if the server was off at that time.
void checkFinalScores(const PlayerRecord& record, server::Player& player, std::vector<std::string>& faults)
{
    auto& past = player.server.state.get<save::PastRankings>().all();
    for (auto measure : server::measures()) {
        auto scored = record.scores.find(measure->name);
        if (scored == record.scores.end() || !scored->second.period || !scored->second.value ||
            scored->second.period >= measure->currentPeriod(player.server))
            continue;
        auto result = past.find(fmt::format("{} {}", measure->name, scored->second.period));
        if (result == past.end()) {
            faults.push_back(
                fmt::format("ranking \"{}\" of {} has no final result", measure->name, dateOf(scored->second.period)));
            continue;
        }
        auto place = std::ranges::find(result->second.players(), player.info().id()) - result->second.players().begin();
        int64_t value = place < result->second.players_size() ? result->second.values(static_cast<int>(place)) : 0;
        if (value != scored->second.value && !canComeFromFight(scored->first, scored->second.value, value, player))
            faults.push_back(fmt::format("had score {} in ranking \"{}\" of {}, but it ended with {}",
                                         scored->second.value, measure->name, dateOf(scored->second.period), value));
    }
}

void checkArenaPrizes(const PlayerRecord& record, server::Player& player, std::vector<std::string>& faults)
{
    constexpr int64_t LAST_PAID_RANK = 5000, NIGHTS = 7; // whose prizes the server sends afterwards
    int64_t today = vz::startOfDay(player.server.now());
    if (!record.arenaRank || record.arenaRank > LAST_PAID_RANK)
        return;
    for (int64_t night = std::max(server::dayAfter(record.day, 1), server::dayAfter(today, 1 - NIGHTS)); night <= today;
         night = server::dayAfter(night, 1))
        if (!vz::contains(record.paidPrizes, fmt::format("{} {}", ARENA_MAIL, dateOf(night))))
            faults.push_back(fmt::format("received no arena prize for the night of {}", dateOf(night)));
}

}

void updateRecord(PlayerRecord& record, server::Player& player)
{
    auto& role = player.state.get<msg::QueryMyselfRes>();
    record.id = role.player().id();
    record.level = role.player().level();
    record.guild = server::guildIdOf(player);
    record.day = player.day();
    record.arenaRank = player.state.get<msg::ArenaEnterRes>().player().rank();
    record.lastMail = player.state.get<save::Letters>().last();
    record.items.clear();
    for (auto& item : role.inventory())
        record.items[item.entry()] += item.amount();
    record.heroes.clear();
    for (auto& hero : player.state.get<msg::QueryMyselfHeroRes>().heroes())
        record.heroes.push_back(hero.entry());
    record.scores.clear();
    for (auto& measured : server::measuresOf(player))
        record.scores[measured.name] = {measured.period, measured.value};
}

std::vector<std::string> findLosses(const PlayerRecord& before, server::Player& player)
{
    constexpr int64_t RESETTING[] = {ITEM_WISH_ENTRY}; // starts at 0 again by itself
    std::vector<std::string> losses;
    PlayerRecord now;
    updateRecord(now, player);
    for (auto& mail : newMails(before, player))
        if (mail.entry() == RELIC_ROBBED_MAIL)
            now.items[std::stoll(mail.body())]++;
    for (auto [item, amount] : before.items)
        if (now.items[item] < amount && !vz::contains(RESETTING, item))
            losses.push_back(fmt::format("had {} of item {} and now has {}", amount, item, now.items[item]));
    for (int64_t hero : before.heroes)
        if (!vz::contains(now.heroes, hero))
            losses.push_back(fmt::format("has lost hero {}", hero));
    if (now.level < before.level)
        losses.push_back(fmt::format("was at level {} and is now at {}", before.level, now.level));
    if (before.guild && now.guild != before.guild)
        losses.push_back(fmt::format("was in guild {} and is now in {}", before.guild, now.guild));
    return losses;
}

std::vector<std::string> findPrizeFaults(PlayerRecord& record, server::Player& player,
                                         std::map<std::string, int64_t>& mailsByTemplate)
{
    std::vector<std::string> faults;
    auto mails = newMails(record, player);
    auto days = paidDays(player, mails);
    for (auto& mail : mails) {
        mailsByTemplate[std::to_string(mail.entry())]++;
        auto limit = MAIL_LIMITS.find(mail.entry());
        if (limit == MAIL_LIMITS.end())
            continue;
        auto what = std::to_string(mail.entry());
        if (limit->second == OncePerText)
            what += " " + mail.body();
        if (limit->second == OncePerDay)
            what += " " + days[mail.id()];
        if (!insertNew(record.paidPrizes, what))
            faults.push_back(fmt::format("received mail {} again", what));
    }
    if (record.id) {
        checkFinalScores(record, player, faults);
        checkArenaPrizes(record, player, faults);
    }
    checkPlacePrizes(record, player, mails, faults);
    record.lastMail = player.state.get<save::Letters>().last();
    return faults;
}

}
