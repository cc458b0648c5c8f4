/*
 * Turns the traffic between players and server into notes on fights, and finished notes into a
 * table. watchFights gets a granted request with its reply: a reply with a fight_arg opens a note,
 * and a later one with a result closes it and appends it to the list behind firstWins. In between
 * the note waits in a static slot that the whole process shares, so a beginning has to come before
 * its result. tellFights works on finished stories alone and gathers first tries, and wins after a
 * defeat, by place.
 */
#include "Fights.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "message/campaign.pb.h"
#include "server/Server.h"
#include "table/stages.pb.h"
#include "vz/Date.h"
#include <fmt/format.h>
#include <google/protobuf/reflection.h>
#include <google/protobuf/util/json_util.h>
#include <set>

namespace players {

namespace {

using google::protobuf::Message;

constexpr int64_t WON = 2;

struct Begun
{
    vz::Json story;
    std::string key; // of the enemies
};

/// The mode and, of the road and the dreams, the chapter.
void describe(const msg::FightArg& fight, const Message& reply, vz::Json& story)
{
    static const std::map<int64_t, const char*> MODES{{FIGHT_TYPE_TEMPLE, "temple"},
                                                      {FIGHT_TYPE_GOLD, "trial of gold"},
                                                      {FIGHT_TYPE_MEDI, "trial of potions"},
                                                      {FIGHT_TYPE_FEMAL_HERO, "trial of women"},
                                                      {FIGHT_TYPE_MAN_HERO, "trial of men"},
                                                      {FIGHT_TYPE_PAGODA, "lantern tower"},
                                                      {FIGHT_TYPE_DAILY_STAGE, "daily resources"},
                                                      {FIGHT_TYPE_DUNGEON, "dungeon"},
                                                      {FIGHT_TYPE_TOWER, "endless tower"}};
    auto mode = MODES.find(fight.fight_type());
    // A mode that isn't listed gets an empty place, by which watchFights drops the fight, unless a
    // chapter fills it in below.
    story["place"] = mode == MODES.end() ? "" : mode->second;
    for (auto& team : fight.defenders()) { // 0: who was made for this fight, not a group of the tables
        bool isGroup = team.team_info().source() == logic::TEAM_SOURCE_NPC_GROUP;
        story["groups"].push_back(isGroup ? team.team_info().refer() : 0);
    }
    // Other replies give null here, which runs on through stage and chapter to the return: their
    // stories have no "fight", "isLast" or "asked", and readers have to test for that.
    auto challenge = dynamic_cast<const msg::StageChallengeRes*>(&reply);
    auto stage = challenge ? app.configUtils->getStageInfoByEntry(challenge->stage_entry()) : nullptr;
    auto chapter = stage ? app.configUtils->getChapterInfo(stage->chapter()) : nullptr;
    if (!chapter)
        return;
    // Relies on neighbouring stages lying 10 apart: for entry 120 it asks for 130, and when that
    // is missing or belongs to another chapter, 120 is the last.
    auto next = app.configUtils->getStageInfoByEntry(stage->entry() + 10);
    story["place"] = fmt::format("{} {}", chapter->catalog() == 1 ? "road" : "dream", chapter->idx());
    story["fight"] = stage->entry();
    story["isLast"] = !next || next->chapter() != stage->chapter();
    story["asked"] = stage->ability();
}

std::string enemiesOf(const msg::FightArg& fight)
{
    // Type 3 against teams 12 and 15 gives "3 12 15". No account is in it, so tries and wins count
    // by enemies, whoever fights them.
    auto key = std::to_string(fight.fight_type());
    for (auto& team : fight.defenders())
        key += fmt::format(" {}", team.team_info().refer());
    return key;
}

/// The last wave that was fought, when the reply tells of one.
const msg::FightResult* resultIn(const Message& reply)
{
    auto& reflection = *reply.GetReflection();
    for (auto name : {"results", "result"}) {
        auto field = reply.GetDescriptor()->FindFieldByName(name);
        if (!field || field->message_type() != msg::FightResult::descriptor())
            continue;
        // GetMessage would hand out a default instance for a field that isn't set, and that could
        // pass for a defeat.
        if (!field->is_repeated())
            return reflection.HasField(reply, field)
                       ? dynamic_cast<const msg::FightResult*>(&reflection.GetMessage(reply, field))
                       : nullptr;
        int size = reflection.FieldSize(reply, field);
        return size ? dynamic_cast<const msg::FightResult*>(&reflection.GetRepeatedMessage(reply, field, size - 1))
                    : nullptr;
    }
    return nullptr;
}

std::string teamAsRead(const msg::FightArg& fight)
{
    google::protobuf::util::JsonPrintOptions options;
    options.preserve_proto_field_names = true;
    std::string text;
    (void)google::protobuf::util::MessageToJsonString(fight.attackers(0).team_info(), &text, options);
    return text;
}

}

vz::Json& firstWins()
{
    static vz::Json fights = vz::Json::array();
    return fights;
}

void watchFights(server::Player& player, const Message& request, const Message& reply)
{
    // One open fight for the whole process: the next beginning replaces it, and a fight that never
    // ends leaves no story.
    static std::optional<Begun> begun;
    static std::map<std::string, int> tries;
    static std::set<std::string> won;
    auto& reflection = *reply.GetReflection();
    auto field = reply.GetDescriptor()->FindFieldByName("fight_arg");
    if (field && reflection.HasField(reply, field)) {
        auto& fight = dynamic_cast<const msg::FightArg&>(reflection.GetMessage(reply, field));
        begun.emplace();
        describe(fight, reply, begun->story);
        begun->key = enemiesOf(fight);
        if (begun->story["place"] == "" || won.contains(begun->key))
            return begun.reset();
        // Counts beginnings, not results: if the first is broken off, the next one says try 2 and
        // tells no team.
        int number = ++tries[begun->key];
        begun->story.update({{"try", number},
                             {"day", player.server.now() / 86400},
                             {"level", player.level()},
                             {"power", player.info().ability()}});
        if (number == 1)
            begun->story["team"] = teamAsRead(fight);
        return;
    }
    // A request whose name begins with Query leaves the fight open, even when its reply carries a
    // result.
    auto result = begun && !request.GetDescriptor()->name().starts_with("Query") ? resultIn(reply) : nullptr;
    if (!result)
        return;
    bool isWon = result->result() == WON;
    if (isWon)
        won.insert(begun->key);
    // A win has one star at least, even when the result says 0; a defeat has none, whatever it
    // says.
    begun->story.update({{"isWon", isWon}, {"stars", isWon ? std::max<int64_t>(1, result->star()) : 0}});
    firstWins().push_back(begun->story);
    // Closed, so that another reply with a result adds nothing until a new fight begins.
    begun.reset();
}

namespace {

/// Of the fights of one place.
struct Sum
{
    int first = 0, won = 0, threeStars = 0;
    // Both grow together, one entry for each such win, so tellLater tests just one for being empty
    // before it uses both.
    std::vector<int64_t> triesLater, daysLater; // until those were won that weren't at once
    double ease = 0;                            // his power beside the recommended one

    void add(const vz::Json& fight)
    {
        first++;
        won += fight["isWon"].get<bool>();
        threeStars += fight["stars"] == 3;
        if (fight.contains("asked") && fight["asked"].get<double>() > 0)
            ease += fight["power"].get<double>() / fight["asked"].get<double>();
    }
    std::string tell() const
    {
        if (!first)
            return fmt::format("{:44}", "");
        auto text = fmt::format("{:3} won {:3}%, stars {:3}%", first, 100 * won / first, 100 * threeStars / first);
        // A sum of ratios until here: powers of 1200 and 900 where 1000 is asked add up to 2.1,
        // shown as x1.05.
        if (ease > 0)
            text += fmt::format(", power x{:.2f}", ease / first);
        return fmt::format("{:44}", text);
    }
    std::string tellLater() const
    {
        // Sorts a copy, which must not be empty. Of an even number it takes the upper middle: 2,
        // 3, 5, 9 give 5.
        auto middle = [](std::vector<int64_t> all) {
            std::ranges::sort(all);
            return all[all.size() / 2];
        };
        return triesLater.empty() ? ""
                                  : fmt::format("then by the {}. try, {} days later; at most {}", middle(triesLater),
                                                middle(daysLater), std::ranges::max(daysLater));
    }
};

}

std::string tellFights(const std::vector<vz::Json>& stories, std::string_view who)
{
    // Sorted by name, then by number: as plain text, road 10 would come before road 2.
    std::map<std::pair<std::string, int>, std::array<Sum, 2>> places; // ordinary fights and a chapter's last
    for (auto& story : stories) {
        std::map<std::string, int64_t> beaten; // since when, by fight
        if (!story.contains("fights") || !story["who"].get<std::string>().starts_with(who))
            continue;
        for (auto& fight : story["fights"]) {
            auto place = fight["place"].get<std::string>();
            auto number = place.find_last_of(' ');
            bool isChapter = fight.contains("fight");
            // "road 12" becomes {"road", 12}. "trial of gold" has spaces too, but no number at its
            // end, so it stays whole, with 0.
            auto& sums = places[{isChapter ? place.substr(0, number) : place,
                                 isChapter ? std::stoi(place.substr(number + 1)) : 0}];
            auto& sum = sums[fight.value("isLast", false)];
            auto key = fight.value("fight", 0) ? fmt::format("{}", fight["fight"].get<int64_t>()) : place;
            int64_t day = fight["day"].get<int64_t>();
            if (fight["try"] == 1)
                sum.add(fight);
            // Keeps the day of the first defeat when more follow: lost on days 100 and 101, won on
            // 103 at try 3, that gives 3 tries and 3 days. A win with no defeat before it adds
            // nothing here.
            if (!fight["isWon"].get<bool>())
                beaten.try_emplace(key, day);
            else if (auto since = beaten.find(key); since != beaten.end()) {
                sum.triesLater.push_back(fight["try"].get<int64_t>());
                sum.daysLater.push_back(day - since->second);
                beaten.erase(since);
            }
        }
    }
    if (places.empty())
        return "";
    // The widths 14, 44 and 44 are also those of the rows below and of Sum::tell, and have to
    // change together.
    auto text = fmt::format("\n{} players' first tries\n{:14}{:44}{:44}after a defeat\n", who, "", "ordinary fights",
                            "a chapter's last");
    for (auto& [place, sums] : places)
        text += fmt::format("{:14}{}{}{}; {}\n", fmt::format("{} {}", place.first, place.second), sums[0].tell(),
                            sums[1].tell(), sums[0].tellLater(), sums[1].tellLater());
    return text;
}

}
