#pragma once
#include <google/protobuf/message.h>

/// A text in simplified Chinese.
std::string simplified(std::string_view text);

/// Whether the player has chosen simplified Chinese.
inline bool readsSimplified = false;
/// A text of the server or of the client's code, which are in traditional Chinese, in the player's language.
std::string localized(std::string_view text);
/// Does the same with the titles, descriptions and server names in a message. What players write stays as it is.
void localize(google::protobuf::Message& message);
