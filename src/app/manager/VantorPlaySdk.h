#pragma once
#include <cstdint>
#include <string_view>

/// The interface to the publisher's community for players. This implementation only writes its calls to the log, with
/// the tag "sdk".
class VantorPlaySdk
{
public:
    virtual ~VantorPlaySdk() = default;

    virtual void login(std::string_view nickname, int64_t server, std::string_view token, int64_t avatar);
    virtual void enterGame(int64_t opid, int64_t server, std::string_view nickname);
    /// Opens the community above the game.
    virtual void show();
};
