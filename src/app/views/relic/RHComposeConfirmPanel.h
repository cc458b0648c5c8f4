#pragma once
#include "app/views/common/ConfirmDialog.h"

class QuantityPicker;

namespace relic {

/// Chooses how many relics to compose, when there are enough pieces for several.
class RHComposeConfirmPanel : public BaseConfirmDialog
{
public:
    RHComposeConfirmPanel(int64_t relic, int64_t most, std::function<void(int64_t amount)> compose);
    void build() override;

private:
    void onOk() override;

    int64_t relic_, most_;
    std::function<void(int64_t)> compose_;
    QuantityPicker* picker_ = nullptr;
};

}
