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
    bool exists = false;     // it has been created, and not removed since
    bool isTouched = false;  // `change` has returned it since it was last saved
    size_t savedDigest = 0;  // a digest of what was saved
    size_t size = 0;         // bytes, when it was last saved
    int64_t copiedBy = 0;    // number of the `Transaction` that has a copy
};

/// A transaction over the states of all players and the server. While it lives, each message is copied before its first
/// change, and `onRollback` collects how to undo everything else, such as sent packets. `rollBack` undoes it all, and
/// so does an exception that leaves the transaction's scope. Transactions can be nested.
class Transaction
{
public:
    Transaction();
    ~Transaction();
    Transaction(const Transaction&) = delete;

    void rollBack();
    bool isEmpty() const { return copies_.empty() && undoSteps_.empty(); }
    /// The message as it was before; null when it hasn't been touched.
    const Message* before(const StoredMessage& stored) const;

    /// To be called before each change of a message. Copies the message before its first change in the current
    /// transaction, so that `rollBack` can restore it. Without a transaction, nothing is copied.
    static void backUp(const std::shared_ptr<StoredMessage>& stored)
    {
        if (active_ && stored->copiedBy != active_->number_)
            active_->copy(stored);
    }
    /// Registers how to undo something that isn't a message.
    template<class Step>
    static void onRollback(Step step)
    {
        if (active_)
            active_->undoSteps_.emplace_back(std::move(step));
    }

    class Pause;

private:
    struct Copy
    {
        std::shared_ptr<StoredMessage> stored;
        std::unique_ptr<Message> message;
        bool existed;
        int64_t copiedByBefore; // `copiedBy` as it was: an outer one may have an older copy
    };
    void copy(const std::shared_ptr<StoredMessage>& stored);
    void handOverTo(Transaction& outer);
    void restoreMarks();

    static inline Transaction* active_ = nullptr;
    static inline int64_t last_ = 0;
    Transaction* outer_;
    int64_t number_;
    int exceptionsBefore_ = std::uncaught_exceptions();
    std::vector<Copy> copies_;
    std::vector<std::function<void()>> undoSteps_;
};

/// Suspends the current transaction: what is changed meanwhile stays, even if the current request is refused. It is a
/// transaction of its own, so after an exception all of it is undone.
class Transaction::Pause
{
    struct Paused
    {
        Transaction* work = std::exchange(active_, nullptr);
        ~Paused() { active_ = work; }
    } paused_;
    Transaction own_;
};

}
