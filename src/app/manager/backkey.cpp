#include "app/manager/backkey.h"
#include "app/manager/App.h"
#include "vz/Stage.h"

namespace {

struct Target
{
    vz::Ref<vz::Node> node;
    std::function<void()> call;

    bool canBeTapped() const
    {
        if (!node->isInScene() || !node->isSeen())
            return false;
        auto at = node->onScreen(node->center());
        auto screen = vz::Stage::get().size;
        return at.x > 0 && at.x < screen.w && at.y > 0 && at.y < screen.h;
    }
};

std::vector<Target> targets;

}

void onBackKey(vz::Node& node, std::function<void()> call)
{
    std::erase_if(targets, [](auto& target) { return !target.node; });
    targets.push_back({&node, std::move(call)});
}

bool isBackKeyIgnored()
{
    return app.isWaitKeyBack;
}

bool pressBackKey()
{
    std::erase_if(targets, [](auto& target) { return !target.node; });
    for (size_t i = targets.size(); i > 0; i--)
        if (targets[i - 1].canBeTapped()) {
            auto call = targets[i - 1].call; // a copy, as the call may change the list
            call();
            return true;
        }
    return false;
}
