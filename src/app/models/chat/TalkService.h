/*
 * Declares a chat service that reports its results through the callbacks given to init(), not
 * through return values. Only getPrivateMessage() answers directly, from what has been gathered in
 * memory.
 */
#pragma once
#include "app/models/ModelBase.h"
#include "message/chat.pb.h"
#include "vz/InstantMessages.h"
#include <map>

/// Implements the interface of an instant-message service with the game's own chat.
class TalkService : public vz::InstantMessages, public ModelBase
{
public:
    void init(const Options& options, Calls calls) override;
    void pullPublicMessage(const Group& group, int count) override;
    void pullPrivateMessage(int) override { calls_.onPullPrivateMessage(SUCCESS, {}); } // they come unasked
    void sendPublicMessage(const Group& group, const std::string& type, const std::string& content) override;
    void sendPrivateMessage(int64_t partner, const std::string& sid, const std::string& type,
                            const std::string& content) override;
    Messages getPrivateMessage(int64_t rid) const override;

private:
    // Public and private lines both go out as a TalkReq, so this callback follows either kind.
    void onTalkRes(const msg::TalkRes&) { calls_.onSendPublicMessage(SUCCESS); }
    void onTalkFetchRes(const msg::TalkFetchRes& reply);
    void onTalkNotify(const msg::TalkNotify& notice);

    Calls calls_;
    // the player's own id, by which his lines are recognised
    int64_t rid_ = 0;
    int most_ = 0; // number of lines requested
    // by the other player's id, in the order of sending and arrival
    std::map<int64_t, Messages> private_;
};
