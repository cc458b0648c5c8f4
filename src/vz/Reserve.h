#pragma once
#include <future>

namespace vz {

/// Memory that nobody has touched yet costs a fault for each small piece, on some machines twenty times what filling it
/// takes, and a new screen needs tens of megabytes at once. So what was once used is kept, and some more has always
/// been touched aside.
class Reserve
{
public:
    static Reserve& get();
    /// Whenever some has been taken and there is time. False while the last filling goes on.
    bool fill();

private:
    Reserve();
    std::future<void> filling_;
};

}
