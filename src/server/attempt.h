#pragma once
#include "app/rules/protocol.h"
#include "server/Transaction.h"
#include <exception>
#include <string_view>
#include <type_traits>

namespace server {

/// How the log line of a caught exception begins. A test in which it appears fails.
inline constexpr std::string_view FAULT = "an error of ours";

/// For `who`, when there is no single player to name in the log.
inline constexpr int64_t NO_PLAYER = 0;

/// Logs an error, the same one at most once a minute.
void logFault(std::string_view what, int64_t who, std::string_view error);

/// Does the work and catches its exceptions: a bug ends one request, not the server, and the request counts as refused.
/// `who` is the player, for the log. Returns `proto::OK`, or the error code: the work's own, or that of an exception.
template<class Work>
int catchErrors(std::string_view what, int64_t who, Work work)
try {
    if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
        return work(), 0;
    else
        return work();
} catch (const std::exception& error) {
    logFault(what, who, error.what());
    return proto::NOT_HERE;
}

/// The same, and an exception also undoes everything that the work has changed. Without an exception the changes stay,
/// even if the work returns an error code.
template<class Work>
int attempt(std::string_view what, int64_t who, Work work)
{
    return catchErrors(what, who, [&] {
        Transaction transaction; // undoes the changes if an exception leaves this scope
        return work();
    });
}

}
