#pragma once
#include <google/protobuf/message.h>

/// Copies all fields that are set in `changes` to `target`. Lists and nested messages are replaced as a whole; empty
/// lists are ignored.
void merge(google::protobuf::Message& target, const google::protobuf::Message& changes);
