#pragma once
#include "app/views/common/BaseDialog.h"

/// Shows that the game waits for an answer. It doesn't close by itself or by a tap.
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
