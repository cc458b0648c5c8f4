#include "app/manager/merge.h"

void merge(google::protobuf::Message& target, const google::protobuf::Message& changes)
{
    using Field = google::protobuf::FieldDescriptor;
    std::vector<const Field*> fields;
    changes.GetReflection()->ListFields(changes, &fields);
    for (auto field : fields) // otherwise `MergeFrom` would append to the target's lists instead of replacing them
        target.GetReflection()->ClearField(&target, field);
    target.MergeFrom(changes);
}
