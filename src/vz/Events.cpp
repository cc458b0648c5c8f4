#include "vz/Events.h"
#include "vz/Log.h"

namespace vz {

void Events::add(const char* name, const std::type_info& type, OwnerRef owner, bool last,
                 std::function<Pass(const void*)> handler)
{
    auto& listeners = byName_[name];
    if (!listeners)
        listeners = std::make_unique<Listeners>();
    if (!listeners->type)
        listeners->type = &type;
    if (*listeners->type != type) {
        logError("{} carries {}, a listener expects {}", name, listeners->type->name(), type.name());
        return;
    }
    auto& all = listeners->all;
    if (!listeners->running) // otherwise `notify` is going through the list
        std::erase_if(all, [](auto& listener) { return listener->owner.expired(); });
    all.push_back(std::make_unique<Listener>(std::move(owner), last, std::move(handler)));
}

bool Events::notify(const char* name, const std::type_info& type, const void* data)
{
    auto found = byName_.find(name);
    if (found == byName_.end())
        return true;
    auto& listeners = *found->second;
    if (*listeners.type != type) {
        logError("{} carries {}, not {}", name, listeners.type->name(), type.name());
        return true;
    }

    // Listeners that are added during the dispatch don't get this event; those that are removed aren't called any more.
    auto& all = listeners.all;
    size_t known = all.size();
    bool passed = true;
    listeners.running++;
    for (bool last : {false, true}) { // those of `listenLast` after all others
        for (size_t i = 0; i < known && passed; i++) {
            Listener& listener = *all[i];
            if (listener.last == last && !listener.owner.expired())
                passed = listener.handler(data) == Pass::On;
        }
    }
    if (--listeners.running == 0)
        std::erase_if(all, [](auto& listener) { return listener->owner.expired(); });
    return passed;
}

size_t Events::count() const
{
    size_t alive = 0;
    for (auto& [name, listeners] : byName_)
        alive += std::ranges::count_if(listeners->all, [](auto& listener) { return !listener->owner.expired(); });
    return alive;
}

}
