#pragma once
#include <functional>
#include <memory>

namespace vz {

class Events;
template<class Data>
struct Event;
enum class Pass { On, Stop };

/// Refers to the owner of a callback without keeping it alive. Expired: the owner is gone, and the callback is never
/// called.
using Life = std::weak_ptr<const void>;

/// A running timer. It ends by itself, with its owner, or when told to.
class Timer
{
public:
    Timer() = default;
    explicit Timer(std::weak_ptr<bool> running) : running_(std::move(running)) {}

    void stop()
    {
        if (auto running = running_.lock())
            *running = false;
        running_.reset();
    }
    bool isRunning() const
    {
        auto running = running_.lock();
        return running && *running;
    }

private:
    std::weak_ptr<bool> running_;
};

/// Base of everything that registers callbacks: nodes, models, the application.
/// Whatever is registered through these calls ends with the owner. They work from the constructor on.
class Owner
{
public:
    Owner() = default;
    Owner(const Owner&) = delete;
    Owner& operator=(const Owner&) = delete;
    virtual ~Owner() = default;

    /// Hand this to anything that keeps a callback of this owner: sockets, requests, loaders.
    Life life() const { return life_; }

    /// Calls the method, or a function, at each such event: `listen(app.events, HERO_CHANGED, &HeroView::refreshHero)`.
    /// It may take the event's data or nothing, and answer nothing or `Pass::Stop`.
    template<class Data, class Handler>
    void listen(Events& events, const Event<Data>& event, Handler handler);

    /// The same, after all that were registered without "last".
    template<class Data, class Handler>
    void listenLast(Events& events, const Event<Data>& event, Handler handler);

    /// Timers on the app's clock; battle speed and pause don't touch them.
    Timer after(double seconds, std::function<void()> call);
    Timer every(double seconds, std::function<void()> call);
    Timer nextFrame(std::function<void()> call) { return after(0, std::move(call)); }

protected:
    /// Ends everything that was registered so far. A node does so when it leaves the scene.
    void endCallbacks() { life_ = std::make_shared<char>(); }

private:
    template<class Data, class Handler>
    auto bound(Handler handler);

    std::shared_ptr<const void> life_ = std::make_shared<char>();
};

}

#include "vz/Events.h"
