#pragma once
#include <functional>
#include <vector>

/// A screen that nothing in the game leads to any more. Servers and saved files may still ask for it, so the
/// developers' tools list it:
///
///     static const OlderScreen lobby{"從前的公會大廳", [] { app.scene->pushView(OLDER_LOBBY_VIEW); }};
class OlderScreen
{
public:
    OlderScreen(const char* title, std::function<void()> open);

    static const std::vector<const OlderScreen*>& all();

    const char* title;
    std::function<void()> open;
};
