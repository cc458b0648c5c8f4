#include "app/manager/developer.h"
#include "app/manager/App.h"
#include "vz/Log.h"
#include "vz/TcpLink.h"

void startSocketDebugFun(const std::string& host, const std::string& port)
{
    struct Sink : vz::Owner
    {
        explicit Sink(const std::string& host, const std::string& port) : link(host, port)
        {
            every(0, [this] { link.step(); });
        }
        vz::TcpLink link;
    };
    auto sink = std::make_shared<Sink>(host, port);
    vz::forwardLog([sink](std::string_view tag, std::string_view line) {
        if (sink->link.state() == vz::TcpLink::State::Open)
            sink->link.send(fmt::format("[{}] {}\n", tag, line));
    });
}
