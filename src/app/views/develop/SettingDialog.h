#pragma once
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"

/// Developers' switches, on the first screen.
class SettingDialog : public BaseDialog
{
public:
    SettingDialog();
    void build() override;
};

/// Asks where the log is to be sent.
class DebugInputDialog : public BaseDialog
{
public:
    DebugInputDialog();
    void build() override;

private:
    void connect(const std::string& address);
};
