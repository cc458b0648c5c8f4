#pragma once
#include <cstdint>
#include <fmt/format.h>
#include <string>
#include <string_view>

/// The interface to the publisher's SDK, which signs players in, takes payments and gathers statistics. This
/// implementation does none of that, so the game itself asks for an account. It writes its calls to the log, with the
/// tag "sdk".
class VantorSdk
{
public:
    virtual ~VantorSdk() = default;

    // The device, and the operator's ids.
    std::string platform = "windows"; // "ios" and "android" sign in through the SDK
    int64_t gameid = 1001;
    int64_t opid = 1001;           // operator
    int64_t gameOpid = 1;          // channel
    std::string apiGameOpId = "1"; // the channel's id for server recommendations: a text
    std::string fromId = "local";
    std::string deviceId = "desktop";
    std::string phoneModel = "PC";
    std::string phoneSysVersion = "1";
    std::string device_info;
    int64_t tolvaVip = 0;       // whether the player is a member at the publisher
    int64_t rightCode = 0;      // 3: no explanation of permissions is needed
    bool isDevPlatform = false; // the developers' channel: its servers always let players in
    bool isInitFail = false;

    /// The player's id in the SDK; empty without it.
    std::string userId;

    /// Whether players sign in with a name alone.
    bool signsInByName() const { return platform == "windows"; }

    /// Returns true when the SDK opens its own login or logout. The result comes as VANTOR_SDK_LOGINSUCCESS or
    /// VANTOR_SDK_LOGOUTGAME.
    virtual bool showLogin() { return false; }
    virtual bool logoutGame() { return false; }
    /// Returns true when the SDK asks the player to confirm, or has closed the game.
    virtual bool exitGame() { return false; }
    virtual bool exitApp() { return false; }

    /// Starts a payment. False when payments aren't available. The server reports what was bought. The SDK calls the
    /// diamonds points: `pointRate` is how many a unit of money buys, `pointName` their name in the player's language.
    /// It also expects the last three arguments, which the game has no use for.
    virtual bool pay(double price, std::string_view product, std::string_view name, int pointRate,
                     std::string_view pointName, std::string_view = "", int = 0, std::string_view = "")
    {
        tell(fmt::format("pay {} {} {} {} {}", price, product, name, pointRate, pointName));
        return false;
    }

    void changeServer(int64_t id, std::string_view name, int64_t opSid);
    void setRoleInfo(std::string_view nickname, int64_t level, int64_t roleId, int64_t created, int64_t vip,
                     std::string_view user);
    void setGameData(int key, std::string_view value);
    void onGameEvent(std::string_view event);
    /// Reports a step of starting the game and its outcome, for the operators' statistics.
    void report(int step, std::string_view outcome = {});

protected:
    /// All reports end here.
    virtual void tell(const std::string& what);
};
