#pragma once
#include "app/models/tournament/MeleeModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "app/views/common/stage.h"
#include "vz/TabGroup.h"

/// Widgets that the tournament's panels share.
namespace tournament {

using vz::Node;
using vz::Size;
using vz::Vec2;

using Model = std::shared_ptr<MeleeModel>;

/// Scale of figures in front of the bay.
inline constexpr float FIGURE = 1.35f;
inline constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

/// Base of the full-screen panels, one for each phase of the tournament. They show the model's data and follow its
/// changes.
class Mount : public Node
{
public:
    explicit Mount(Model model);
    void build() override;

    /// Called when anything may have changed.
    virtual void update() = 0;
    /// Handles the back button. False when that only changed the page.
    virtual bool handleBack() { return true; }
    /// The open tab, to return to it after a fight.
    virtual int tabIndex() const { return 0; }

protected:
    /// The background: the bay with its boats.
    void showHarbour(Vec2 middle = DESIGN_SIZE.center(), float zoom = 1);
    /// The buttons at the bottom that all phases have, from the left.
    void showFooter();
    /// Adds empty tabs to the header. Title and back button of the screen lie above their bar.
    vz::TabGroup<int>* showTabs(const std::function<std::string(int tab)>& nameOf);

    Model model_;
    Node* scene_ = nullptr; // as large as the design, in the middle of the screen
    vz::NinePatch* footer_ = nullptr;
};

/// "10:30"
std::string clockText(int64_t time);
/// "7月4日"
std::string dateOf(int64_t time);

vz::Ptr<PlayerHeadIcon> headOf(const msg::Fighter& fighter, float width);
std::string powerText(int64_t power);

enum Side { LEFT, RIGHT };
/// A player's figure on a ring, looking to the middle, with the name below.
Role* showFighter(Node& on, Vec2 feet, const msg::Fighter& fighter, Side side, float zoom);
vz::Label* showVersus(Node& on, Vec2 at, float size);
/// A dark plate with a line of text.
vz::Label* plate(Node& on, const vz::Place& place, const std::string& words, float width);

}
