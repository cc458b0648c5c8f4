#pragma once
#include "app/views/common/BaseDialog.h"
#include "vz/TextField.h"

/// Asks for the account's name, in place of the publisher's SDK. Can't be closed without one.
class LoginDialog : public BaseDialog
{
public:
    LoginDialog();
    void build() override;

private:
    void signIn();

    vz::TextField* name_ = nullptr;
};
