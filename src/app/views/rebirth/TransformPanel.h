/*
 * Declares the panel where two heroes, picked one after the other, swap upgrades.
 */
#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Two heroes exchange their upgrades.
class TransformPanel : public RebirthPanel
{
public:
    explicit TransformPanel(Model model);

private:
    void show() override;
    void pickFirst();
    void pickPartner();
    void ask();
    void showGate();
    void showSide(float x, const HeroModel* hero, bool isLit, std::function<void()> tapped);
    void celebrate();

    // Entries of the first hero and his partner; 0 means none chosen.
    int64_t from_ = 0, to_ = 0;
};

}
