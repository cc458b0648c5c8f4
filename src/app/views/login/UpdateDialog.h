#pragma once
#include "app/views/common/BaseDialog.h"

/// A long message. Title and button are only shown when their texts aren't empty.
class UpdateDialog : public BaseDialog
{
public:
    explicit UpdateDialog(std::string content, std::string title = {}, std::string button = {});
    void build() override;

private:
    std::string content_, title_, button_;
};
