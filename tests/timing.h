#pragma once
#include "cpuTime.h"
#include "vz/Painter.h"
#include "vz/Stage.h"
#include "vz/Textures.h"
#include <SDL.h>

/// The processor time of a call, in milliseconds.
template<class Work>
double timeOf(Work&& work)
{
    double before = cpuTime();
    work();
    return (cpuTime() - before) * 1e3;
}

struct PaintResult
{
    double milliseconds;
    bool isComplete; // no picture or font was still being loaded
};

/// Paints the screen, without the graphics driver's work, which follows afterwards.
inline PaintResult paint()
{
    bool isComplete = true;
    auto renderer = SDL_GetRenderer(SDL_GetWindowFromID(1));
    auto screen = vz::Stage::get().size;
    double milliseconds = timeOf([&] {
        vz::Painter painter(renderer, 1, static_cast<int>(screen.h));
        vz::Stage::get().root->paint(painter);
        isComplete = vz::Textures::get().nextFrame() != vz::FrameState::Incomplete;
    });
    SDL_RenderFlush(renderer);
    return {milliseconds, isComplete};
}
