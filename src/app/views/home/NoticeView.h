#pragma once
#include "message/login.pb.h"
#include "vz/Node.h"

namespace home {

/// A picture that the operators want every player to see, with a way to what it praises.
class NoticeView : public vz::Node
{
public:
    explicit NoticeView(msg::GameNotice notice);
    void build() override;

    NoticeView& setClickCallback(std::function<void(const std::string& action)> call);
    NoticeView& setCloseCallback(std::function<void()> call);
    /// Shrinks away, then calls.
    void vanish(std::function<void()> done);

private:
    msg::GameNotice notice_;
    vz::Node* container_ = nullptr;
    std::function<void(const std::string&)> click_;
    std::function<void()> close_;
};

}
