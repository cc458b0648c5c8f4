#include "server/Feature.h"
#include "server/attempt.h"

namespace server {

// Filled before `main`, by static objects, so they are created on first use.
static auto& handlers()
{
    static std::unordered_map<const google::protobuf::Descriptor*, Handler> handlers;
    return handlers;
}

/// While a feature registers its requests: the game's functions that unlock the feature for a player. Otherwise empty.
static std::vector<int64_t>& unlockingFunctions()
{
    static std::vector<int64_t> functions;
    return functions;
}

struct Call
{
    void (*call)(Player&);
    const char* file;
};
static auto& moments()
{
    static std::map<Moment, std::vector<Call>> moments;
    return moments;
}

Feature::Feature(std::initializer_list<int64_t> ownFunctions, void (*add)())
{
    unlockingFunctions() = ownFunctions;
    add();
    unlockingFunctions().clear();
}

const Handler* handlerOf(const Message& request)
{
    auto found = handlers().find(request.GetDescriptor());
    return found == handlers().end() ? nullptr : &found->second;
}

void addHandler(const Message& request, Handler handler)
{
    auto& known = handlers()[request.GetDescriptor()];
    if (known.call && !handler.reply) // several features hear of a request without a reply: this one after the others
        handler.call = [before = known.call, call = handler.call](Player& player, const Message& body, Message* none) {
            before(player, body, none);
            return call(player, body, none);
        };
    // Tests replace handlers outside any feature. Then the functions that unlock the request stay the same.
    handler.functions = unlockingFunctions().empty() ? known.functions : unlockingFunctions();
    known = std::move(handler);
}

void at(Moment moment, void (*call)(Player&), std::source_location from)
{
    moments()[moment].push_back({call, from.file_name()});
}

void notifyFeatures(Moment moment, Player& player)
{
    for (auto [call, file] : moments()[moment])
        attempt(file, player.state.owner, [&] { call(player); });
    if (moment == Moment::Changed) // all features have made their changes: now for what depends on them
        notifyFeatures(Moment::Settled, player);
}

static auto& clockCallbacks()
{
    static std::vector<void (*)(Server&)> clockCallbacks;
    return clockCallbacks;
}

void onClockCorrected(void (*call)(Server&))
{
    clockCallbacks().push_back(call);
}

void notifyClockCorrected(Server& server)
{
    for (auto resetSchedule : clockCallbacks())
        resetSchedule(server);
}

}
