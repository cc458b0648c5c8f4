#pragma once
#include "server/Player.h"
#include <functional>
#include <source_location>

namespace server {

/// For what every player may use from his first minute, and for what finds out by itself who may.
inline constexpr int64_t ALWAYS_OPEN = 0;

/// What the server answers. Each feature adds its own requests in a file of its own, under the function that opens them
/// to a player, or several of which one is enough. Until then he may ask, but changes nothing:
///
///     static int claim(Player& player, const msg::TaskGetAwardReq& request, msg::TaskGetAwardRes& reply) {...}
///     static Feature tasks(FUNCTION_TASK, [] { on<msg::TaskGetAwardReq>(claim); });
///
/// A handler changes the player's state and answers 0, or a code of `E` to refuse: then nothing has changed.
/// The client hears of every change by itself, before the reply.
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
/// None for a request that nobody answers.
const Handler* handlerOf(const Message& request);
void addHandler(const Message& request, Handler handler);

template<class Request, class Reply>
void on(int (*handler)(Player&, const Request&, Reply&))
{
    addHandler(Request::default_instance(),
               {&Reply::default_instance(), [handler](Player& player, const Message& request, Message* reply) {
                    return handler(player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                }});
}

/// What has no reply of its own; its refusal bears the request's name.
template<class Request>
void on(int (*handler)(Player&, const Request&))
{
    addHandler(Request::default_instance(), {nullptr, [handler](Player& player, const Message& request, Message*) {
                                                 return handler(player, static_cast<const Request&>(request));
                                             }});
}

/// Several features may hear what gets no answer.
template<class Request>
void on(void (*handler)(Player&, const Request&))
{
    addHandler(Request::default_instance(), {nullptr, [handler](Player& player, const Message& request, Message*) {
                                                 handler(player, static_cast<const Request&>(request));
                                                 return 0;
                                             }});
}

/// Moments at which a feature sets up or renews its part of a player's state. `NewDay` is a new player's first day too.
/// `Changed` follows all the others and every request that changed something, so it is enough for a red dot:
///
///     at(Moment::NewDay, beginDay);
///     at(Moment::Changed, lightDot);
enum class Moment { Created, SignedIn, NewDay, Changed };
void at(Moment moment, void (*call)(Player&), std::source_location from = std::source_location::current());
void reached(Moment moment, Player& player);

/// What a feature has planned for the whole server by a clock that was ahead by days would wait for them. Once the
/// clock is right it plans anew:
///
///     whenClockIsRight(planAnew);
void whenClockIsRight(void (*call)(Server&));
void clockIsRight(Server& server);

}
