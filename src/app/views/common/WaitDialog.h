#pragma once
#include "app/views/common/BaseDialog.h"

/// Shows that the game waits for an answer. Only who opened it closes it.
class WaitDialog : public BaseDialog
{
public:
    WaitDialog();
    void build() override;
};

/// A prize with its picture and description.
class TypeRewardInfoDialog : public BaseDialog
{
public:
    TypeRewardInfoDialog(std::string name, std::string description, std::string picture);
    void build() override;

private:
    std::string name_;
    std::string description_;
    std::string picture_;
};
