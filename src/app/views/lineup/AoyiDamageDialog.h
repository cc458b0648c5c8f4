#pragma once
#include "app/views/common/ConfirmDialog.h"

namespace lineup {

/// The team's ultimate: its attack with these heroes, and the share that each of them adds.
class AoyiDamageDialog : public BaseConfirmDialog
{
public:
    explicit AoyiDamageDialog(std::vector<int64_t> heroes);
    void build() override;

    /// In thousandths, the largest first; they add up to a thousand.
    static std::vector<int64_t> shares(const std::vector<double>& parts);

private:
    std::vector<int64_t> heroes_;
};

}
