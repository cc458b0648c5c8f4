#include "app/views/battle/BattleScriptManager.h"

namespace battle {

Script now(std::function<void()> work)
{
    return [work = std::move(work)](const Done& done) {
        work();
        done();
    };
}

Script together(Scripts scripts)
{
    return [scripts = std::move(scripts)](const Done& done) {
        if (scripts.empty())
            return done();
        auto open = std::make_shared<size_t>(scripts.size());
        for (auto& script : scripts)
            script([open, done] {
                if (--*open == 0)
                    done();
            });
    };
}

void BattleScriptManager::run(const Scripts& scripts)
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
    auto script = std::make_shared<Script>(std::move(waiting_.front())); // stays alive if it ends within the call
    waiting_.pop_front();
    running_ = script;
    (*script)([this, own = std::weak_ptr(script)] {
        if (auto script = own.lock(); script && script == running_) // not twice, and not after the fight
            next();
    });
}

}
