#pragma once
#include "server/Server.h"

namespace server {

/// Asks the world's database for a single number; 0 when there is none.
inline int64_t queryNumber(Server& server, const std::string& question,
                           const std::vector<WorldFile::Value>& values = {})
{
    auto numbers = server.world.query(question, values);
    return numbers.empty() ? 0 : numbers[0];
}

}
