#pragma once
#include "app/views/common/SmoothView.h"
#include "app/views/modes/ModeCard.h"

class PublicPanel;

namespace modes {

/// The trials: everything that can be fought beside the campaign, two cards in a row.
class ArenaSelectViewNew : public SmoothView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    void showCards();
    void scrollToGuide();
    void comeIn(size_t place);
    float xOf(size_t place) const;
    void enter(const Mode& mode);

    PublicPanel* header_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    std::vector<ModeCard*> cards_;
    bool canClick_ = true; // a second tap within a second opens nothing
};

}
