#include "app/manager/Sockets.h"
#include "app/rules/protocol.h"
#include "message/login.pb.h"
#include "state.h"
#include "tour/Stop.h"
#include "vz/Label.h"
#include <gmock/gmock.h>
#include <regex>
#include <set>
#include <sstream>

/// The line breaks in the middle of a request, on a screen that the player goes on looking at.

namespace {

/// Where he is, and what he taps there; the last tap asks the server to change something.
struct Errand
{
    const char* stop;
    std::vector<std::string> taps;
    bool isStep = false; // one for each tap, however fast they come
};

const Errand ERRANDS[] = {
    {"arena", {"換一批"}},
    {"arena_ranks", {"領取"}},
    {"astrology", {"60"}},
    {"campaign", {"6"}},
    {"campaign_daily_buy", {"確定"}},
    {"comeback_picked", {"綁定"}},
    {"dragoncrystal_star_ready", {"ui/btn_yellow"}},
    {"dungeon_map", {"收下碎片"}},
    {"dungeon_store", {"買下"}},
    {"expedition_back", {"領取獎勵"}},
    {"guild_grabbing", {"搶"}},
    {"guild_hall", {"領取薪資"}},
    {"guild_packets", {"公會福利", "領取"}},
    {"guild_tech", {"學習"}},
    {"gve_clear", {"領取"}},
    {"gvg", {"點燈報名"}},
    {"hero_artifact_refine", {"ui/btn_yellow"}},
    {"hero_break", {"ui/btn_yellow"}},
    {"hero_talent", {"ui/btn_blue"}, true},
    {"hub_card_running", {"領今天的"}},
    {"melee_champion", {"膜拜"}},
    {"melee_playoff", {"下注", "ui/btn_small"}},
    {"melee_playoff", {"鼓舞士氣", "ui/btn_yellow"}},
    {"older_runes", {"取下"}},
    {"older_runes", {"重寫"}},
    {"older_spells", {"ui/btn_yellow"}},
    {"older_spirit", {"喚醒"}},
    {"paradise_bargains", {"購買"}},
    {"paradise_revive", {"到此為止"}},
    {"rebirth_spirits", {"分解"}},
    {"relic", {"護寶", "請他"}},
    {"talents", {"啟動"}},
    {"team_spells", {"升級"}},
    {"topfight", {"ui/plus", "確定"}},
    {"topfight_prize", {"領取"}},
    {"wish", {"ui/btn_yellow"}},
};

std::ostream& operator<<(std::ostream& out, const Errand& errand)
{
    return out << errand.stop << " " << errand.taps.back();
}

void tap(Player& player, const std::string& what)
{
    what.starts_with("ui/") ? player.tapsPicture(what) : player.taps(what);
}

/// Every text in sight; clocks have gone on.
std::multiset<std::string> texts()
{
    static const std::regex clock("[0-9]+:[0-9][0-9](:[0-9][0-9])?");
    std::multiset<std::string> all;
    auto collect = [&all](auto& collect, vz::Node& node) -> void {
        if (!node.visible)
            return;
        if (auto label = dynamic_cast<vz::Label*>(&node))
            all.insert(std::regex_replace(label->text(), clock, "--:--"));
        for (auto& child : node.children())
            collect(collect, *child);
    };
    collect(collect, *app.scene->getLayerView());
    collect(collect, *app.scene->getLayerDialog());
    return all;
}

enum Line { WHOLE, SLOW, LOSES_ANSWER, LOSES_REQUEST };

/// What the game knows of him that the server doesn't keep.
std::set<std::string> mistakes(Player& player)
{
    auto lines = [] {
        std::istringstream all(known());
        std::set<std::string> set;
        for (std::string line; std::getline(all, line);)
            set.insert(line);
        return set;
    };
    auto seen = lines();
    auto live = app.roleModel;
    signIn(player.role().state);
    for (auto& line : lines())
        seen.erase(line);
    app.roleModel = live;
    return seen;
}

struct Outcome
{
    std::multiset<std::string> before, after; // what he reads
    std::set<std::string> mistakes;
    std::map<int64_t, int64_t> owns;
    std::vector<std::string> refusals;
};

Outcome runs(const Errand& errand, Line line)
{
    Outcome seen;
    auto& stop = *Stop::all().at(errand.stop);
    Player player(stop.options);
    stop.way(player);
    vz::Owner listener;
    listener.listen(app.sockets->events, EVENT_DATA_ERROR,
                    [&](const Reply& reply) { seen.refusals.push_back(reply.body.GetTypeName()); });
    for (auto& what : errand.taps) {
        player.waits(1);
        seen.before = texts();
        if (line != WHOLE && &what == &errand.taps.back())
            player.server->delay(3);
        if (line == LOSES_REQUEST && &what == &errand.taps.back())
            player.server->refuseNext(proto::NOT_HERE);
        tap(player, what);
    }
    if (line == SLOW)
        try {
            tap(player, errand.taps.back());
        } catch (const std::exception&) {
            // it has gone already
        }
    if (line > SLOW)
        player.server->cut();
    if (line != WHOLE) {
        player.server->delay(0);
    }
    player.waits(14);
    seen.after = texts();
    seen.mistakes = mistakes(player);
    for (auto& item : player.role().state.get<msg::QueryMyselfRes>().inventory())
        seen.owns[item.entry()] = item.amount();
    return seen;
}

/// Nothing is offered, counted or priced as it was before he did it.
void agree(const Outcome& whole, const Outcome& broken)
{
    EXPECT_NE(whole.after, whole.before);
    for (auto& text : broken.before)
        EXPECT_TRUE(whole.after.contains(text) || !broken.after.contains(text)) << text;
    for (auto& mistake : broken.mistakes)
        EXPECT_TRUE(whole.mistakes.contains(mistake)) << mistake;
}

class BrokenLine : public testing::TestWithParam<Errand>
{};

}

TEST_P(BrokenLine, IsMendedWithTheTruth)
{
    agree(runs(GetParam(), WHOLE), runs(GetParam(), LOSES_ANSWER));
}

/// The server never heard of it, until the line is there again.
TEST_P(BrokenLine, LosesNoRequest)
{
    agree(runs(GetParam(), WHOLE), runs(GetParam(), LOSES_REQUEST));
}

/// Nothing has happened yet, and he taps again.
TEST_P(BrokenLine, LetsHimPayOnce)
{
    if (GetParam().isStep)
        GTEST_SKIP();
    auto slow = runs(GetParam(), SLOW), whole = runs(GetParam(), WHOLE);
    EXPECT_EQ(slow.owns, whole.owns);
    EXPECT_EQ(slow.refusals, whole.refusals); // nor is he told that he has it already
}

INSTANTIATE_TEST_SUITE_P(All, BrokenLine, testing::ValuesIn(ERRANDS));
