#pragma once
#include "app/models/chat/ChatModel.h"
#include "app/views/common/kit.h"
#include "vz/RichText.h"

namespace chat {

/// One line of a talk with the head of who said it; the player's own stand at the right. What the server says has
/// neither head nor bubble.
class ChatLine : public vz::Node
{
public:
    ChatLine(const msg::ClientTalkMessage& line, float width);
    void build() override;

private:
    void showServerLine(const std::string& words);
    void showBubble(const ChatModel::Body& body);

    msg::ClientTalkMessage line_;
};

/// In the size and colour of its place; small heads stand for the codes of faces.
vz::Ptr<vz::RichText> richLine(const std::string& words, float width, const vz::TextStyle& style, float face);

/// Does what a shared fight or an invitation offers.
void follow(const msg::ClientTalkMessage& line);
/// The word on the button of such a line; empty for others.
std::string offerOf(const msg::ClientTalkMessage& line);

}
