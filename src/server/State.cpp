#include "server/State.h"
#include "server/WorldFile.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include <fmt/format.h>

namespace server {

using google::protobuf::DescriptorPool;

static size_t digestOf(const std::string& bytes)
{
    return std::hash<std::string>()(bytes);
}

State::~State()
{
    if (toSave_ && !touched_.empty())
        std::erase(*toSave_, this);
}

void State::rest()
{
    constexpr double LONG = 3600; // seconds
    double now = vz::Clock::get().now();
    if (std::exchange(wasUsed_, false))
        usedAt_ = now;
    if (isUnloaded_ || !touched_.empty() || now < usedAt_ + LONG)
        return;
    messages_ = {};
    keyedMessages_ = {};
    isUnloaded_ = true;
}

void State::load() const
{
    wasUsed_ = true;
    if (!isUnloaded_)
        return;
    auto saved = file_->read(owner); // may throw: then the state stays unloaded
    isUnloaded_ = false;
    size_ = 0;
    read(saved);
}

State::Known& State::placeOf(const google::protobuf::Descriptor* type, int64_t key) const
{
    load();
    return key ? keyedMessages_[{type, key}] : messages_[type];
}

/// Looking at a key that doesn't exist creates nothing.
const Message& State::lookAt(const Message& prototype, int64_t key) const
{
    load();
    if (key && !keyedMessages_.contains({prototype.GetDescriptor(), key}))
        return prototype;
    return *find(prototype, key)->message;
}

/// Parses the message on first use.
const State::Known& State::find(const Message& prototype, int64_t key) const
{
    auto& held = placeOf(prototype.GetDescriptor(), key);
    if (held && held->message)
        return held;
    if (!held)
        held = std::make_shared<StoredMessage>(StoredMessage{.key = key, .savedDigest = digestOf("")});
    held->message.reset(prototype.New());
    if (!held->message->ParsePartialFromString(std::exchange(held->unread, {})))
        vz::logError("a saved {} is damaged and starts anew", prototype.GetTypeName());
    return held;
}

Message& State::change(const Known& held)
{
    if (!std::exchange(held->isTouched, true)) {
        if (toSave_ && touched_.empty())
            toSave_->push_back(this);
        touched_.push_back(held);
    }
    Undo::backUp(held);
    held->isThere = true;
    return *held->message;
}

void State::drop(const Known& held)
{
    change(held).Clear();
    held->isThere = false;
}

std::vector<int64_t> State::keysOf(const google::protobuf::Descriptor& type) const
{
    load();
    std::vector<int64_t> keys;
    auto one = keyedMessages_.lower_bound({&type, INT64_MIN});
    for (; one != keyedMessages_.end() && one->first.first == &type; one++)
        if (one->second->isThere)
            keys.push_back(one->first.second);
    return keys;
}

// --- saving

static std::string nameOf(const google::protobuf::Descriptor& type, int64_t key)
{
    return key ? fmt::format("{}/{}", type.full_name(), key) : type.full_name();
}

void State::read(const Messages& saved) const
{
    for (auto& kept : saved) {
        size_t end = std::min(kept.type().find('/'), kept.type().size());
        int64_t key = end < kept.type().size() ? std::stoll(kept.type().substr(end + 1)) : 0;
        auto type = DescriptorPool::generated_pool()->FindMessageTypeByName(kept.type().substr(0, end));
        if (!type) // of a feature that is gone
            continue;
        size_ += kept.value().size();
        placeOf(type, key) = std::make_shared<StoredMessage>(StoredMessage{.unread = kept.value(),
                                                                           .key = key,
                                                                           .isThere = true,
                                                                           .savedDigest = digestOf(kept.value()),
                                                                           .size = kept.value().size()});
    }
}

static void add(State::Messages* saved, std::string type, std::string value)
{
    auto* kept = saved->Add();
    kept->set_type(std::move(type));
    kept->set_value(std::move(value));
}

void State::write(Messages* all) const
{
    load();
    auto write = [all](auto& type, int64_t key, const Known& held) {
        add(all, nameOf(type, key), held->message ? held->message->SerializePartialAsString() : held->unread);
    };
    for (auto& [type, held] : messages_)
        write(*type, 0, held);
    for (auto& [place, held] : keyedMessages_)
        write(*place.first, place.second, held);
}

State::Messages State::news(std::string (*bytesOf)(const Message&))
{
    Messages news;
    for (auto& held : std::exchange(touched_, {})) {
        held->isTouched = false;
        std::string value = bytesOf(*held->message);
        size_ += value.size() - std::exchange(held->size, value.size());
        size_t digest = digestOf(value);
        if (std::exchange(held->savedDigest, digest) != digest)
            add(&news, nameOf(*held->message->GetDescriptor(), held->key), std::move(value));
        if (held->key && !held->isThere) // dropped
            keyedMessages_.erase({held->message->GetDescriptor(), held->key});
    }
    return news;
}

}
