#pragma once
#include <google/protobuf/message.h>

inline bool areEqual(const google::protobuf::Message& one, const google::protobuf::Message& other)
{
    return one.GetDescriptor() == other.GetDescriptor() && one.SerializeAsString() == other.SerializeAsString();
}
