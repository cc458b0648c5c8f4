#include "vz/Workers.h"

namespace vz {

Workers::~Workers()
{
    {
        std::lock_guard lock(mutex_);
        isOver_ = true;
    }
    wanted_.notify_all();
    for (auto& thread : threads_)
        thread.join();
}

void Workers::add(std::function<void()> task)
{
    std::lock_guard lock(mutex_);
    tasks_.push_back(std::move(task));
    if (threads_.size() < most_)
        threads_.emplace_back([this] { work(); });
    wanted_.notify_one();
}

void Workers::work()
{
    std::unique_lock lock(mutex_);
    while (true) {
        wanted_.wait(lock, [this] { return isOver_ || !tasks_.empty(); });
        if (isOver_)
            return;
        auto task = std::move(tasks_.front());
        tasks_.pop_front();
        lock.unlock();
        task();
        task = nullptr; // destroys the task's captures before locking again
        lock.lock();
    }
}

}
