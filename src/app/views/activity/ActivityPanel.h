#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"
#include "message/common.pb.h"
#include "vz/Screens.h"

/// Base of the pages in the activity hubs. Hubs create them by name.
class ActivityPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{896, 512};
    ActivityPanel() : Node(SIZE) {}

    /// True when the hub has to ask the player before it closes the page.
    virtual bool hasUnsavedChanges() const { return false; }

protected:
    void showTitle(const std::string& title, const std::string& more = {});
    vz::Node* showFooter();
    static constexpr float BOTTOM = 66;
};

/// Adds a node for scenery behind the page's content. It is as large as the window's inside, which cuts off the rest.
vz::Node* showScene(vz::Node& page);

/// Adds a dark bar at a page's lower edge, as wide as the window's inside.
vz::Node* addFooter(vz::Node& page, float height);

/// Shows prizes as icons in a row, as many as fit.
vz::Node* showPrizes(vz::Node& on, const vz::Place& place, const Prizes& prizes, float width = 64, float step = 72);
