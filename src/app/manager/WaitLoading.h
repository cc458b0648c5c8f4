#pragma once
#include "vz/Node.h"

/// "Please wait", over everything else. No touch gets past it. Closing it is harmless when it isn't shown.
class WaitLoading
{
public:
    void show(const std::string& text = {});
    void close();
    bool isShown() const { return static_cast<bool>(shown_); }

private:
    vz::Ref<vz::Node> shown_;
};
