#pragma once
#include "vz/Json.h"
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A step of a story: its command ("type"), when it begins ("delay"), and what the command takes.
using StoryStep = vz::Json;
/// In the order in which they were written.
using StorySteps = std::vector<StoryStep>;

/// A copy of the steps of a story. Stories of fights have parts: "fight_1_s" before the first wave, "fight_1_e" after
/// it, "fight_lose" after a defeat. Without a part it is a story that is played on its own. Empty when there is none.
StorySteps storyOf(int64_t id, std::string_view part = {});
vz::Json storyParts(const std::string& id);
/// Saves a story from the developer's editor; on this device it replaces the game's own. Returns the file's name, or
/// nothing when it can't be written.
std::optional<std::string> saveStory(const std::string& id, const vz::Json& parts);
bool isStorySaved(const std::string& id);

/// The text of a step, which is either the id of a text or the words themselves.
std::string storyText(const vz::Json& value);

// --- file format

/// Empty when the text has an error; `error` then says where.
std::optional<vz::Json> readStory(std::string_view text, std::string& error);
/// Writes all parts, in the order in which a fight plays them.
std::string writeStory(const vz::Json& parts);
std::string writeStoryValue(const vz::Json& value, const std::string& indent = "");
