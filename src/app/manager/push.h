#pragma once
#include <cstdint>
#include <string>

/// Schedules a notification of the device at a server time, for when the player isn't in the game. A new one replaces
/// the last one with the same key. On the desktop it is only written to the log. Does nothing when the player has
/// switched notifications off.
void addPush(const std::string& text, int64_t time, const std::string& key);
/// Schedules notifications for the meals of today and tomorrow.
void initGamePushInfo();
