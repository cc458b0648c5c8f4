#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// Six runes of a hero, one for each stroke, and the attributes that have been drawn on them.
class RunePanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
    void showPlaces();
    void showAttributes(const msg::RuneRecord& rune);
    void showDecision(const msg::RuneRecord& rune);
    void showRedrawing(const msg::RuneRecord& rune);
    void chooseRune();
    void listMasteries();

    int place_ = 0;
    int64_t locks_ = 0; // a bit for each attribute that stays
    bool paysDiamonds_ = false;
};

}
