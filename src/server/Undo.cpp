#include "server/Undo.h"
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

namespace server {

Undo::Undo() : outer_(std::exchange(activeUndo_, this)), number_(++last_) {}

Undo::~Undo()
{
    if (std::uncaught_exceptions() > errors_)
        rollBack();
    activeUndo_ = outer_;
    if (!outer_) {
        for (auto& copy : copies_)
            copy.held->copiedBy = copy.copiedByBefore; // a transaction that is paused may have a copy, too
        return;
    }
    for (auto& copy : copies_) {
        copy.held->copiedBy = outer_->number_;
        if (copy.copiedByBefore != outer_->number_)
            outer_->copies_.push_back(std::move(copy));
    }
    std::ranges::move(steps_, std::back_inserter(outer_->steps_));
}

void Undo::copy(const std::shared_ptr<StoredMessage>& held)
{
    std::unique_ptr<Message> message(held->message->New());
    message->CopyFrom(*held->message);
    copies_.push_back({held, std::move(message), held->isThere, std::exchange(held->copiedBy, number_)});
}

const Message* Undo::before(const StoredMessage& held) const
{
    auto copy = std::ranges::find(copies_, &held, [](auto& copy) { return copy.held.get(); });
    return copy == copies_.end() ? nullptr : copy->message.get();
}

/// The same bytes for the same values, whatever order their maps are in.
static std::string bytesOf(const Message& message)
{
    std::string bytes;
    google::protobuf::io::StringOutputStream stream(&bytes);
    google::protobuf::io::CodedOutputStream output(&stream);
    output.SetSerializationDeterministic(true);
    message.SerializePartialToCodedStream(&output);
    output.Trim();
    return bytes;
}

void Undo::rollBack()
{
    for (; !steps_.empty(); steps_.pop_back())
        steps_.back()();
    // Unchanged messages aren't swapped, because somebody may hold references into them.
    for (auto& [held, message, wasThere, copiedByBefore] : copies_ | std::views::reverse) {
        if (bytesOf(*held->message) != bytesOf(*message))
            message->GetReflection()->Swap(held->message.get(), message.get());
        held->isThere = wasThere;
        held->copiedBy = copiedByBefore;
    }
    copies_.clear();
}

}
