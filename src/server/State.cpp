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

void State::unloadIfIdle()
{
    constexpr double IDLE_TIME = 3600; // seconds
    double now = vz::Clock::get().now();
    if (std::exchange(wasUsed_, false))
        usedAt_ = now;
    bool isSaved = touched_.empty();
    if (isUnloaded_ || !isSaved || now < usedAt_ + IDLE_TIME)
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

State::Stored& State::entryOf(const google::protobuf::Descriptor* type, int64_t key) const
{
    load();
    return key ? keyedMessages_[{type, key}] : messages_[type];
}

/// Looking at a key that doesn't exist creates nothing.
const Message& State::getMessage(const Message& prototype, int64_t key) const
{
    load();
    if (key && !keyedMessages_.contains({prototype.GetDescriptor(), key}))
        return prototype;
    return *find(prototype, key)->message;
}

/// Parses the message on first use.
const State::Stored& State::find(const Message& prototype, int64_t key) const
{
    auto& stored = entryOf(prototype.GetDescriptor(), key);
    if (stored && stored->message)
        return stored;
    if (!stored)
        stored = std::make_shared<StoredMessage>(StoredMessage{.key = key, .savedDigest = digestOf("")});
    stored->message.reset(prototype.New());
    if (!stored->message->ParsePartialFromString(std::exchange(stored->unread, {})))
        vz::logError("a saved {} is damaged and starts anew", prototype.GetTypeName());
    return stored;
}

Message& State::change(const Stored& stored)
{
    if (!std::exchange(stored->isTouched, true)) {
        if (toSave_ && touched_.empty())
            toSave_->push_back(this);
        touched_.push_back(stored);
    }
    Transaction::backUp(stored);
    stored->exists = true;
    return *stored->message;
}

void State::remove(const Stored& stored)
{
    change(stored).Clear();
    stored->exists = false; // a refused request may still bring it back; `takeChanges` erases the entry
}

std::vector<int64_t> State::keysOf(const google::protobuf::Descriptor& type) const
{
    load();
    std::vector<int64_t> keys;
    auto one = keyedMessages_.lower_bound({&type, INT64_MIN});
    for (; one != keyedMessages_.end() && one->first.first == &type; one++)
        if (one->second->exists)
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
    for (auto& kept : saved) { // with the type as `nameOf` writes it
        size_t end = std::min(kept.type().find('/'), kept.type().size());
        int64_t key = end < kept.type().size() ? std::stoll(kept.type().substr(end + 1)) : 0;
        auto type = DescriptorPool::generated_pool()->FindMessageTypeByName(kept.type().substr(0, end));
        if (!type) // of a feature that is gone
            continue;
        size_ += kept.value().size();
        entryOf(type, key) = std::make_shared<StoredMessage>(StoredMessage{.unread = kept.value(),
                                                                           .key = key,
                                                                           .exists = true,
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
    auto write = [all](auto& type, int64_t key, const Stored& stored) {
        // Messages that nobody has used yet are still in their saved form.
        add(all, nameOf(type, key), stored->message ? stored->message->SerializePartialAsString() : stored->unread);
    };
    for (auto& [type, stored] : messages_)
        write(*type, 0, stored);
    for (auto& [place, stored] : keyedMessages_)
        write(*place.first, place.second, stored);
}

State::Messages State::takeChanges(std::string (*serialize)(const Message&))
{
    Messages changed;
    for (auto& stored : std::exchange(touched_, {})) {
        stored->isTouched = false;
        std::string value = serialize(*stored->message);
        size_ = size_ - stored->size + value.size();
        stored->size = value.size();
        size_t digest = digestOf(value);
        bool hasChanged = digest != stored->savedDigest;
        stored->savedDigest = digest;
        if (hasChanged)
            add(&changed, nameOf(*stored->message->GetDescriptor(), stored->key), std::move(value));
        if (stored->key && !stored->exists) // removed
            keyedMessages_.erase({stored->message->GetDescriptor(), stored->key});
    }
    return changed;
}

}
