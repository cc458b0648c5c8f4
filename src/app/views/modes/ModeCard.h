#pragma once
#include "app/views/common/kit.h"
#include "app/views/modes/Mode.h"
#include "vz/Effect.h"

namespace modes {

/// A mode's card. While the mode is locked it is grey, with a lock; a tap says why.
class ModeCard : public vz::Node
{
public:
    ModeCard(const Mode& mode, vz::Size size);
    void build() override;

    const Mode& mode() const { return mode_; }
    void refreshRedPoint();
    std::function<void()> onTap; // also while the mode is locked
    vz::Button* button() const { return button_; }

private:
    bool isTall() const { return size.h > size.w; }
    void showScene();
    void showFigures();
    void showTexts();
    void showLock();
    void showBonus();
    void showTournament();
    void tapped();

    Mode mode_;
    vz::Button* button_ = nullptr;
    vz::Node* face_ = nullptr;
    vz::Effect* lock_ = nullptr;
    vz::Sprite* dot_ = nullptr;
};

}
