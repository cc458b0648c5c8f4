#pragma once
#include "app/views/common/BaseDialog.h"

/// All servers as plain buttons: quick where there are few.
class SelectServerDialog : public BaseDialog
{
public:
    SelectServerDialog();
    void build() override;
};
