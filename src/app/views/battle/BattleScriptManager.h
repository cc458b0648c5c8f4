#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace battle {

using Done = std::function<void()>;
/// A step of what happens before, between and after the waves. It must call `completeHandle` in every case, now or
/// later.
using BaseScript = std::function<void(const Done& completeHandle)>;
using Scripts = std::vector<BaseScript>;

/// A step that is done at once.
BaseScript now(std::function<void()> work);

/// Runs lists of scripts in order, one script at a time.
class BattleScriptManager
{
public:
    void exeScripts(const Scripts& scripts);

private:
    void next();

    std::deque<BaseScript> waiting_;
    std::shared_ptr<BaseScript> running_;
};

/// A step that runs its children one after the other.
struct BaseQueueScript
{
    void operator()(const Done& completeHandle) const;

    Scripts exeList;
    std::shared_ptr<BattleScriptManager> manager = std::make_shared<BattleScriptManager>();
};

/// A step that runs all its children at once, and is done with the last one.
struct BaseParallelScript
{
    void operator()(const Done& completeHandle) const;

    Scripts exeList;
};

}
