#pragma once
#include "app/views/common/BaseDialog.h"
#include "vz/TextField.h"

/// Asks for the account where the publisher's SDK doesn't. The name is all there is; it can't be left without one.
class LoginDialog : public BaseDialog
{
public:
    LoginDialog();
    void build() override;

private:
    void signIn();

    vz::TextField* name_ = nullptr;
};
