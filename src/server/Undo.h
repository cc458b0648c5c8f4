#pragma once
#include <exception>
#include <functional>
#include <google/protobuf/message.h>
#include <memory>
#include <vector>

namespace server {

using Message = google::protobuf::Message;

/// A message that a state keeps.
struct Held
{
    std::unique_ptr<Message> message = {};
    std::string unread = {}; // as it was saved, until somebody asks for it
    int64_t key = 0;         // among others of its type
    bool isThere = false;    // somebody has asked for it to change it, and it wasn't dropped
    bool wasAsked = false;   // since it was last saved
    size_t told = 0;         // a digest of what was saved
    size_t size = 0;         // bytes, by then
    int64_t keptBy = 0;      // the `Undo` that has a copy
};

/// As long as one of these lives, it keeps a copy of each message when it is first asked for to be changed, whoever's
/// it is, and knows what has been told to whom. So what is refused in the end can be taken back, as if nobody had
/// asked. They nest: what the inner one has kept goes over to the outer one. What an error interrupts is taken back by
/// itself.
class Undo
{
public:
    Undo();
    ~Undo();
    Undo(const Undo&) = delete;

    void takeBack();
    /// Nobody has changed or told anything.
    bool isEmpty() const { return copies_.empty() && steps_.empty(); }
    /// As it was, or none when nobody has asked for it.
    const Message* before(const Held& held) const;

    static void keep(const std::shared_ptr<Held>& held)
    {
        if (atWork_ && held->keptBy != atWork_->number_)
            atWork_->copy(held);
    }
    /// What it takes to take back something that isn't a message.
    template<class Step>
    static void note(Step step)
    {
        if (atWork_)
            atWork_->steps_.emplace_back(std::move(step));
    }

    class Pause;

private:
    struct Copy
    {
        std::shared_ptr<Held> held;
        std::unique_ptr<Message> message;
        bool wasThere;
        int64_t keptBefore; // by an outer one, an older copy
    };
    void copy(const std::shared_ptr<Held>& held);

    static inline Undo* atWork_ = nullptr;
    static inline int64_t last_ = 0;
    Undo* outer_;
    int64_t number_;
    int errors_ = std::uncaught_exceptions();
    std::vector<Copy> copies_;
    std::vector<std::function<void()>> steps_;
};

/// For what is only made when somebody first looks at it: that stays, whole.
class Undo::Pause
{
    struct Paused
    {
        Undo* work = std::exchange(atWork_, nullptr);
        ~Paused() { atWork_ = work; }
    } paused_;
    Undo own_;
};

}
