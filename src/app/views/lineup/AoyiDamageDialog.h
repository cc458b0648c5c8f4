#pragma once
#include "app/views/common/ConfirmDialog.h"

namespace lineup {

/// What the main line-up's ultimate is worth, and what each of its heroes adds to it.
class AoyiDamageDialog : public BaseConfirmDialog
{
public:
    AoyiDamageDialog();
    void build() override;

    /// In thousandths, the largest first; they add up to a thousand.
    static std::vector<int64_t> shares(const std::vector<double>& parts);
};

}
