#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/modes/ModeCard.h"

class PublicPanel;

namespace modes {

/// The trials: everything that can be fought beside the campaign, two cards in a row.
class ArenaSelectViewNew : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override { slowDown(); }

private:
    void showCards();
    void scrollToGuide();
    void comeIn(size_t place);
    float xOf(size_t place) const;
    void enter(const Mode& mode);
    void slowDown();

    PublicPanel* header_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    std::vector<ModeCard*> cards_;
    bool canClick_ = true;                // a second tap within a second opens nothing
    std::optional<double> frameInterval_; // of the other screens, while this one runs twice as smoothly
};

}
