#pragma once
#include <cstdint>
#include <string_view>

/// The publisher's community of players beside the game. This one only notes what it is told, in the log's tag "sdk".
class VantorPlaySdk
{
public:
    virtual ~VantorPlaySdk() = default;

    virtual void login(std::string_view nickname, int64_t server, std::string_view token, int64_t avatar);
    virtual void enterGame(int64_t opid, int64_t server, std::string_view nickname);
    /// Opens it over the game.
    virtual void show();
};
