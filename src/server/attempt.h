#pragma once
#include "app/rules/protocol.h"
#include "server/Undo.h"
#include <exception>
#include <string_view>
#include <type_traits>

namespace server {

/// What the log then says first. Tests end with it.
inline constexpr std::string_view FAULT = "an error of ours";

/// The same one is told once a minute, however often it comes: it mustn't fill the log.
void tellFault(std::string_view what, int64_t who, std::string_view error);

/// An error of ours ends what somebody was about, not the server: it counts as refused. Nobody, 0, is the server. Work
/// that can't be refused answers nothing.
template<class Work>
int survive(std::string_view what, int64_t who, Work work)
try {
    if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
        return work(), 0;
    else
        return work();
} catch (const std::exception& error) {
    tellFault(what, who, error.what());
    return proto::NOT_HERE;
}

/// And nothing of it stays.
template<class Work>
int attempt(std::string_view what, int64_t who, Work work)
{
    return survive(what, who, [&] {
        Undo undo;
        return work();
    });
}

}
