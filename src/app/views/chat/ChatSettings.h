#pragma once
#include "app/views/common/LayerDialog.h"

namespace chat {

/// The floating button, and who is heard.
class ChatSettings : public LayerDialog
{
public:
    ChatSettings();
    void build() override;
};

/// Which channels the small window shows.
class ChannelChoice : public LayerDialog
{
public:
    ChannelChoice();
    void build() override;
};

/// The faces that can stand in a line. They are written as codes.
class FacePicker : public LayerDialog
{
public:
    explicit FacePicker(bool isForFriend);
    void build() override;

private:
    bool isForFriend_;
};

}
