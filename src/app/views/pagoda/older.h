#pragma once
#include "app/models/pagoda/PagodaModel.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"

// Windows of the tower as it was before it had chapters.

namespace pagoda {

/// More boxes of a floor, for diamonds. Each may cost more than the last.
class ExtraRewardsOpenDialog : public BaseDialog
{
public:
    /// Boxes that are open already count for the price.
    ExtraRewardsOpenDialog(std::shared_ptr<PagodaModel> model, int64_t opened);
    void build() override;

    static int64_t getCostNum(int64_t opened, int64_t more);
    /// Closed in any way but by buying.
    static constexpr vz::Event<> EXTRA_REWARD_OPEN_DIALOG_CANCEL_BTN_CLICK_EVENT{
        "EXTRA_REWARD_OPEN_DIALOG_CANCEL_BTN_CLICK_EVENT"};

private:
    void choose(int64_t count);
    void buy();

    std::shared_ptr<PagodaModel> model_;
    int64_t opened_, count_ = 1;
    vz::Label *amount_ = nullptr, *price_ = nullptr;
    vz::Button* minus_ = nullptr;
};

/// A text under a title, as tall as it needs.
class ParadiseRuleDialog : public BaseDialog
{
public:
    explicit ParadiseRuleDialog(std::string titleText = "No Title Text", std::string contentText = "No Content Text");
    void build() override;

private:
    std::string title_, content_;
};

/// How many floors the fast way skips, and why: one for each hero of the day that the player has, the others because
/// he has been there.
class ParadiseFastFloorDialog : public BaseDialog
{
public:
    struct FastFloorInfo
    {
        int64_t fastFloor = 0;
        std::vector<int64_t> todayRole; // heroes; 0: an empty place
        int64_t history = 0;            // the highest floor
        std::function<void()> okFun = {};
    };
    explicit ParadiseFastFloorDialog(FastFloorInfo info);
    void build() override;

private:
    int64_t showHeroes();

    FastFloorInfo info_;
};

}
