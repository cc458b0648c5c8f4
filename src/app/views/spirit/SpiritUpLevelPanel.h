#pragma once
#include "app/views/spirit/SpiritPanel.h"

namespace spirit {

/// Raises the level of the hero's spirit; continuously, while the button is held.
class SpiritUpLevelPanel : public SpiritPanel
{
public:
    explicit SpiritUpLevelPanel(SpiritModel& model);
    void build() override;
    void updateUI() override;

private:
    void showButton();
    void feed();
    void feedWhileHeld();

    int64_t shownLevel_ = 0;
    int64_t fedAtLevel_ = 0; // the level at which food was last sent
    double lastFeedTime_ = 0;
    bool isInterrupted_ = false; // by a reconnection, until the button is pressed again
    std::string price_;
    vz::Button* feed_ = nullptr; // kept while the rest is rebuilt, since a finger may hold it
    vz::Label* hint_ = nullptr;
};

}
