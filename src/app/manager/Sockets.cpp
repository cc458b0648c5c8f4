#include "app/manager/Sockets.h"
#include "app/manager/constants/texts.h"
#include "app/manager/toast.h"
#include "app/rules/Codec.h"
#include "app/rules/limits.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "message/chat.pb.h"
#include "message/crossteam.pb.h"
#include "message/hero.pb.h"
#include "message/login.pb.h"
#include "message/team.pb.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/TcpLink.h"
#include <fmt/format.h>
#include <random>
#include <set>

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

/// Requests that may be sent again while an equal one is unanswered: chat lines, and steps of which each tap counts.
bool mayRepeat(const google::protobuf::Message& request)
{
    static const std::set<const google::protobuf::Descriptor*> REPEATED{
        msg::TalentUpgradeReq::descriptor(), msg::TalkReq::descriptor(), msg::TeamTalkReq::descriptor(),
        msg::GeneralTeamTalkReq::descriptor()};
    return REPEATED.contains(request.GetDescriptor());
}

bool areSame(const google::protobuf::Message& one, const google::protobuf::Message& other)
{
    return one.GetDescriptor() == other.GetDescriptor() && one.SerializeAsString() == other.SerializeAsString();
}

/// Numbers requests. The random start keeps the numbers of a player's several devices apart.
int64_t nextNumber()
{
    static auto last = static_cast<int64_t>(std::random_device()()) << 20;
    return ++last;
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
    auto& link = sockets_[id].link;
    return link && link->state() == vz::TcpLink::State::Open;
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
    socket.awaited.clear();
    socket.link = std::make_shared<vz::TcpLink>(socket.host, socket.port);
}

/// All requests that change something pass here. While one is unanswered, an equal one isn't sent: a second tap does
/// nothing.
void Sockets::send(SocketId id, const Message& request, vz::OwnerRef requester, const Message* reply)
{
    reply = reply ? reply : replyOf(request);
    bool changes = id == SOCKET_GAME && !isSigningIn(request) && !isReadOnly(request);
    if (changes)
        reply = numberedReplyOf(request, reply);
    auto isSame = [&](auto& other) { return areSame(other, request); };
    if (changes && !mayRepeat(request) && isPending(requester, isSame))
        return vz::logTag("socket", "{} is under way already", request.GetDescriptor()->name());
    std::shared_ptr<Message> copy(request.New());
    copy->CopyFrom(request);
    send(id,
         PendingRequest{.request = copy, .requester = requester, .reply = reply, .number = changes ? nextNumber() : 0});
}

void Sockets::send(SocketId id, PendingRequest asked)
{
    auto& socket = sockets_[id];
    bool mayWait = id == SOCKET_GAME && !isSigningIn(*asked.request);
    if (isConnected(id) && !(mayWait && requestsPaused_)) {
        auto head = socket.head;
        head.set_number(asked.number);
        socket.link->send(encode(*asked.request, head));
        asked.since = now();
        if (asked.reply)
            socket.awaited.push_back(std::move(asked));
    } else if (mayWait) {
        cache_.push_back(std::move(asked));
    }
}

bool Sockets::isPending(const vz::OwnerRef& requester, const std::function<bool(const Message&)>& isIt) const
{
    auto waits = [&](const PendingRequest& asked) {
        return Reply::isSame(asked.requester, requester) && isIt(*asked.request);
    };
    return std::ranges::any_of(sockets_[SOCKET_GAME].awaited, waits) || std::ranges::any_of(cache_, waits);
}

void Sockets::resendCache()
{
    requestsPaused_ = false;
    // Requests that still can't be sent are stored in the new cache.
    for (auto& asked : std::exchange(cache_, {}))
        send(SOCKET_GAME, std::move(asked));
}

void Sockets::disconnect(SocketId id)
{
    if (sockets_[id].link)
        sockets_[id].link->close("ended here");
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

void Sockets::step(SocketId id)
{
    using State = vz::TcpLink::State;
    auto& socket = sockets_[id];
    auto link = socket.link; // keeps it alive: a listener may remove or replace it
    if (!link)
        return;

    link->step();
    if (!socket.wasOpen && link->state() == State::Open) {
        socket.wasOpen = true;
        events.dispatch(EVENT_CONNECTED, id);
    }
    while (socket.link == link) {
        auto packet = link->receive();
        if (!packet)
            break;
        receive(id, *packet);
    }
    if (socket.link != link)
        return;

    closeTimedOut(socket);
    if (link->state() == State::Closed) {
        bool wasOpen = socket.wasOpen;
        vz::logTag("socket", "socket {} closed: {}", static_cast<int>(id), link->error());
        socket.link = nullptr;
        retryUnanswered(id);
        events.dispatch(wasOpen ? EVENT_CLOSED : EVENT_CONNECT_FAILURE, id);
    } else if (socket.wasOpen && socket.heartBeat && now() - socket.since >= HEART_BEAT_SECONDS) {
        socket.since = now();
        send(id, *socket.heartBeat);
    }
}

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

    // A server that doesn't know a request sends it back.
    auto& awaited = sockets_[id].awaited;
    auto type = packet->body->GetDescriptor();
    auto first = std::ranges::find_if(awaited, [type](const PendingRequest& waiting) {
        return waiting.reply->GetDescriptor() == type || waiting.request->GetDescriptor() == type;
    });
    PendingRequest asked;
    if (first != awaited.end()) { // removed before the listeners are called: they may send the next request
        asked = std::move(*first);
        awaited.erase(first);
    }

    bool isSentBack = asked.reply && asked.reply->GetDescriptor() != type;
    Reply reply{id, packet->head, isSentBack ? *asked.reply : *packet->body, asked.requester, asked.request.get()};
    if (packet->head.status() == proto::OK)
        events.dispatch(EVENT_DATA, reply);
    else if (events.dispatch(EVENT_DATA_ERROR, reply))
        toast(packet->head.status());
}

void Sockets::closeTimedOut(Socket& socket)
{
    if (!socket.wasOpen && now() - socket.since > CONNECT_SECONDS)
        socket.link->close("no connection in time");
    if (!socket.awaited.empty() && now() - socket.awaited.front().since > REPLY_SECONDS)
        socket.link->close("no reply in time");
}

/// Stores unanswered requests, to send them again after the next login: the player notices nothing but a slow
/// connection. The server recognises by their numbers those that it has already done. Read-only requests are repeated
/// once, others a few times, since the request itself may be what breaks the connection. After that the requester gets
/// an error, so that no button stays locked.
void Sockets::retryUnanswered(SocketId id)
{
    constexpr int MAX_TIMES = 3;
    auto lost = std::exchange(sockets_[id].awaited, {});
    auto mayAskAgain = [&](PendingRequest& asked) {
        if (id != SOCKET_GAME)
            return false;
        if (isReadOnly(*asked.request))
            return asked.retries++ == 0;
        return asked.number && &lost.back() - &asked < KEPT_REPLIES && asked.retries++ < MAX_TIMES;
    };
    msg::MessageHead head;
    head.set_status(TIPS_OFFLINE);
    std::vector<PendingRequest> again;
    for (auto& asked : lost)
        if (mayAskAgain(asked))
            again.push_back(std::move(asked));
        else
            events.dispatch(EVENT_DATA_ERROR, {id, head, *asked.reply, asked.requester, asked.request.get()});
    cache_.insert(cache_.begin(), std::make_move_iterator(again.begin()), std::make_move_iterator(again.end()));
}
