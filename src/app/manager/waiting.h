#pragma once
#include <google/protobuf/message.h>

// What the player may do until a request is answered, as its message says: see `proto/message/options.proto`.

/// Whether the game takes no taps until then: see `MyApp::takeNoTapsWhileWaiting`.
bool keepsWaiting(const google::protobuf::Message& request);
/// Whether the same request may be sent again.
bool mayRepeat(const google::protobuf::Message& request);
/// Whether only the last such request counts. The same is sent again once the player has changed his mind.
bool replacesEarlier(const google::protobuf::Message& request);
