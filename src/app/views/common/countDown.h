#pragma once
#include "vz/Label.h"

/// Shows the time left until a server time on a label: "01:59:59", with the days before it if there are any. `words`
/// come before it, or contain it as %{1}. At the end the label is emptied and `over` is called once, but not if the
/// time was already over. A new call replaces the last one.
///
///     countDown(*time_, data.end_time(), text(TEXT_LEFT), [this] { showResults(); });
void countDown(vz::Label& label, int64_t end, const std::string& words = "", std::function<void()> over = {});
/// The same without words.
void countDown(vz::Label& label, int64_t end, std::function<void()> over);
/// The same with a text of its own: `say` gets the seconds that are left.
void countDown(vz::Label& label, int64_t end, std::function<std::string(int64_t left)> say, std::function<void()> over);
/// Ends a label's countdown, if there is one, so that the label can show other words.
void stopCountDown(vz::Label& label);
