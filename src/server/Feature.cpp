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
    bool isInFeature = !unlockingFunctions().empty(); // else a test replaces the handler of a feature
    handler.functions = isInFeature ? unlockingFunctions() : known.functions;
    // Several features can hear of a request without a reply: this one after the others. All of them are `ALWAYS_OPEN`.
    bool isShared = known.call && !handler.reply;
    if (isShared)
        handler.call = [others = known.call, own = handler.call](Player& player, const Message& body, Message* none) {
            others(player, body, none);
            return own(player, body, none);
        };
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
