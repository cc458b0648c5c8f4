#pragma once
#include <google/protobuf/message.h>

/// Copies all fields that are set in `news` to `kept`. Lists and nested messages are replaced as a whole; empty lists
/// are ignored.
void merge(google::protobuf::Message& kept, const google::protobuf::Message& news);
