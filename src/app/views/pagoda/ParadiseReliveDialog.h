#pragma once
#include "app/views/common/ConfirmDialog.h"

namespace pagoda {

/// After a defeat: asks whether to revive the team. If the dialog is closed, the team stays as it is until the player
/// comes back.
class ParadiseReliveDialog : public BaseConfirmDialog
{
public:
    ParadiseReliveDialog();
    void build() override;
};

}
