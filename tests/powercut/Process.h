#pragma once
#include <functional>
#include <string>
#include <sys/types.h>

namespace powercut {

/// Does some work in a process of its own, which can be killed at any moment.
class Process
{
public:
    explicit Process(const std::function<void()>& work);
    /// Kills it if it still runs.
    ~Process();
    Process(const Process&) = delete;

    /// Waits until the work calls `begun`. False when it ends without.
    bool begins();
    /// Waits for the end and returns the exit status: 0 when the work is done, FAILED when it threw an error,
    /// or KILLED.
    int wait();
    /// Asks the work to end: `mustEnd` is true there from now on.
    int end();
    int kill();

    static constexpr int FAILED = 1, KILLED = 137;
    /// Why the work failed, and what the server had logged before.
    std::string error() const;

    /// For the work itself.
    static void begun();
    static bool mustEnd();

private:
    struct Shared;

    /// With WNOHANG it doesn't wait.
    bool isOver(int options);

    Shared* shared_;
    pid_t id_; // 0 when it is over
    int status_ = 0;
};

}
