#pragma once
#include "app/rules/chests.h"
#include "app/views/common/kit.h"

/// A bar with chests along it. Each has an equal part, whatever it asks for.
///
///     score_ = add<ScoreBarNode>({.at = {44, 118}, .anchor = {0, 0}}, 450.f);
///     score_->onClaim = [this](int chest) { model_.openChest(chest); };
///     score_->show(points, chestsOf("TURNTABLE_BOXES"), opened, text(TEXT_POINTS, {points})); // after every change
class ScoreBarNode : public vz::Node
{
public:
    explicit ScoreBarNode(float width) : Node(vz::Size{width, 72}) {}
    /// `opened` has a bit for each. Whoever taps a chest that he can't open sees what is in it.
    void show(int64_t points, const std::vector<Chest>& chests, int64_t opened, const std::string& words);

    /// For chests that are told in another way; set `onLook` too.
    struct Box
    {
        int64_t points = 0;
        bool isClaimed = false;
        int picture = 1; // from the plainest, 1, to 5
    };
    void show(int64_t points, const std::vector<Box>& boxes, const std::string& words);

    /// Chests count from 1.
    std::function<void(int chest)> onClaim;
    std::function<void(int chest)> onLook; // not reached yet, or empty

private:
    void showBox(const Box& box, int number, float x, bool isReached);
};
