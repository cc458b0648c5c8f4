#pragma once
#include "app/rules/DailyPurchase.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/QuantityPicker.h"

/// Sells more fights, sweeps or resets for diamonds; each can cost more than the last. When the player's VIP level
/// allows no more, a message names the level that does.
///
///     vz::make<BuyTimesDialog>(BuyTimesDialog::Options{
///         .what = ARENA_FIGHTS,
///         .bought = [this] { return model_.bought(); },
///         .buy = [this](int64_t times) { model_.buy(times); }})
///         ->open();
class BuyTimesDialog : public LayerDialog
{
public:
    struct Options
    {
        DailyPurchase what;
        std::function<int64_t()> bought;        // today
        std::function<void(int64_t times)> buy; // sends the request; the dialog has already checked the diamonds
        int64_t room = INT64_MAX;               // the most that fits now
        std::string textBefore{};               // shown before the question
        int64_t title = 1172, question = 1402;
    };
    explicit BuyTimesDialog(Options options);
    void build() override;

private:
    void showOffer(int64_t most);
    void showLimit();
    void showPrice();
    int64_t price() const;
    void buy();

    Options options_;
    QuantityPicker* picker_ = nullptr;
    vz::Label* count_ = nullptr;
    vz::Ref<vz::Node> price_;
    int64_t shownPrice_ = 0;
};
