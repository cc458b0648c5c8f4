#pragma once
#include "app/views/common/kit.h"

namespace recruit {

/// A bar with chests along it. Each has an equal part, whatever it asks for.
class ScoreBarNode : public vz::Node
{
public:
    struct Chest
    {
        int64_t points;
        bool isClaimed = false;
        int picture = 1; // from the plainest, 1, to 5
    };
    explicit ScoreBarNode(float width) : Node(vz::Size{width, 72}) {}
    void show(int64_t points, const std::vector<Chest>& chests, const std::string& words);

    /// Chests count from 1.
    std::function<void(int chest)> onClaim;
    std::function<void(int chest)> onLook; // not reached yet, or empty

private:
    void showChest(const Chest& chest, int number, float x, bool isReached);
};

}
