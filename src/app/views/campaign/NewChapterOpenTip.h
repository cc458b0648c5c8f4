#pragma once
#include "app/views/common/kit.h"

namespace campaign {

/// A ribbon across the map that tells of a new chapter, and goes by itself.
class NewChapterOpenTip : public vz::Node
{
public:
    explicit NewChapterOpenTip(std::string words) : words_(std::move(words)) {}
    void build() override;

private:
    std::string words_;
};

}
