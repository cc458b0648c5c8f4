#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

namespace guild {

/// Founds a guild: asks for its name and shows the price.
class CreateGuildDialog : public BaseConfirmDialog
{
public:
    CreateGuildDialog();
    void build() override;

private:
    void onOk() override;
    vz::TextField* name_ = nullptr;
};

/// Sends a mail to all members.
class MassMailDialog : public BaseConfirmDialog
{
public:
    MassMailDialog();
    void build() override;

private:
    vz::TextField* body_ = nullptr;
};

/// Edits the notice that members see when they open the guild's screen.
class ChangeNoticePanel : public BaseConfirmDialog
{
public:
    ChangeNoticePanel();
    void build() override;

private:
    void onOk() override;
    vz::TextField* notice_ = nullptr;
};

}
