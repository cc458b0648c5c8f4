#pragma once
#include "app/rules/things.h"
#include "app/views/common/kit.h"
#include "message/common.pb.h"
#include "vz/Screens.h"

/// A page of the activity hubs. It is made by name and stands on the hub's ground.
class ActivityPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{896, 512};
    ActivityPanel() : Node(SIZE) {}

    /// The hub asks the player before it takes such a page away.
    virtual bool isUnfinished() const { return false; }

protected:
    /// The name of the page, and a line behind it.
    vz::Label* showTitle(const std::string& title, const std::string& more = {});
    /// The bar at the foot.
    vz::Node* showBottom();
    static constexpr float BOTTOM = 66;
};

/// The place where a page plays, behind all that it shows; it reaches to the window's frame.
vz::Node* showScene(vz::Node& page);

/// The dark bar at a page's foot, from one side of the frame to the other.
vz::Node* showFoot(vz::Node& page, float height);

/// Prizes as icons in a line, as many as there is room for.
vz::Node* showPrizes(vz::Node& on, const vz::Place& place, const Prizes& prizes, float width = 64, float step = 72);
