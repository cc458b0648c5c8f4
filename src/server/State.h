#pragma once
#include "save/save.pb.h"
#include "server/Undo.h"
#include <map>
#include <string>
#include <unordered_map>

namespace server {

class WorldFile;

/// What is kept of a player, or of the whole server: one message of each type, or one for each key where there are
/// many of a kind. They are saved just as they are sent. Nobody keeps a reference into it beyond a step of the server:
/// it leaves the memory when it isn't needed.
class State
{
public:
    /// Puts itself on the list when it may have something to save. Who rests has a file.
    explicit State(std::vector<State*>* toSave = nullptr, WorldFile* file = nullptr) : toSave_(toSave), file_(file) {}
    State(State&&) = default;
    ~State();

    int64_t owner = 0; // a player or a resident; 0: the server

    /// To read it. Empty when nobody has changed it yet.
    template<class Type>
    const Type& look(int64_t key = 0) const
    {
        return static_cast<const Type&>(lookAt(Type::default_instance(), key));
    }
    /// To change it.
    template<class Type>
    Type& change(int64_t key = 0)
    {
        return static_cast<Type&>(change(find(Type::default_instance(), key)));
    }
    template<class Type>
    void drop(int64_t key)
    {
        drop(find(Type::default_instance(), key));
    }
    /// Of those that somebody has asked for to change, in their order.
    template<class Type>
    std::vector<int64_t> keys() const
    {
        return keysOf(*Type::descriptor());
    }
    /// As it was before that work, or none when the work hasn't asked for it.
    template<class Type>
    const Type* before(const Undo& work) const
    {
        return static_cast<const Type*>(work.before(*find(Type::default_instance(), 0)));
    }

    using Messages = google::protobuf::RepeatedPtrField<save::Kept>;
    void read(const Messages& saved) const;
    void write(Messages* all) const;
    /// What differs from what this answered the last time, or from what was read. Who asks may leave out parts.
    Messages news(std::string (*bytesOf)(const Message&));
    size_t size() const { return size_; } // bytes, as of then
    /// To be called now and then, when everything is saved: what nobody has needed for an hour leaves the memory, and
    /// is read again when somebody does.
    void rest();

private:
    using Known = std::shared_ptr<Held>;
    void wake() const;
    Known& placeOf(const google::protobuf::Descriptor* type, int64_t key) const;
    const Message& lookAt(const Message& prototype, int64_t key) const;
    const Known& find(const Message& prototype, int64_t key) const;
    Message& change(const Known& held);
    void drop(const Known& held);
    std::vector<int64_t> keysOf(const google::protobuf::Descriptor& type) const;

    std::vector<State*>* toSave_;
    WorldFile* file_;
    mutable bool isAway_ = false, wasNeeded_ = true; // since it was last asked to rest
    double neededAt_ = 0;
    std::vector<Known> asked_; // since the last news
    // Made when they are looked at. Those with a key lie apart, in their order.
    using Type = const google::protobuf::Descriptor*;
    mutable std::unordered_map<Type, Known> messages_;
    mutable std::map<std::pair<Type, int64_t>, Known> numbered_;
    mutable size_t size_ = 0;
};

}
