#include "server/State.h"
#include "vz/Log.h"

namespace server {

Message& State::find(const Message& prototype)
{
    auto& message = messages_[prototype.GetTypeName()];
    if (message)
        return *message;
    message.reset(prototype.New());
    if (auto saved = unread_.find(prototype.GetTypeName()); saved != unread_.end()) {
        if (!message->ParsePartialFromString(saved->second))
            vz::logError("a saved {} is damaged and starts anew", saved->first);
        unread_.erase(saved);
    }
    return *message;
}

State State::copy() const
{
    State copied;
    copied.unread_ = unread_;
    for (auto& [type, message] : messages_) {
        auto& twin = copied.messages_[type];
        twin.reset(message->New());
        twin->CopyFrom(*message);
    }
    return copied;
}

void State::read(const google::protobuf::RepeatedPtrField<save::Kept>& saved)
{
    for (auto& kept : saved)
        unread_[kept.type()] = kept.value();
}

void State::write(google::protobuf::RepeatedPtrField<save::Kept>* saved) const
{
    auto add = [saved](const std::string& type, std::string value) {
        auto* kept = saved->Add();
        kept->set_type(type);
        kept->set_value(std::move(value));
    };
    for (auto& [type, message] : messages_)
        add(type, message->SerializePartialAsString());
    for (auto& [type, value] : unread_)
        add(type, value);
}

}
