#pragma once
#include "app/views/common/kit.h"

namespace escort {

/// A flying dragon that carries goods; its picture depends on their quality. Its position is the middle of the saddle.
class Carrier : public vz::Node
{
public:
    explicit Carrier(int64_t quality, float zoom = 1);
    void build() override;
    /// At first the wings beat quickly.
    void flapSlowly();

private:
    void flapWings(float secondsPerBeat);

    int64_t quality_;
    vz::Sprite* wings_[2] = {};
};

}
