#pragma once
#include "save/save.pb.h"
#include "server/Transaction.h"
#include <map>
#include <string>
#include <unordered_map>

namespace server {

class WorldFile;

/// The saved state of one player, or of the whole server: one message of each type, or one for each key where there are
/// many of a type. Messages are saved in the form in which clients get them. Don't keep a reference to one beyond a
/// step of the server: state that isn't in use is unloaded.
class State
{
public:
    /// Adds itself to `toSave` once it may have something to save. Only a state with a `file` can be unloaded.
    explicit State(std::vector<State*>* toSave = nullptr, WorldFile* file = nullptr) : toSave_(toSave), file_(file) {}
    State(State&&) = default;
    ~State();

    int64_t owner = 0; // id of the player or bot; 0: the whole server

    /// For reading. Gives an empty message when there is none.
    template<class Type>
    const Type& get(int64_t key = 0) const
    {
        return static_cast<const Type&>(getMessage(Type::default_instance(), key));
    }
    /// For changing. Creates the message when there is none. It is copied first, so that a refused request can be
    /// undone, and saved at the end of the server's step.
    template<class Type>
    Type& change(int64_t key = 0)
    {
        return static_cast<Type&>(change(find(Type::default_instance(), key)));
    }
    template<class Type>
    void remove(int64_t key)
    {
        remove(find(Type::default_instance(), key));
    }
    /// The keys of all messages of a type, in ascending order.
    template<class Type>
    std::vector<int64_t> keys() const
    {
        return keysOf(*Type::descriptor());
    }
    /// The message as it was before this transaction; null when the transaction hasn't touched it.
    template<class Type>
    const Type* before(const Transaction& transaction) const
    {
        return static_cast<const Type*>(transaction.before(*find(Type::default_instance(), 0)));
    }

    using Messages = google::protobuf::RepeatedPtrField<save::Kept>;
    void read(const Messages& saved) const;
    /// For tests. A message that was removed since the last save is still listed, as an empty one.
    void write(Messages* all) const;
    /// The messages that have changed since the last call, as `serialize` writes them: bots are saved in another way
    /// than players. A removed message is empty.
    Messages takeChanges(std::string (*serialize)(const Message&));
    size_t size() const { return size_; } // bytes, as of the last `takeChanges`
    /// To be called now and then, when everything is saved. Unloads a state that hasn't been used for an hour; the next
    /// use loads it again.
    void unloadIfIdle();

private:
    using Stored = std::shared_ptr<StoredMessage>;
    void load() const;
    Stored& entryOf(const google::protobuf::Descriptor* type, int64_t key) const;
    const Message& getMessage(const Message& prototype, int64_t key) const;
    const Stored& find(const Message& prototype, int64_t key) const;
    Message& change(const Stored& stored);
    void remove(const Stored& stored);
    std::vector<int64_t> keysOf(const google::protobuf::Descriptor& type) const;

    std::vector<State*>* toSave_;
    WorldFile* file_;
    mutable bool isUnloaded_ = false, wasUsed_ = true; // unloaded; used since the last `unloadIfIdle`
    double usedAt_ = 0;
    std::vector<Stored> touched_; // for changing, since the last `takeChanges`
    // Created on first use. Messages with a key are kept apart, sorted.
    using Type = const google::protobuf::Descriptor*;
    mutable std::unordered_map<Type, Stored> messages_;
    mutable std::map<std::pair<Type, int64_t>, Stored> keyedMessages_;
    mutable size_t size_ = 0;
};

}
