#pragma once
#include "vz/Node.h"
#include <set>

/// What is on the screen, and where it can be tapped.
namespace players {

inline bool has(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}
/// Replaces each number by #.
std::string withoutNumbers(std::string_view text);

constexpr const char* MORE = "more";             // name of the control that scrolls a list
constexpr std::string_view TYPED_TEXT = "晨風";  // typed into every text field
constexpr std::string_view TOO_FEW = "too few "; // added to `pictures` of an item of which more is needed

constexpr std::string_view HIGHLIGHTED = "marked "; // added to `pictures` of the goods that the store highlights

/// Something that can be tapped or dragged.
struct Control
{
    vz::Vec2 at;
    std::string name;        // its texts without numbers, or its first picture
    std::string pictures;    // paths of all its pictures
    bool isEnabled = false;  // an enabled button
    bool isDisabled = false; // a disabled button
    bool hasRedDot = false;
    bool isBackground = false; // nearly as large as the screen; closes pop-ups
    vz::Vec2 drag;             // scrolls a list if it isn't 0

    bool shows(std::string_view word) const { return has(name, word) || has(pictures, word); }
};
std::vector<Control> findControls();
/// Buttons found so far that can't be tapped because their own screen covers them.
std::set<std::string>& coveredButtons();

/// All texts and pictures on the screen, without countdowns, toasts and effects.
std::string look();
/// The texts of the toasts on the screen.
std::string readToast();
/// The power that the screen shows; 0 if there is none.
int64_t shownPower();

}
