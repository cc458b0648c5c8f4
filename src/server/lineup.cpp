#include "server/lineup.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/rules/lineup.h"
#include "app/rules/protocol.h"
#include "message/arena.pb.h"
#include "message/lineup.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/growth.h"
#include "server/mine.h"
#include "server/prices.h"
#include "server/rankings.h"
#include "table/spells.pb.h"
#include "vz/ranges.h"

namespace server {

namespace {

constexpr int SLOTS = 6;
constexpr int64_t LAST_LINEUP = 31; // ids from 0, some for modes to come
constexpr int64_t MOST_TEAM_SPELL_LEVEL = 20;

bool isLineupId(int64_t lineup)
{
    return lineup >= 0 && lineup <= LAST_LINEUP;
}

/// Whether these are the player's own heroes, each once, and no more than the level allows.
bool isLineup(Player& player, const google::protobuf::RepeatedField<int64_t>& units)
{
    std::set<int64_t> placed;
    int64_t heroes = 0;
    for (int64_t entry : units) {
        if (entry == 0)
            continue;
        if (!player.hero(entry) || !placed.insert(entry).second)
            return false;
        heroes++;
    }
    return units.size() == SLOTS && heroes <= lineupSizeAt(player.level()).now;
}

bool isEmpty(const Heroes& units)
{
    return std::ranges::all_of(units, [](int64_t hero) { return hero == 0; });
}

/// Whether the player has unlocked this team spell; 0 stands for none.
bool mayCast(Player& player, int64_t spell)
{
    for (auto& pair : tables().getVariable("PLAYER_TEAM_SPELL").pairs()) // of a spell and the level that unlocks it
        if (pair.size() == 2 && static_cast<int64_t>(pair[0]) == spell)
            return static_cast<double>(player.level()) >= pair[1];
    return spell == 0;
}

/// The order of the ultimates, each once, without zeros and without heroes who aren't in the line-up.
Heroes ultimateOrder(const Heroes& units, const Heroes& supers)
{
    Heroes order;
    for (int64_t entry : supers)
        if (entry && vz::contains(units, entry) && !vz::contains(order, entry))
            order.Add(entry);
    return order;
}

/// The order of the ultimates in the client's editor: heroes without a saved place come last.
Heroes shownUltimateOrder(const Heroes& units, Heroes supers)
{
    supers.MergeFrom(units);
    return ultimateOrder(units, supers);
}

/// Whether the request is for the team that fights there already. The editor adds heroes without a saved place to the
/// order of the ultimates, so the saved order is completed in the same way before they are compared.
bool isUnchanged(Player& player, const msg::SetLineupReq& request)
{
    auto& now = fightingLineup(player, request.lineup());
    return std::ranges::equal(request.units(), now.units()) && request.spell() == now.team_spell() &&
           std::ranges::equal(shownUltimateOrder(request.units(), request.supers()),
                              shownUltimateOrder(now.units(), now.super_prioritys()));
}

int set(Player& player, const msg::SetLineupReq& request, msg::SetLineupRes& reply)
{
    bool isMain = request.lineup() == LINEUP_TYPE_MAIN;
    bool isMining = request.lineup() == LINEUP_MINING_A || request.lineup() == LINEUP_MINING_B;
    // Without a main team the player couldn't fight. And others could never attack a point of the mines that an empty
    // team guards.
    if ((isMain || isMining) && isEmpty(request.units()))
        return proto::NOT_YET;
    // The tournament's two teams can only be set together, because no hero may be in both.
    if (request.lineup() == LINEUP_TYPE_MATCH_A || request.lineup() == LINEUP_TYPE_MATCH_B)
        return proto::NOT_FOUND;
    if (isMining && isGuarding(player, request.units(), request.lineup()))
        return proto::ALREADY_DONE;
    // The editor sends its team whenever it closes. If the player hasn't changed anything, nothing is saved: a mode
    // without a team of its own then goes on using the main team. Teams for the mines are always saved, because the
    // main team can't stand in for them.
    if (!isMain && !isMining && isUnchanged(player, request))
        return 0;
    if (!setLineup(player, request.lineup(), request.units(), request.supers(), request.spell()))
        return proto::NOT_FOUND;
    if (isMain) {
        *player.changeInfo().mutable_units() = request.units();
        player.changeInfo().set_team_spell(request.spell());
        *reply.mutable_super_prioritys() = lineupOf(player, LINEUP_TYPE_MAIN).super_prioritys();
    }
    return 0;
}

int setSupers(Player& player, const msg::SetSuperPriorityReq& request, msg::SetSuperPriorityRes&)
{
    if (!isLineupId(request.lineup()))
        return proto::NOT_FOUND;
    auto& lineup = lineupOf(player, request.lineup());
    *lineup.mutable_super_prioritys() = ultimateOrder(lineup.units(), request.supers());
    return 0;
}

msg::LineupRecord fullLineup(Player& player, int64_t entry)
{
    return withSpells(player, fightingLineup(player, entry), entry);
}

int query(Player& player, const msg::QueryLineupReq& request, msg::QueryLineupRes& reply)
{
    *reply.mutable_lineup() = fullLineup(player, request.entry());
    return 0;
}

int queryMore(Player& player, const msg::QueryLineupMoreReq& request, msg::QueryLineupMoreRes& reply)
{
    if (request.entrys_size() > LAST_LINEUP + 1)
        return proto::NOT_FOUND;
    for (int64_t entry : request.entrys())
        *reply.add_lineups() = fullLineup(player, entry);
    return 0;
}

int queryAbility(Player& player, const msg::QueryLineupAbilityReq& request, msg::QueryLineupAbilityRes& reply)
{
    reply.set_ability(powerOf(player, request.units()));
    return 0;
}

/// Raises a team spell by a level. All line-ups share these levels, which are saved with the main one.
int upgradeSpell(Player& player, const msg::TeamSpellUpgradeReq& request, msg::TeamSpellUpgradeRes& reply)
{
    if (request.entry() == 0 || !mayCast(player, request.entry()))
        return proto::LEVEL_TOO_LOW;
    auto& spells = *lineupOf(player, LINEUP_TYPE_MAIN).mutable_team_spells();
    auto spell = std::ranges::find(spells, request.entry(), &msg::TeamSpellLevel::entry);
    int64_t level = spell == spells.end() ? 0 : spell->level();
    if (level >= MOST_TEAM_SPELL_LEVEL)
        return proto::ALREADY_DONE;
    auto step = tables().getSpellTeamUpgradeWithLevel(request.entry(), level);
    if (!step)
        return proto::NOT_FOUND;
    if (!player.pay(pricesIn(step->cost_item(), step->cost_value())))
        return proto::NOT_ENOUGH;
    auto& raised = spell == spells.end() ? *spells.Add() : *spell;
    raised.set_entry(request.entry());
    raised.set_level(level + 1);
    updateStrength(player);
    reply.set_entry(request.entry());
    reply.set_level(level + 1);
    // The client shows the new power of the line-up in which the player has raised the spell.
    reply.set_ability(powerOf(player, fightingLineup(player, request.lineup()).units()));
    return 0;
}

/// Describes a player's line-up, with the place in the arena and the heroes as they are now.
void fillLineupInfo(Player& player, msg::Info& line)
{
    line.set_server_idx(player.info().district());
    line.set_name(player.info().nickname());
    line.set_rank(player.state.get<msg::ArenaEnterRes>().player().rank());
    for (int64_t entry : lineupOf(player, LINEUP_TYPE_MAIN).units()) {
        auto hero = entry ? player.hero(entry) : nullptr;
        if (!hero)
            continue;
        auto& shown = *line.mutable_lineup()->add_hero();
        shown.set_entry(entry);
        shown.set_quality(hero->quality());
        shown.set_star(hero->star());
        shown.set_level(hero->level());
    }
}

/// The heroes that most of these players have in their main line-up, the most frequent first.
std::vector<int64_t> mostUsedHeroes(const std::vector<std::shared_ptr<Player>>& players)
{
    constexpr size_t MAXIMUM = 6;
    std::map<int64_t, int> uses;
    for (auto& player : players)
        for (int64_t entry : lineupOf(*player, LINEUP_TYPE_MAIN).units())
            if (entry)
                uses[entry]++;
    std::vector<std::pair<int, int64_t>> byUses;
    for (auto [hero, times] : uses)
        byUses.emplace_back(times, hero);
    std::ranges::sort(byUses, std::greater());
    std::vector<int64_t> heroes;
    for (size_t i = 0; i < std::min(byUses.size(), MAXIMUM); i++)
        heroes.push_back(byUses[i].second);
    return heroes;
}

/// The bots and best players whose main line-up has that team spell, the strongest first.
std::vector<std::shared_ptr<Player>> strongestWith(int64_t spell, Player& player)
{
    if (!spell)
        return {}; // without a spell there is nothing to recommend
    auto others = player.server.bots.all();
    for (auto [id, power] : highestValues(player.server, POWER, SHOWN_IN_RANKING)) // only of players, not of bots
        if (auto other = player.server.player(id); other && other.get() != &player)
            others.push_back(other);
    std::erase_if(others, [&](auto& other) { return lineupOf(*other, LINEUP_TYPE_MAIN).team_spell() != spell; });
    std::ranges::stable_sort(others, std::greater(), [](auto& other) { return other->info().ability(); });
    return others;
}

/// Recommends some of the strongest line-ups with that team spell, different ones each time and none of much weaker
/// players, and the heroes that are used most with the spell.
int recommend(Player& player, const msg::QueryRecommendLineupReq& request, msg::QueryRecommendLineupRes& reply)
{
    constexpr size_t SHOWN = 3, CANDIDATES = 12;
    auto others = strongestWith(request.team_spell(), player);
    for (int64_t hero : mostUsedHeroes(others))
        reply.add_heroes(hero);
    std::erase_if(others, [half = player.info().ability() / 2](auto& other) { return other->info().ability() < half; });
    others.resize(std::min(others.size(), CANDIDATES));
    auto& random = player.server.botRandom; // not `server.random`: this mustn't change what the player draws next
    while (others.size() > SHOWN)
        others.erase(others.begin() + random.between(0, static_cast<int64_t>(others.size()) - 1));
    for (auto& other : others)
        fillLineupInfo(*other, *reply.add_list());
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::QueryRecommendLineupReq>(recommend);
    on<msg::SetLineupReq>(set);
    on<msg::SetSuperPriorityReq>(setSupers);
    on<msg::QueryLineupReq>(query);
    on<msg::QueryLineupMoreReq>(queryMore);
    on<msg::QueryLineupAbilityReq>(queryAbility);
});
Feature teamSpells(FUNCTION_TEAM_SPELLS, [] { on<msg::TeamSpellUpgradeReq>(upgradeSpell); });

}

msg::LineupRecord& lineupOf(Player& player, int64_t entry)
{
    auto& lineups = *player.state.change<msg::QueryLineupMoreRes>().mutable_lineups();
    for (auto& lineup : lineups)
        if (lineup.entry() == entry)
            return lineup;
    auto& lineup = *lineups.Add();
    lineup.set_entry(entry);
    lineup.mutable_units()->Resize(SLOTS, 0);
    return lineup;
}

msg::LineupRecord withSpells(Player& player, msg::LineupRecord lineup, int64_t entry)
{
    lineup.set_entry(entry); // the main line-up, which stands in for one that wasn't saved, has another id
    auto& spells = *lineup.mutable_team_spells();
    spells = lineupOf(player, LINEUP_TYPE_MAIN).team_spells();
    for (auto& pair : tables().getVariable("PLAYER_TEAM_SPELL").pairs()) // of a spell and the level that unlocks it
        if (auto spell = static_cast<int64_t>(pair[0]);
            std::ranges::find(spells, spell, &msg::TeamSpellLevel::entry) == spells.end())
            spells.Add()->set_entry(spell);
    return lineup;
}

bool setLineup(Player& player, int64_t entry, const Heroes& units, const Heroes& supers, int64_t spell)
{
    if (!isLineupId(entry) || !isLineup(player, units) || !mayCast(player, spell))
        return false;
    auto& lineup = lineupOf(player, entry);
    *lineup.mutable_units() = units;
    lineup.set_team_spell(spell);
    *lineup.mutable_super_prioritys() = ultimateOrder(units, supers);
    return true;
}

const msg::LineupRecord& savedLineup(Player& player, int64_t entry)
{
    static const auto none = [] {
        msg::LineupRecord empty;
        empty.mutable_units()->Resize(SLOTS, 0);
        return empty;
    }();
    auto& saved = player.state.get<msg::QueryLineupMoreRes>().lineups();
    auto own = std::ranges::find(saved, entry, &msg::LineupRecord::entry);
    return own == saved.end() ? none : *own;
}

const msg::LineupRecord& fightingLineup(Player& player, int64_t entry)
{
    auto& own = savedLineup(player, entry);
    // A mode's second team stays empty, since the heroes of the main line-up may already be in the first.
    bool isSecondTeam = entry == LINEUP_TYPE_MATCH_B || entry == LINEUP_MINING_B;
    return isEmpty(own.units()) && !isSecondTeam ? savedLineup(player, LINEUP_TYPE_MAIN) : own;
}

}
