#pragma once
#include "vz/Log.h"
#include "vz/Node.h"
#include <any>
#include <string>
#include <string_view>
#include <tuple>

namespace vz {

/// The name of a screen or pop-up, with the types of its arguments:
///     inline constexpr vz::Screen<int> STORE_VIEW{"StoreView"};
template<class... Arguments>
struct Screen
{
    const char* name;

    /// Packs the arguments for `Screens::make`.
    std::any with(const std::type_identity_t<Arguments>&... arguments) const
    {
        return std::tuple<Arguments...>(arguments...);
    }
};

/// Creates screens by name, so that other code needs to know nothing but the name.
class Screens
{
public:
    using Make = std::function<Ptr<Node>(const std::any& arguments)>;

    static void add(const char* name, Make make);
    /// Null for an unknown name, or if the screen can't do without arguments that are missing or of other types.
    static Ptr<Node> make(std::string_view name, const std::any& arguments);
    static bool has(std::string_view name);
    static std::vector<std::string> names();
};

/// Registers a screen's class. To be written once, in the class's source file:
///     static const vz::RegisterScreen<StoreView> registration{STORE_VIEW};
template<class View>
struct RegisterScreen
{
    /// Tells `Screens` how to create the screen: with the arguments that it is opened with. If there are none, or
    /// others than it takes, it gets empty ones; a screen whose arguments can't be empty then isn't created.
    template<class... Arguments>
    explicit RegisterScreen(const Screen<Arguments...>& screen)
    {
        Screens::add(screen.name, [name = screen.name](const std::any& arguments) -> Ptr<Node> {
            auto values = std::any_cast<std::tuple<Arguments...>>(&arguments);
            bool isOpenedByNameAlone = !arguments.has_value() || arguments.type() == typeid(std::tuple<>);
            if (!values && !isOpenedByNameAlone)
                logError("{} was opened with what it doesn't take", name);
            if (!values) {
                if constexpr (std::is_default_constructible_v<std::tuple<Arguments...>>) {
                    static const std::tuple<Arguments...> none{};
                    values = &none;
                } else {
                    return nullptr;
                }
            }
            return std::apply([](const Arguments&... each) -> Ptr<Node> { return vz::make<View>(each...); }, *values);
        });
    }
};

}
