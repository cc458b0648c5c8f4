#pragma once
#include "app/models/pagoda/PagodaModel.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"

// Dialogs of the older tower, which had no chapters.

namespace pagoda {

/// Opens further boxes of a floor for diamonds. The price can rise with each.
class ExtraRewardsOpenDialog : public BaseDialog
{
public:
    /// `opened`: number of boxes opened so far, which determines the price.
    ExtraRewardsOpenDialog(std::shared_ptr<PagodaModel> model, int64_t opened);
    void build() override;

    static int64_t getCostNum(int64_t opened, int64_t more);
    /// The dialog was closed without buying.
    static constexpr vz::Event<> EXTRA_REWARD_OPEN_DIALOG_CANCEL_BTN_CLICK_EVENT{
        "EXTRA_REWARD_OPEN_DIALOG_CANCEL_BTN_CLICK_EVENT"};

private:
    void showAmount();
    void choose(int64_t count);
    void buy();

    std::shared_ptr<PagodaModel> model_;
    int64_t opened_, count_ = 1;
    vz::Label *amount_ = nullptr, *price_ = nullptr;
    vz::Button* minus_ = nullptr;
};

/// Rules: a title and a text. The dialog is as tall as the text needs.
class ParadiseRuleDialog : public BaseDialog
{
public:
    explicit ParadiseRuleDialog(std::string titleText = "No Title Text", std::string contentText = "No Content Text");
    void build() override;

private:
    std::string title_, content_;
};

/// How many floors the player can skip: one for each of today's heroes that they have, and more because of the highest
/// floor reached.
class ParadiseFastFloorDialog : public BaseDialog
{
public:
    struct FastFloorInfo
    {
        int64_t fastFloor = 0;
        std::vector<int64_t> todayRole; // 0: an empty place
        int64_t history = 0;            // the highest floor
        std::function<void()> okFun = {};
    };
    explicit ParadiseFastFloorDialog(FastFloorInfo info);
    void build() override;

private:
    enum Edge { LEFT, RIGHT };
    void showHeroes();
    void showNumber(Edge edge, float y, int64_t caption, int64_t number, int64_t unit);

    FastFloorInfo info_;
};

}
