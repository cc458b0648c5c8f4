#pragma once
#include "vz/Stage.h"
#include <SDL.h>
#include <string>

namespace vz {

/// The window: shows the stage and brings it touches and keys. Without a display it draws off the screen.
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

    /// Takes what the player did since the last time. False when the window was closed.
    bool pump();
    void draw();
    /// Writes what is drawn as a PNG file.
    bool save(const std::string& file);

    SDL_Renderer* renderer() const { return renderer_; }
    /// The mouse, keyboard and background events that are no business of the stage.
    std::function<void(const SDL_Event&)> onEvent;

private:
    void fit();
    Vec2 toPoints(int x, int y) const;

    SDL_Window* window_ = nullptr;
    SDL_Renderer* renderer_ = nullptr;
    int width_ = 0;
    int height_ = 0;
    float pixels_ = 1;
};

/// Shows a page of the web in the device's browser. What isn't one is refused.
void openAddress(const std::string& address);

}
