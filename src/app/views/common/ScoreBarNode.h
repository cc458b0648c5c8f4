#pragma once
#include "app/rules/prizeboxes.h"
#include "app/views/common/kit.h"

/// A progress bar with boxes. Each has an equal part of the bar, however many points it requires.
///
///     score_ = add<ScoreBarNode>({.at = {44, 118}, .anchor = {0, 0}}, 450.f);
///     score_->onClaim = [this](int box) { model_.openPrizeBox(box); };
///     score_->show(points, prizeBoxesOf("TURNTABLE_BOXES"), opened, text(TEXT_POINTS, {points})); // after every
///     change
class ScoreBarNode : public vz::Node
{
public:
    explicit ScoreBarNode(float width) : Node(vz::Size{width, 72}) {}
    /// `opened` has a bit for each box. A tap on a box that can't be opened shows its content.
    void show(int64_t points, const std::vector<PrizeBox>& boxes, int64_t opened, const std::string& words);

    /// For boxes with other data; set `onPreview` too.
    struct Box
    {
        int64_t points = 0;
        bool isClaimed = false;
        int picture = 1; // 1 to 5, from plain to precious
    };
    void show(int64_t points, const std::vector<Box>& boxes, const std::string& words);

    /// Boxes count from 1.
    std::function<void(int box)> onClaim;
    std::function<void(int box)> onPreview; // not reached yet, or already opened

private:
    void showBox(const Box& box, int number, float x, bool isReached);
};
