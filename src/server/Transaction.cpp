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
    if (!outer_) {
        // Nothing can undo these changes any more, so the copies aren't needed. But inside a `Transaction::Pause` there
        // is a suspended transaction, which isn't our `outer_`. It may have copied the same message before, so
        // `copiedBy` names it again.
        for (auto& copy : copies_)
            copy.stored->copiedBy = copy.copiedByBefore;
        return;
    }
    // If the outer transaction fails, it has to undo these changes as well, so it takes over the copies. Where it has
    // copied a message itself, it needs only its own copy, which is older.
    for (auto& copy : copies_) {
        copy.stored->copiedBy = outer_->number_;
        if (copy.copiedByBefore != outer_->number_)
            outer_->copies_.push_back(std::move(copy));
    }
    std::ranges::move(steps_, std::back_inserter(outer_->steps_));
}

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
    for (; !steps_.empty(); steps_.pop_back())
        steps_.back()();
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
