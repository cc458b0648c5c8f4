#pragma once
#include "app/views/common/ConfirmDialog.h"

namespace heroes {

/// A warning before something that can't be undone, with "don't show again today".
class ArtifactAlertDialog : public BaseConfirmDialog
{
public:
    using BaseConfirmDialog::BaseConfirmDialog;
    void build() override;
    static bool isSilencedToday();

private:
    bool isTicked_ = false;
};

}
