#include "app/manager/VantorSdk.h"
#include "vz/Log.h"

void VantorSdk::changeServer(int64_t id, std::string_view name, int64_t opSid)
{
    tell(fmt::format("server {} {} {}", id, name, opSid));
}

void VantorSdk::setRoleInfo(std::string_view nickname, int64_t level, int64_t roleId, int64_t created, int64_t vip,
                            std::string_view user)
{
    tell(fmt::format("role {} level {} id {} created {} vip {} user {}", nickname, level, roleId, created, vip, user));
}

void VantorSdk::setGameData(int key, std::string_view value)
{
    tell(fmt::format("data {} {}", key, value));
}

void VantorSdk::onGameEvent(std::string_view event)
{
    tell(fmt::format("event {}", event));
}

void VantorSdk::report(int step, std::string_view outcome)
{
    tell(fmt::format("report xj_{} {}", step, outcome));
}

void VantorSdk::tell(const std::string& what)
{
    vz::logTo("sdk", what);
}
