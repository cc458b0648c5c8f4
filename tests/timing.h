#pragma once
#include "vz/Painter.h"
#include "vz/Stage.h"
#include "vz/Textures.h"
#include <SDL.h>
#include <ctime>

/// What this thread has worked, in ms.
inline double worked()
{
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

template<class Work>
double timeOf(Work&& work)
{
    double before = worked();
    work();
    return worked() - before;
}

struct Painting
{
    double time;
    bool isWhole; // else it isn't shown yet
};

/// Puts the picture together; the driver gets it afterwards.
inline Painting paint()
{
    bool isWhole = true;
    auto renderer = SDL_GetRenderer(SDL_GetWindowFromID(1));
    auto screen = vz::Stage::get().size;
    double time = timeOf([&] {
        vz::Painter painter(renderer, 1, static_cast<int>(screen.h));
        vz::Stage::get().root->paint(painter);
        isWhole = vz::Textures::get().nextFrame() != vz::FrameState::InPart;
    });
    SDL_RenderFlush(renderer);
    return {time, isWhole};
}
