#pragma once
#include "app/views/common/LayerDialog.h"

namespace chat {

/// Settings: the floating button, and whose lines are shown.
class ChatSettings : public LayerDialog
{
public:
    ChatSettings();
    void build() override;
};

/// Chooses the channels for the small chat window.
class ChannelChoice : public LayerDialog
{
public:
    ChannelChoice();
    void build() override;
};

/// Chooses an emoji. In a line it is written as a code.
class EmojiPicker : public LayerDialog
{
public:
    explicit EmojiPicker(bool isForFriend);
    void build() override;

private:
    bool isForFriend_;
};

}
