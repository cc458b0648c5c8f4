#include "app/rules/pagoda.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/models/logic/constants.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/dev.pb.h"
#include "message/pagoda.pb.h"
#include "save/pagoda.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/developer.h"
#include "server/fights.h"
#include "server/multipliers.h"
#include "server/pagoda_older.h"
#include "server/rankings.h"
#include "server/runs.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/towers.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"

// The tower of a thousand lamps: chapters of floors, each with a fight, buffs to buy or a box.

namespace server {

namespace {

using namespace paradise;

auto& ownPagoda(Player& player)
{
    return player.state.change<msg::PagodaEnterRes>();
}
auto& ownClimb(Player& player)
{
    return *ownPagoda(player).mutable_arg();
}
auto& ownState(Player& player)
{
    return player.state.change<save::Pagoda>();
}

/// The player's record of a chapter; null if the chapter isn't open yet. The first one is open from the beginning, so
/// its record is made here.
msg::PagodaChapter* chapterOf(Player& player, int64_t entry)
{
    auto& chapters = *ownPagoda(player).mutable_chapters();
    if (chapters.empty()) {
        chapters.Add()->set_entry(1);
        chapters[0].set_can_get(SHUT); // the box at its top
    }
    auto found = std::ranges::find(chapters, entry, &msg::PagodaChapter::entry);
    return found == chapters.end() ? nullptr : &*found;
}

const table::PagodaFloorInfo* floorOf(Player& player)
{
    return tables().getPagodaFloorInfo(ownPagoda(player).floor_entry());
}
/// The player's floor, if it is of one of these kinds and still to be done.
const table::PagodaFloorInfo* floorOf(Player& player, std::initializer_list<int64_t> kinds)
{
    auto floor = ownPagoda(player).status() == INSIDE ? floorOf(player) : nullptr;
    return floor && vz::contains(kinds, floor->catalog()) ? floor : nullptr;
}

/// Whether the player is so much stronger that the fight needn't be fought.
bool canSkipFight(Player& player, const table::PagodaFloorInfo& floor)
{
    constexpr double POWER_FACTOR = 5;
    auto powers = Setting(floor.ability()).numbers(); // for each difficulty, the highest last
    return !powers.empty() && static_cast<double>(player.info().ability()) >= POWER_FACTOR * powers.back();
}

/// The floor up to which every fight has been won with all stars, or needn't be fought.
int64_t highestSweepableFloor(Player& player, int64_t chapter)
{
    int64_t highest = 0;
    auto& stars = ownState(player).stars();
    for (auto floor : floorsOf(chapter)) {
        if (!isFight(floor->catalog()))
            continue;
        auto won = stars.find(floor->entry());
        bool hasAllStars = won != stars.end() && won->second >= MAX_STARS;
        if (!hasAllStars && !canSkipFight(player, *floor))
            break;
        highest = floor->floor();
    }
    return highest;
}

// --- bargains at the end

/// The steps are pairs of a highest level and a weight. The first one that includes the level counts.
int64_t weightAt(int64_t level, std::string_view steps)
{
    for (auto& step : Setting(steps).pairs())
        if (step.size() > 1 && static_cast<double>(level) <= step[0])
            return static_cast<int64_t>(step[1]);
    return 0;
}

/// The price of a box after a random discount. The row has pairs of what is left to pay, in percent, and a weight.
int64_t drawPrice(Player& player, const table::PagodaBoxInfo& row)
{
    auto discounts = Setting(row.discount()).pairs();
    auto sale = player.server.random.draw(discounts, [](auto& pair) { return pair.at(1); });
    double percent = sale == discounts.end() ? 100 : sale->front();
    return static_cast<int64_t>(static_cast<double>(row.price()) * percent / 100);
}

msg::PagodaSuperBox makeBox(Player& player, const table::PagodaBoxInfo& row)
{
    auto& own = ownState(player);
    own.set_super_boxes(own.super_boxes() + 1);
    msg::PagodaSuperBox box;
    box.set_id(own.super_boxes()); // no two boxes ever have the same
    *box.mutable_award() = makePrize(row.item_entry(), row.item_amount(), row.catalog());
    box.set_full_price(row.price());
    box.set_price(drawPrice(player, row));
    return box;
}

/// Offers some boxes to buy at the end of a climb. They can be bought later, too.
void offerBoxes(Player& player)
{
    constexpr int OFFERS = 4;
    auto& boxes = *ownPagoda(player).mutable_boxes();
    boxes.Clear();
    std::vector<const table::PagodaBoxInfo*> rows;
    for (auto& row : tables().getTable<table::PagodaBoxInfo>())
        if (player.level() >= row.need_level())
            rows.push_back(&row);
    while (boxes.size() < OFFERS) {
        auto place =
            player.server.random.draw(rows, [&](auto row) { return weightAt(player.level(), row->level_weight()); });
        if (place == rows.end())
            break;
        *boxes.Add() = makeBox(player, **place);
        rows.erase(place); // nothing twice
    }
    msg::PagodaSuperBoxNotify news;
    *news.mutable_boxes() = boxes;
    player.send(news);
}

int buyBox(Player& player, const msg::PagodaSuperBoxReq& request, msg::PagodaSuperBoxRes&)
{
    auto& boxes = *ownPagoda(player).mutable_boxes();
    auto box = std::ranges::find(boxes, request.id(), &msg::PagodaSuperBox::id);
    if (box == boxes.end())
        return proto::NOT_FOUND;
    if (box->is_buy())
        return proto::ALREADY_DONE;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, box->price()}}))
        return proto::NOT_ENOUGH;
    box->set_is_buy(true);
    player.give(box->award().category(), box->award().refer(), box->award().amount());
    return 0;
}

// --- the way up

/// Moves to a floor on which nothing has been done yet. A fight that was begun on another doesn't count any more.
void moveToFloor(Player& player, int64_t floor)
{
    ownPagoda(player).set_floor_entry(floor);
    auto& own = ownState(player);
    own.clear_enemies();
    own.clear_teams();
    ownClimb(player).clear_offer();
    ownClimb(player).set_openings(0);
    player.state.change<msg::PagodaFightRes>().Clear();
}

/// Ends a climb at the top of a chapter.
void reachTop(Player& player, const table::PagodaFloorInfo& top)
{
    auto chapter = chapterOf(player, top.chapter());
    bool isFirst = chapter && chapter->can_get() == SHUT; // its box opens only once
    ownPagoda(player).set_status(isFirst ? FIRST_TOP : TOP);
    if (isFirst) {
        chapter->set_can_get(READY);
        if (auto row = tables().row<table::PagodaChapterInfo>(top.chapter())) {
            auto chapterName = std::to_string(row->name()); // the number of a text, which clients replace by the text
            announce(player.server, NOTICE_PAGODA_FIGHT, {player.info().nickname(), chapterName});
        }
    }
    offerBoxes(player);
}

/// Only heroes who miss some life are listed.
void removeHealed(google::protobuf::RepeatedPtrField<msg::PagodaWound>& wounds)
{
    wounds.erase(std::remove_if(wounds.begin(), wounds.end(), [](auto& wound) { return wound.life() >= 100; }),
                 wounds.end());
}

/// Heals all heroes a little between two floors.
void healBetweenFloors(Player& player)
{
    auto& wounds = *ownClimb(player).mutable_wounds();
    for (auto& wound : wounds)
        wound.set_life(wound.life() + setting("PAGODA_REST"));
    removeHealed(wounds);
}

/// Counts a floor that the player has done, whether fought or skipped.
void finishFloor(Player& player, const table::PagodaFloorInfo& floor)
{
    ownState(player).set_best(std::max(ownState(player).best(), floor.entry()));
    count(player, TASK_PAGODA);
    healBetweenFloors(player);
}

void moveUp(Player& player, const table::PagodaFloorInfo& floor)
{
    finishFloor(player, floor);
    auto next = tables().getPagodaFloorInfo(floor.entry() + 1);
    if (!next || next->chapter() != floor.chapter())
        return reachTop(player, floor);
    moveToFloor(player, next->entry());
    ownPagoda(player).set_status(INSIDE);
}

int complete(Player& player, const msg::PagodaFightEndReq& request, msg::PagodaFightEndRes& reply);

/// Computes how the fight under way ends without its player. False when it can't be computed.
bool endWithoutPlayer(Player& player)
{
    makeAutomatic(*player.state.change<msg::PagodaFightRes>().mutable_fight_arg());
    msg::PagodaFightEndRes reply;
    return complete(player, msg::PagodaFightEndReq(), reply) == 0;
}

/// A player who comes back without the result of a fight has left it, and loses. If the game was closed meanwhile, the
/// heroes have fought on by themselves. There are two exceptions, after which he can begin another: the server was
/// restarted, or he is back within a few seconds, since the connection may have broken before the client got the fight.
/// The latter counts only once.
void endAbandonedFight(Player& player)
{
    constexpr int64_t GRACE_PERIOD = 5; // seconds
    auto& begun = player.state.change<msg::PagodaFightRes>();
    if (!begun.has_fight_arg() || ownState(player).may_choose_again())
        return;
    if (player.server.now() - ownState(player).fight_begun() < GRACE_PERIOD)
        return ownState(player).set_may_choose_again(true);
    // Whether the server was restarted since. Not told by times: the clock may have been wrong.
    bool wasServerRestarted = beginningOfRun(player.server.state) != ownState(player).fight_run();
    if (!wasServerRestarted && wasInterrupted(player, FIGHT_TYPE_TEMPLE) && endWithoutPlayer(player))
        return;
    begun.Clear();
    if (ownPagoda(player).status() == INSIDE && !wasServerRestarted)
        ownPagoda(player).set_status(DEFEATED);
}

void openNextChapter(Player& player, int64_t chapter)
{
    if (floorsOf(chapter + 1).empty() || chapterOf(player, chapter + 1))
        return;
    auto& opened = *ownPagoda(player).add_chapters();
    opened.set_entry(chapter + 1);
    opened.set_can_get(SHUT); // the box at its top
}

int enter(Player& player, const msg::PagodaEnterReq&, msg::PagodaEnterRes& reply)
{
    chapterOf(player, 1); // opens it
    endAbandonedFight(player);
    // A chapter may have been added behind the last one, which the player has already climbed: then it opens now. At
    // the end of a climb, `giveUp` opens the next one.
    if (auto& last = *ownPagoda(player).chapters().rbegin();
        ownPagoda(player).status() == OUTSIDE && last.can_get() != SHUT)
        openNextChapter(player, last.entry());
    if (auto floor = ownPagoda(player).status() == OUTSIDE ? nullptr : floorOf(player))
        ownClimb(player).set_can_clean_floor(highestSweepableFloor(player, floor->chapter())); // heroes grow
    reply = ownPagoda(player);
    if (player.server.options().isDevelopment)
        fillOlderTower(player, reply);
    return 0;
}

int choose(Player& player, const msg::PagodaChooseChapterReq& request, msg::PagodaChooseChapterRes& reply)
{
    auto floors = floorsOf(request.chapter_entry());
    auto& info = ownPagoda(player);
    if (floors.empty() || !chapterOf(player, request.chapter_entry()) || info.status() != OUTSIDE)
        return proto::NOT_YET;
    if (info.rest_cnt() <= 0)
        return proto::LIMIT_REACHED;
    info.set_rest_cnt(info.rest_cnt() - 1);
    info.clear_arg(); // the stars, buffs and wounds of the last climb
    moveToFloor(player, floors[0]->entry());
    info.set_status(INSIDE);
    ownClimb(player).set_can_clean_floor(highestSweepableFloor(player, request.chapter_entry()));
    reply.set_floor_entry(info.floor_entry());
    reply.set_status(info.status());
    reply.set_can_clean_floor(ownClimb(player).can_clean_floor());
    return 0;
}

/// Ends the climb. At the top of a chapter, the first time, this opens the next one.
int giveUp(Player& player, const msg::PagodaGiveUpReq&, msg::PagodaGiveUpRes& reply)
{
    auto& info = ownPagoda(player);
    auto floor = floorOf(player);
    if (info.status() == OUTSIDE)
        return proto::NOT_YET;
    if (info.status() == FIRST_TOP && floor)
        openNextChapter(player, floor->chapter());
    constexpr int64_t NO_FLOOR = 0;
    moveToFloor(player, NO_FLOOR);
    info.clear_arg();
    info.set_status(OUTSIDE);
    reply.set_status(OUTSIDE);
    reply.set_rest_cnt(info.rest_cnt());
    return 0;
}

int buyClimbs(Player& player, const msg::PagodaBuyTimesReq& request, msg::PagodaBuyTimesRes& reply)
{
    auto& info = ownPagoda(player);
    if (int error = buyTimes(player, CLIMBS, info.buy_times_cnt(), request.num()))
        return error;
    info.set_buy_times_cnt(info.buy_times_cnt() + request.num());
    info.set_rest_cnt(info.rest_cnt() + request.num());
    reply.set_buy_times_cnt(info.buy_times_cnt());
    reply.set_rest_cnt(info.rest_cnt());
    return 0;
}

/// Gives what is in a chapter's box, once, after the player has reached the top.
int claimFirstBox(Player& player, const msg::PagodaChapterAwardReq& request, msg::PagodaChapterAwardRes& reply)
{
    auto chapter = chapterOf(player, request.chapter_entry());
    auto row = tables().row<table::PagodaChapterInfo>(request.chapter_entry());
    if (!chapter || !row)
        return proto::NOT_FOUND;
    if (chapter->can_get() != READY)
        return chapter->can_get() == CLAIMED ? proto::ALREADY_DONE : proto::NOT_YET;
    chapter->set_can_get(CLAIMED);
    player.give(roll(player.server, row->award(), player.level()));
    reply.set_chapter_entry(request.chapter_entry());
    return 0;
}

// --- fights

constexpr int SCALED_ATTRIBUTES[] = {logic::UNIT_ATTR_ATTACK, logic::UNIT_ATTR_DEFENCE, logic::UNIT_ATTR_MAX_HP};

/// A random factor around 1.
double drawFactor(Server& server, double variation)
{
    constexpr int64_t STEPS = 1000;
    auto most = static_cast<int64_t>(STEPS * variation);
    return 1 + static_cast<double>(server.random.between(-most, most)) / STEPS;
}

/// Lets a hero show that power, but fight with only a part of it.
void setPower(msg::FightUnitArg& unit, double power, double realPart)
{
    double factor = power * realPart / static_cast<double>(std::max<int64_t>(1, unit.ability()));
    for (auto& attribute : *unit.mutable_attrs())
        if (vz::contains(SCALED_ATTRIBUTES, attribute.type()))
            attribute.set_value(attribute.value() * factor);
    unit.set_ability(static_cast<int64_t>(power));
}

/// The strongest hero of a team who doesn't stand for one of the other opponents yet; 0 when all do.
int64_t heroToShow(const msg::FightTeamInfo& team,
                   const google::protobuf::RepeatedPtrField<msg::ParadiseEnemyOption>& others)
{
    int64_t strongest = 0, power = 0;
    for (auto& unit : team.units()) {
        bool isShownAlready = vz::contains(others, unit.refer(), &msg::ParadiseEnemyOption::max_entry);
        if (isShownAlready || unit.ability() <= power)
            continue;
        strongest = unit.refer();
        power = unit.ability();
    }
    return strongest;
}

/// Adds an opponent with somebody else's team, as strong as the floor wants it: [the power that each hero shows, how
/// much it varies, the part of it with which the hero really fights].
void addCopiedOpponent(Player& player, Player& other, const Setting::Numbers& wanted)
{
    double usualPower = wanted.at(0), variation = wanted.at(1), realPart = wanted.at(2);
    auto team = teamOf(other, LINEUP_TYPE_MAIN);
    team.set_source(logic::TEAM_SOURCE_SPECIFY); // made for this fight, no longer the other player's own
    msg::ParadiseEnemyOption shown;
    for (auto& unit : *team.mutable_units()) {
        setPower(unit, usualPower * drawFactor(player.server, variation), realPart);
        shown.set_ability(shown.ability() + unit.ability());
    }
    shown.set_max_entry(heroToShow(team, ownState(player).enemies()));
    *shown.mutable_lineup() = publicTeam(team);
    *ownState(player).add_enemies() = std::move(shown);
    *ownState(player).add_teams() = std::move(team);
}

/// Chooses the opponents on a floor, who then stay the same until one is beaten.
void fillOpponents(Player& player, const table::PagodaFloorInfo& floor)
{
    if (!ownState(player).enemies().empty())
        return;
    auto wanted = Setting(floor.arg()).pairs();
    auto people = player.server.bots.similarPlayers(player, wanted.size());
    for (size_t i = 0; i < std::min(people.size(), wanted.size()); i++)
        addCopiedOpponent(player, *people[i], wanted[i]);
}

int queryEnemies(Player& player, const msg::PagodaQueryEnemyReq&, msg::PagodaQueryEnemyRes& reply)
{
    auto floor = floorOf(player, {FIGHT});
    if (!floor)
        return proto::NOT_FOUND;
    fillOpponents(player, *floor);
    *reply.mutable_enemies() = ownState(player).enemies();
    return 0;
}

void applyBuffs(Player& player, msg::FightArg& fight)
{
    for (auto& buff : ownClimb(player).buffs()) {
        auto& effect = *fight.mutable_attackers(0)->add_effects();
        effect.set_id(spellOfBuff(buff.catalog()));
        effect.set_level(buff.buff_value());
    }
}

/// Heroes begin with the health that earlier fights have left them. The fallen stay away.
void applyWounds(Player& player, msg::FightArg& fight)
{
    auto& attacker = *fight.mutable_attackers(0);
    auto& wounds = ownClimb(player).wounds();
    for (auto& unit : attacker.team_info().units()) {
        auto wound = std::ranges::find(wounds, unit.refer(), &msg::PagodaWound::hero);
        if (wound == wounds.end())
            continue;
        if (wound->life() <= 0) {
            fight.mutable_options(0)->add_except_units(unit.position());
            continue;
        }
        auto& delta = *attacker.add_deltas();
        delta.set_pos(unit.position());
        delta.set_refer(unit.refer());
        auto& life = *delta.add_deltas(); // the fight begins with: full health * scale + value
        life.set_attr(logic::UNIT_ATTR_HP);
        life.set_scale(static_cast<double>(wound->life()) / 100);
        life.set_value(0);
    }
}

/// A fight on this floor at that difficulty: against a boss, or one of the copied opponents. Nothing when there is
/// none.
std::optional<msg::FightArg> fightOn(Player& player, const table::PagodaFloorInfo& floor, int64_t difficulty)
{
    if (floor.catalog() == BOSS) {
        int64_t group = valueFor(difficulty, floor.arg());
        return group ? std::optional(fightAgainst(player, FIGHT_TYPE_TEMPLE, LINEUP_TYPE_MAIN, {group})) : std::nullopt;
    }
    fillOpponents(player, floor);
    auto& teams = ownState(player).teams();
    if (difficulty > teams.size())
        return {};
    auto fight = fightAgainst(player, FIGHT_TYPE_TEMPLE, LINEUP_TYPE_MAIN, {}); // no monsters, but the chosen opponent
    *fight.add_defenders()->mutable_team_info() = teams[static_cast<int>(difficulty) - 1];
    return fight;
}

int fight(Player& player, const msg::PagodaFightReq& request, msg::PagodaFightRes& reply)
{
    constexpr int64_t HARDEST = MAX_STARS; // a difficulty is worth as many stars as its number
    auto floor = floorOf(player, {FIGHT, BOSS});
    if (!floor || request.diff() < 1 || request.diff() > HARDEST)
        return proto::NOT_FOUND;
    auto& begun = player.state.get<msg::PagodaFightRes>();
    if (begun.has_fight_arg() && !ownState(player).may_choose_again()) {
        reply = begun; // a second request brings the same fight
        return 0;
    }
    auto chosen = fightOn(player, *floor, request.diff());
    if (!chosen)
        return proto::NOT_FOUND;
    auto& arg = *reply.mutable_fight_arg() = std::move(*chosen);
    applyBuffs(player, arg);
    applyWounds(player, arg);
    if (arg.options(0).except_units_size() >= arg.attackers(0).team_info().units_size()) // nobody can fight
        return proto::NOT_YET;
    if (begun.has_fight_arg()) // choosing again brings no better luck, and no more time to leave
        *arg.mutable_options(0)->mutable_urandom() = begun.fight_arg().options(0).urandom();
    else
        ownState(player).set_fight_begun(player.server.now());
    ownState(player).set_may_choose_again(false);
    ownState(player).set_fight_run(beginningOfRun(player.server.state));
    return begin(player, request, reply);
}

/// Saves how much life each hero has left, in percent, for the next fights. The fallen get less than 0, by just what
/// heroes heal between two floors: so they are at 0 on the next floor, and miss its fight.
void saveWounds(Player& player, const msg::FightResult& result)
{
    auto& wounds = *ownClimb(player).mutable_wounds();
    for (auto& unit : result.attacker_stats()) {
        auto wound = std::ranges::find(wounds, unit.refer(), &msg::PagodaWound::hero);
        auto& noted = wound == wounds.end() ? *wounds.Add() : *wound;
        noted.set_hero(unit.refer());
        int64_t life = unit.max_hp() > 0 ? unit.hp() * 100 / unit.max_hp() : 0;
        noted.set_life(unit.hp() > 0 ? std::max<int64_t>(1, life) : -setting("PAGODA_REST"));
    }
}

/// Counts the stars of a fight that was won, and gives its prizes. A difficulty is worth as many stars as its number.
Prizes win(Player& player, const table::PagodaFloorInfo& floor, int64_t stars)
{
    ownClimb(player).set_star_rest(ownClimb(player).star_rest() + stars); // they pay for buffs
    auto& best = (*ownState(player).mutable_stars())[floor.entry()];
    auto chapter = chapterOf(player, floor.chapter());
    if (chapter && stars > best) {
        chapter->set_stars(chapter->stars() + stars - best);
        best = stars;
        msg::PagodaChapterNotify news;
        news.set_chapter_entry(chapter->entry());
        news.set_star(chapter->stars());
        player.send(news);
    }
    auto prizes = roll(player.server, dropOfFight(floor, stars), player.level());
    player.give(prizes);
    return prizes;
}

int complete(Player& player, const msg::PagodaFightEndReq& request, msg::PagodaFightEndRes& reply)
{
    return finish<msg::PagodaFightRes>(player, request.result(), reply, [&](bool isWon) -> int {
        auto floor = floorOf(player, {FIGHT, BOSS});
        if (!floor)
            return proto::NOT_YET;
        int64_t stars = player.state.get<msg::PagodaFightReq>().diff();
        if (isWon) {
            saveWounds(player, reply.result());
            *reply.mutable_prizes() = win(player, *floor, stars);
            moveUp(player, *floor);
        } else {
            ownPagoda(player).set_status(DEFEATED);
        }
        reply.set_star_total(isWon ? stars : 0);
        reply.set_status(ownPagoda(player).status());
        reply.set_floor_entry(floor->entry()); // where the fight was, for the result and for who shares it
        return 0;
    });
}

int revive(Player& player, const msg::PagodaReviveReq&, msg::PagodaReviveRes& reply)
{
    auto& own = ownClimb(player);
    if (ownPagoda(player).status() != DEFEATED)
        return proto::NOT_YET;
    int64_t number = own.revive_cnt() + 1;
    auto [money, price] = priceOfRevival(number);
    if (!player.pay({{money, price}}))
        return proto::NOT_ENOUGH;
    own.set_revive_cnt(number);
    own.clear_wounds();
    ownPagoda(player).set_status(INSIDE);
    reply.set_status(INSIDE);
    *reply.mutable_arg() = own;
    return 0;
}

/// After a defeat for good, the player is still offered some boxes. Then `giveUp` leads outside.
int declineRevival(Player& player, const msg::PagodaNotReviveReq&, msg::PagodaNotReviveRes& reply)
{
    if (ownPagoda(player).status() != DEFEATED)
        return proto::NOT_YET;
    ownPagoda(player).set_status(GIVEN_UP);
    offerBoxes(player);
    reply.set_status(GIVEN_UP);
    return 0;
}

// --- boxes

struct BoxesToOpen
{
    int64_t chapter; // decides what is in them
    int64_t boxes;   // one for each floor
    int64_t times;   // how often they are opened in all
};

/// Each box is free once; further openings cost diamonds.
int openBoxes(Player& player, const BoxesToOpen& request, Prizes& prizes)
{
    constexpr int64_t AT_ONCE = 100;
    auto [chapter, boxes, times] = request;
    auto row = tables().row<table::PagodaChapterInfo>(chapter);
    if (!row || boxes <= 0 || times < 1 || times > AT_ONCE)
        return proto::NOT_FOUND;
    int64_t openings = ownClimb(player).openings(), cost = 0;
    for (int64_t n = openings; n < openings + times; n++) {
        int64_t price = priceOfOpening(n, boxes);
        if (n >= boxes && price <= 0) // beyond the price list
            return proto::LIMIT_REACHED;
        cost += price;
    }
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    for (int64_t n = openings; n < openings + times; n++)
        prizes.MergeFrom(roll(player.server, n < boxes ? row->free_box_drop() : row->pay_box_drop(), player.level()));
    multiply(prizes, prizeFactor(player.server, ACTIVITY_PARADISEBOX));
    player.give(prizes);
    ownClimb(player).set_openings(openings + times);
    return 0;
}

int queryBox(Player& player, const msg::PagodaQueryBoxReq&, msg::PagodaQueryBoxRes& reply)
{
    reply.set_box_cnt(ownClimb(player).openings());
    return floorOf(player, {BOX}) ? 0 : proto::NOT_FOUND;
}

int openBox(Player& player, const msg::PagodaBoxReq& request, msg::PagodaBoxRes& reply)
{
    if (request.has_box_open_times() && player.server.options().isDevelopment) // a field of the older tower
        return openOlderBoxes(player, request.box_open_times(), reply);
    auto floor = floorOf(player, {BOX});
    if (!floor)
        return proto::NOT_FOUND;
    int error =
        openBoxes(player, {.chapter = floor->chapter(), .boxes = 1, .times = request.amount()}, *reply.mutable_prize());
    reply.set_box_cnt(ownClimb(player).openings());
    return error;
}

// --- buffs

/// Offers one buff at each price, all of different kinds.
void offerBuffs(Player& player)
{
    auto& offer = *ownClimb(player).mutable_offer();
    offer.Clear();
    std::map<int64_t, std::vector<const table::PagodaBuffInfo*>> byPrice;
    std::set<int64_t> kinds;
    for (auto& row : tables().getTable<table::PagodaBuffInfo>())
        byPrice[row.star()].push_back(&row);
    for (auto& [price, rows] : byPrice) {
        std::erase_if(rows, [&](auto row) { return kinds.contains(row->catalog()); });
        auto buff = player.server.random.draw(rows, &table::PagodaBuffInfo::weight);
        if (buff == rows.end())
            continue;
        kinds.insert((*buff)->catalog());
        offer.Add()->set_entry((*buff)->entry());
    }
}

int queryBuffs(Player& player, const msg::PagodaQueryBuffReq&, msg::PagodaQueryBuffRes& reply)
{
    if (!floorOf(player, {BUFF}))
        return proto::NOT_FOUND;
    if (ownClimb(player).offer().empty())
        offerBuffs(player);
    *reply.mutable_buffs() = ownClimb(player).offer();
    return 0;
}

/// Buys a buff with the stars of this climb.
int buyOffered(Player& player, msg::PagodaFloorBuff& offered)
{
    auto row = tables().row<table::PagodaBuffInfo>(offered.entry());
    auto& own = ownClimb(player);
    if (!row)
        return proto::NOT_FOUND;
    if (offered.is_buy())
        return proto::ALREADY_DONE;
    if (own.star_rest() < row->star())
        return proto::NOT_ENOUGH;
    own.set_star_rest(own.star_rest() - row->star());
    offered.set_is_buy(true);
    auto& buffs = *own.mutable_buffs();
    auto same = std::ranges::find(buffs, row->catalog(), &msg::PagodaClimbBuff::catalog);
    auto& buff = same == buffs.end() ? *buffs.Add() : *same;
    buff.set_catalog(row->catalog());
    buff.set_buff_value(buff.buff_value() + row->level());
    return 0;
}

int buyBuff(Player& player, const msg::PagodaBuffReq& request, msg::PagodaBuffRes& reply)
{
    auto& offer = *ownClimb(player).mutable_offer();
    // After a sweep, or on a floor with buffs.
    bool isOffered = ownPagoda(player).status() == BUFFS || floorOf(player, {BUFF});
    if (!isOffered || request.index() < 1 || request.index() > offer.size())
        return proto::NOT_FOUND;
    int error = buyOffered(player, offer[static_cast<int>(request.index()) - 1]);
    *reply.mutable_arg() = ownClimb(player);
    return error;
}

/// Leaves a floor with buffs or a box.
int leaveFloor(Player& player, const msg::PagodaQuitEventReq&, msg::PagodaQuitEventRes& reply)
{
    auto floor = floorOf(player, {BUFF, BOX});
    if (!floor)
        return proto::NOT_YET;
    moveUp(player, *floor);
    reply.set_status(ownPagoda(player).status());
    reply.set_floor_entry(ownPagoda(player).floor_entry());
    reply.set_rest_cnt(ownPagoda(player).rest_cnt());
    *reply.mutable_arg() = ownClimb(player);
    return 0;
}

// --- floors that are skipped

/// After the boxes and buffs of a sweep: the climb goes on from the player's new floor, or ends at the top.
void endSweep(Player& player)
{
    auto floor = floorOf(player);
    auto& own = ownClimb(player);
    own.set_boxes(0);
    own.set_offers(0);
    own.clear_offer();
    own.set_openings(0);
    ownPagoda(player).set_status(INSIDE);
    if (ownState(player).is_at_top() && floor)
        reachTop(player, *floor);
    ownState(player).set_is_at_top(false);
}

/// After the boxes of a sweep come its buffs: an offer for each floor with buffs that was skipped. `offers` counts
/// those that are left.
void continueSweep(Player& player)
{
    if (ownClimb(player).offers() <= 0)
        return endSweep(player);
    offerBuffs(player);
    ownPagoda(player).set_status(BUFFS);
}

/// Skips a floor. Its fight is won with all stars; its box or buffs are counted, to come at the end of the sweep.
void sweepFloor(Player& player, const table::PagodaFloorInfo& floor, Prizes& prizes)
{
    auto& own = ownClimb(player);
    if (isFight(floor.catalog()))
        prizes.MergeFrom(win(player, floor, MAX_STARS));
    else if (floor.catalog() == BOX)
        own.set_boxes(own.boxes() + 1);
    else if (floor.catalog() == BUFF)
        own.set_offers(own.offers() + 1);
    finishFloor(player, floor);
}

/// Skips the floors from here to the highest one up to which every fight has been won with all stars, or needn't be
/// fought. The prizes are the same as for fighting.
int sweep(Player& player, const msg::PagodaCleanReq&, msg::PagodaCleanRes& reply)
{
    auto here = floorOf(player, {FIGHT, BOSS});
    int64_t last = here ? highestSweepableFloor(player, here->chapter()) : 0;
    if (!here || here->floor() > last)
        return proto::NOT_YET;
    auto floors = floorsOf(here->chapter());
    for (auto floor : floors)
        if (floor->floor() >= here->floor() && floor->floor() <= last)
            sweepFloor(player, *floor, *reply.mutable_prize());
    // On to the first floor that isn't skipped, or to the top.
    auto next = std::ranges::find_if(floors, [last](auto floor) { return floor->floor() > last; });
    ownState(player).set_is_at_top(next == floors.end());
    moveToFloor(player, (next == floors.end() ? floors.back() : *next)->entry());
    if (ownClimb(player).boxes() > 0)
        ownPagoda(player).set_status(BOXES);
    else
        continueSweep(player);
    reply.set_floor_entry(ownPagoda(player).floor_entry());
    reply.set_status(ownPagoda(player).status());
    *reply.mutable_arg() = ownClimb(player);
    return 0;
}

int openSweptBoxes(Player& player, const msg::PagodaMultiBoxReq& request, msg::PagodaMultiBoxRes& reply)
{
    auto floor = ownPagoda(player).status() == BOXES ? floorOf(player) : nullptr;
    if (!floor)
        return proto::NOT_YET;
    int error =
        openBoxes(player, {.chapter = floor->chapter(), .boxes = ownClimb(player).boxes(), .times = request.amount()},
                  *reply.mutable_prize());
    *reply.mutable_arg() = ownClimb(player);
    return error;
}

/// Goes on from the boxes of a sweep to its buffs. Free boxes that are left are opened first.
int goToBuffs(Player& player, const msg::PagodaNextStepReq&, msg::PagodaNextStepRes& reply)
{
    auto floor = ownPagoda(player).status() == BOXES ? floorOf(player) : nullptr;
    if (!floor)
        return proto::NOT_YET;
    if (int64_t left = ownClimb(player).boxes() - ownClimb(player).openings(); left > 0)
        openBoxes(player, {.chapter = floor->chapter(), .boxes = ownClimb(player).boxes(), .times = left},
                  *reply.mutable_prize());
    continueSweep(player);
    reply.set_status(ownPagoda(player).status());
    *reply.mutable_arg() = ownClimb(player);
    return 0;
}

/// Leaves the buffs of one floor for those of the next.
int nextOffer(Player& player, const msg::PagodaNextBuffReq&, msg::PagodaNextBuffRes& reply)
{
    if (ownPagoda(player).status() != BUFFS)
        return proto::NOT_YET;
    ownClimb(player).set_offers(ownClimb(player).offers() - 1);
    continueSweep(player);
    reply.set_status(ownPagoda(player).status());
    *reply.mutable_arg() = ownClimb(player);
    return 0;
}

/// Buys the best of each offer that there are stars for.
int buyAllBuffs(Player& player, const msg::PagodaAutoBuffReq&, msg::PagodaAutoBuffRes& reply)
{
    if (ownPagoda(player).status() != BUFFS)
        return proto::NOT_YET;
    while (ownPagoda(player).status() == BUFFS) {
        auto& offer = *ownClimb(player).mutable_offer();
        for (int i = offer.size(); i-- > 0;) // the dearest is the last
            if (buyOffered(player, offer[i]) == 0)
                break;
        ownClimb(player).set_offers(ownClimb(player).offers() - 1);
        continueSweep(player);
    }
    reply.set_status(ownPagoda(player).status());
    *reply.mutable_arg() = ownClimb(player);
    return 0;
}

// --- the ranking

/// Floors and stars in one number, since both decide.
constexpr int64_t FLOOR = 10000;

/// A bot's place follows from its power: each floor with the most stars that it could win there.
int64_t simulatedClimb(Player& who)
{
    static const auto floors = [] {
        std::vector<std::vector<double>> floors; // the power that each takes, by stars
        for (auto& floor : tables().getTable<table::PagodaFloorInfo>())
            floors.push_back(Setting(floor.ability()).numbers());
        return floors;
    }();
    if (!hasLevelFor(who, FUNCTION_PAGODA))
        return 0;
    auto power = static_cast<double>(who.info().ability());
    int64_t highest = 0, stars = 0;
    for (auto& powers : floors) {
        int64_t won = std::ranges::count_if(powers, [&](double needed) { return power >= needed; });
        bool hasFight = !powers.empty();
        if (hasFight && !won)
            break;
        highest++;
        stars += won;
    }
    return highest * FLOOR + stars;
}

const Measure climbed("pagoda", [](Player& who, int64_t) {
    if (isBot(who))
        return simulatedClimb(who);
    int64_t stars = 0;
    for (auto& chapter : who.state.get<msg::PagodaEnterRes>().chapters())
        stars += chapter.stars();
    return who.state.get<save::Pagoda>().best() * FLOOR + stars;
});

int queryRanking(Player& player, const msg::PagodaLadderReq&, msg::PagodaLadderRes& reply)
{
    // In the player's own row the level is missing, because the client knows it.
    auto ownColumns = [](const Place& place) { return items(place.value / FLOOR, place.value % FLOOR); };
    auto columns = [](const Place& place) {
        return items(place.value / FLOOR, place.value % FLOOR, place.who->info().level());
    };
    fill(*reply.mutable_ladder(), player, climbed, columns, ownColumns);
    return 0;
}

// --- days

/// A climb that has begun goes on.
void beginDay(Player& player)
{
    ownPagoda(player).set_rest_cnt(setting("PAGODA_TIMES"));
    ownPagoda(player).set_buy_times_cnt(0);
}

void updateRedDots(Player& player)
{
    auto& info = player.state.get<msg::PagodaEnterRes>();
    bool waits = std::ranges::any_of(info.chapters(), [](auto& chapter) { return chapter.can_get() == READY; });
    setRedDot(player.state, proto::RED_PAGODA, waits || info.rest_cnt() > 0);
}

/// Changes the floor in the chapter where the player is, or in the first one.
void changeFloor(Player& player, const msg::DevPagodaReq& request)
{
    auto here = floorOf(player);
    for (auto floor : floorsOf(here ? here->chapter() : 1))
        if (floor->floor() == request.floor()) {
            moveToFloor(player, floor->entry());
            ownPagoda(player).set_status(INSIDE);
        }
}

Feature feature(FUNCTION_PAGODA, [] {
    registerTimeFields<save::Pagoda>({"fight_begun"});
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::PagodaEnterReq>(enter);
    on<msg::PagodaChooseChapterReq>(choose);
    on<msg::PagodaGiveUpReq>(giveUp);
    on<msg::PagodaBuyTimesReq>(buyClimbs);
    on<msg::PagodaChapterAwardReq>(claimFirstBox);
    on<msg::PagodaSuperBoxReq>(buyBox);
    on<msg::PagodaQueryEnemyReq>(queryEnemies);
    on<msg::PagodaFightReq>(fight);
    on<msg::PagodaFightEndReq>(complete);
    on<msg::PagodaReviveReq>(revive);
    on<msg::PagodaNotReviveReq>(declineRevival);
    on<msg::PagodaQueryBoxReq>(queryBox);
    on<msg::PagodaBoxReq>(openBox);
    on<msg::PagodaQueryBuffReq>(queryBuffs);
    on<msg::PagodaBuffReq>(buyBuff);
    on<msg::PagodaQuitEventReq>(leaveFloor);
    on<msg::PagodaCleanReq>(sweep);
    on<msg::PagodaMultiBoxReq>(openSweptBoxes);
    on<msg::PagodaNextStepReq>(goToBuffs);
    on<msg::PagodaNextBuffReq>(nextOffer);
    on<msg::PagodaAutoBuffReq>(buyAllBuffs);
    on<msg::PagodaLadderReq>(queryRanking);
    command<msg::DevPagodaReq, msg::DevPagodaRes>(changeFloor);
});

}

}
