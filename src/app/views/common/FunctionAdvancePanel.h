#pragma once
#include "app/views/common/LayerDialog.h"

/// Describes a locked function, and what unlocks it.
class FunctionAdvancePanel : public LayerDialog
{
public:
    explicit FunctionAdvancePanel(int64_t function);
    void build() override;

private:
    int64_t function_;
};
