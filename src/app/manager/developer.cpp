#include "app/manager/developer.h"
#include "app/manager/App.h"
#include "vz/Log.h"
#include "vz/TcpConnection.h"

void startSocketDebugFun(const std::string& host, const std::string& port)
{
    struct Sink : vz::Owner
    {
        explicit Sink(const std::string& host, const std::string& port) : connection(host, port)
        {
            every(0, [this] { connection.step(); });
        }
        vz::TcpConnection connection;
    };
    auto sink = std::make_shared<Sink>(host, port);
    vz::forwardLog([sink](std::string_view tag, std::string_view line) {
        if (sink->connection.state() == vz::TcpConnection::State::Open)
            sink->connection.send(fmt::format("[{}] {}\n", tag, line));
    });
}
