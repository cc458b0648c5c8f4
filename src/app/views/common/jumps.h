#pragma once
#include <cstdint>
#include <string_view>

/// Opens what a task, wish or hint names as its place: "jumpToLevel", "jumpToArena", "fun_940" ... The lock of the
/// target's function counts. Nothing happens for "0" and unknown places.
void jumpTo(std::string_view where, int64_t extra = 0);
