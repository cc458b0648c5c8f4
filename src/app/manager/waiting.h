#pragma once
#include <google/protobuf/message.h>

// What the player may do until a request is answered, as its message says: see `proto/message/options.proto`.

/// Whether the game takes no taps until then: see `MyApp::takeNoTapsWhileWaiting`.
bool keepsWaiting(const google::protobuf::Message& request);
/// Whether the same request may be sent again.
bool mayRepeat(const google::protobuf::Message& request);
/// Whether the player may change his mind before the reply, such as turning something on, off and on again. Each of
/// these requests is sent, and the last one counts.
bool onlyLastCounts(const google::protobuf::Message& request);
