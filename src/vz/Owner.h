#pragma once
#include <functional>
#include <memory>

namespace vz {

class Events;
template<class Data>
struct Event;
/// What a listener returns: `Stop` keeps the event from later listeners.
enum class Pass { On, Stop };

/// Refers to the owner of a callback without keeping it alive. Expired: the owner is gone, and the callback is never
/// called.
using OwnerRef = std::weak_ptr<const void>;

/// A running timer. It ends after its call, with its owner, or when it is stopped or another one is assigned.
class Timer
{
public:
    Timer() = default;
    explicit Timer(std::weak_ptr<bool> running) : running_(std::move(running)) {}
    Timer(Timer&&) = default;
    Timer& operator=(Timer&& next)
    {
        stop();
        running_ = std::move(next.running_);
        return *this;
    }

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

/// Base of everything that registers callbacks: nodes, models, the application. Callbacks that are registered here end
/// with the owner. These functions can be used from the constructor on.
class Owner
{
public:
    Owner() = default;
    Owner(const Owner&) = delete;
    Owner& operator=(const Owner&) = delete;
    virtual ~Owner() = default;

    /// For everything else that stores a callback of this owner, such as sockets, requests and loaders.
    OwnerRef ownerRef() const { return life_; }

    /// Calls a method or a function at each such event: `listen(app.events, HEROES_CHANGED, &GrowthPanel::refresh)`. It
    /// takes the event's data or nothing, and returns nothing or a `Pass`.
    template<class Data, class Handler>
    void listen(Events& events, const Event<Data>& event, Handler handler);

    /// The same, but called after all listeners that were added with `listen`.
    template<class Data, class Handler>
    void listenLast(Events& events, const Event<Data>& event, Handler handler);

    /// Timers on `Clock`. Battle speed and pause don't affect them.
    Timer after(double seconds, std::function<void()> call);
    Timer every(double seconds, std::function<void()> call);
    Timer nextFrame(std::function<void()> call) { return after(0, std::move(call)); }

protected:
    /// Ends all callbacks that were registered so far. A node does so when it leaves the scene.
    void endCallbacks() { life_ = std::make_shared<char>(); }

private:
    /// Wraps a handler so that it takes the event's data by pointer and returns a `Pass`.
    template<class Data, class Handler>
    auto bound(Handler handler);

    std::shared_ptr<const void> life_ = std::make_shared<char>();
};

}

#include "vz/Events.h"
