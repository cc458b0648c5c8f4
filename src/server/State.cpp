#include "server/State.h"
#include "server/Reading.h"
#include "vz/Log.h"

namespace server {

Message& State::find(const Message& prototype)
{
    auto& name = prototype.GetDescriptor()->full_name();
    auto known = messages_.find(name);
    auto& held = known == messages_.end() ? messages_[name] : known->second;
    auto& message = held.message;
    held.wasAsked |= !Reading::isOn();
    if (message)
        return *message;
    message.reset(prototype.New());
    if (auto saved = unread_.find(name); saved != unread_.end()) {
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
    for (auto& [type, held] : messages_) {
        auto& twin = copied.messages_[type] = {std::unique_ptr<Message>(held.message->New()), held.wasAsked, held.told};
        twin.message->CopyFrom(*held.message);
    }
    return copied;
}

size_t State::size() const
{
    size_t bytes = 0;
    for (auto& [type, held] : messages_)
        bytes += held.message->ByteSizeLong();
    for (auto& [type, value] : unread_)
        bytes += value.size();
    return bytes;
}

static void add(google::protobuf::RepeatedPtrField<save::Kept>* saved, const std::string& type, std::string value)
{
    auto* kept = saved->Add();
    kept->set_type(type);
    kept->set_value(std::move(value));
}

void State::writeNews(google::protobuf::RepeatedPtrField<save::Kept>* saved)
{
    for (auto& [type, held] : messages_) {
        if (!std::exchange(held.wasAsked, false))
            continue;
        std::string value = held.message->SerializePartialAsString();
        size_t digest = std::hash<std::string>()(value);
        if (std::exchange(held.told, digest) != digest)
            add(saved, type, std::move(value));
    }
}

void State::read(const google::protobuf::RepeatedPtrField<save::Kept>& saved)
{
    for (auto& kept : saved)
        unread_[kept.type()] = kept.value();
}

void State::write(google::protobuf::RepeatedPtrField<save::Kept>* saved) const
{
    for (auto& [type, held] : messages_)
        add(saved, type, held.message->SerializePartialAsString());
    for (auto& [type, value] : unread_)
        add(saved, type, value);
}

}
