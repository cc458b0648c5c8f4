#pragma once
#include "vz/Label.h"
#include "vz/Sprite.h"

namespace vz {

/// A control to tap. `onClick` may also be run from code, as the tutorial does.
class Button : public Node
{
public:
    struct Options
    {
        std::string picture; // none = an invisible area of the given size
        Size size;           // none = as large as the picture; else stretched as a nine-patch
        std::string title;
        TextStyle style;
        std::string sound = "COMMOM_BUTTON";
        double coolDown = 0.3; // a second tap within this time does nothing
        bool zooms = true;
    };
    explicit Button(Options options);
    void build() override;

    std::function<void()> onClick;
    /// Runs while the button is held, again and again: plus and minus.
    std::function<void()> onHold;

    /// Off: takes no taps, and looks grey unless told otherwise.
    void setEnabled(bool enabled, bool gray = true);
    bool isEnabled() const { return enabled_; }
    void setTitle(const std::string& title);
    const std::string& title() const { return options_.title; }
    void setPicture(std::string_view path);
    void setCoolDown(double seconds) { options_.coolDown = seconds; }
    void click();

    /// What stands on the button: title and icons; it zooms with it.
    Sprite* face() const { return face_; }
    Label* label() const { return label_; }

    bool touched(const Touch& touch) override;

private:
    void press(bool down);
    void holdOn();

    Options options_;
    Sprite* face_ = nullptr;
    Label* label_ = nullptr;
    bool enabled_ = true;
    bool held_ = false;
    double readyAt_ = 0;
    Timer holding_;
};

/// How a button makes itself heard; the app sets it to its sounds.
extern std::function<void(std::string_view sound)> playButtonSound;

}
