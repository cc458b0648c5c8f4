#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace battle {

/// A step of what is staged before, between and after the waves. It begins, takes its time, and tells when it is done.
class BaseScript : public std::enable_shared_from_this<BaseScript>
{
public:
    virtual ~BaseScript() = default;

    void exe();
    /// Once; a second call does nothing.
    void complete();
    bool isComplete() const { return isComplete_; }
    /// Ends what runs. Nobody is told.
    virtual void dispose() { completeHandle = nullptr; }

    std::function<bool()> onStart; // true: the work is left out
    std::function<void()> completeHandle;

protected:
    /// Must lead to `complete` on every way, now or later.
    virtual void run() = 0;
    /// For callbacks that may come when the script has gone.
    std::function<void()> completer();

private:
    bool isComplete_ = false;
};
using Script = std::shared_ptr<BaseScript>;
using Scripts = std::vector<Script>;

/// One child after the other. More may be added while it runs.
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

/// All children at once; done with the last.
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

/// A step that is a function: it gets what to call when it is done.
using Done = std::function<void()>;
Script step(std::function<void(const Done& done)> work);
/// A step that is done at once.
Script now(std::function<void()> work);

/// Runs lists of scripts, one script at a time, in the order in which they came.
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
