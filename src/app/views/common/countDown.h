#pragma once
#include "vz/Label.h"

/// Keeps a label at what is left until a server time: "01:59:59", with the days in front when there are any. `words`
/// stand before it, or round it where they say %{1}. At the end the label empties, and `over` is called once; it isn't
/// for what was over before. A new call replaces the last.
///
///     countDown(*time_, data.end_time(), text(TEXT_LEFT), [this] { showResults(); });
void countDown(vz::Label& label, int64_t end, const std::string& words = "", std::function<void()> over = {});
/// Where the time is told in another way: `say` gets the seconds that are left.
void countDown(vz::Label& label, int64_t end, std::function<std::string(int64_t left)> say, std::function<void()> over);
