#include "app/manager/push.h"
#include "vz/Log.h"

void addPush(const std::string& text, int64_t time, const std::string& key)
{
    vz::logTag("push", "{} at {}: {}", key, time, text);
}
