#include "app/views/battle/BattleScriptManager.h"
#include <utility>

namespace battle {

BaseScript now(std::function<void()> work)
{
    return [work = std::move(work)](const Done& completeHandle) {
        work();
        completeHandle();
    };
}

void BattleScriptManager::exeScripts(const Scripts& scripts)
{
    waiting_.insert(waiting_.end(), scripts.begin(), scripts.end());
    if (!running_)
        next();
}

void BattleScriptManager::next()
{
    running_ = nullptr;
    if (waiting_.empty())
        return;
    auto script = std::make_shared<BaseScript>(std::move(waiting_.front())); // stays alive if it ends within the call
    waiting_.pop_front();
    running_ = script;
    (*script)([this, own = std::weak_ptr(script), isDone = std::make_shared<bool>(false)] {
        // Not after the fight, and not twice: the last script of a queue may end the manager.
        if (auto script = own.lock(); script && !std::exchange(*isDone, true))
            next();
    });
}

void BaseQueueScript::operator()(const Done& completeHandle) const
{
    auto scripts = exeList;
    scripts.push_back([completeHandle](const Done&) { completeHandle(); }); // the queue may be gone after this call
    manager->exeScripts(scripts);
}

void BaseParallelScript::operator()(const Done& completeHandle) const
{
    if (exeList.empty())
        return completeHandle();
    auto open = std::make_shared<size_t>(exeList.size());
    for (auto& script : exeList)
        script([open, completeHandle] {
            if (--*open == 0)
                completeHandle();
        });
}

}
