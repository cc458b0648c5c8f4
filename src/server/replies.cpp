#include "server/replies.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "save/replies.pb.h"
#include "server/Feature.h"

namespace server {

/// The number of the request that is being handled. One is enough for all servers in this process, since they handle
/// requests one after the other.
static int64_t currentRequestNumber = 0;

void noteRequestNumber(const Connection& connection, const Packet& packet)
{
    currentRequestNumber = connection.player ? packet.head.number() : 0;
}

bool resendReply(Connection& connection, const Packet& packet)
{
    auto handler = handlerOf(*packet.body);
    if (!currentRequestNumber || !handler)
        return false;
    auto& last = connection.player->state.get<save::Replies>().last();
    auto kept = std::ranges::find(last, currentRequestNumber, &save::Replies::Reply::number);
    if (kept == last.end())
        return false;
    // A request that has no reply is answered by an empty message of its own type.
    auto replyType = replyOrEcho(*packet.body, handler->reply);
    std::unique_ptr<Message> reply(replyType->New());
    reply->ParseFromString(kept->body());
    // Long replies aren't kept for long. After that, the client only learns that the request was done.
    connection.send(*reply, kept->is_gone() ? proto::ALREADY_DONE : 0);
    return true;
}

bool isRequestNumbered()
{
    return currentRequestNumber != 0;
}

void keepReply(Player& player, const Message& reply)
{
    if (!currentRequestNumber)
        return;
    auto& last = *player.state.change<save::Replies>().mutable_last();
    auto& kept = *last.Add();
    kept.set_number(currentRequestNumber);
    kept.set_body(reply.SerializeAsString());
    if (last.size() > KEPT_REPLIES)
        last.DeleteSubrange(0, last.size() - KEPT_REPLIES);
    // All of this is saved with each request, so long replies are only kept while they may still be on their way.
    constexpr int NEWEST = 3;
    constexpr size_t MAX_LENGTH = 2000; // bytes
    for (int i = 0; i < last.size() - NEWEST; i++)
        if (last[i].body().size() > MAX_LENGTH) {
            last[i].clear_body();
            last[i].set_is_gone(true);
        }
}

}
