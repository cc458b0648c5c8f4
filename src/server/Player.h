#pragma once
#include "app/rules/displayInfo.h"
#include "message/login.pb.h"
#include "server/State.h"
#include <list>
#include <vector>

namespace server {

class Server;
class Connection;

using Prizes = google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>;

/// A player's value in a `Measure`, by which players are ranked and found.
struct MeasureValue
{
    const char* name = nullptr;
    int64_t period = 0, value = 0;
    bool operator==(const MeasureValue&) const = default;
};

struct Price
{
    int64_t item;
    int64_t amount;
};

/// One player: the saved state, and what every feature needs to do with it.
class Player
{
public:
    Player(Server& server, std::string account);

    Server& server;
    const std::string account;
    std::string token; // a digest of the account's secret
    State state;
    std::weak_ptr<Connection> connection; // while signed in
    std::string ticket;                   // of this session: signs the player in on the feedback board
    std::vector<MeasureValue> measured;   // as it was last saved
    double chatLimit = 0;                 // rate limits (`vz::isWithinRate`): lines in the chat,
    double noticeLimit = 0;               // requests of which others are notified,
    double roomLimit = 0;                 // rooms that the player opens or enters,
    double pictureLimit = 0;              // pictures on the feedback board
    bool isSigningIn = false;             // until all features have heard of it
    bool isBeginningDay = false;          // a new day is just beginning for this player

    const msg::RoleInfo& info() { return state.get<msg::QueryMyselfRes>().player(); }
    const msg::RoleStats& stats() { return state.get<msg::QueryMyselfRes>().player_stats(); }
    const msg::DailyStats& daily() { return state.get<msg::QueryMyselfRes>().daily_stats(); }
    msg::RoleInfo& changeInfo() { return *state.change<msg::QueryMyselfRes>().mutable_player(); }
    msg::RoleStats& changeStats() { return *state.change<msg::QueryMyselfRes>().mutable_player_stats(); }
    msg::DailyStats& changeDaily() { return *state.change<msg::QueryMyselfRes>().mutable_daily_stats(); }
    int64_t level() { return info().level(); }
    /// The midnight at which the player's current day began. While a new day is being set up, still that of the last
    /// one.
    int64_t day() { return state.get<save::Day>().midnight(); }
    /// The value of a privilege at the player's VIP level: mostly a number.
    std::string_view privilegeText(int entry);
    int64_t privilege(int entry);

    /// Null when the player doesn't have this hero.
    const msg::HeroRecord* hero(int64_t entry);
    msg::HeroRecord* changeHero(int64_t entry);
    msg::HeroRecord& addHero(int64_t entry);

    int64_t amount(int64_t item);
    /// Adds no more than the player can hold.
    void add(int64_t item, int64_t amount);
    /// Takes all of it, or nothing and returns false when a part is missing. An item 0 is ignored.
    bool pay(const std::vector<Price>& prices);

    /// Gives a prize of any kind, and adds it to `prizes` for the reply.
    void give(int64_t category, int64_t entry, int64_t amount, Prizes* prizes = nullptr);
    void give(const Prizes& prizes);
    /// For prizes in a setting: `player.give(prizesOf(Setting(row->prizes())))`.
    void give(const ::Prizes& prizes);
    /// Adds experience, and the levels that it brings.
    void addExperience(int64_t experience);

    /// Sends a message if the player is online. Changes of the state are sent by themselves.
    void send(const Message& message);
    /// Sends a notification of changes and keeps it for a while, in case the connection breaks before it arrives.
    void sendNotification(std::unique_ptr<Message> notification);
    /// Sends again what may have been lost. Notifications hold values, not differences, so it does no harm when one
    /// arrives twice.
    void resendNotifications();
    /// Rate limit for requests of which others are notified, so that a changed client can't flood them: thirty at once,
    /// then one every ten seconds.
    bool isWithinNoticeLimit();

private:
    std::list<std::pair<double, std::shared_ptr<Message>>> notifications_; // with the time of each
};

/// The id under which all servers know a player, or anything else that has a number on its own server.
std::string guidOf(int64_t id, int64_t district);
/// The number in such an id; 0 when it isn't one.
int64_t idOf(std::string_view guid);

/// Draws the prizes of a drop for a player of that level. Each of the drop's groups gives one, or by chance none.
Prizes roll(Server& server, int64_t drop, int64_t level);

}
