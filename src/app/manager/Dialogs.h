#pragma once
#include "app/manager/events/role.h"
#include "vz/Node.h"
#include <deque>

/// A dialog that waits for its turn.
class QueuedDialog
{
public:
    virtual ~QueuedDialog() = default;
    virtual void appear() = 0;
    /// Runs the dialog's end and removes it; then it tells the queue by `DialogQueue::closed`.
    virtual void vanish() = 0;
    virtual int getPriority() const = 0;
    virtual vz::Node& node() = 0;
};

/// Shows dialogs one after the other, the greatest priority first. A greater one comes at once, above the one on
/// screen.
class DialogQueue
{
public:
    void open(QueuedDialog& dialog);
    /// However often it is asked for, a dialog closes once.
    void close(QueuedDialog& dialog);
    /// To be called by a dialog that has gone; the next one comes when none is left on screen.
    void closed(QueuedDialog& dialog);

    /// The one shown last that hasn't closed.
    QueuedDialog* getDialogOpened() const;
    /// Forgets all of them, before the client starts anew.
    void dispose();

private:
    struct Entry
    {
        QueuedDialog* dialog;
        std::weak_ptr<vz::Node> node;
        bool closing = false;
        bool isGone() const { return node.expired(); }
    };
    void showNext();
    static void dropGone(std::vector<Entry>& entries);

    mutable std::vector<Entry> shown_;
    std::vector<Entry> waiting_;
};

/// Short messages over everything: a newer one takes the place of the one before.
class ToastQueue
{
public:
    void open(const vz::Ptr<vz::Node>& toast);

    std::deque<GainedReward> rewards; // those that a scene doesn't get to show come in the next

private:
    vz::Ref<vz::Node> last_;
};
