#pragma once
#include "server/Player.h"

namespace server {

inline constexpr const char* WORLD = "world";
inline constexpr const char* GUILD = "guild";
inline constexpr const char* PRIVATE = "player";
inline constexpr const char* SYSTEM = "system";
inline constexpr const char* ROOM = "team"; // of those who set out together

msg::ClientTalkMessage lineOf(const std::string& words);
/// Brings a line to everybody of the speaker's channel, and keeps it for those who come later.
void say(Player& speaker, const std::string& channel, msg::ClientTalkMessage line);
/// To one player alone. False when he doesn't want to hear from the speaker.
bool sayTo(Player& speaker, Player& partner, msg::ClientTalkMessage line);
/// Those with whom a player talks so. Each talk is kept for itself, as a `save::Talk` with the partner's number.
std::vector<int64_t> partnersOf(Player& player);
/// Among those who sit together; the lines stay in `talk`. Nobody speaks: then it is the server's.
void sayAmong(const std::vector<std::shared_ptr<Player>>& listeners, save::Talk& talk, Player* speaker,
              msg::ClientTalkMessage line);
/// Five lines at once, then one every two seconds: nobody talks all others out of a channel.
bool mayTalkNow(Player& player);
/// 0 when a player may say that now, in whatever channel.
int mayTalk(Player& player, const msg::ClientTalkMessage& line);
/// From the server itself: a line of the system channel, which also runs across everybody's screen.
void announce(Server& server, int64_t notice, const std::vector<std::string>& arguments);
/// Somebody has called a hero, or has made one better. Nobody hears of the common ones.
void announceHero(Player& player, int64_t notice, const msg::HeroRecord& hero);

}
