#pragma once
#include "app/manager/WaitLoading.h"
#include "vz/Owner.h"
#include <memory>
#include <string>

namespace vz {
class Window;
}
class VantorSdk;
union SDL_Event;

/// The application. Its owner calls `step` and `draw`. It never blocks, and doesn't read the system's clock.
class MyApp : public vz::Owner
{
public:
    enum class Picture { Window, Hidden, None }; // tests that only tap need no picture at all

    struct Options
    {
        Picture picture = Picture::Window;
        int width = 1136;   // for a height of 640: tablets are narrower, long phones wider
        std::string folder; // art, sound and data; by default beside the program
        bool sound = true;
        bool isDevelopment = false;
        std::string home;               // for settings and downloads; if empty, nothing is stored
        std::string service;            // URL of the operators' web service, which lists the servers
        std::shared_ptr<VantorSdk> sdk; // the publisher's SDK, if there is one
    };
    explicit MyApp(Options options);
    ~MyApp() override;

    /// Lets time pass. False when the player has closed the window.
    bool step(double seconds);
    /// Draws a frame. False while the pictures of a new screen are still being loaded.
    bool draw();
    /// Saves a screenshot.
    bool save(const std::string& file);

    /// To be called when the app goes to the background and when it comes back.
    void enterBackground();
    void enterForeground();

private:
    void openWindow();
    void onCreate();
    void end();
    void takeNoTapsWhileWaiting();
    void showThatAnswersAreMissing();
    void onDeviceEvent(const SDL_Event& event);

    Options options_;
    std::unique_ptr<vz::Window> window_;
    WaitLoading waitingForReply_; // a cover over the whole screen, which takes all taps
    double waitsSince_ = 0;       // when the cover was shown
    double waitsUntil_ = 0;       // when it may go
    WaitLoading waitingForAnswers_; // a sign without a cover
    bool mustRestart_ = false;
    bool isOpen_ = true;
    int64_t backgroundTime_ = 0;
    vz::Timer waitTimer_;
};
