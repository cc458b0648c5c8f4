#pragma once
#include "app/views/common/SmoothView.h"
#include "app/views/modes/ModeCard.h"

class PublicPanel;

namespace modes {

/// The hub of the trials: modes beside the campaign, two cards per row.
class ArenaSelectViewNew : public SmoothView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    void showCards();
    void scrollToGuide();
    void playEntrance(size_t place);
    float xOf(size_t place) const;
    void openMode(const Mode& mode);

    PublicPanel* header_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    std::vector<ModeCard*> cards_;
    bool canClick_ = true; // false for a second after a tap, against double taps
};

}
