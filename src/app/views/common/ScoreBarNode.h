#pragma once
#include "app/rules/chests.h"
#include "app/views/common/kit.h"

/// A progress bar with chests. Each has an equal part of the bar, however many points it requires.
///
///     score_ = add<ScoreBarNode>({.at = {44, 118}, .anchor = {0, 0}}, 450.f);
///     score_->onClaim = [this](int chest) { model_.openChest(chest); };
///     score_->show(points, chestsOf("TURNTABLE_BOXES"), opened, text(TEXT_POINTS, {points})); // after every change
class ScoreBarNode : public vz::Node
{
public:
    explicit ScoreBarNode(float width) : Node(vz::Size{width, 72}) {}
    /// `opened` has a bit for each chest. A tap on a chest that can't be opened shows its content.
    void show(int64_t points, const std::vector<Chest>& chests, int64_t opened, const std::string& words);

    /// For chests with other data; set `onPreview` too.
    struct Box
    {
        int64_t points = 0;
        bool isClaimed = false;
        int picture = 1; // 1 to 5, from plain to precious
    };
    void show(int64_t points, const std::vector<Box>& boxes, const std::string& words);

    /// Chests count from 1.
    std::function<void(int chest)> onClaim;
    std::function<void(int chest)> onPreview; // not reached yet, or already opened

private:
    void showBox(const Box& box, int number, float x, bool isReached);
};
