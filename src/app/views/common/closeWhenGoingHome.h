#pragma once
#include "app/manager/App.h"
#include "app/manager/events/home.h"
#include "vz/Node.h"

/// Closes the window when the player is taken to the home screen.
inline void closeWhenGoingHome(vz::Node& window)
{
    window.listen(app.events, CLOSE_PANELS, [&window] { window.remove(); });
}
