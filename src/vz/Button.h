#pragma once
#include "vz/Label.h"
#include "vz/Sprite.h"

namespace vz {

/// A button. Code can call `onClick`, too, as the tutorial does.
class Button : public Node
{
public:
    struct Options
    {
        std::string picture; // empty: an invisible area of the given size
        Size size;           // empty: as large as the picture; otherwise the picture is stretched as a nine-patch
        std::string title;
        TextStyle style;
        std::string sound = "COMMOM_BUTTON";
        double coolDown = 0.3; // seconds in which further taps are ignored
        bool zooms = true;
    };
    explicit Button(Options options);
    void build() override;

    /// A click calls a copy, so a `mutable` lambda would forget its state.
    std::function<void()> onClick;
    /// Tells apart buttons with the same texts, such as those of different goods in a list.
    std::string about;
    /// It only brings the player something, so a tap too many does no harm.
    bool isFree = false;
    /// Called repeatedly while the button is held, for plus and minus buttons.
    std::function<void()> onHold;

    /// A disabled button takes no taps, and is drawn grey unless `gray` is false.
    void setEnabled(bool enabled, bool gray = true);
    bool isEnabled() const { return enabled_; }
    void setTitle(const std::string& title);
    const std::string& title() const { return options_.title; }
    void setPicture(std::string_view path);
    void setCoolDown(double seconds) { options_.coolDown = seconds; }
    double coolDown() const { return options_.coolDown; }
    void click();

    /// The button's picture, which carries title and icons and zooms with them when pressed.
    Sprite* face() const { return face_; }
    Label* label() const { return label_; }

    bool touched(const Touch& touch) override;

private:
    void press(bool down);
    void repeatHold();

    Options options_;
    Sprite* face_ = nullptr;
    Label* label_ = nullptr;
    bool enabled_ = true;
    bool held_ = false;
    double readyAt_ = 0;
    Timer holding_;
};

/// Plays a button's sound. Set by the app.
extern std::function<void(std::string_view sound)> playButtonSound;

}
