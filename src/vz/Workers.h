#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace vz {

/// A few threads that wait for something to do, and do it in the order in which it came. One for each task would often
/// take longer to begin than to work. What nobody has begun when they end isn't done.
class Workers
{
public:
    explicit Workers(size_t most) : most_(most) {}
    ~Workers();
    Workers(const Workers&) = delete;

    void add(std::function<void()> task);

private:
    void work();

    size_t most_;
    std::mutex mutex_;
    std::condition_variable wanted_;
    std::deque<std::function<void()>> tasks_;
    bool isOver_ = false;
    std::vector<std::thread> threads_;
};

}
