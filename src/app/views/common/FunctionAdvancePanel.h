#pragma once
#include "app/views/common/LayerDialog.h"

/// What a function offers that is still locked, and what opens it.
class FunctionAdvancePanel : public LayerDialog
{
public:
    explicit FunctionAdvancePanel(int64_t function);
    void build() override;

private:
    int64_t function_;
};
