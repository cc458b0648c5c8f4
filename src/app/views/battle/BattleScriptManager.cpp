#include "app/views/battle/BattleScriptManager.h"
#include <utility>

namespace battle {

Script now(std::function<void()> work)
{
    return [work = std::move(work)](const Done& completeHandle) {
        work();
        completeHandle();
    };
}

void BaseScript::exe(const Done& completeHandle)
{
    auto self = shared_from_this(); // a script may end, or the whole fight, before the call returns
    script_([weak = weak_from_this(), completeHandle] {
        auto self = weak.lock();
        if (!self || std::exchange(self->isComplete_, true))
            return;
        completeHandle();
    });
}

void BattleScriptManager::exeScripts(const Scripts& scripts)
{
    waiting_.insert(waiting_.end(), scripts.begin(), scripts.end());
    if (!current_ || current_->isComplete())
        next();
}

void BattleScriptManager::next()
{
    if (waiting_.empty())
        return;
    current_ = std::make_shared<BaseScript>(std::move(waiting_.front()));
    waiting_.pop_front();
    current_->exe([this] { next(); });
}

void BaseQueueScript::operator()(const Done& completeHandle) const
{
    auto scripts = exeList;
    // `completeHandle` is called by one more script at the end of the queue. That script doesn't report its own end to
    // the manager, because `completeHandle` may have destroyed the manager. Nothing waits for it: each queue has a
    // manager of its own, and runs only once.
    scripts.push_back([completeHandle](const Done&) { completeHandle(); });
    manager->exeScripts(scripts);
}

void BaseParallelScript::operator()(const Done& completeHandle) const
{
    if (exeList.empty())
        return completeHandle();
    auto unfinished = std::make_shared<size_t>(exeList.size());
    for (auto& script : exeList)
        script([unfinished, completeHandle] {
            (*unfinished)--;
            if (*unfinished == 0)
                completeHandle();
        });
}

}
