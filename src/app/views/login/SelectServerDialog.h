#pragma once
#include "app/views/common/BaseDialog.h"

/// All servers as plain buttons, for short lists.
class SelectServerDialog : public BaseDialog
{
public:
    SelectServerDialog();
    void build() override;
};
