#pragma once
#include "server/Player.h"

namespace server {

inline constexpr const char* WORLD = "world";
inline constexpr const char* GUILD = "guild";
inline constexpr const char* PRIVATE = "player";
inline constexpr const char* SYSTEM = "system";
inline constexpr const char* ROOM = "team"; // of a room

msg::ClientTalkMessage lineOf(const std::string& words);
/// Sends a line to everybody in the channel, and stores it for those who sign in later.
void say(Player& speaker, const std::string& channel, msg::ClientTalkMessage line);
/// Sends a line to one player. False when that player has blocked the speaker.
bool sayTo(Player& speaker, Player& partner, msg::ClientTalkMessage line);
/// The players with whom this one has private talks. Each talk is stored as a `save::Talk` under the partner's number.
std::vector<int64_t> partnersOf(Player& player);
/// Sends a line to the members of a room, and stores it in `talk`. Without a speaker it comes from the server.
void sayInRoom(const std::vector<std::shared_ptr<Player>>& listeners, save::Talk& talk, Player* speaker,
               msg::ClientTalkMessage line);
/// Rate limit: five lines at once, then one every two seconds.
bool mayTalkNow(Player& player);
/// 0 when the player may send this line now, or the error code.
int chatError(Player& player, const msg::ClientTalkMessage& line);
/// Sends a line from the server to everybody. It appears in the system channel and runs across the screen.
void announce(Server& server, int64_t notice, const std::vector<std::string>& arguments);
/// Announces to everybody that a player has got or improved a hero, if it is a rare one.
void announceHero(Player& player, int64_t notice, const msg::HeroRecord& hero);

}
