#pragma once
#include "vz/TcpServer.h"
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace vz {

/// A small HTTP server, for the game's server and for tests. Its work is done in `step`.
class HttpServer
{
public:
    struct Request
    {
        std::string method;
        std::string path;                                        // without what follows "?"
        std::map<std::string, std::string, std::less<>> headers; // names in lower case
        std::map<std::string, std::string, std::less<>> form;    // the fields of the query string and of the body
        std::string body;

        std::string value(std::string_view name) const
        {
            auto found = form.find(name);
            return found == form.end() ? "" : found->second;
        }
    };
    struct Response
    {
        int status = 200;
        std::string body = {};
        std::string type = "application/json; charset=utf-8";
        std::string headers = {}; // whole lines, each with its line break
    };

    /// Port and host are the same as for `TcpServer`.
    HttpServer(uint16_t port, std::function<Response(const Request&)> handler, std::string host = THIS_MACHINE);
    ~HttpServer();

    uint16_t port() const;
    std::string address() const;
    void step();

private:
    struct Sockets;
    std::unique_ptr<Sockets> sockets_;
    std::string host_;
};

}
