#pragma once
#include "vz/Node.h"
#include <set>

/// What a simulated player sees, and where he can tap it.
namespace players {

inline bool has(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}
/// Each number becomes one sign.
std::string withoutNumbers(std::string_view text);

constexpr const char* MORE = "more";           // of a list that goes on
constexpr std::string_view WORDS = "晨風";     // that he writes wherever he can
constexpr std::string_view SHORT = "too few "; // how a thing looks of which more is needed

constexpr std::string_view MARKED = "marked "; // what a store sells and he came for

/// Something that can be tapped, or dragged, where it stands.
struct Spot
{
    vz::Vec2 at;
    std::string name;    // its words without numbers, else its picture
    std::string looks;   // all its pictures
    bool isLit = false;  // a button that promises to do something
    bool isGray = false; // a button that can't do it now
    bool hasDot = false;
    bool isGround = false; // as large as the screen: a tap beside everything
    vz::Vec2 drag;         // there is more to see when a finger goes that way

    bool shows(std::string_view word) const { return has(name, word) || has(looks, word); }
};
std::vector<Spot> findSpots();
/// Buttons that nobody can tap, as their own screen lies above them: each that was seen.
std::set<std::string>& buriedThings();

/// What somebody would notice, without what runs down by itself.
std::string look();
/// The words that pass by above everything.
std::string hearToast();
/// The power that the screen shows.
int64_t seenPower();

}
