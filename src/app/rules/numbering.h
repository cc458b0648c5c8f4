#pragma once
#include "message/common.pb.h"

/// The game numbers the requests that change something, and the server keeps its last replies to each player. Whoever
/// lost his line before the answer came sends the request once more under its old number, and gets that answer.

/// What a numbered request is answered with: what has no reply of its own is confirmed, or refused, under its own name.
const google::protobuf::Message* answerOf(const google::protobuf::Message& request,
                                          const google::protobuf::Message* reply);

/// So many replies are kept. Older requests can't be repeated.
inline constexpr int KEPT_REPLIES = 16;
