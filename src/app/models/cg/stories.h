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

/// The steps of a story, a copy to do with as one likes. Those of a fight are told in parts: "fight_1_s" before its
/// first wave, "fight_1_e" after it, "fight_lose" after a lost one; without a part it is a story that is played alone.
/// Empty where nothing is told.
StorySteps storyOf(int64_t id, std::string_view part = {});
/// All its parts.
vz::Json storyParts(const std::string& id);
/// Keeps a story that a developer has made; it takes the place of the game's own on this device. The file's name, or
/// nothing when it can't be written.
std::optional<std::string> saveStory(const std::string& id, const vz::Json& parts);
/// Whether this device has its own.
bool isStorySaved(const std::string& id);

/// What a step has to say: the number of a text, or the words themselves.
std::string storyText(const vz::Json& value);

// --- the form of the files

/// Nothing for a text that is damaged; `error` then says where.
std::optional<vz::Json> readStory(std::string_view text, std::string& error);
/// All parts, in the order in which a fight tells them.
std::string writeStory(const vz::Json& parts);
std::string writeStoryValue(const vz::Json& value, const std::string& indent = "");
