#include "app/manager/Sockets.h"
#include "app/rules/protocol.h"
#include "client_state.h"
#include "message/login.pb.h"
#include "tour/Stop.h"
#include "vz/Label.h"
#include <gmock/gmock.h>
#include <regex>
#include <set>
#include <sstream>

/// The connection breaks during a request, while the screen stays open.

namespace {

/// Taps on a screen of the tour. The last one sends a request that changes something.
struct TappedRequest
{
    const char* stop;
    std::vector<std::string> taps;
    bool isStep = false; // each tap buys one step, so a second tap counts too
};

const TappedRequest REQUESTS[] = {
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

std::ostream& operator<<(std::ostream& out, const TappedRequest& request)
{
    return out << request.stop << " " << request.taps.back();
}

void tap(Player& player, const std::string& what)
{
    what.starts_with("ui/") ? player.tapsPicture(what) : player.taps(what);
}

/// All texts on the screen, without countdowns.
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

/// What happens to the request. From LOSES_REPLY on, the connection breaks.
enum Connection { WORKS, SLOW, LOSES_REPLY, LOSES_REQUEST };

/// What the client shows differently from the server's state.
std::set<std::string> findDifferences(Player& player)
{
    auto lines = [] {
        std::istringstream all(clientState());
        std::set<std::string> set;
        for (std::string line; std::getline(all, line);)
            set.insert(line);
        return set;
    };
    auto outcome = lines();
    auto live = app.roleModel;
    loadClient(player.role().state);
    for (auto& line : lines())
        outcome.erase(line);
    app.roleModel = live;
    return outcome;
}

struct Outcome
{
    std::multiset<std::string> before, after; // texts on the screen
    std::set<std::string> differences;
    std::map<int64_t, int64_t> owns;
    std::vector<std::string> refusals;
};

Outcome run(const TappedRequest& request, Connection connection)
{
    Outcome outcome;
    auto& stop = *Stop::all().at(request.stop);
    Player player(stop.options);
    stop.open(player);
    vz::Owner listener;
    listener.listen(app.sockets->events, EVENT_DATA_ERROR,
                    [&](const Reply& reply) { outcome.refusals.push_back(reply.body.GetTypeName()); });
    for (auto& what : request.taps) {
        player.waits(1);
        outcome.before = texts();
        if (connection != WORKS && &what == &request.taps.back())
            player.server->delay(3);
        if (connection == LOSES_REQUEST && &what == &request.taps.back())
            player.server->refuseNext(proto::NOT_HERE);
        tap(player, what);
    }
    if (connection == SLOW)
        try {
            tap(player, request.taps.back());
        } catch (const std::exception&) {
            // the button is already gone
        }
    if (connection >= LOSES_REPLY)
        player.server->cut();
    if (connection != WORKS)
        player.server->delay(0);
    player.waits(14);
    outcome.after = texts();
    outcome.differences = findDifferences(player);
    for (auto& item : player.role().state.get<msg::QueryMyselfRes>().inventory())
        outcome.owns[item.entry()] = item.amount();
    return outcome;
}

/// After a lost connection the screen must show nothing that the request has outdated.
void compare(const Outcome& normal, const Outcome& interrupted)
{
    EXPECT_NE(normal.after, normal.before);
    for (auto& text : interrupted.before)
        EXPECT_TRUE(normal.after.contains(text) || !interrupted.after.contains(text)) << text;
    for (auto& difference : interrupted.differences)
        EXPECT_TRUE(normal.differences.contains(difference)) << difference;
}

class LostConnection : public testing::TestWithParam<TappedRequest>
{};

}

TEST_P(LostConnection, ShowsTheServersStateAfterwards)
{
    compare(run(GetParam(), WORKS), run(GetParam(), LOSES_REPLY));
}

/// The server receives the request only after the client has reconnected.
TEST_P(LostConnection, RepeatsTheLostRequest)
{
    compare(run(GetParam(), WORKS), run(GetParam(), LOSES_REQUEST));
}

/// The reply is slow, and the player taps again.
TEST_P(LostConnection, ChargesASecondTapOnlyOnce)
{
    if (GetParam().isStep)
        GTEST_SKIP();
    auto slow = run(GetParam(), SLOW), normal = run(GetParam(), WORKS);
    EXPECT_EQ(slow.owns, normal.owns);
    EXPECT_EQ(slow.refusals, normal.refusals); // no error message about the second tap
}

INSTANTIATE_TEST_SUITE_P(All, LostConnection, testing::ValuesIn(REQUESTS));
