#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace vz {

/// A small thread pool. It does its tasks in the order in which they were added. Tasks that haven't begun when it is
/// destroyed aren't done.
class Workers
{
public:
    explicit Workers(size_t most) : most_(most) {}
    ~Workers();
    Workers(const Workers&) = delete;

    void add(std::function<void()> task);
    template<class Task>
    auto submitTask(Task task)
    {
        auto asked = std::make_shared<std::packaged_task<std::invoke_result_t<Task>()>>(std::move(task));
        add([asked] { (*asked)(); });
        return asked->get_future();
    }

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
