#pragma once
#include "vz/Node.h"

/// The "please wait" layer. It is above everything else and blocks all touches, unless it is shown by `showAndGoOn`.
/// `close` does nothing when it isn't shown.
class WaitLoading
{
public:
    void show(const std::string& text = {});
    /// The player sees the same, but can go on.
    void showAndGoOn();
    void close();
    bool isShown() const { return static_cast<bool>(shown_); }

private:
    vz::Ref<vz::Node> shown_;
};
