#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace battle {

using Done = std::function<void()>;
/// A step of what happens before, between and after the waves. It must call `done` in every case, now or later.
using Script = std::function<void(const Done& done)>;
using Scripts = std::vector<Script>;

/// A step that is done at once.
Script now(std::function<void()> work);
/// Runs all steps at once, and is done with the last one.
Script together(Scripts scripts);

/// Runs lists of scripts in order, one script at a time.
class BattleScriptManager
{
public:
    void run(const Scripts& scripts);

private:
    void next();

    std::deque<Script> waiting_;
    std::shared_ptr<Script> running_;
};

}
