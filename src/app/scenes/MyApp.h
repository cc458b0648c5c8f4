#pragma once
#include "vz/Owner.h"
#include <memory>
#include <string>

namespace vz {
class Window;
}
class VantorSdk;
union SDL_Event;

/// The application. Whoever runs it lets its time pass and has it drawn; nothing in it waits or reads the wall clock.
class MyApp : public vz::Owner
{
public:
    enum class Picture { Window, Hidden, None }; // a test that only taps needs no picture at all

    struct Options
    {
        Picture picture = Picture::Window;
        int width = 1136;   // of a window 640 high: tablets are narrower, long phones wider
        std::string folder; // with art, sound and data; beside the program unless given
        bool sound = true;
        bool isDevelopment = false;
        std::string home; // the player's own folder: settings and downloads; without one they last as long as the app
        std::string service;            // address of the operations service, which knows the servers
        std::shared_ptr<VantorSdk> sdk; // the publisher's, where there is one
    };
    explicit MyApp(Options options);
    ~MyApp() override;

    /// False once the player has closed the window.
    bool step(double seconds);
    /// False when a new screen's pictures are still on their way.
    bool draw();
    /// Writes the screen as a picture.
    bool save(const std::string& file);

    /// The player looks at something else on the device, and comes back.
    void enterBackground();
    void enterForeground();

private:
    void onCreate();
    void end();
    void hearDevice(const SDL_Event& event);

    Options options_;
    std::unique_ptr<vz::Window> window_;
    bool mustRestart_ = false;
    bool isOpen_ = true;
    int64_t backgroundTime_ = 0;
    vz::Timer waitTimeHandler_;
};
