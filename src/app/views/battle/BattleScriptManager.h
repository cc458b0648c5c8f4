#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace battle {

using Done = std::function<void()>;
/// A step of what happens before, between and after the waves. It must call `completeHandle` in every case, now or
/// later, unless the player leaves the fight there.
using Script = std::function<void(const Done& completeHandle)>;
using Scripts = std::vector<Script>;

/// A step that is done at once.
Script now(std::function<void()> work);

/// A script that has been started.
class BaseScript : public std::enable_shared_from_this<BaseScript>
{
public:
    explicit BaseScript(Script script) : script_(std::move(script)) {}
    /// `completeHandle` is called once, however often the script says that it is done, and not after this object's end.
    void exe(const Done& completeHandle);
    bool isComplete() const { return isComplete_; }

private:
    Script script_;
    bool isComplete_ = false;
};

/// Runs lists of scripts in order, one script at a time.
class BattleScriptManager
{
public:
    void exeScripts(const Scripts& scripts);

private:
    void next();

    std::deque<Script> waiting_;
    std::shared_ptr<BaseScript> current_;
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
    void addList(Script script) { exeList.push_back(std::move(script)); }
    void operator()(const Done& completeHandle) const;

    Scripts exeList;
};

}
