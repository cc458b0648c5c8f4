#pragma once
#include "app/views/common/kit.h"

namespace campaign {

/// A ribbon that announces a new chapter, and disappears by itself.
class NewChapterOpenTip : public vz::Node
{
public:
    explicit NewChapterOpenTip(std::string words) : words_(std::move(words)) {}
    void build() override;

private:
    std::string words_;
};

}
