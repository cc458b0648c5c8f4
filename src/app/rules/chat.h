#pragma once
#include <cstdint>

/// Who has said a chat line. Other lines are of the server itself.
enum ChatSpeaker : int64_t { SENDER_IS_PLAYER = 1, SENDER_IS_BOT };
