#pragma once
#include <exception>
#include <functional>
#include <google/protobuf/message.h>
#include <memory>
#include <vector>

namespace server {

using Message = google::protobuf::Message;

/// One message of a `State`.
struct StoredMessage
{
    std::unique_ptr<Message> message = {};
    std::string unread = {}; // its saved bytes, until it is first used
    int64_t key = 0;         // among others of its type
    bool isThere = false;    // somebody has changed it, and nobody has dropped it since
    bool isTouched = false;  // for changing, since it was last saved
    size_t savedDigest = 0;  // a digest of what was saved
    size_t size = 0;         // bytes, when it was last saved
    int64_t copiedBy = 0;    // number of the `Undo` that has a copy
};

/// A transaction over the state of everybody. While it lives, each message is copied before its first change, and
/// everything that is sent is noted. `rollBack` undoes it all, and an exception that ends the transaction does so by
/// itself. Transactions nest: when the inner one ends, its copies go to the outer one.
class Undo
{
public:
    Undo();
    ~Undo();
    Undo(const Undo&) = delete;

    void rollBack();
    /// Nothing has been changed or sent.
    bool isEmpty() const { return copies_.empty() && steps_.empty(); }
    /// The message as it was before; null when it hasn't been touched.
    const Message* before(const StoredMessage& held) const;

    static void backUp(const std::shared_ptr<StoredMessage>& held)
    {
        if (activeUndo_ && held->copiedBy != activeUndo_->number_)
            activeUndo_->copy(held);
    }
    /// Notes how to undo something that isn't a message.
    template<class Step>
    static void addStep(Step step)
    {
        if (activeUndo_)
            activeUndo_->steps_.emplace_back(std::move(step));
    }

    class Pause;

private:
    struct Copy
    {
        std::shared_ptr<StoredMessage> held;
        std::unique_ptr<Message> message;
        bool wasThere;
        int64_t copiedByBefore; // `copiedBy` as it was: an outer one may have an older copy
    };
    void copy(const std::shared_ptr<StoredMessage>& held);

    static inline Undo* activeUndo_ = nullptr;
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
        Undo* work = std::exchange(activeUndo_, nullptr);
        ~Paused() { activeUndo_ = work; }
    } paused_;
    Undo own_;
};

}
