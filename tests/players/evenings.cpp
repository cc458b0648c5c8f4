/*
 * Finds out on how many evenings a player used a function, store or trial without getting
 * anywhere. The log of opened doors and the accepted requests decide which places are in use, and
 * refusals, defeats and gains in power are credited to these. endEvening() turns the visits of a
 * day into a count, firstEvenings() exports the counts, and reportFirstEvenings() merges those of
 * several players into a table. The state is shared by the whole process, so it belongs to one
 * player, and watchVisits() has to fill it before doors are noticed.
 */
#include "evenings.h"
#include "../message_types.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/screens/rebirth.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "fights.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/fights.h"
#include "table/towers.pb.h"
#include "vz/Log.h"
#include <iostream>

namespace players {

namespace {

using google::protobuf::Message;

/// A function, a store, or a difficulty of a trial.
struct Place
{
    bool isVisited = false; // this evening
    // Nothing resets it: after the first step, evenings, defeats and refusals stop growing.
    bool hasStepped = false;
    int64_t evenings = 0; // in vain
    int64_t defeats = 0;  // before the first step, like the messages
    std::map<std::string, int64_t> refusals = {};
};

struct Visits
{
    std::map<std::string, std::map<int64_t, Place>> places = {}; // by kind and number, as in the player's catalog
    // Pointers into `places`. They stay valid because a std::map doesn't move its elements when
    // others are added, and none are erased.
    std::vector<Place*> here = {};                               // which the player has used last
    // At the last look. The first look finds `here` still empty, so starting from 0 credits no
    // place with a step.
    int64_t power = 0;
};

Visits& visits()
{
    static Visits visits;
    return visits;
}

/// The store to which the request belongs, or the functions.
std::vector<Place*> placesOf(const Message& request)
{
    auto& places = visits().places;
    std::vector<Place*> found;
    // Stores are tested before isReadOnly(), so a mere look into one counts as a visit. Other
    // requests need a handler unless they are read-only.
    if (auto query = dynamic_cast<const msg::StoreQueryReq*>(&request))
        found.push_back(&places["stores"][query->store_entry()]);
    else if (auto buy = dynamic_cast<const msg::StoreBuyGoodsReq*>(&request))
        found.push_back(&places["stores"][buy->store_entry()]);
    else if (!isReadOnly(request))
        for (int64_t function : server::handlerOf(request)->functions)
            found.push_back(&places["functions"][function]);
    return found;
}

}

/// Who has become stronger has taken a step where he is. Requests without a reply are only noticed by that.
static void noteStrength(int64_t power)
{
    // The stored power follows losses as well: after 1000 and 900, a rise to 950 counts as a step.
    if (power > std::exchange(visits().power, power))
        for (auto place : visits().here)
            place->hasStepped = true;
}

void watchVisits()
{
    // Blank requests suffice for the functions, as these depend on the type alone. A store is
    // known by the number in its request, so it is added when that number is first used.
    for (auto request : allMessages(/*areRequests=*/true))
        if (server::handlerOf(*request))
            placesOf(*request); // creates them all
    vz::forwardLog([](auto tag, auto line) {
        auto top = app.scene ? app.scene->getTopViewName() : "";
        bool isTab = top == STORE_VIEW.name || top == RENASCENCE_VIEW.name; // these ask for what their tabs belong to
        if (tag != "door" || isTab)
            return;
        auto& functions = visits().places["functions"];
        // The line starts with the number of the function; atoll ignores what follows it.
        auto place = functions.find(std::atoll(std::string(line).c_str()));
        if (place == functions.end()) // it only leads to others, or shows something
            return;
        place->second.isVisited = true;
        // Before `here` changes, as power gained up to now belongs to the place that the player is
        // leaving.
        noteStrength(app.role().getTotalAbility());
        visits().here = {&place->second};
    });
}

void recordRefusal(const std::string& message)
{
    // After the first step this adds 0, so a message that is new by then is still listed, with the
    // number 0.
    for (auto place : visits().here)
        place->refusals[message] += !place->hasStepped;
}

void recordStep(server::Player& player, const Message& request, const Message& reply, bool hasChangedItems)
{
    // Again before `here` changes, to credit the places used so far.
    noteStrength(player.info().ability());
    auto& here = visits().here;
    auto used = placesOf(request);
    // Read-only requests without a place leave `here` alone. Another request without one empties
    // it, so that later refusals aren't charged to the place before.
    if (used.empty() && isReadOnly(request))
        return;
    here = used;
    auto result = resultIn(reply);
    bool isLost = result && result->result() != FIGHT_WIN;
    for (auto place : here) {
        place->isVisited = true;
        // Defeats are counted before the step is noted. The start of a fight is no step even if
        // items have changed; a win is one even if they haven't.
        place->defeats += isLost && !place->hasStepped;
        place->hasStepped |= !isLost && !beginsFight(reply) && (result || hasChangedItems);
    }
}

/// Fights on each difficulty that is open, whether or not the player has thought of it.
static void tryTrials(server::Player& player)
{
    constexpr int TRIES = 3;
    for (auto& row : app.configUtils->getTable<table::TrialsInfo>()) {
        if (player.level() < row.unlock_level())
            continue;
        auto& place = visits().places["trials"][row.npc_group()];
        place.isVisited = true;
        // Stops at the first win: two defeats and a win add 2 to `defeats`, three defeats add 3
        // and leave the trial for the next evening.
        for (int i = 0; i < TRIES && !place.hasStepped; i++) {
            auto fight = server::autoFight(player, FIGHT_TYPE_GOLD, {row.npc_group()});
            place.hasStepped = server::isWon(fight, server::computeFight(fight));
            place.defeats += !place.hasStepped;
        }
    }
}

void endEvening(server::Player& player)
{
    // Has to come first, as it marks the open trials as visited for the count below.
    tryTrials(player);
    for (auto& [kind, places] : visits().places)
        for (auto& [number, place] : places)
            place.evenings += std::exchange(place.isVisited, false) && !place.hasStepped;
}

vz::Json firstEvenings()
{
    vz::Json found = vz::Json::object();
    for (auto& [kind, places] : visits().places)
        for (auto& [number, place] : places)
            found[kind][std::to_string(number)] = {{"evenings", place.evenings},
                                                   {"defeats", place.defeats},
                                                   {"refusals", place.refusals},
                                                   {"hasStepped", place.hasStepped}};
    return found;
}

namespace {

/// Where more evenings are fine, and why.
constexpr std::pair<std::string_view, std::string_view> PATIENT[] = {
    {"公會", "to join is the first step"},
    {"公會研究", "the same coins buy things in the guild's store"},
    {"公會戰", "only at weekends"},
    {"晴洲大賽", "only on Saturdays"},
    {"天梯", "a live fight, whose prizes come without a request"},
    {"戰場", "a live fight, whose prizes come without a request"},
    {"五人聯戰", "a fight with others, whose prizes come without a request"},
    {"煥新坊", "takes back what a player doesn't need"},
    {"升品", "the first rise takes some days' stones"},
    {"轉換", "changes a hero, which nobody needs to"},
    {"store 燈芯", "the first wicks take a week's savings"},
    {"store 覺醒", "the same matches open the awakening box"},
    {"store 無盡塔", "people climb more than one floor an evening"},
};

/// What a place was like for all players to whom it is open.
struct Summary
{
    int64_t level = 0;
    // Kept in ascending order by addPlaces(), on which median() and most() rely. Of an even number
    // the upper middle counts: 0, 1, 3, 4 has the median 3.
    std::vector<int64_t> evenings = {}; // of each player who was there
    int64_t strangers = 0;              // players who were never there
    int64_t defeats = 0;
    // As the number is the key, the last entry is the most frequent message of a single player;
    // numbers of different players aren't added, and an equal number replaces the message.
    std::map<int64_t, std::string> refusals = {}; // by their number

    int64_t median() const { return evenings.empty() ? 0 : evenings[evenings.size() / 2]; }
    int64_t most() const { return evenings.empty() ? 0 : evenings.back(); }
};

// The caller has checked that `evenings` has this kind. The catalog needs it too, and `days` at
// least one entry, whose last level decides what was open.
void addPlaces(const vz::Json& player, const std::string& kind, std::map<std::string, Summary>& all)
{
    auto& found = player["evenings"][kind];
    for (auto& open : player["catalog"][kind]) {
        auto place = found.find(std::to_string(open["entry"].get<int64_t>()));
        if (place == found.end() || open["why"] != "" || open["level"] > player["days"].back()["level"])
            continue;
        // The prefix keeps a store apart from a function of the same name and matches the names in
        // PATIENT. Entries with equal names are summed up together.
        auto& sum = all[(kind == "stores" ? "store " : "") + open["name"].get<std::string>()];
        sum.level = open["level"];
        int64_t evenings = (*place)["evenings"];
        // A step on the first evening leaves `evenings` at 0, yet the player was there and counts
        // with 0. Without a step, 0 means that he never came.
        bool wasThere = evenings > 0 || (*place)["hasStepped"];
        if (wasThere)
            sum.evenings.insert(std::ranges::upper_bound(sum.evenings, evenings), evenings);
        sum.strangers += !wasThere;
        sum.defeats += (*place)["defeats"].get<int64_t>();
        for (auto& [message, times] : (*place)["refusals"].items())
            sum.refusals[times] = message;
    }
}

}

std::vector<std::string> reportFirstEvenings(const std::vector<vz::Json>& results)
{
    constexpr size_t ENOUGH = 5; // players; fewer may just have come early
    std::vector<std::string> faults;
    std::cout << "\nEvenings in vain before the first prize, step or win, and what was in the way\n"
                 "level  players  median  most  never there  defeats\n";
    for (std::string kind : {"functions", "stores", "trials"}) {
        std::map<std::string, Summary> all;
        for (auto& player : results)
            if (player.contains("evenings") && player["evenings"].contains(kind))
                addPlaces(player, kind, all);
        for (auto& [place, sum] : all) {
            std::cout << fmt::format("{:5}  {:7}  {:6}  {:4}  {:11}  {:7}  {}  {}\n", sum.level, sum.evenings.size(),
                                     sum.median(), sum.most(), sum.strangers, sum.defeats, place,
                                     sum.median() > 0 && !sum.refusals.empty() ? sum.refusals.rbegin()->second : "");
            bool isPatient = std::ranges::count(PATIENT, place, &std::pair<std::string_view, std::string_view>::first);
            int64_t limit = kind == "trials" ? 0 : 2; // a trial can be won on the evening on which it opens
            // With the limit 2, a store with a median of 2 passes and one with 3 is a fault; a
            // trial is one from 1 on. Patient places and those with fewer than five visitors still
            // appear in the table.
            if (sum.evenings.size() >= ENOUGH && sum.median() > limit && !isPatient)
                faults.push_back(fmt::format("most players were in vain on {} evenings at: {}", sum.median(), place));
        }
    }
    return faults;
}

}
