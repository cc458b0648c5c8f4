#pragma once
#include <exception>
#include <functional>
#include <google/protobuf/message.h>
#include <memory>
#include <vector>

namespace server {

using Message = google::protobuf::Message;

/// One message of a `State`.
struct Held
{
    std::unique_ptr<Message> message = {};
    std::string unread = {}; // its saved bytes, until it is first used
    int64_t key = 0;         // among others of its type
    bool isThere = false;    // somebody has changed it, and nobody has dropped it since
    bool wasAsked = false;   // for changing, since it was last saved
    size_t told = 0;         // a digest of what was saved
    size_t size = 0;         // bytes, when it was last saved
    int64_t keptBy = 0;      // number of the `Undo` that has a copy
};

/// A transaction over the state of everybody. While it lives, each message is copied before its first change, and
/// everything that is sent is noted. `takeBack` undoes it all, and an exception that ends the transaction does so by
/// itself. Transactions nest: when the inner one ends, its copies go to the outer one.
class Undo
{
public:
    Undo();
    ~Undo();
    Undo(const Undo&) = delete;

    void takeBack();
    /// Nothing has been changed or sent.
    bool isEmpty() const { return copies_.empty() && steps_.empty(); }
    /// The message as it was before; null when it hasn't been touched.
    const Message* before(const Held& held) const;

    static void keep(const std::shared_ptr<Held>& held)
    {
        if (atWork_ && held->keptBy != atWork_->number_)
            atWork_->copy(held);
    }
    /// Notes how to undo something that isn't a message.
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
        int64_t keptBefore; // `keptBy` as it was: an outer one may have an older copy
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

/// Suspends the transaction while something is created on first use: that stays, even when the request is refused. It
/// is created wholly or not at all.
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
