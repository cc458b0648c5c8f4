#include "app/views/battle/BaseScript.h"
#include <utility>

namespace battle {

void BaseScript::exe()
{
    auto self = shared_from_this();
    if (onStart && onStart())
        complete();
    else
        run();
}

void BaseScript::complete()
{
    isComplete_ = true;
    if (auto call = std::exchange(completeHandle, nullptr))
        call();
}

std::function<void()> BaseScript::completer()
{
    return [weak = weak_from_this()] {
        if (auto self = weak.lock())
            self->complete();
    };
}

void BaseQueueScript::run()
{
    if (exeList_.empty()) {
        curScript_ = nullptr;
        return complete();
    }
    curScript_ = exeList_.front();
    exeList_.pop_front();
    curScript_->completeHandle = [this] { run(); };
    curScript_->exe();
}

void BaseQueueScript::dispose()
{
    if (curScript_)
        curScript_->dispose();
    exeList_.clear();
    BaseScript::dispose();
}

void BaseParallelScript::run()
{
    auto scripts = exeList_;
    open_ = scripts.size();
    if (open_ == 0)
        return complete();
    for (auto& script : scripts) {
        script->completeHandle = [this] {
            if (--open_ == 0)
                complete();
        };
        script->exe();
    }
}

void BaseParallelScript::dispose()
{
    for (auto& script : exeList_)
        if (!script->isComplete())
            script->dispose();
    exeList_.clear();
    BaseScript::dispose();
}

namespace {

class FunctionScript : public BaseScript
{
public:
    explicit FunctionScript(std::function<void(const Done&)> work) : work_(std::move(work)) {}

protected:
    void run() override { work_(completer()); }

private:
    std::function<void(const Done&)> work_;
};

}

Script step(std::function<void(const Done& done)> work)
{
    return std::make_shared<FunctionScript>(std::move(work));
}

Script now(std::function<void()> work)
{
    return step([work = std::move(work)](const Done& done) {
        work();
        done();
    });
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
    running_ = waiting_.front();
    waiting_.pop_front();
    running_->completeHandle = [this] { next(); };
    auto script = running_; // keeps the script alive: it may end within the call
    script->exe();
}

}
