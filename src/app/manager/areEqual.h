#pragma once
#include <google/protobuf/message.h>

/// Whether both messages have the same type and content.
inline bool areEqual(const google::protobuf::Message& one, const google::protobuf::Message& other)
{
    return one.GetDescriptor() == other.GetDescriptor() && one.SerializeAsString() == other.SerializeAsString();
}
