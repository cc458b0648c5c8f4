#include "app/manager/VantorPlaySdk.h"
#include "vz/Log.h"

void VantorPlaySdk::login(std::string_view nickname, int64_t server, std::string_view /*a secret*/, int64_t avatar)
{
    vz::logTag("sdk", "community: {} of {} with face {}", nickname, server, avatar);
}

void VantorPlaySdk::enterGame(int64_t opid, int64_t server, std::string_view nickname)
{
    vz::logTag("sdk", "community: {} plays on {} of {}", nickname, server, opid);
}

void VantorPlaySdk::show()
{
    vz::logTag("sdk", "community: shown");
}
