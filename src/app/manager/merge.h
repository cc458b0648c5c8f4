#pragma once
#include <google/protobuf/message.h>

/// Takes over what `news` tells and keeps the rest. Lists and records inside are replaced whole; an empty list tells
/// nothing.
void merge(google::protobuf::Message& kept, const google::protobuf::Message& news);
