#pragma once
#include "player.h"
#include <SDL.h>

/// What a player does who drags the edge of the game's window. Then he waits until the screen fits again.
inline void resizeWindow(Player& player, int width)
{
    SDL_Window* window = nullptr;
    for (uint32_t id = 1; !window; id++)
        window = SDL_GetWindowFromID(id);
    SDL_SetWindowSize(window, width, 640);
    player.waits(3).waits(2);
}
