#pragma once
#include "app/views/common/LayerDialog.h"

namespace recruit {

/// What a dragon crystal can do once it has all its stars, and from which star on.
class CrystalPanel : public LayerDialog
{
public:
    explicit CrystalPanel(int64_t crystal);
    void build() override;

private:
    int64_t crystal_;
};

}
