#pragma once
#include "app/rules/protocol.h"
#include "vz/Log.h"
#include <exception>

namespace server {

/// What the log then says first. Tests end with it.
inline constexpr std::string_view FAULT = "an error of ours";

/// An error of ours ends what somebody was about, not the server: it counts as refused. Nobody, 0, is the server.
template<class Work>
int attempt(std::string_view what, int64_t who, Work work)
try {
    return work();
} catch (const std::exception& error) {
    vz::logError("{} in {} of {}: {}", FAULT, what, who, error.what());
    return proto::NOT_HERE;
}

}
