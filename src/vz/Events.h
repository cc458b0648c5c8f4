#pragma once
#include "vz/Owner.h"
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

namespace vz {

/// The name of an event, with the type of its data.
template<class Data = void>
struct Event
{
    const char* name;
};

/// Calls the listeners of an event, immediately and in the order in which they were added. A handler may add and remove
/// listeners, dispatch further events, or destroy its own owner.
class Events
{
public:
    /// False when a listener stopped the event.
    template<class Data>
    bool dispatch(const Event<Data>& event, const std::type_identity_t<Data>& data)
    {
        return notify(event.name, typeid(Data), &data);
    }
    bool dispatch(const Event<void>& event) { return notify(event.name, typeid(void), nullptr); }

    /// Used by `Owner::listen`; call that instead.
    void add(const char* name, const std::type_info& type, OwnerRef owner, bool last,
             std::function<Pass(const void*)> handler);

    /// The number of live listeners. Tests check with it that a closed screen leaves none behind.
    size_t count() const;

private:
    struct Listener
    {
        OwnerRef owner;
        bool last;
        std::function<Pass(const void*)> handler;
    };
    struct Listeners
    {
        const std::type_info* type = nullptr;
        std::vector<std::unique_ptr<Listener>> all;
        int running = 0;
    };

    bool notify(const char* name, const std::type_info& type, const void* data);

    std::unordered_map<std::string, std::unique_ptr<Listeners>> byName_;
};

/// The owner as the class that has the method.
template<class Class, class Signature>
Class* asClassOf(Signature Class::*, Owner* owner)
{
    return static_cast<Class*>(owner);
}

/// Gives all kinds of handlers one form, in which `Events` can store and call them. A handler is a method or a
/// function, takes the event's data or nothing, and returns a `Pass` or nothing: each `if constexpr` decides one of
/// these.
template<class Data, class Handler>
auto Owner::bound(Handler handler)
{
    auto call = [](auto&& function) {
        if constexpr (std::is_same_v<decltype(function()), Pass>)
            return function();
        else
            return function(), Pass::On; // a handler that returns nothing stops no event
    };
    if constexpr (std::is_member_function_pointer_v<Handler>) {
        return [this, handler, call](const void* data) {
            auto self = asClassOf(handler, this);
            if constexpr (std::is_invocable_v<Handler, decltype(self)>)
                return call([&] { return (self->*handler)(); });
            else
                return call([&] { return (self->*handler)(*static_cast<const Data*>(data)); });
        };
    } else {
        return [handler = std::move(handler), call](const void* data) mutable {
            if constexpr (std::is_invocable_v<Handler>)
                return call([&] { return handler(); });
            else
                return call([&] { return handler(*static_cast<const Data*>(data)); });
        };
    }
}

template<class Data, class Handler>
void Owner::listen(Events& events, const Event<Data>& event, Handler handler)
{
    events.add(event.name, typeid(Data), ownerRef(), false, bound<Data>(std::move(handler)));
}

template<class Data, class Handler>
void Owner::listenLast(Events& events, const Event<Data>& event, Handler handler)
{
    events.add(event.name, typeid(Data), ownerRef(), true, bound<Data>(std::move(handler)));
}

}
