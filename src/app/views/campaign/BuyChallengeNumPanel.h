#pragma once
#include "app/views/common/LayerDialog.h"

namespace campaign {

/// More challenges of the daily tower that the map shows.
class BuyChallengeNumPanel : public LayerDialog
{
public:
    BuyChallengeNumPanel();
    void build() override;

private:
    int64_t costOf(int64_t times) const;
};

}
