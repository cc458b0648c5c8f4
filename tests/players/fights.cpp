/*
 * Records how fights went and sums up the first tries. recordFight() sees each request with its
 * reply: a reply with a fight starts a record, which waits until a later reply brings the result
 * and is then added to recordedFights(). Tries are counted by enemies, and a fight once won is no
 * longer recorded. summarizeFights() works on the finished records of many players and groups them
 * by place and chapter.
 */
#include "fights.h"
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

struct CurrentFight
{
    vz::Json record;
    std::string key; // identifies the enemies
};

/// Records the mode, and the chapter of the campaign ("road") or of the dreams.
void describe(const msg::FightArg& fight, const Message& reply, vz::Json& record)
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
    // A mode that isn't in the list gets an empty place, by which recordFight() drops the fight
    // unless it belongs to a chapter.
    auto mode = MODES.find(fight.fight_type());
    record["place"] = mode == MODES.end() ? "" : mode->second;
    for (auto& team : fight.defenders()) { // 0: made for this fight, not a group of the tables
        bool isGroup = team.team_info().source() == logic::TEAM_SOURCE_NPC_GROUP;
        record["groups"].push_back(isGroup ? team.team_info().refer() : 0);
    }
    auto challenge = dynamic_cast<const msg::StageChallengeRes*>(&reply);
    // Any other reply, or a stage or chapter missing from the tables, gives nullptr here, and the
    // place stays that of the mode.
    auto stage = challenge ? app.configUtils->getStageInfoByEntry(challenge->stage_entry()) : nullptr;
    auto chapter = stage ? app.configUtils->getChapterInfo(stage->chapter()) : nullptr;
    if (!chapter)
        return;
    auto next = app.configUtils->getStageInfoByEntry(stage->entry() + 10); // they go up by ten
    // summarizeFights() splits this at the last space, so the number of the chapter has to stay at
    // the end.
    record["place"] = fmt::format("{} {}", chapter->catalog() == 1 ? "road" : "dream", chapter->idx());
    record["fight"] = stage->entry();
    // Stage 50 is the last one if there is no stage 60 or if that belongs to another chapter.
    record["isLast"] = !next || next->chapter() != stage->chapter();
    record["recommended"] = stage->ability();
}

// The mode and the number of each enemy team, such as "3 101 102". The player's own team isn't in
// it, so a new line-up against the same enemies is another try.
std::string keyOf(const msg::FightArg& fight)
{
    auto key = std::to_string(fight.fight_type());
    for (auto& team : fight.defenders())
        key += fmt::format(" {}", team.team_info().refer());
    return key;
}

// Needs at least one attacking team. Field names stay as in the schema, with underscores, instead
// of the camel case that is usual for JSON.
std::string teamJson(const msg::FightArg& fight)
{
    google::protobuf::util::JsonPrintOptions options;
    options.preserve_proto_field_names = true;
    std::string text;
    (void)google::protobuf::util::MessageToJsonString(fight.attackers(0).team_info(), &text, options);
    return text;
}

}

// Goes by the name of the field, so it works for each type of reply that has one.
bool beginsFight(const Message& reply)
{
    auto fight = reply.GetDescriptor()->FindFieldByName("fight_arg");
    return fight && reply.GetReflection()->HasField(reply, fight);
}

const msg::FightResult* resultIn(const Message& reply)
{
    auto& reflection = *reply.GetReflection();
    for (auto name : {"results", "result"}) {
        auto field = reply.GetDescriptor()->FindFieldByName(name);
        // Other replies may use these names for something else, such as a plain number, whose
        // message_type() is null.
        if (!field || field->message_type() != msg::FightResult::descriptor())
            continue;
        if (!field->is_repeated())
            return reflection.HasField(reply, field)
                       ? dynamic_cast<const msg::FightResult*>(&reflection.GetMessage(reply, field))
                       : nullptr;
        // Of several results the last one counts; an empty list is no result.
        int size = reflection.FieldSize(reply, field);
        return size ? dynamic_cast<const msg::FightResult*>(&reflection.GetRepeatedMessage(reply, field, size - 1))
                    : nullptr;
    }
    return nullptr;
}

vz::Json& recordedFights()
{
    // An array from the start, so that without fights it is [] and not null.
    static vz::Json fights = vz::Json::array();
    return fights;
}

void recordFight(server::Player& player, const Message& request, const Message& reply)
{
    // These last from call to call and for the whole process, which therefore has to play a single
    // player.
    static std::optional<CurrentFight> current;
    static std::map<std::string, int> tries;
    static std::set<std::string> won;
    auto& reflection = *reply.GetReflection();
    auto field = reply.GetDescriptor()->FindFieldByName("fight_arg");
    if (field && reflection.HasField(reply, field)) {
        auto& fight = dynamic_cast<const msg::FightArg&>(reflection.GetMessage(reply, field));
        // Replaces a fight that has had no result.
        current.emplace();
        describe(fight, reply, current->record);
        current->key = keyOf(fight);
        // With `current` empty, the result that follows is ignored as well.
        if (current->record["place"] == "" || won.contains(current->key))
            return current.reset();
        // Counts from 1 up to the first win, as later fights with this key have returned above.
        int number = ++tries[current->key];
        current->record.update({{"try", number},
                                {"day", player.server.now() / vz::DAY},
                                {"level", player.level()},
                                {"power", player.info().ability()}});
        if (number == 1)
            current->record["team"] = teamJson(fight);
        return;
    }
    // The reply to a query may carry the result of an older fight, so it doesn't end this one.
    auto result = current && !request.GetDescriptor()->name().starts_with("Query") ? resultIn(reply) : nullptr;
    if (!result)
        return;
    bool isWon = result->result() == FIGHT_WIN;
    if (isWon)
        won.insert(current->key);
    // A win counts at least one star, even if the result has 0; a defeat has none, whatever it
    // says.
    current->record.update({{"isWon", isWon}, {"stars", isWon ? std::max<int64_t>(1, result->star()) : 0}});
    recordedFights().push_back(current->record);
    current.reset();
}

namespace {

/// Statistics of the fights at one place.
struct Statistics
{
    int first = 0, won = 0, threeStars = 0;
    // Both get their values together, so checking one for emptiness is enough.
    std::vector<int64_t> triesLater, daysLater; // until fights were won that weren't won at the first try
    double powerRatios = 0;                     // sum of the player's power / recommended power

    void add(const vz::Json& fight)
    {
        first++;
        won += fight["isWon"].get<bool>();
        threeStars += fight["stars"] == 3;
        if (fight.contains("recommended") && fight["recommended"].get<double>() > 0)
            powerRatios += fight["power"].get<double>() / fight["recommended"].get<double>();
    }
    std::string text() const
    {
        // Empty cells are padded to the same 44 characters, or the columns after them would shift.
        if (!first)
            return fmt::format("{:44}", "");
        // Whole percents, rounded down: 2 of 3 are 66%.
        auto text = fmt::format("{:3} won {:3}%, stars {:3}%", first, 100 * won / first, 100 * threeStars / first);
        if (powerRatios > 0)
            text += fmt::format(", power x{:.2f}", powerRatios / first);
        return fmt::format("{:44}", text);
    }
    std::string laterText() const
    {
        // Takes a copy, as sorting must not change the order in the const object. It needs at
        // least one value; of an even number it picks the upper middle.
        auto middle = [](std::vector<int64_t> all) {
            std::ranges::sort(all);
            return all[all.size() / 2];
        };
        return triesLater.empty() ? ""
                                  : fmt::format("won at try {}, {} days later (at most {})", middle(triesLater),
                                                middle(daysLater), std::ranges::max(daysLater));
    }
};

}

std::string summarizeFights(const std::vector<vz::Json>& records, std::string_view who)
{
    // The number of the chapter is a separate part of the key, so that chapter 10 is sorted after
    // 2 and not before it.
    std::map<std::pair<std::string, int>, std::array<Statistics, 2>>
        places; // ordinary stages, and the last ones of chapters
    for (auto& record : records) {
        // Fresh for each record, so a defeat of one player isn't matched with a win of another.
        std::map<std::string, int64_t> firstDefeats; // day of the first defeat, by fight
        if (!record.contains("fights") || !record["who"].get<std::string>().starts_with(who))
            continue;
        for (auto& fight : record["fights"]) {
            auto place = fight["place"].get<std::string>();
            auto number = place.find_last_of(' ');
            // Modes have spaces in their names too: without this test, "lantern tower" would be
            // split and stoi() would throw on "tower".
            bool isChapter = fight.contains("fight");
            auto& sums = places[{isChapter ? place.substr(0, number) : place,
                                 isChapter ? std::stoi(place.substr(number + 1)) : 0}];
            // The flag is the index: 0 for ordinary stages and other modes, 1 for last stages.
            auto& sum = sums[fight.value("isLast", false)];
            // Fights without a stage share the name of their place as key, so the next win there
            // ends the wait.
            auto key = fight.value("fight", 0) ? fmt::format("{}", fight["fight"].get<int64_t>()) : place;
            int64_t day = fight["day"].get<int64_t>();
            if (fight["try"] == 1)
                sum.add(fight);
            if (!fight["isWon"].get<bool>())
                firstDefeats.try_emplace(key, day);
            else if (auto since = firstDefeats.find(key); since != firstDefeats.end()) {
                sum.triesLater.push_back(fight["try"].get<int64_t>());
                sum.daysLater.push_back(day - since->second);
                // Otherwise a further win would be counted against the same defeat.
                firstDefeats.erase(since);
            }
        }
    }
    if (places.empty())
        return "";
    auto text = fmt::format("\nFirst tries of {} players (median of the later ones)\n{:14}{:44}{:44}after a defeat\n",
                            who, "", "ordinary stages", "last stages of chapters");
    // A place without chapters is printed with the number 0.
    for (auto& [place, sums] : places)
        text += fmt::format("{:14}{}{}{}; {}\n", fmt::format("{} {}", place.first, place.second), sums[0].text(),
                            sums[1].text(), sums[0].laterText(), sums[1].laterText());
    return text;
}

}
