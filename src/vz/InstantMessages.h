#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace vz {

/// The interface of an external instant-message service, such as a publisher's SDK offers. To use one, give the game's
/// model an implementation. Every answer carries a code; only "00" means success.
class InstantMessages
{
public:
    static constexpr const char* SUCCESS = "00";

    struct Group
    {
        std::string id, type;
        std::string gid; // the game's id at the service
        std::string sid; // district
        std::string perm = "rw";
    };
    struct Message
    {
        std::string content;
        int64_t rid = 0; // the sender
        std::string sid = {}, id = {}, ext = {}, gid = {}, type = "txt", url = {};
        int64_t created = 0; // seconds
    };
    using Messages = std::vector<Message>;
    struct Talk
    {
        std::string type; // of the group
        Messages msgs;
    };
    struct Options
    {
        std::string gid, sid;
        int64_t rid = 0;
        std::vector<Group> gps;
        std::string servaddress;
        int servport = 0;
        std::string userName;
    };
    struct Calls
    {
        std::function<void(const std::string&code)> onInit, onSendPublicMessage;
        std::function<void(const std::string& code, const std::vector<Talk>& msgs)> onPullPublicMessage;
        std::function<void(const std::string& code, const Messages& msgs)> onPullPrivateMessage;
        std::function<void(const std::string& gpType, const Message& msg)> onRecvPublicMessage;
        std::function<void(const Message& msg)> onRecvPrivateMessage;
    };

    virtual ~InstantMessages() = default;
    virtual void init(const Options& options, Calls calls) = 0;
    /// Loads the newest `count` messages of a group.
    virtual void pullPublicMessage(const Group& group, int count) = 0;
    /// Loads the next page; an empty one means the end.
    virtual void pullPrivateMessage(int count) = 0;
    virtual void sendPublicMessage(const Group& group, const std::string& type, const std::string& content) = 0;
    virtual void sendPrivateMessage(int64_t partner, const std::string& sid, const std::string& type,
                                    const std::string& content) = 0;
    /// The private messages with a partner that were loaded or sent so far.
    virtual Messages getPrivateMessage(int64_t rid) const = 0;
};

}
