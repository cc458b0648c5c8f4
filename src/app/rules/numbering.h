#pragma once
#include "message/common.pb.h"

// Requests that change something are numbered, and the server stores its last replies to each player. When the
// connection breaks before a reply arrives, the client sends the request again under the same number and gets the
// stored reply: nothing is done twice.

/// The type of the reply to a numbered request. A request without one is answered by an empty message of its own type,
/// so that the client learns that it was done.
const google::protobuf::Message* replyOrEcho(const google::protobuf::Message& request,
                                             const google::protobuf::Message* reply);

/// The number of replies that are stored for each player. Older requests can't be repeated.
inline constexpr int KEPT_REPLIES = 16;
