#include "app/manager/Sockets.h"
#include "app/config/localized.h"
#include "app/manager/areEqual.h"
#include "app/manager/constants/texts.h"
#include "app/manager/toast.h"
#include "app/manager/waiting.h"
#include "app/rules/Codec.h"
#include "app/rules/limits.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include "vz/TcpConnection.h"
#include <fmt/format.h>
#include <random>

namespace {

constexpr double CONNECT_SECONDS = 15;
constexpr double REPLY_SECONDS = 30; // after so long without a reply the connection counts as lost
constexpr double HEART_BEAT_SECONDS = 10;

double now()
{
    return vz::Clock::get().now();
}

/// Messages of signing in aren't stored and sent again: every connection begins with new ones.
bool isSigningIn(const google::protobuf::Message& request)
{
    return request.GetDescriptor()->file() == msg::LoginReq::descriptor()->file();
}

/// Numbers requests. The random start keeps the numbers of a player's several devices apart.
int64_t nextNumber()
{
    static auto last = static_cast<int64_t>(std::random_device()()) << 20; // room for a million requests
    return ++last;
}

/// Whether an equal request is still unanswered, so that this one is superfluous.
bool isRepeated(const Sockets& sockets, const google::protobuf::Message& request, const vz::OwnerRef& requester)
{
    auto isEqual = [&](auto& other) { return areEqual(other, request); };
    auto isOtherChoice = [&](auto& other) { return onlyLastCounts(other) && !isEqual(other); };
    // A player joins a queue, leaves it and joins it again before the first reply. The second joining must be sent too:
    // the last request counts, and that would be the leaving.
    bool hasChangedMind = onlyLastCounts(request) && sockets.isPending(requester, isOtherChoice);
    return sockets.isPending(requester, isEqual) && !hasChangedMind;
}

/// Takes out the request that a message of this type answers; empty for a notification. A server that doesn't know a
/// request sends it back.
template<class Pending>
Pending takeAnswered(std::vector<Pending>& unanswered, const google::protobuf::Descriptor* type)
{
    auto first = std::ranges::find_if(unanswered, [type](const Pending& waiting) {
        return waiting.reply->GetDescriptor() == type || waiting.request->GetDescriptor() == type;
    });
    if (first == unanswered.end())
        return {};
    Pending answered = std::move(*first);
    unanswered.erase(first);
    return answered;
}

}

Sockets::Sockets() = default;
Sockets::~Sockets() = default;

void Sockets::addSocket(SocketId id, std::string host, std::string port)
{
    removeSocket(id);
    sockets_[id].host = std::move(host);
    sockets_[id].port = std::move(port);
}

bool Sockets::isConnected(SocketId id) const
{
    auto& connection = sockets_[id].connection;
    return connection && connection->state() == vz::TcpConnection::State::Open;
}

void Sockets::connect(SocketId id, std::string host, std::string port)
{
    auto& socket = sockets_[id];
    if (!host.empty()) {
        socket.host = std::move(host);
        socket.port = std::move(port);
    }
    socket.wasOpen = false;
    socket.since = now();
    socket.unanswered.clear(); // their replies would have come over the old connection
    socket.connection = std::make_shared<vz::TcpConnection>(socket.host, socket.port);
}

void Sockets::send(SocketId id, const Message& request, vz::OwnerRef requester, const Message* reply)
{
    reply = reply ? reply : replyNamedLike(request);
    int64_t number = 0;
    bool changesSomething = id == SOCKET_GAME && !isSigningIn(request) && !isReadOnly(request);
    if (changesSomething) {
        if (!mayRepeat(request) && isRepeated(*this, request, requester))
            return vz::logTag("socket", "{} is under way already", request.GetDescriptor()->name());
        if (keepsWaiting(request))
            vz::Stage::get().takesTouches = false; // at once: another finger may lie on another button
        reply = replyOrEcho(request, reply);       // if it has none, the server sends the request itself back
        number = nextNumber();
    }
    std::shared_ptr<Message> copy(request.New());
    copy->CopyFrom(request);
    send(id, PendingRequest{.request = copy, .requester = requester, .reply = reply, .number = number, .since = now()});
}

void Sockets::send(SocketId id, PendingRequest pending)
{
    auto& socket = sockets_[id];
    bool mayWait = id == SOCKET_GAME && !isSigningIn(*pending.request);
    bool isPaused = mayWait && requestsPaused_; // while the player signs in, the server ignores all other requests
    if (isConnected(id) && !isPaused) {
        auto head = socket.head;
        head.set_number(pending.number);
        socket.connection->send(encode(*pending.request, head));
        pending.since = now();
        if (pending.reply)
            socket.unanswered.push_back(std::move(pending));
    } else if (mayWait) {
        cache_.push_back(std::move(pending));
    }
}

bool Sockets::isAnyPending(const std::function<bool(const PendingRequest&)>& matches) const
{
    return std::ranges::any_of(sockets_[SOCKET_GAME].unanswered, matches) || std::ranges::any_of(cache_, matches);
}

bool Sockets::isPending(const vz::OwnerRef& requester, const std::function<bool(const Message&)>& matches) const
{
    return isAnyPending([&](const PendingRequest& pending) {
        return Reply::isSame(pending.requester, requester) && matches(*pending.request);
    });
}

bool Sockets::keepsPlayerWaiting() const
{
    return isAnyPending(
        [](const PendingRequest& pending) { return !isSigningIn(*pending.request) && keepsWaiting(*pending.request); });
}

bool Sockets::hasUnansweredAction() const
{
    return isAnyPending([](const PendingRequest& pending) {
        return pending.number && (keepsWaiting(*pending.request) || onlyLastCounts(*pending.request));
    });
}

bool Sockets::hasWaited(double seconds) const
{
    return isAnyPending([until = now() - seconds](const PendingRequest& pending) {
        return !isSigningIn(*pending.request) && pending.since < until;
    });
}

void Sockets::resendCache()
{
    requestsPaused_ = false;
    // Requests that still can't be sent are stored in the new cache.
    for (auto& pending : std::exchange(cache_, {}))
        send(SOCKET_GAME, std::move(pending));
}

void Sockets::disconnect(SocketId id)
{
    if (sockets_[id].connection)
        sockets_[id].connection->close("ended here");
}

void Sockets::cleanup()
{
    for (auto id : {SOCKET_GAME, SOCKET_STATUS, SOCKET_LEGEND_OF_EMPIRE})
        disconnect(id);
}

void Sockets::removeSocket(SocketId id)
{
    sockets_[id] = {};
}

void Sockets::removeAll()
{
    for (auto id : {SOCKET_GAME, SOCKET_STATUS, SOCKET_LEGEND_OF_EMPIRE})
        removeSocket(id);
    cache_.clear();
}

void Sockets::step()
{
    for (auto id : {SOCKET_GAME, SOCKET_STATUS, SOCKET_LEGEND_OF_EMPIRE})
        step(id);
}

/// Receives what has arrived on a connection, and notices when it has opened or closed. Listeners are called here, and
/// any of them may remove the connection or begin a new one.
void Sockets::step(SocketId id)
{
    using State = vz::TcpConnection::State;
    auto& socket = sockets_[id];
    auto connection = socket.connection; // a copy of the pointer, which keeps the connection alive until the end
    if (!connection)
        return;
    auto isCurrent = [&] { return socket.connection == connection; };

    connection->step();
    if (!socket.wasOpen && connection->state() == State::Open) {
        socket.wasOpen = true;
        events.dispatch(EVENT_CONNECTED, id);
    }
    while (isCurrent()) {
        auto packet = connection->receive();
        if (!packet)
            break;
        receive(id, *packet);
    }
    if (!isCurrent())
        return;

    closeTimedOut(socket);
    if (connection->state() == State::Closed) {
        bool wasOpen = socket.wasOpen;
        vz::logTag("socket", "socket {} closed: {}", static_cast<int>(id), connection->error());
        socket.connection = nullptr;
        retryUnanswered(id);
        events.dispatch(wasOpen ? EVENT_CLOSED : EVENT_CONNECT_FAILURE, id);
    } else if (socket.wasOpen && socket.heartBeat && now() - socket.since >= HEART_BEAT_SECONDS) {
        socket.since = now();
        send(id, *socket.heartBeat);
    }
}

/// Passes a message of a server on to the listeners, with the request that it answers.
void Sockets::receive(SocketId id, std::string_view bytes)
{
    auto packet = decode(bytes);
    if (!packet && !knowsAddress(bytes))
        return vz::logOnce("skipped a message that only a newer version knows");
    if (!packet) {
        vz::logError("a damaged message of {} bytes: the connection is closed", bytes.size());
        return disconnect(id);
    }

    if (!clampNumbers(*packet->body))
        vz::logOnce(fmt::format("{} holds a number that can't be", packet->name()));
    localize(*packet->body);

    // The request is taken out before the listeners are called, as they may send the next one.
    auto type = packet->body->GetDescriptor();
    PendingRequest answered = takeAnswered(sockets_[id].unanswered, type);
    // If the server has sent back the request itself, the listeners get an empty reply of the type that they expect.
    bool isSentBack = answered.reply && answered.reply->GetDescriptor() != type;
    Reply reply{.socket = id,
                .head = packet->head,
                .body = isSentBack ? *answered.reply : *packet->body,
                .requester = answered.requester,
                .request = answered.request.get()};
    if (packet->head.status() == proto::OK)
        events.dispatch(EVENT_DATA, reply);
    else if (events.dispatch(EVENT_DATA_ERROR, reply)) // no listener has stopped the event
        toast(packet->head.status());                  // the status is also the id of the error's text
}

void Sockets::closeTimedOut(Socket& socket)
{
    if (!socket.wasOpen && now() - socket.since > CONNECT_SECONDS)
        socket.connection->close("no connection in time");
    if (!socket.unanswered.empty() && now() - socket.unanswered.front().since > REPLY_SECONDS)
        socket.connection->close("no reply in time");
}

/// After a lost connection, keeps the unanswered requests to send them again after the next login. So the player only
/// notices a slow connection. Each request is repeated a few times at most, since it may itself be what breaks the
/// connection. After that its sender gets an error, so that no button stays locked.
void Sockets::retryUnanswered(SocketId id)
{
    constexpr int MAX_TIMES = 3;
    auto lost = std::exchange(sockets_[id].unanswered, {});
    auto mayAskAgain = [&](PendingRequest& pending) {
        if (id != SOCKET_GAME)
            return false;
        if (isReadOnly(*pending.request))
            return pending.retries++ == 0; // once is enough: the player can ask again himself
        // The server doesn't do a request twice as long as it still has the reply. It keeps only the latest replies.
        auto newerRequests = &lost.back() - &pending;
        bool isReplyKept = pending.number && newerRequests < KEPT_REPLIES;
        return isReplyKept && pending.retries++ < MAX_TIMES;
    };
    msg::MessageHead head;
    head.set_status(TIPS_OFFLINE);
    std::vector<PendingRequest> again;
    for (auto& pending : lost)
        if (mayAskAgain(pending))
            again.push_back(std::move(pending));
        else
            events.dispatch(EVENT_DATA_ERROR, {id, head, *pending.reply, pending.requester, pending.request.get()});
    cache_.insert(cache_.begin(), std::make_move_iterator(again.begin()), std::make_move_iterator(again.end()));
}
