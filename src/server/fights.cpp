#include "server/fights.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/rules/equipment.h"
#include "app/rules/protocol.h"
#include "app/rules/stars.h"
#include "app/rules/tutorialcommands.h"
#include "message/battle.pb.h"
#include "save/dice.pb.h"
#include "save/duels.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fillPlayerInfo.h"
#include "server/growth.h"
#include "server/keepNewest.h"
#include "server/lineup.h"
#include "server/practice.h"
#include "server/refusals.h"
#include "server/spirit.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include "table/stages.pb.h"
#include "table/talents.pb.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace server {

// --- what a fight is built from

namespace {

constexpr int ULTIMATE_WEIGHT = 100; // every hero of a player is as likely to use the ultimate
constexpr int RANDOM_VALUES = 64;

void addSpell(msg::FightUnitArg& unit, int64_t spell, double level)
{
    if (!spell)
        return;
    auto& added = *unit.add_spells();
    added.set_id(spell);
    added.set_level(static_cast<int64_t>(level));
}

/// Only the last skill that the hero's training has brought, because it includes those before it.
void addTalent(msg::FightUnitArg& unit, const msg::HeroRecord& hero)
{
    if (auto skill = tables().row<table::TalentSkill>(unit.vocation_id(), hero.quality(),
                                                      hero.talent_info().talent_skill_level()))
        addSpell(unit, skill->skill_id(), static_cast<double>(skill->level()));
}

void addWeaponSpell(msg::FightUnitArg& unit, const msg::HeroRecord& hero)
{
    if (hero.equips().empty() || hero.equips(WEAPON_SLOT).awaken_level() <= 0)
        return;
    auto& weapon = hero.equips(WEAPON_SLOT);
    if (auto row = tables().getWeaponAwakenConfigByEntry(weapon.entry(), weapon.awaken_level()))
        addSpell(unit, row->spell(), static_cast<double>(row->spell_level()));
}

void addArtifactSpells(msg::FightUnitArg& unit, Player& player, const msg::HeroRecord& hero)
{
    for (auto& artifact : player.state.get<msg::QueryMyselfHeroRes>().artifacts())
        if (artifact.hero_entry() == hero.entry())
            if (auto refined = tables().getArtifactRefineByLevel(artifact.entry(), artifact.refine_level()))
                for (int64_t spell : refined->spell())
                    addSpell(unit, spell, 1);
}

/// The spells that the hero has by nature. Their levels come from the hero's grade and from the player's practice.
void addOwnSpells(msg::FightUnitArg& unit, Player& player, const msg::HeroRecord& hero,
                  const logic::HeroUpgradeSpells& granted)
{
    double levels[] = {granted.skill.level, granted.super.level, granted.aux.level};
    for (int i = 0; i < std::min<int>(hero.spells_size(), std::size(levels)); i++)
        addSpell(unit, hero.spells(i), levels[i] + static_cast<double>(learnedLevels(player, hero.entry(), i)));
}

/// All spells of the hero: its own, those that its grade adds, and those of its equipment and training.
void addSpells(msg::FightUnitArg& unit, Player& player, const msg::HeroRecord& hero)
{
    auto quality = tables().getHeroQualityInfo(hero.entry(), hero.quality());
    int64_t key = quality ? quality->sub_entry() : hero.entry(); // in the tables of grades and spells
    auto grade = battleResources().heroUpgrade(key, hero.grade());
    static const logic::HeroUpgradeSpells none;
    auto& granted = grade ? *grade : none;
    addOwnSpells(unit, player, hero, granted);
    for (auto& spell : granted.spells)
        addSpell(unit, spell.entry, spell.level);

    auto spells = tables().getHeroSpellInfo(key);
    int64_t usualTransformation = spells ? spells->tran_spell() : 0;
    // The spell with which the hero transforms itself. The grade can bring another one than usual.
    unit.set_tran(granted.tran_spell.entry ? granted.tran_spell.entry : usualTransformation);
    addWeaponSpell(unit, hero);
    addTalent(unit, hero);
    addArtifactSpells(unit, player, hero);
}

void addAttributes(msg::FightUnitArg& unit, const msg::HeroRecord& hero)
{
    auto& values = hero.fight_attr().attr_value(); // only of the attributes that the hero has
    int next = 0;
    for (int id = 1; id <= MAX_ATTRIBUTE_ID && next < values.size(); id++)
        if (hasAttribute(hero, id)) {
            auto& attribute = *unit.add_attrs();
            attribute.set_type(id);
            attribute.set_value(values[next++]);
        }
}

/// The spell of the spirit that accompanies the hero, if there is one.
void addSpiritSpell(msg::FightUnitArg& unit, Player& player, const msg::HeroRecord& hero)
{
    auto spirit = spiritOf(player, hero.entry());
    if (auto row = spirit ? tables().getSpiritInfoById(spirit->entry()) : nullptr)
        addSpell(unit, row->base_skill_entry(), static_cast<double>(row->base_skill_level()));
}

void addHero(msg::FightTeamInfo& team, Player& player, const msg::HeroRecord& hero, int position)
{
    auto row = tables().getHeroInfoByEntry(hero.entry());
    if (!row)
        return;
    auto& unit = *team.add_units();
    unit.set_refer(hero.entry());
    unit.set_name(row->name());
    unit.set_clas(row->class_());
    unit.set_vocation_id(row->vocation_id());
    unit.set_gender(row->gender());
    unit.set_level(hero.level());
    unit.set_star(hero.star());
    unit.set_star_level(hero.star_level());
    unit.set_quality(hero.quality());
    unit.set_grade(hero.grade());
    unit.set_ability(hero.ability());
    unit.set_position(position);
    unit.set_strike(hero.normal_attack_spell());
    unit.set_aureole(hero.aureole());
    unit.set_spell1_rate(ULTIMATE_WEIGHT);
    addSpells(unit, player, hero);
    addSpiritSpell(unit, player, hero);
    addAttributes(unit, hero);
}

/// All line-ups share the levels of the team spells, which are saved with the main one. A spell that was never raised
/// has level 0.
int64_t levelOfTeamSpell(Player& player, int64_t teamSpell)
{
    auto& raised = savedLineup(player, LINEUP_TYPE_MAIN).team_spells();
    auto spell = std::ranges::find(raised, teamSpell, &msg::TeamSpellLevel::entry);
    return spell == raised.end() ? 0 : spell->level();
}

/// Each level of a team spell casts a spell of its own.
void addTeamSpell(msg::FightTeamInfo& team, Player& player, int64_t teamSpell)
{
    constexpr int SPELL_PLACE = 1; // `bind_spell` begins with an empty place
    auto step = tables().getSpellTeamUpgradeWithLevel(teamSpell, levelOfTeamSpell(player, teamSpell));
    if (step && step->bind_spell_size() > SPELL_PLACE)
        team.add_spells()->set_id(step->bind_spell(SPELL_PLACE));
}

/// The spells of the crystals in the dragon's holes, in the order of the holes.
void addDragonSpells(msg::FightTeamInfo& team, Player& player)
{
    std::map<int64_t, const table::DragonCrystalStarUp*> holes;
    for (auto& crystal : player.state.get<msg::QueryMyselfHeroRes>().dragon_crystal())
        if (crystal.position())
            holes[crystal.position()] =
                tables().getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    for (auto [hole, star] : holes)
        for (int i = 0; star && i < star->skill_size(); i++)
            if (star->skill(i))
                team.add_spells()->set_id(star->skill(i));
}

}

msg::FightTeamInfo teamOf(Player& player, int64_t entry)
{
    auto& lineup = fightingLineup(player, entry);
    msg::FightTeamInfo team;
    team.set_source(logic::TEAM_SOURCE_PLAYER);
    fillPlayerInfo(team, player.info());
    team.set_district(player.info().district());
    team.set_refer(player.info().id());
    team.set_lineup(entry);
    for (int i = 0; i < lineup.units_size(); i++)
        if (auto hero = lineup.units(i) ? player.hero(lineup.units(i)) : nullptr)
            addHero(team, player, *hero, i + 1); // positions in a fight count from 1

    *team.mutable_super_pris() = lineup.super_prioritys(); // the order in which the heroes use their ultimates
    if (lineup.team_spell())
        addTeamSpell(team, player, lineup.team_spell());
    addDragonSpells(team, player);
    return team;
}

/// How the engine runs the fight, and all random numbers that it uses: so each computer gets the same fight.
static void addOption(msg::FightArg& fight, int mode, int environment, vz::Random& random)
{
    auto& option = *fight.add_options();
    option.set_fight_type(fight.fight_type());
    option.set_mode(mode);
    option.set_max_star(MAX_STARS);
    option.set_fight_env(environment);
    option.set_revision(tableFiles().revision());
    for (int i = 0; i < RANDOM_VALUES; i++)
        option.add_urandom(random.between(0, 9999));
}

msg::ClientSimpleLineup publicTeam(const msg::FightTeamInfo& team)
{
    msg::ClientSimpleLineup seen;
    for (auto& unit : team.units()) {
        auto& hero = *seen.add_hero();
        hero.set_entry(unit.refer());
        hero.set_quality(unit.quality());
        hero.set_star(unit.star());
        hero.set_level(unit.level());
        hero.set_ability(unit.ability());
        hero.set_position(unit.position() - 1); // counted from 0 here, from 1 in fights
    }
    return seen;
}

double estimatedDamage(Player& player)
{
    constexpr double STRIKES = 30; // of each hero
    double attack = 0;
    auto team = teamOf(player, LINEUP_TYPE_MAIN);
    for (auto& unit : team.units())
        for (auto& attribute : unit.attrs())
            if (attribute.type() == logic::UNIT_ATTR_ATTACK)
                attack += attribute.value();
    return attack * STRIKES;
}

msg::FightArg fightAgainst(Player& player, int64_t type, int64_t lineup, const std::vector<int64_t>& groups)
{
    msg::FightArg fight;
    fight.set_fight_type(type);
    *fight.add_attackers()->mutable_team_info() = teamOf(player, lineup);
    for (int64_t group : groups) {
        auto& team = *fight.add_defenders()->mutable_team_info();
        team.set_source(logic::TEAM_SOURCE_NPC_GROUP);
        team.set_refer(group);
    }
    addOption(fight, logic::MODE_GLOBAL_MANUAL, logic::FIGHT_ENV_PVE, player.server.random);
    return fight;
}

msg::FightArg autoFight(Player& player, int64_t type, const std::vector<int64_t>& groups)
{
    auto fight = fightAgainst(player, type, LINEUP_TYPE_MAIN, groups);
    fight.mutable_options(0)->set_mode(logic::MODE_GLOBAL_AUTO);
    // The team fights as it is here, whatever the player changes before the client shows the fight.
    fight.mutable_attackers(0)->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    return fight;
}

msg::FightArg fightBetween(Player& player, int64_t type, int64_t lineup, Player& other, int64_t otherLineup)
{
    return fightBetween(type, teamOf(player, lineup), teamOf(other, otherLineup), player.server.random);
}

msg::FightArg fightBetween(int64_t type, const msg::FightTeamInfo& attacker, const msg::FightTeamInfo& defender,
                           vz::Random& random)
{
    msg::FightArg fight;
    fight.set_fight_type(type);
    *fight.add_attackers()->mutable_team_info() = attacker;
    *fight.add_defenders()->mutable_team_info() = defender;
    for (auto team : {fight.mutable_attackers(0)->mutable_team_info(), fight.mutable_defenders(0)->mutable_team_info()})
        // The teams fight as they are here, whatever the players change before the client shows the fight.
        team->set_source(logic::TEAM_SOURCE_SPECIFY);
    addOption(fight, logic::MODE_GLOBAL_AUTO, logic::FIGHT_ENV_PVP, random);
    return fight;
}

void reuseSeedIfBegunBefore(Player& player, msg::FightArg& fight)
{
    auto& dice = *player.state.change<save::FightDice>(fight.fight_type()).mutable_urandom();
    auto& option = *fight.mutable_options(0);
    if (dice.empty())
        dice = option.urandom();
    *option.mutable_urandom() = dice;
}

void keepTeam(Player& player, const msg::FightArg& fight)
{
    auto& dice = player.state.change<save::FightDice>(fight.fight_type());
    *dice.mutable_team() = fight.attackers(0).team_info();
    dice.set_was_interrupted(false);
}

bool wasInterrupted(Player& player, int64_t type)
{
    return player.state.get<save::FightDice>(type).was_interrupted();
}

void makeAutomatic(msg::FightArg& fight)
{
    for (auto& option : *fight.mutable_options())
        option.set_mode(logic::MODE_GLOBAL_AUTO);
}

void endFight(Player& player, int64_t type)
{
    player.state.remove<save::FightDice>(type);
}

namespace {

/// Commands for spells name their team in `mode`, all others in `guid`. Those of the tutorial are for any team.
bool isForTeam(int team, const msg::Op& command)
{
    return isTutorialCommand(command) ||
           (command.flag() == logic::OP_FLAG_SPELL ? command.mode() : command.guid()) == team;
}

/// The engine ignores the tutorial's commands, so they are applied before each tick.
void run(logic::Engine& engine, logic::Battle& battle, const google::protobuf::RepeatedPtrField<msg::Op>& commands)
{
    if (std::ranges::none_of(commands, isTutorialCommand))
        return engine.run(battle);
    do
        replayTutorialCommands(battle, commands);
    while (!engine.tick(battle));
}

/// Removes the commands that aren't for that team. Returns whether there were any.
bool removeOtherCommands(msg::Option& option, int team)
{
    auto& commands = *option.mutable_commands();
    auto others =
        std::remove_if(commands.begin(), commands.end(), [team](auto& command) { return !isForTeam(team, command); });
    bool found = others != commands.end();
    commands.erase(others, commands.end());
    return found;
}

/// Computes the fight against one team of defenders. Only commands for the attacker's team count.
std::optional<msg::FightResult> fightWave(const msg::FightTeamArg& attacker, const msg::FightTeamArg& defender,
                                          msg::Option option)
{
    logic::BattleEnvironment silent(battleResources());
    logic::Engine engine(silent);
    std::string error;
    auto battle = createBattle(engine, attacker, defender, option, error);
    if (!battle) {
        vz::logError("a fight can't be computed: {}", error);
        return {};
    }
    // Only the battle tells which number the attacker's team has, and by then it has taken over all commands. So if
    // some of them were for the other team, the battle is created again without them.
    if (removeOtherCommands(option, battle->team(logic::SIDE_ATTACKER).team_list_idx))
        return fightWave(attacker, defender, std::move(option));
    run(engine, *battle, option.commands());
    auto result = resultOf(*battle);
    *result.mutable_commands() = option.commands(); // they are needed to watch the fight again
    return result;
}

/// Whether this is a fight in the first chapter of the campaign, which has lessons.
bool isTutorialFight(const msg::FightArg& fight)
{
    constexpr int64_t FIRST_CHAPTER = 10000;
    auto stages = tables().getTable<table::StageInfo>();
    return fight.fight_type() == FIGHT_TYPE_LEVEL && std::ranges::any_of(stages, [&](auto& stage) {
               return stage.chapter() == FIRST_CHAPTER && stage.group(0) == fight.defenders(0).team_info().refer();
           });
}

}

/// How the engine runs a wave: with the commands that the player's client has recorded in it.
static msg::Option optionForWave(const msg::FightArg& fight, int wave, const msg::FightResult& claimed)
{
    auto option = fight.options(std::min(wave, fight.options_size() - 1)); // the last one also holds for later waves
    option.set_reporter_mode(true);                                        // the recorded commands decide
    option.set_round(wave + 1);
    option.clear_commands();
    // The lessons of the first chapter have commands that would help too much elsewhere.
    for (auto& command : claimed.commands())
        if (!isTutorialCommand(command) || isTutorialFight(fight))
            *option.add_commands() = command;
    return option;
}

Results recomputeFight(const msg::FightArg& fight, const Results& claimed)
{
    Results results;
    if (fight.attackers().empty() || fight.options().empty())
        return results;
    for (int wave = 0; wave < std::min(fight.defenders_size(), claimed.size()); wave++) {
        auto attacker = fight.attackers(std::min(wave, fight.attackers_size() - 1));
        auto option = optionForWave(fight, wave, claimed[wave]);
        if (wave > 0) { // the heroes go on as the last wave has left them
            auto& before = results[wave - 1];
            *attacker.mutable_deltas() = before.attacker_deltas();
            *option.mutable_except_units() = before.except_units();
            option.set_max_star(before.star());
        }
        auto result = fightWave(attacker, fight.defenders(wave), option);
        if (!result)
            return {};
        if (auto& theirs = claimed[wave].revision(); !theirs.empty() && theirs != result->revision())
            vz::logOnce("a game fights with other tables than this server: the older of both needs an update");
        *results.Add() = std::move(*result);
        if (results[wave].result() != FIGHT_WIN)
            break;
    }
    return results;
}

bool isWon(const msg::FightArg& fight, const Results& results)
{
    return results.size() == fight.defenders_size() && !results.empty() &&
           results[results.size() - 1].result() == FIGHT_WIN;
}

Results computeFight(const msg::FightArg& fight)
{
    Results withoutCommands;
    while (withoutCommands.size() < fight.defenders_size())
        withoutCommands.Add();
    return recomputeFight(fight, withoutCommands);
}

Results computeWithReport(Server& server, const msg::FightArg& fight)
{
    auto results = computeFight(fight);
    keepReport(server, fight, results);
    return results;
}

namespace {

struct ReportList
{
    google::protobuf::RepeatedField<int64_t>& numbers; // of the reports in it, the oldest first
    int limit;                                         // the oldest ones beyond it are deleted
};

/// The list in which the fight's reports are kept. Players can have as many friendly fights, battlefield fights and
/// replays of the tournament as they like. Those only push out each other, so that everybody can still see how they
/// were attacked.
ReportList listOf(const msg::FightArg& fight, save::FightReports& kept)
{
    constexpr int MAX_DUELS = 400, MAX_OTHERS = 100;
    constexpr int64_t CASUAL[] = {FIGHT_TYPE_PK, FIGHT_TYPE_CROSS_SERVER, FIGHT_TYPE_MATCH};
    if (vz::contains(CASUAL, fight.fight_type()))
        return {*kept.mutable_casual(), MAX_OTHERS};
    bool isDuel = !fight.defenders().empty() && fight.defenders(0).team_info().source() != logic::TEAM_SOURCE_NPC_GROUP;
    return isDuel ? ReportList{*kept.mutable_duels(), MAX_DUELS} : ReportList{*kept.mutable_others(), MAX_OTHERS};
}

/// Null when the report is no longer kept.
const save::FightReport* reportOf(Server& server, const std::string& id)
{
    auto number = static_cast<int64_t>(vz::toNumber(id).value_or(0));
    auto& report = server.state.get<save::FightReport>(number);
    return number && report.id() == id ? &report : nullptr;
}

/// Older worlds have all reports in one message.
template<class Reports>
void splitOldMessage(State& state, google::protobuf::RepeatedField<int64_t>& numbers)
{
    if (state.get<Reports>().reports().empty())
        return;
    for (auto& report : *state.change<Reports>().mutable_reports()) {
        numbers.Add(static_cast<int64_t>(vz::toNumber(report.id()).value_or(0)));
        state.change<save::FightReport>(numbers[numbers.size() - 1]).Swap(&report);
    }
    state.change<Reports>().clear_reports();
}

}

void keepReport(Server& server, const msg::FightArg& fight, Results& results)
{
    auto& kept = server.state.change<save::FightReports>();
    splitOldMessage<save::DuelReports>(server.state, *kept.mutable_duels());
    splitOldMessage<save::FightReports>(server.state, *kept.mutable_others());
    auto [numbers, limit] = listOf(fight, kept);
    for (auto& result : results) {
        kept.set_last(kept.last() + 1);
        result.set_reporter_id(std::to_string(kept.last()));
        numbers.Add(kept.last());
        auto& report = server.state.change<save::FightReport>(kept.last());
        report.set_id(result.reporter_id());
        report.set_fight(fight.SerializeAsString());
        report.set_result(result.SerializeAsString());
    }
    for (int i = 0; i < numbers.size() - limit; i++)
        server.state.remove<save::FightReport>(numbers[i]);
    keepNewest(numbers, limit);
}

void changeReport(Server& server, const msg::FightResult& result)
{
    auto number = static_cast<int64_t>(vz::toNumber(result.reporter_id()).value_or(0));
    server.state.change<save::FightReport>(number).set_result(result.SerializeAsString());
}

bool hasReport(Server& server, const std::string& id)
{
    return reportOf(server, id);
}

namespace {

/// All waves have to be there: without the first, the others would go differently.
int showReport(Player& player, const msg::FightReporterReq& request, msg::FightReporterRes& reply)
{
    for (auto& id : request.reporter_ids()) {
        auto report = reportOf(player.server, id);
        if (!report) // older than those that are kept
            return NOT_RECORDED;
        reply.mutable_fight_arg()->ParseFromString(report->fight());
        reply.add_results()->ParseFromString(report->result());
        if (reply.results_size() > reply.fight_arg().defenders_size())
            return proto::NOT_FOUND; // asks for more waves than the fight has, to keep the server busy
    }
    if (reply.results().empty())
        return proto::NOT_FOUND;
    // With the recorded commands of each wave, so that the client fights it again in the same way.
    *reply.mutable_fight_arg() = replayInput(reply.fight_arg(), reply.results());
    return 0;
}

/// The player's own team, for the fight that is about to be shown.
int queryTeam(Player& player, const msg::QueryFightTeamInfoReq& request, msg::QueryFightTeamInfoRes& reply)
{
    auto& begun = player.state.get<save::FightDice>(request.fight_type());
    *reply.mutable_team_info() = begun.has_team() ? begun.team() : teamOf(player, request.lineup());
    return 0;
}

/// Only for fights that the player loses by leaving them.
void noteInterruption(Player& player)
{
    for (int64_t type : {FIGHT_TYPE_TEMPLE, FIGHT_TYPE_TOPFIGHT})
        if (player.state.get<save::FightDice>(type).has_team())
            player.state.change<save::FightDice>(type).set_was_interrupted(true);
}

/// Fights that the engine found worth another look.
void logUnusualFight(Player& player, const msg::FightUploadReq& fight)
{
    vz::logTag("fight", "player {} had one of type {}", player.info().id(), fight.arg().fight_type());
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::SignedIn, noteInterruption);
    on<msg::QueryFightTeamInfoReq>(queryTeam);
    on<msg::FightUploadReq>(logUnusualFight);
    on<msg::FightReporterReq>(showReport);
});

}

}
