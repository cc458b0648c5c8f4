#pragma once
#include "app/manager/events/friends.h"
#include "app/views/common/kit.h"

namespace friends {

/// Another player in a list: head, name, level, power, and what can be done at the right.
class FriendRow : public vz::Node
{
public:
    static constexpr float HEIGHT = 78;
    FriendRow(const msg::FriendInfo& data, float width);
    void build() override;

    /// From right to left. A button that has done its work is grey.
    vz::Button* addButton(int64_t title, std::function<void()> click, bool isOpen = true, bool isYellow = false);

private:
    msg::FriendInfo data_;
    float right_;
    vz::Node* ground_ = nullptr;
};

}
