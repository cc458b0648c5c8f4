#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace battle {

/// A step of what happens before, between and after the waves. It runs for some time and calls `completeHandle` when it
/// is done.
class BaseScript : public std::enable_shared_from_this<BaseScript>
{
public:
    virtual ~BaseScript() = default;

    void exe();
    /// Ends the step. A second call does nothing.
    void complete();
    bool isComplete() const { return isComplete_; }
    /// Stops the step without calling `completeHandle`.
    virtual void dispose() { completeHandle = nullptr; }

    std::function<bool()> onStart; // returns true to skip the step
    std::function<void()> completeHandle;

protected:
    /// Must call `complete` in every case, now or later.
    virtual void run() = 0;
    /// A function that calls `complete`, safe for callbacks that may outlive the script.
    std::function<void()> completer();

private:
    bool isComplete_ = false;
};
using Script = std::shared_ptr<BaseScript>;
using Scripts = std::vector<Script>;

/// Runs its children one after the other. More can be added while it runs.
class BaseQueueScript : public BaseScript
{
public:
    explicit BaseQueueScript(Scripts scripts = {}) : exeList_(scripts.begin(), scripts.end()) {}
    void addList(Script script) { exeList_.push_back(std::move(script)); }
    void dispose() override;

protected:
    void run() override;

private:
    std::deque<Script> exeList_;
    Script curScript_;
};

/// Runs all children at once, and is done with the last one.
class BaseParallelScript : public BaseScript
{
public:
    explicit BaseParallelScript(Scripts scripts = {}) : exeList_(std::move(scripts)) {}
    void addList(Script script) { exeList_.push_back(std::move(script)); }
    void dispose() override;

protected:
    void run() override;

private:
    Scripts exeList_;
    size_t open_ = 0;
};

/// A step made of a function, which calls `done` when it has finished.
using Done = std::function<void()>;
Script step(std::function<void(const Done& done)> work);
/// A step that is done at once.
Script now(std::function<void()> work);

/// Runs lists of scripts in order, one script at a time.
class BattleScriptManager
{
public:
    void exeScripts(const Scripts& scripts);

private:
    void next();

    std::deque<Script> waiting_;
    Script running_;
};

}
