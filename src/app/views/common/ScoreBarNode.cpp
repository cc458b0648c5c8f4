#include "app/views/common/ScoreBarNode.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/wiggle.h"
#include "vz/bits.h"

void ScoreBarNode::show(int64_t points, const std::vector<PrizeBox>& boxes, int64_t opened, const std::string& words)
{
    std::vector<Box> shown;
    for (auto& box : boxes) {
        int number = static_cast<int>(shown.size()) + 1;
        constexpr int PICTURES = 5;
        shown.push_back({box.points, vz::hasBit(opened, number), std::min(PICTURES, number)});
    }
    onPreview = [boxes](int number) {
        vz::make<BoxRewardsDialog>(text(WORD_BOX), boxes[static_cast<size_t>(number - 1)].drop)->open();
    };
    show(points, shown, words);
}

void ScoreBarNode::show(int64_t points, const std::vector<Box>& boxes, const std::string& words)
{
    removeChildren();
    auto bar = kit::bar(*this, {.at = {size.w / 2, 20}}, kit::Bar::Experience, {size.w, 22});
    auto count = static_cast<float>(boxes.size());
    float free = size.w / std::max(1.f, count) - 28; // room before the first box
    kit::label(*bar, {.at = {free / 2, 11}, .z = 3}, words, style::LABEL.sized(16))->shrinkTo(free - 12, 10);
    std::vector<PrizeBox> thresholds;
    for (auto& box : boxes) {
        thresholds.push_back({box.points});
        auto number = static_cast<int>(thresholds.size());
        showBox(box, number, size.w * static_cast<float>(number) / count, points >= box.points);
    }
    bar->setPercent(static_cast<float>(progressPercent(points, thresholds)));
}

void ScoreBarNode::showBox(const Box& box, int number, float x, bool isReached)
{
    auto button = add<vz::Button>({.at = {x, 40}, .z = 4}, vz::Button::Options{
                                                               .picture = fmt::format("ui/item_box_{}", box.picture),
                                                               .size = {56, 56},
                                                           });
    kit::label(*button, {.at = {28, -8}, .z = 2}, std::to_string(box.points), style::LABEL.sized(15));
    bool canClaim = isReached && !box.isClaimed;
    button->gray = box.isClaimed;
    if (box.isClaimed)
        button->add<vz::Sprite>({.at = {28, 28}, .z = 2}, "ui/row_check_done")->size = {36, 36};
    else if (canClaim) {
        kit::dot(*button);
        button->face()->run(wiggle());
    }
    button->onClick = [this, number, canClaim] {
        if (auto& call = canClaim ? onClaim : onPreview)
            call(number);
    };
}
