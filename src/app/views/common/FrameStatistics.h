#pragma once
#include "vz/Label.h"

/// Frames a second and how much is on the screen, in its corner.
class FrameStatistics : public vz::Node
{
public:
    void build() override;

    static void show(bool shows);

private:
    int frames_ = 0;
};
