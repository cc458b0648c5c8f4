#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"

/// Exchanges universal soul stones for those of one hero.
class SoulStoneExchangeDialog : public BaseConfirmDialog
{
public:
    /// `cost`: how many the hero needs, shown beside them; 0: none. `function` says which stones are used.
    SoulStoneExchangeDialog(int64_t stone, int64_t cost = 0, int64_t function = 0);
    void build() override;

    /// Whether the player has stones that can be exchanged.
    static bool isPossible(int64_t function = 0);

private:
    void show(int64_t quantity);
    void onOk() override;

    int64_t stone_;
    int64_t cost_;
    int64_t universal_;
    QuantityPicker* picker_ = nullptr;
    vz::Label* remaining_ = nullptr; // universal stones
    vz::Label* amount_ = nullptr;
    vz::Label* owned_ = nullptr;
};
