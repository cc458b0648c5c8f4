#pragma once
#include "app/views/common/BaseDialog.h"

/// Lets players repair the client's own files.
class RepairLocalErrorPanel : public BaseDialog
{
public:
    enum class Form { Full, Short }; // `Short`, on the login screen, has no choice of the download server
    explicit RepairLocalErrorPanel(Form form = Form::Full);
    void build() override;

private:
    void clickedOutside(vz::Vec2) override {}

    static void clearCache();
    static void switchLine();

    Form form_;
};
