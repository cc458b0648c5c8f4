#pragma once
#include "app/views/common/LayerDialog.h"

namespace table {
class AccessConfig;
}

/// Where to get an item: the player's amount, and a row for each way to get more, which a tap opens.
class GainResourcePanel : public LayerDialog
{
public:
    /// `needed`: shown beside what the player has; 0 for none.
    GainResourcePanel(int64_t item, int64_t needed);
    void build() override;

private:
    void showItem();
    void showWays();
    void goTo(const table::AccessConfig& way);

    int64_t item_;
    int64_t needed_;
};
