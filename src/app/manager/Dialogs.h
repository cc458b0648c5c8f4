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
    /// Plays the dialog's exit animation and removes it; after that the dialog calls `DialogQueue::closed`.
    virtual void vanish() = 0;
    virtual int getPriority() const = 0;
    virtual vz::Node& node() = 0;
};

/// Shows dialogs one after the other, by priority. One with a higher priority than the current one opens immediately,
/// above it.
class DialogQueue
{
public:
    void open(QueuedDialog& dialog);
    /// Further calls for the same dialog do nothing.
    void close(QueuedDialog& dialog);
    /// To be called by a dialog when it has been removed. Opens the next one when none is left on the screen.
    void closed(QueuedDialog& dialog);

    /// The topmost open dialog, or null.
    QueuedDialog* getDialogOpened() const;
    /// Forgets all dialogs without closing them, before the client restarts.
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

/// Short messages above everything. A new one replaces the last.
class Toasts
{
public:
    void open(const vz::Ptr<vz::Node>& toast);

    std::deque<GainedPrize> prizes; // prizes still to be shown; they outlast a change of scenes

private:
    vz::Ref<vz::Node> last_;
};
