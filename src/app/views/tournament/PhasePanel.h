#pragma once
#include "app/views/common/stage.h"
#include "app/views/tournament/match.h"
#include "vz/TabGroup.h"

namespace tournament {

/// Base of the full-screen panels, one for each phase of the tournament. They show the model's data and follow its
/// changes.
class PhasePanel : public Node
{
public:
    explicit PhasePanel(Model model);
    void build() override;

    /// Called when anything may have changed.
    virtual void update() = 0;
    /// Called by the back button. Goes back a page, and returns false; on the first page returns true, and the screen
    /// closes.
    virtual bool handleBack() { return true; }
    /// The open tab, to return to it after a fight.
    virtual int tabIndex() const { return 0; }

protected:
    /// The background: the pier with boats and flags, enlarged by `zoom`, or by more if it wouldn't fill the screen.
    void showHarbour(Vec2 middle = DESIGN_SIZE.center(), float zoom = 1);
    /// The buttons at the bottom that all phases have, from the left.
    void showFooter();
    /// Adds empty tabs to the header. Title and back button of the screen lie above their bar.
    vz::TabGroup<int>* showTabs(const std::function<std::string(int tab)>& nameOf);

    Model model_;
    Node* scene_ = nullptr; // as large as the design, in the middle of the screen
    vz::NinePatch* footer_ = nullptr;
};

}
