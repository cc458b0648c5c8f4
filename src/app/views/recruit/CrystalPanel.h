#pragma once
#include "app/views/common/LayerDialog.h"

namespace recruit {

/// A dragon crystal's effects with all stars, and the star that unlocks each.
class CrystalPanel : public LayerDialog
{
public:
    explicit CrystalPanel(int64_t crystal);
    void build() override;

private:
    int64_t crystal_;
};

}
