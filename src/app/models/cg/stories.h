#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

/// One line of a story.
struct StoryTalk
{
    int64_t hero;     // who speaks
    int side;         // 1 on the left, 2 on the right
    const char* talk;
};

/// The lines of a story. Those of a fight are told in parts: "fight_1_s" before its first wave, "fight_1_e" after it.
/// Empty where nothing is said.
const std::vector<StoryTalk>& storyOf(int64_t id, std::string_view part = {});
