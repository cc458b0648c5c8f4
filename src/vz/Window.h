#pragma once
#include "vz/Stage.h"
#include <SDL.h>
#include <string>
#include <vector>

namespace vz {

enum class FrameState;

/// The window. It shows the stage and passes touches and keys to it. Without a display it draws off the screen.
class Window
{
public:
    struct Options
    {
        std::string title;
        int width = 1136;
        int height = 640;
        bool visible = true;
    };
    explicit Window(const Options& options);
    ~Window();

    /// Handles the player's input. False when the window was closed.
    bool pump();
    /// Draws a frame. False when it needs pictures that are still being read: then the last frame stays on the screen.
    bool draw();
    /// Writes what is drawn as a PNG file.
    bool save(const std::string& file);

    /// The size of stage that would fill the window. A screen that was built for another size is shown whole, with free
    /// edges.
    static Size fitting() { return fitting_; }

    SDL_Renderer* renderer() const { return renderer_; }
    /// Called for every system event, such as going to the background.
    std::function<void(const SDL_Event&)> onEvent;

private:
    /// Whether the window is visible, not minimised.
    bool isShown() const;
    FrameState paint();
    void fit();
    void place();
    Vec2 toPoints(int x, int y) const;
    SDL_Rect toSystem(const Node& node) const;
    void touch(const SDL_TouchFingerEvent& event);

    static inline Size fitting_{1136, 640};

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    bool isOffscreen_; // drawn off the screen, for measurements or files
    int width_ = 0;
    int height_ = 0;
    float pixels_ = 1;
    SDL_Rect view_{};      // where the stage is
    float shownWidth_ = 0; // of the stage that is placed there
    static constexpr SDL_FingerID NOBODY = -1;
    std::vector<SDL_FingerID> fingers_; // the touching fingers, by number; NOBODY where one is free
};

/// Opens a web page in the device's browser. Other addresses than http and https are refused.
void openUrl(const std::string& address);

}
