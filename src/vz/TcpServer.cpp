#include "vz/TcpServer.h"
#include "vz/endpoint.h"

namespace vz {

using asio::ip::tcp;

struct TcpServer::Acceptor
{
    std::shared_ptr<asio::io_context> context = std::make_shared<asio::io_context>();
    tcp::acceptor acceptor;

    explicit Acceptor(const tcp::endpoint& where) : acceptor(*context, where) { acceptor.non_blocking(true); }
};

TcpServer::TcpServer(uint16_t port, std::string host)
    : acceptor_(std::make_unique<Acceptor>(endpointFor(host, port))), host_(std::move(host))
{}

TcpServer::~TcpServer() = default;

uint16_t TcpServer::port() const
{
    return acceptor_->acceptor.local_endpoint().port();
}

std::string TcpServer::address() const
{
    return host_ + ":" + std::to_string(port());
}

std::unique_ptr<TcpConnection> TcpServer::accept()
{
    asio::error_code failed;
    tcp::socket socket(*acceptor_->context);
    acceptor_->acceptor.accept(socket, failed);
    // Passes on the bare descriptor, since TcpConnection.h keeps the library's sockets out of sight.
    int descriptor = failed ? -1 : socket.release(failed);
    return failed ? nullptr : TcpConnection::accepted(acceptor_->context, descriptor);
}

}
