#pragma once
#include <cstdint>
#include <fmt/format.h>
#include <string>
#include <string_view>

/// The publisher's program on the device: it signs players in, takes their money and is told what they do.
/// This one does nothing by itself, so the game asks for an account in its own way. Its log has the tag "sdk".
class VantorSdk
{
public:
    virtual ~VantorSdk() = default;

    // Where the client runs, and for whom.
    std::string platform = "windows"; // "ios" and "android" sign in through the SDK
    int64_t gameid = 1001;
    int64_t opid = 1001;  // operator
    int64_t gameOpid = 1; // channel
    std::string apiGameOpId = "1";
    std::string fromId = "local";
    std::string deviceId = "desktop";
    std::string phoneModel = "PC";
    std::string phoneSysVersion = "1";
    std::string device_info;
    int64_t tolvaVip = 0;
    int64_t rightCode = 0;      // 3: the player needn't be told of permissions
    bool isDevPlatform = false; // a channel of the developers: its servers always let them in
    bool isInitFail = false;

    /// The player, as the SDK knows him; empty without it.
    std::string userId;

    /// An account is a name and nothing more.
    bool signsInByName() const { return platform == "windows"; }

    /// True: the SDK shows it, and says in VANTOR_SDK_LOGINSUCCESS or VANTOR_SDK_LOGOUTGAME how it ended.
    virtual bool showLogin() { return false; }
    virtual bool logoutGame() { return false; }
    /// True: the SDK asks the player by itself, or has closed the game.
    virtual bool exitGame() { return false; }
    virtual bool exitApp() { return false; }

    /// Sells a product of the publisher's shop. False: nobody here takes money. What was bought, the server tells.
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
    /// What the operators count: the step of the way into the game, and how it went.
    void report(int step, std::string_view outcome = {});

protected:
    /// Everything that is told ends here.
    virtual void tell(const std::string& what);
};
