#pragma once
#include "app/views/common/kit.h"

/// The player's power rises: the number counts up, then the pop-up goes by itself.
class PowerRise : public vz::Node
{
public:
    PowerRise(int64_t from, int64_t to) : from_(from), to_(to) {}
    void build() override;

private:
    int64_t from_;
    int64_t to_;
};
