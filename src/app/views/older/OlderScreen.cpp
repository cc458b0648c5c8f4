#include "app/views/older/OlderScreen.h"

static std::vector<const OlderScreen*>& screens()
{
    static std::vector<const OlderScreen*> all;
    return all;
}

OlderScreen::OlderScreen(const char* title, std::function<void()> open) : title(title), open(std::move(open))
{
    screens().push_back(this);
}

const std::vector<const OlderScreen*>& OlderScreen::all()
{
    return screens();
}
