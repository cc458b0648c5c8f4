#pragma once
#include "app/models/chat/ChatModel.h"
#include "app/views/common/kit.h"
#include "vz/RichText.h"

namespace chat {

/// A chat line with the sender's avatar; the player's own lines are on the right. Lines of the server have neither
/// avatar nor bubble.
class ChatLine : public vz::Node
{
public:
    ChatLine(const msg::ClientTalkMessage& line, float width);
    void build() override;

private:
    void showServerLine(const std::string& words);
    void showBubble(const ChatModel::Body& body);
    void showSpeaker();
    bool isMine() const;
    float fromSpeaker(float distance) const;

    msg::ClientTalkMessage line_;
};

/// The rich text of a line: plain text, or a JSON list of texts and emojis. With a width of 0 it isn't wrapped.
vz::Ptr<vz::RichText> richLine(const std::string& words, float width, const vz::TextStyle& style, float emojiSize);

}
