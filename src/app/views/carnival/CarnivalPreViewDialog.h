#pragma once
#include "app/views/common/LayerDialog.h"

namespace carnival {

/// What a day that is still to come will bring, by its tabs.
class CarnivalPreViewDialog : public LayerDialog
{
public:
    explicit CarnivalPreViewDialog(int64_t day);
    void build() override;

private:
    int64_t day_;
};

}
