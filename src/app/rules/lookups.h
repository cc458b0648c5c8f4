#pragma once

namespace google::protobuf {
class Message;
}

/// The request changes nothing on the server, so it is asked again when its answer gets lost. No other ever is: a new
/// one has to be listed, and the tests see whether the second time changes something.
bool onlyLooks(const google::protobuf::Message& request);
