#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

/// For entering gift codes, one after the other. Their prizes float up over the dialog.
class ExchangeAwradCodeDialog : public AlertDialog
{
public:
    ExchangeAwradCodeDialog();
    void build() override;

private:
    void exchange();

    vz::TextField* code_ = nullptr;
};
