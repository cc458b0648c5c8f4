#include "vz/HttpServer.h"
#include "vz/Clock.h"
#include "vz/endpoint.h"
#include "vz/toValidUtf8.h"
#include <charconv>
#include <deque>
#include <fmt/format.h>

namespace vz {

using asio::ip::tcp;

namespace {

constexpr size_t MAX_HEADERS = 16 << 10;
constexpr size_t MAX_BODY = 3 << 20;
constexpr size_t MAX_FORM = 32 << 10;  // a longer body is no form; parsing it would block the server
constexpr size_t MAX_CONNECTIONS = 40; // connections at a time
constexpr double MAX_SECONDS = 30;     // for a connection, from its beginning
constexpr int MAX_AT_ONCE = 50;        // socket events a step, so that many requests don't block the server

std::string urlDecode(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        uint8_t byte = 0;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(&text[i + 1], &text[i + 1] + 2, byte, 16).ptr == &text[i + 1] + 2) {
            plain += static_cast<char>(byte);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return toValidUtf8(plain);
}

/// What is before and after the first such letter; without one, all of it and nothing.
std::pair<std::string_view, std::string_view> cutAt(char letter, std::string_view text)
{
    auto before = text.substr(0, text.find(letter));
    return {before, text.substr(std::min(before.size() + 1, text.size()))};
}

/// Reads fields such as "name=value&name=value" into the request's form. Those without a name are left out.
void readForm(std::string_view text, HttpServer::Request& request)
{
    while (!text.empty()) {
        auto [field, rest] = cutAt('&', text);
        auto [name, value] = cutAt('=', field);
        if (!name.empty())
            request.form[urlDecode(name)] = urlDecode(value);
        text = rest;
    }
}

/// Removes the first line from a text, and returns it without its end.
std::string_view takeLine(std::string_view& text)
{
    auto line = text.substr(0, text.find("\r\n"));
    text.remove_prefix(std::min(line.size() + 2, text.size()));
    return line;
}

/// Adds a header such as "Content-Length: 12" to the request, with its name in small letters.
void readHeader(std::string_view line, HttpServer::Request& request)
{
    size_t colon = line.find(':');
    if (colon == std::string_view::npos)
        return;
    std::string name(line.substr(0, colon));
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    auto value = line.substr(colon + 1);
    value.remove_prefix(std::min(value.find_first_not_of(' '), value.size()));
    request.headers[name] = value;
}

/// Parses the request line, such as "GET /path?name=value HTTP/1.1", and the headers. False for what isn't HTTP.
bool readHead(std::string_view head, HttpServer::Request& request)
{
    auto line = takeLine(head);
    size_t first = line.find(' ');
    size_t last = line.rfind(' ');
    if (first == std::string_view::npos || last == first || !line.substr(last).starts_with(" HTTP/1."))
        return false;
    request.method = line.substr(0, first);
    auto [path, query] = cutAt('?', line.substr(first + 1, last - first - 1));
    request.path = urlDecode(path);
    readForm(query, request);

    while (!head.empty())
        readHeader(takeLine(head), request);
    return true;
}

}

struct HttpServer::Sockets
{
    asio::io_context context;
    tcp::acceptor acceptor;
    std::function<Response(const Request&)> handler;

    Sockets(const tcp::endpoint& where, std::function<Response(const Request&)> handler)
        : acceptor(context, where), handler(std::move(handler))
    {}

    /// A connection. It carries one request and ends after the response.
    struct ClientConnection
    {
        tcp::socket socket;
        std::string text = {};
        Request request = {};
        double since = Clock::get().now();
    };
    std::deque<std::weak_ptr<ClientConnection>> callers; // the oldest first
    bool accepts = false;

    void step()
    {
        makeRoom();
        if (!std::exchange(accepts, true))
            accept();
        context.restart(); // it stops when there is nothing left to wait for
        for (int i = 0; i < MAX_AT_ONCE && context.poll_one(); i++)
            continue;
    }

    /// Accepts connections. After a failure it tries again in the next step: at once it would fail again.
    void accept()
    {
        acceptor.async_accept([this](asio::error_code error, tcp::socket socket) {
            accepts = !error;
            if (error)
                return;
            auto caller = std::make_shared<ClientConnection>(std::move(socket));
            callers.push_back(caller);
            makeRoom();
            readHeaders(caller);
            accept();
        });
    }

    /// Closes connections that have taken too long and, when there are too many, the oldest ones.
    void makeRoom()
    {
        std::erase_if(callers, [](auto& caller) { return caller.expired(); });
        while (!callers.empty()) {
            auto oldest = callers.front().lock();
            if (callers.size() <= MAX_CONNECTIONS && oldest->since + MAX_SECONDS > Clock::get().now())
                break;
            asio::error_code ignored;
            oldest->socket.close(ignored);
            callers.pop_front();
        }
    }

    void readHeaders(std::shared_ptr<ClientConnection> caller)
    {
        auto into = asio::dynamic_buffer(caller->text, MAX_HEADERS);
        asio::async_read_until(caller->socket, into, "\r\n\r\n", [this, caller](asio::error_code error, size_t size) {
            if (error)
                return;
            size_t length = 0;
            // Without the empty line at the end of the headers.
            if (!readHead(std::string_view(caller->text).substr(0, size - 2), caller->request))
                return reply(caller, {400});
            if (auto found = caller->request.headers.find("content-length"); found != caller->request.headers.end()) {
                auto& digits = found->second;
                std::from_chars(digits.data(), digits.data() + digits.size(), length);
            }
            if (length > MAX_BODY)
                return reply(caller, {413});
            caller->text.erase(0, size);
            readBody(caller, length);
        });
    }

    void readBody(std::shared_ptr<ClientConnection> caller, size_t length)
    {
        size_t rest = length - std::min(length, caller->text.size());
        asio::async_read(caller->socket, asio::dynamic_buffer(caller->text), asio::transfer_exactly(rest),
                         [this, caller, length](asio::error_code error, size_t) {
                             if (error)
                                 return;
                             caller->request.body = caller->text.substr(0, length);
                             if (length <= MAX_FORM)
                                 readForm(caller->request.body, caller->request);
                             reply(caller, handler(caller->request));
                         });
    }

    void reply(std::shared_ptr<ClientConnection> caller, const Response& response)
    {
        caller->text =
            fmt::format("HTTP/1.1 {} \r\nContent-Type: {}\r\nContent-Length: {}\r\nConnection: close\r\n{}\r\n",
                        response.status, response.type, response.body.size(), response.headers) +
            response.body;
        asio::async_write(caller->socket, asio::buffer(caller->text), [caller](asio::error_code, size_t) {});
    }
};

HttpServer::HttpServer(uint16_t port, std::function<Response(const Request&)> handler, std::string host)
    : sockets_(std::make_unique<Sockets>(endpointFor(host, port), std::move(handler))), host_(std::move(host))
{}

HttpServer::~HttpServer() = default;

uint16_t HttpServer::port() const
{
    return sockets_->acceptor.local_endpoint().port();
}

std::string HttpServer::address() const
{
    return fmt::format("http://{}:{}/", host_, port());
}

void HttpServer::step()
{
    sockets_->step();
}

}
