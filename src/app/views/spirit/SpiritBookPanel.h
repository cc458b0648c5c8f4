#pragma once
#include "app/views/spirit/SpiritPanel.h"

namespace spirit {

/// All spirits that the player has ever had, and a gift for each level of the book.
class SpiritBookPanel : public SpiritPanel
{
public:
    explicit SpiritBookPanel(SpiritModel& model);
    void build() override;
    void updateUI() override;

private:
    void showLevel(int64_t level);
    void showGifts(int64_t level);
};

}
