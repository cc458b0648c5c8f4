#pragma once
#include "save/save.pb.h"
#include "server/Reading.h"
#include <map>
#include <memory>
#include <string>

namespace server {

using Message = google::protobuf::Message;

/// What is kept of a player, or of the whole server: one message of each type, saved just as it is sent.
class State
{
public:
    /// To read it. Empty when nobody has changed it yet.
    template<class Type>
    const Type& look()
    {
        Reading reading;
        return get<Type>();
    }
    /// To change it.
    template<class Type>
    Type& get()
    {
        return static_cast<Type&>(find(Type::default_instance()));
    }

    State copy() const;
    size_t size() const; // bytes
    /// Adds what differs from what it added last time.
    void writeNews(google::protobuf::RepeatedPtrField<save::Kept>* saved);
    void read(const google::protobuf::RepeatedPtrField<save::Kept>& saved);
    void write(google::protobuf::RepeatedPtrField<save::Kept>* saved) const;

private:
    Message& find(const Message& prototype);

    struct Held
    {
        std::unique_ptr<Message> message;
        bool wasAsked = true; // since the last news, so it may have changed
        size_t told = 0;      // a digest of what the last news said
    };
    std::map<std::string, Held, std::less<>> messages_;
    std::map<std::string, std::string, std::less<>> unread_; // saved, and not asked for since
};

}
