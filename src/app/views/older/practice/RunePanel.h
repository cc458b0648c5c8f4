#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// A hero's six runes, one for each place, and the attributes drawn on them.
class RunePanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
    void showPlaces();
    void showMasteriesAndPower();
    void showAttributes(const msg::RuneRecord& rune);
    void showRedrawn(const msg::RuneRecord& redrawn, int attribute, int64_t oldStars, float y);
    bool isLocked(int attribute) const { return locks_ >> attribute & 1; }
    void setLocked(int attribute, bool locked);
    void showDecision(const msg::RuneRecord& rune);
    void showRedrawing(const msg::RuneRecord& rune);
    void chooseRune();
    void openMasteryList();

    int place_ = 0;
    int64_t locks_ = 0; // a bit for each attribute to keep
    bool paysDiamonds_ = false;
};

}
