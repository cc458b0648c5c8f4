#pragma once
#include "app/views/common/LayerDialog.h"

namespace carnival {

/// A preview of a later day's prizes, by tab.
class CarnivalPreViewDialog : public LayerDialog
{
public:
    explicit CarnivalPreViewDialog(int64_t day);
    void build() override;

private:
    int64_t day_;
};

}
