#pragma once
#include "message/login.pb.h"
#include "vz/Node.h"

namespace home {

/// A full-screen announcement: a picture from the operators, with a button that leads to what it is about.
class NoticeView : public vz::Node
{
public:
    explicit NoticeView(msg::GameNotice notice);
    void build() override;

    NoticeView& setClickCallback(std::function<void(const std::string& action)> call);
    NoticeView& setCloseCallback(std::function<void()> call);
    /// Shrinks and disappears, then calls `done`.
    void vanish(std::function<void()> done);

private:
    void close();
    void addButtons(vz::Node& picture, float pixelSize);

    msg::GameNotice notice_;
    vz::Node* container_ = nullptr;
    std::function<void(const std::string&)> click_;
    std::function<void()> close_;
};

}
