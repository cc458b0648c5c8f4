#pragma once
#include "app/models/chat/ChatModel.h"
#include "app/views/common/kit.h"

namespace vz {
class TextField;
}

namespace chat {

/// The list of chat lines, with the newest at the bottom. While the player reads older lines it doesn't scroll: a
/// button announces new ones.
class TalkList : public vz::Node
{
public:
    explicit TalkList(vz::Size size) : Node(size) {}
    void build() override;

    /// Shows another talk, scrolled to its end.
    void show(const ChatModel::Lines& lines, const std::string& whenEmpty);
    /// Updates the present talk, which has `added` new lines.
    void update(const ChatModel::Lines& lines, int added);

private:
    void fill(const ChatModel::Lines& lines);
    bool isAtEnd() const;
    void scrollToEnd();

    vz::ScrollView* view_ = nullptr;
    vz::Label* empty_ = nullptr;
    vz::Button* news_ = nullptr;
    int unseen_ = 0;
};

/// The input: a text field, emojis and a button to send.
class TalkInput : public vz::Node
{
public:
    /// `partner`: of a private talk, else 0.
    TalkInput(float width, int64_t partner, std::function<void(const std::string& words)> send);
    void build() override;
    static constexpr float HEIGHT = 68;

private:
    bool isPrivate() const { return partner_ != 0; } // a talk in the friends panel
    void listenForWords();
    /// Shows the words in the field, and keeps them like those that the player types.
    void setWords(const std::string& words);
    void sendWords();

    int64_t partner_;
    std::function<void(const std::string&)> send_;
    vz::TextField* field_ = nullptr;
};

}
