#pragma once
#include "app/views/common/kit.h"

namespace escort {

/// A dragon with its load, by the quality of the goods. Its place is the middle of the saddle.
class Carrier : public vz::Node
{
public:
    explicit Carrier(int64_t quality, float zoom = 1);
    void build() override;
    /// Quick while it comes flying, slow while it glides.
    void beat(float seconds);

private:
    int64_t quality_;
    vz::Sprite* wings_[2] = {};
};

}
