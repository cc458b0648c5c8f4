#pragma once
#include "app/models/chat/ChatModel.h"
#include "app/views/common/kit.h"

namespace vz {
class TextField;
}

namespace chat {

/// The lines of a talk, the newest at the foot. Whoever reads older ones isn't torn away: a button tells of new lines.
class TalkList : public vz::Node
{
public:
    explicit TalkList(vz::Size size) : Node(size) {}
    void build() override;

    /// Another talk, from its end.
    void show(const ChatModel::Lines& lines, const std::string& whenEmpty);
    /// The same one with so many lines more.
    void update(const ChatModel::Lines& lines, int added);

private:
    void fill(const ChatModel::Lines& lines);
    bool isAtEnd() const;
    void toEnd();

    vz::ScrollView* view_ = nullptr;
    vz::Label* empty_ = nullptr;
    vz::Button* news_ = nullptr;
    int unseen_ = 0;
};

/// Where the player writes: a field, faces and "send".
class TalkInput : public vz::Node
{
public:
    TalkInput(float width, bool isForFriend, std::function<void(const std::string& words)> send);
    void build() override;
    static constexpr float HEIGHT = 68;

private:
    void sendWords();

    bool isForFriend_;
    std::function<void(const std::string&)> send_;
    vz::TextField* field_ = nullptr;
};

}
