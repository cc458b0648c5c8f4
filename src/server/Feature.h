#pragma once
#include "server/Player.h"
#include <functional>
#include <source_location>

namespace server {

/// For features that are open to every player from the start, and for those that check for themselves who may use them.
inline constexpr int64_t ALWAYS_OPEN = 0;

/// Registers the requests that a feature answers. Each feature has a source file of its own. It names the function (a
/// row of the table `function`) that unlocks it for a player, or several of which one is enough. Until then its
/// read-only requests are answered and all others refused:
///
///     static int claim(Player& player, const msg::TaskGetAwardReq& request, msg::TaskGetAwardRes& reply) {...}
///     static Feature tasks(FUNCTION_TASK, [] { on<msg::TaskGetAwardReq>(claim); });
///
/// A handler changes the player's state and returns 0. To refuse it returns an error code, such as those of `proto::E`:
/// then all its changes are undone. The client is notified of every change by itself, before the reply.
class Feature
{
public:
    Feature(int64_t function, void (*add)()) : Feature({function}, add) {}
    Feature(std::initializer_list<int64_t> functions, void (*add)());
};

struct Handler
{
    const Message* reply; // none for requests that get no answer
    std::function<int(Player& player, const Message& request, Message* reply)> call;
    std::vector<int64_t> functions = {}; // those of its feature
};
/// Null for a request without a handler.
const Handler* handlerOf(const Message& request);
/// Replaces the handler that the request has. But for a request without a reply, both are called.
void addHandler(const Message& request, Handler handler);

template<class Request, class Reply>
void on(int (*handler)(Player&, const Request&, Reply&))
{
    addHandler(Request::default_instance(),
               {&Reply::default_instance(), [handler](Player& player, const Message& request, Message* reply) {
                    return handler(player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                }});
}

/// For requests without a reply. A refusal is sent under the name of the request.
template<class Request>
void on(int (*handler)(Player&, const Request&))
{
    addHandler(Request::default_instance(), {nullptr, [handler](Player& player, const Message& request, Message*) {
                                                 return handler(player, static_cast<const Request&>(request));
                                             }});
}

/// For requests without a reply that several features want to hear of: `addHandler` lets each of them have its handler.
template<class Request>
void on(void (*handler)(Player&, const Request&))
{
    addHandler(Request::default_instance(), {nullptr, [handler](Player& player, const Message& request, Message*) {
                                                 handler(player, static_cast<const Request&>(request));
                                                 return 0;
                                             }});
}

/// Moments at which a feature sets up or renews its part of a player's state. `NewDay` also comes on a player's first
/// day. `Changed` comes after all the others, and after every request that changed something. `Settled` follows it at
/// once, for what depends on the changes of other features: red dots and tasks. `ProfileChanged` comes when a player
/// has taken another name, avatar or frame, which others may just see in a list. The order of the features within a
/// moment is up to the linker, so none may rely on what another one does there.
///
///     at(Moment::NewDay, beginDay);
///     at(Moment::Settled, updateRedDots);
enum class Moment { Created, SignedIn, NewDay, ProfileChanged, Changed, Settled };
void at(Moment moment, void (*call)(Player&), std::source_location from = std::source_location::current());
void notifyFeatures(Moment moment, Player& player);

/// For features that schedule something for the whole server. If they did so while the machine's clock was days ahead,
/// it would come days late; so they are called to schedule it anew once the clock is right:
///
///     onClockCorrected(resetSchedule);
void onClockCorrected(void (*call)(Server&));
void notifyClockCorrected(Server& server);

}
