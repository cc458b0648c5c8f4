#pragma once
#include "app/views/common/BaseDialog.h"

/// Self-help for a client whose own files have gone wrong.
class RepairLocalErrorPanel : public BaseDialog
{
public:
    enum class Form { Full, Short }; // the first screen offers no choice of the download line
    explicit RepairLocalErrorPanel(Form form = Form::Full);
    void build() override;

private:
    void clickedOutside(vz::Vec2) override {}

    static void clearCache();
    static void switchLine();

    Form form_;
};
