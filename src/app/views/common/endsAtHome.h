#pragma once
#include "app/manager/App.h"
#include "app/manager/events/home.h"
#include "vz/Node.h"

/// For a window over a screen: whoever is led home from anywhere finds none there.
inline void endsAtHome(vz::Node& window)
{
    window.listen(app.events, CLOSE_PANELS, [&window] { window.remove(); });
}
