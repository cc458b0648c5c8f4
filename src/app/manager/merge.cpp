#include "app/manager/merge.h"

void merge(google::protobuf::Message& kept, const google::protobuf::Message& news)
{
    using Field = google::protobuf::FieldDescriptor;
    std::vector<const Field*> told;
    news.GetReflection()->ListFields(news, &told);
    for (auto field : told)
        kept.GetReflection()->ClearField(&kept, field);
    kept.MergeFrom(news);
}
