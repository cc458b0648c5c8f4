#pragma once
#include <cstdint>
#include <string>

/// A notice of the device at a server time, for who isn't playing then. Another with the same key takes its place.
/// On the desktop it is only noted in the log. None comes to who has switched them off.
void addPush(const std::string& text, int64_t time, const std::string& key);
/// What everybody is told of: the meals of today and tomorrow.
void initGamePushInfo();
