#pragma once
#include "app/rules/things.h"
#include "message/login.pb.h"
#include "server/State.h"
#include <list>
#include <vector>

namespace server {

class Server;
class Link;

using Prizes = google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>;

/// What a player has of something by which others find and rank him.
struct Measured
{
    const char* name = nullptr;
    int64_t period = 0, value = 0;
    bool operator==(const Measured&) const = default;
};

struct Price
{
    int64_t item;
    int64_t amount;
};

/// One player: the state, and what every feature does with it.
class Player
{
public:
    Player(Server& server, std::string account);

    Server& server;
    const std::string account;
    std::string token; // its digest
    State state;
    std::weak_ptr<Link> link;       // while signed in
    std::string ticket;             // of this session, for the feedback board
    std::vector<Measured> measured; // as it was last saved
    double heardUntil = 0;          // what he has said in the chat takes that long to be heard
    double askedUntil = 0;          // and what he has asked others for their friendship
    double picturedUntil = 0;       // and the pictures that he has sent with his opinions
    bool isWaking = false;          // his day is just beginning

    const msg::RoleInfo& info() { return state.look<msg::QueryMyselfRes>().player(); }
    const msg::RoleStats& stats() { return state.look<msg::QueryMyselfRes>().player_stats(); }
    const msg::DailyStats& daily() { return state.look<msg::QueryMyselfRes>().daily_stats(); }
    msg::RoleInfo& changeInfo() { return *state.change<msg::QueryMyselfRes>().mutable_player(); }
    msg::RoleStats& changeStats() { return *state.change<msg::QueryMyselfRes>().mutable_player_stats(); }
    msg::DailyStats& changeDaily() { return *state.change<msg::QueryMyselfRes>().mutable_daily_stats(); }
    int64_t level() { return info().level(); }
    /// The midnight that began the last day which he has lived; while a new one begins, still the one before.
    int64_t day() { return state.look<save::Day>().midnight(); }
    /// What a privilege is at the player's VIP level: mostly a number.
    std::string_view privilegeText(int entry);
    int64_t privilege(int entry);

    /// None that the player hasn't got.
    const msg::HeroRecord* hero(int64_t entry);
    msg::HeroRecord* changeHero(int64_t entry);
    msg::HeroRecord& addHero(int64_t entry);

    int64_t amount(int64_t item);
    /// Up to what fits into the purse.
    void add(int64_t item, int64_t amount);
    /// All of it, or nothing when a part is missing. An item 0 stands for none.
    bool pay(const std::vector<Price>& prices);

    /// Gives a reward of any kind and notes it for the reply.
    void give(int64_t category, int64_t entry, int64_t amount, Prizes* prizes = nullptr);
    void give(const Prizes& prizes);
    /// Those of a setting: `player.give(prizesOf(Setting(row->prizes())))`.
    void give(const ::Prizes& prizes);
    /// Experience, with the levels that it brings.
    void learn(int64_t experience);

    /// Sends something that no change of the state tells.
    void tell(const Message& message);
    /// Sends what has changed, and keeps it for a while: a line may break before it arrives.
    void tellNews(std::unique_ptr<Message> news);
    /// Says once more what may have got lost. The values are whole ones, so hearing them twice does no harm.
    void repeatNews();

private:
    std::list<std::pair<double, std::shared_ptr<Message>>> news_; // with the time of each
};

/// A player, or whatever else has a number on its server, as all servers know it.
std::string guidOf(int64_t id, int64_t district);
/// The number in it; 0 for what is none.
int64_t idOf(std::string_view guid);

/// What falls from a drop of the tables, for a player of that level.
Prizes roll(Server& server, int64_t drop, int64_t level);

}
