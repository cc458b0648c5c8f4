#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

namespace guild {

/// A name, and what founding costs.
class CreateGuildDialog : public BaseConfirmDialog
{
public:
    CreateGuildDialog();
    void build() override;

private:
    void onOk() override;
    vz::TextField* name_ = nullptr;
};

/// A letter to all members.
class MassMailDialog : public BaseConfirmDialog
{
public:
    MassMailDialog();
    void build() override;

private:
    vz::TextField* body_ = nullptr;
};

/// What all members read when they come in.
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
