#pragma once
#include "app/models/chat/ChatModel.h"
#include "app/views/common/kit.h"

/// The latest lines of the chat in a small window; a tap opens the whole of it.
class SimpleChatPanel : public vz::Node
{
public:
    explicit SimpleChatPanel(vz::Size size);
    void build() override;

    /// Shows only these channels; if empty, those that the player has chosen.
    void setShowChannel(std::vector<std::string> channels);
    /// Shows the latest lines that `ChatModel` has stored, as many as fit.
    void checkCacheInfo();
    void clearChat();
    void showBg(std::string_view picture);
    /// Called after a new line.
    void setNewChatCall(std::function<void(SimpleChatPanel&)> call) { onNewLine_ = std::move(call); }
    void hide() { visible = false; }
    void show() { visible = true; }

    bool touched(const vz::Touch& touch) override;

private:
    bool isShown(const ChatModel::ChannelLine& entry) const;
    void invite(const vz::TextStyle& style);
    void ellipsize(vz::Node& words, const vz::TextStyle& style);
    void fill(std::vector<ChatModel::ChannelLine> lines);
    void addLine(const ChatModel::ChannelLine& entry, float y, const vz::TextStyle& style);

    std::vector<std::string> channels_;
    vz::NinePatch* bg_ = nullptr;
    vz::Node* container_ = nullptr;
    std::function<void(SimpleChatPanel&)> onNewLine_;
};
