#pragma once
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"

/// The developers' switches on the login screen.
class SettingDialog : public BaseDialog
{
public:
    SettingDialog();
    void build() override;
};

/// Asks for the address to send the log to.
class DebugInputDialog : public BaseDialog
{
public:
    DebugInputDialog();
    void build() override;

private:
    void connect(const std::string& address);
};
