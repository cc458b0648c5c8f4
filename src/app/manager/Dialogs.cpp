#include "app/manager/Dialogs.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "vz/Stage.h"

void DialogQueue::dropGone(std::vector<Entry>& entries)
{
    std::erase_if(entries, [](auto& entry) { return entry.isGone(); });
}

void DialogQueue::open(QueuedDialog& dialog)
{
    dropGone(shown_);
    dropGone(waiting_);
    waiting_.push_back({&dialog, dialog.node().weak_from_this()});
    if (shown_.empty() || dialog.getPriority() > shown_.back().dialog->getPriority())
        showNext();
}

void DialogQueue::showNext()
{
    auto next = std::ranges::max_element(waiting_, {}, [](auto& entry) { return entry.dialog->getPriority(); });
    if (next == waiting_.end())
        return;
    Entry entry = *next;
    waiting_.erase(next);
    shown_.push_back(entry);
    entry.dialog->appear();
}

void DialogQueue::close(QueuedDialog& dialog)
{
    dropGone(waiting_);
    bool wasWaiting = std::erase_if(waiting_, [&](auto& entry) { return entry.dialog == &dialog; }) > 0;
    if (wasWaiting)
        return dialog.vanish(); // it was never shown, but it still tells its caller that it has closed
    auto shown = std::ranges::find(shown_, &dialog, &Entry::dialog);
    if (shown == shown_.end() || shown->closing)
        return;
    shown->closing = true;
    dialog.vanish();
}

void DialogQueue::closed(QueuedDialog& dialog)
{
    std::erase_if(shown_, [&](auto& entry) { return entry.isGone() || entry.dialog == &dialog; });
    if (shown_.empty())
        showNext();
}

QueuedDialog* DialogQueue::getDialogOpened() const
{
    dropGone(shown_);
    for (auto entry = shown_.rbegin(); entry != shown_.rend(); ++entry)
        if (!entry->closing)
            return entry->dialog;
    return nullptr;
}

void DialogQueue::dispose()
{
    shown_.clear();
    waiting_.clear();
}

void Toasts::open(const vz::Ptr<vz::Node>& toast)
{
    if (last_)
        last_->remove();
    last_ = toast;
    app.scene->getLayerTop()->add({.at = vz::Stage::get().center()}, toast);
}
