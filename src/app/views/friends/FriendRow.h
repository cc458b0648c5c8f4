#pragma once
#include "app/manager/events/friends.h"
#include "app/views/common/kit.h"

namespace friends {

/// A player in a list: head, name, level, power, and buttons on the right.
class FriendRow : public vz::Node
{
public:
    static constexpr float HEIGHT = 78;
    FriendRow(const msg::FriendInfo& data, float width);
    void build() override;

    /// Adds a button to the left of the last one.
    vz::Button* addButton(int64_t title, std::function<void()> click, kit::ButtonKind kind = kit::ButtonKind::Small);

private:
    msg::FriendInfo data_;
    float right_;
    vz::Node* ground_ = nullptr;
};

}
