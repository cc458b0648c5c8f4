#pragma once
#include "app/manager/App.h"
#include "app/manager/events/home.h"
#include "vz/Node.h"

/// Closes the window on CLOSE_PANELS, which comes when the player is taken to the home screen.
inline void closesWithPanels(vz::Node& window)
{
    window.listen(app.events, CLOSE_PANELS, [&window] { window.remove(); });
}
