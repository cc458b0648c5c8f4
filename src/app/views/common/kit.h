#pragma once
#include "app/views/common/style.h"
#include "vz/Button.h"
#include "vz/ProgressBar.h"
#include "vz/ScrollView.h"
#include "vz/Slider.h"
#include <fmt/format.h>

/// The widgets from which all screens are built, in the game's style. Positions count from the lower left corner of the
/// parent node.
namespace kit {

using vz::Node;
using vz::Place;
using vz::Size;
using vz::Vec2;

enum class ButtonKind { Yellow, Blue, SmallYellow, Small };

/// A screen's main button is yellow, all others are blue.
vz::Button* button(Node& on, const Place& place, const std::string& title, ButtonKind kind, std::function<void()> click,
                   float width = 0);

/// A window's frame with its title ribbon on the upper edge.
vz::NinePatch* panel(Node& on, const Place& place, Size size);
vz::Sprite* title(Node& on, const Place& place, const std::string& text);
/// Parchment for rows and long text; a dark field for counters and pictures.
vz::NinePatch* card(Node& on, const Place& place, Size size);
vz::NinePatch* field(Node& on, const Place& place, Size size, float opacity = 1);

/// Row of a list: plain; gold for the player's own and what can be claimed; grey when done; blue on pictures.
enum class Row { Plain, Gold, Done, Blue };
vz::NinePatch* row(Node& on, const Place& place, Size size, Row kind = Row::Plain);

/// A small picture as a button. Taps a little beside it count, too, because a finger is wider.
vz::Button* iconButton(Node& on, const Place& place, std::string_view picture, float side, std::function<void()> click);
/// The same with a plus, which leads to more of something.
vz::Button* plus(Node& on, const Place& place, float side, std::function<void()> click);

/// Adds a red dot to the upper right corner of a node.
vz::Sprite* dot(Node& on);
/// n stars, the others of `of` empty.
Node* stars(Node& on, const Place& place, int n, int of = 0, float size = 20);

/// The kinds of bars only differ in colour: green, blue, gold and red.
enum class Bar { Life, Anger, Experience, Foe };
vz::ProgressBar* bar(Node& on, const Place& place, Bar kind, Size size);

/// Shows something that can be owned: the background of its quality, the picture and the frame.
void framedIcon(Node& on, const std::string& picture, int64_t quality, float part = .8f);

/// Counts a number up or down on a label, between two texts.
void countTo(vz::Label& label, int64_t from, int64_t to, float seconds, const std::string& before = "",
             const std::string& after = "");

/// A check box with its text. The place is that of the box's left edge. `change` is only called for taps.
vz::Button* check(Node& on, const Place& place, const std::string& title, bool isOn, std::function<void(bool)> change,
                  const vz::TextStyle& style = style::PAPER);
/// Lets taps on a check box's text count, too. `check` does so by itself for the text that it gets.
void tickByText(Node& words, vz::Button& box);

/// Icon and amount as one line, red when the player has too little.
Node* price(Node& on, const Place& place, std::string_view icon, const std::string& amount, const vz::TextStyle& style,
            bool enough = true);
/// What a price takes from the player.
struct Cost
{
    int64_t item, amount;
};
/// The same, and the colour changes as soon as the player has enough or too little of the item.
Node* price(Node& on, const Place& place, std::string_view icon, const std::string& amount, const vz::TextStyle& style,
            const Cost& cost);

/// A golden light behind a card that can be bought or claimed.
Node* glow(Node& on, Size size);

vz::Label* label(Node& on, const Place& place, const std::string& text, const vz::TextStyle& style = style::LABEL);

/// Tabs for a `vz::TabGroup`: at the left edge of the screen, with a picture if wanted; and above a card.
vz::Ptr<vz::Button> sideTab(const std::string& title, float width, std::string_view icon = {});
vz::Ptr<vz::Button> topTab(const std::string& title, float width = 132);
/// Updates a tab's look; for the group's `onLook`.
void styleTab(vz::Button& tab, bool chosen);

/// The vertical gold edge between tabs and their content.
Node* edge(Node& on, float x, float y, float height);
/// A small ribbon with a label for a card. `color` is "red", "green", "violet", "blue" or "gold".
Node* tag(Node& on, const Place& place, const std::string& text, std::string_view color = "red");

/// A column of tabs at the left edge of a window. `change` gets the chosen one, and is called at once for the first.
vz::ScrollView* column(Node& on, const Place& place, Size size, const std::vector<std::string>& titles,
                       std::function<void(int)> change);

}
