#include "server/Transaction.h"
#include "server/stableBytes.h"

namespace server {

Transaction::Transaction() : outer_(std::exchange(active_, this)), number_(++last_) {}

Transaction::~Transaction()
{
    bool isLeftByException = std::uncaught_exceptions() > exceptionsBefore_;
    if (isLeftByException)
        rollBack();
    active_ = outer_;
    if (outer_)
        handOverTo(*outer_);
    else
        restoreMarks();
}

/// If the outer transaction fails, it has to undo these changes as well. So it gets the steps that undo them, and the
/// copies, except of messages that it has copied itself: its own copies are older.
void Transaction::handOverTo(Transaction& outer)
{
    for (auto& copy : copies_) {
        copy.stored->copiedBy = outer.number_;
        bool hasOlderCopy = copy.copiedByBefore == outer.number_;
        if (!hasOlderCopy)
            outer.copies_.push_back(std::move(copy));
    }
    std::ranges::move(undoSteps_, std::back_inserter(outer.undoSteps_));
}

/// Puts back the marks `copiedBy` that were there before. They may be those of a transaction that a `Pause` has
/// suspended: it goes on with its own copies.
void Transaction::restoreMarks()
{
    for (auto& copy : copies_)
        copy.stored->copiedBy = copy.copiedByBefore;
}

/// Copies a message before its first change. `copiedBy` then names this transaction, so that it copies no message
/// twice.
void Transaction::copy(const std::shared_ptr<StoredMessage>& stored)
{
    std::unique_ptr<Message> message(stored->message->New());
    message->CopyFrom(*stored->message);
    copies_.push_back({stored, std::move(message), stored->exists, std::exchange(stored->copiedBy, number_)});
}

const Message* Transaction::before(const StoredMessage& stored) const
{
    auto copy = std::ranges::find(copies_, &stored, [](auto& copy) { return copy.stored.get(); });
    return copy == copies_.end() ? nullptr : copy->message.get();
}

void Transaction::rollBack()
{
    for (; !undoSteps_.empty(); undoSteps_.pop_back())
        undoSteps_.back()();
    // Unchanged messages aren't swapped, because somebody may hold references into them.
    for (auto& [stored, message, existed, copiedByBefore] : copies_ | std::views::reverse) {
        if (stableBytes(*stored->message) != stableBytes(*message))
            message->GetReflection()->Swap(stored->message.get(), message.get());
        stored->exists = existed;
        stored->copiedBy = copiedByBefore;
    }
    copies_.clear();
}

}
