/*
 * Turns the calls of an instant-message interface into requests to the game's server, and the
 * server's replies and notices into calls of the callbacks in calls_. init() has to come first,
 * since it stores these callbacks and registers the handlers. Public messages are handed on
 * without being kept. Private ones are also gathered in private_ under the other player's id,
 * where getPrivateMessage() finds them.
 */
#include "app/models/chat/TalkService.h"
#include "app/manager/constants/notices.h"
#include "app/manager/events/chat.h"

namespace {

/// Empty for anything but plain text: notices are shown elsewhere.
std::optional<vz::InstantMessages::Message> messageOf(const msg::ClientTalkMessage& line)
{
    bool isPlain = line.message_entry() == NOTICE_ENTRY_TEXT || line.message_entry() == NOTICE_ENTRY_SYSTEM;
    if (!isPlain || line.args().empty())
        return {};
    return vz::InstantMessages::Message{.content = line.args(0), .rid = line.sender().id(), .created = line.created()};
}

msg::TalkReq talk(const std::string& scene, const std::string& content)
{
    msg::TalkReq request;
    request.set_scene(scene);
    auto& line = *request.add_messages();
    line.set_message_entry(NOTICE_ENTRY_TEXT);
    line.add_args(content);
    return request;
}

}

void TalkService::init(const Options& options, Calls calls)
{
    calls_ = std::move(calls);
    rid_ = options.rid;
    onReply(&TalkService::onTalkRes);
    onReply(&TalkService::onTalkFetchRes);
    onMessage(&TalkService::onTalkNotify);
    calls_.onInit(SUCCESS);
}

void TalkService::pullPublicMessage(const Group& group, int count)
{
    // The request itself carries no count, so onTalkFetchRes() applies the limit to the reply.
    most_ = count;
    ask<msg::TalkFetchReq>([&](auto& request) { request.set_scene(group.type); });
}

void TalkService::onTalkFetchRes(const msg::TalkFetchRes& reply)
{
    Talk talk{reply.scene(), {}};
    for (auto& line : reply.messages())
        if (auto message = messageOf(line))
            talk.msgs.push_back(*message);
    // Counted after messageOf() has left out the notices, so these take no places. The surplus
    // goes from the front: of 50 messages with most_ = 20, the first 30 are erased. The cast keeps
    // the difference signed, or it would wrap around for a short reply.
    if (int surplus = static_cast<int>(talk.msgs.size()) - most_; surplus > 0)
        talk.msgs.erase(talk.msgs.begin(), talk.msgs.begin() + surplus);
    calls_.onPullPublicMessage(SUCCESS, {talk});
}

void TalkService::sendPublicMessage(const Group& group, const std::string& /*type*/, const std::string& content)
{
    send(talk(group.type, content));
}

/// Other services need the partner's district and the type of the message, too. The game's own server doesn't.
void TalkService::sendPrivateMessage(int64_t partner, const std::string& /*district*/, const std::string& /*type*/,
                                     const std::string& content)
{
    auto request = talk(scene::PRIVATE, content);
    request.set_receiver_id(partner);
    send(request);
    // onTalkNotify() skips the player's own lines, so without this they would be missing from the
    // talk.
    private_[partner].push_back({.content = content, .rid = rid_});
}

TalkService::Messages TalkService::getPrivateMessage(int64_t rid) const
{
    auto known = private_.find(rid);
    return known == private_.end() ? Messages() : known->second;
}

/// The server also sends back the player's own lines; these are skipped.
void TalkService::onTalkNotify(const msg::TalkNotify& notice)
{
    for (auto& line : notice.messages()) {
        auto message = messageOf(line);
        // An empty message has no rid, so that test has to come first.
        if (!message || message->rid == rid_)
            continue;
        if (notice.scene() != scene::PRIVATE) {
            calls_.onRecvPublicMessage(notice.scene(), *message);
            continue;
        }
        // The key is the other player's id, as in sendPrivateMessage(), so both sides of a talk
        // share one list. The message is stored before the callback, which can therefore already
        // read it with getPrivateMessage().
        private_[message->rid].push_back(*message);
        calls_.onRecvPrivateMessage(*message);
    }
}
