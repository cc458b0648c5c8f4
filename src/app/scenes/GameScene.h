#pragma once
#include "app/scenes/ViewStack.h"

/// The scene from the end of the login on: the root of everything the player sees.
class GameScene : public ViewStack
{
public:
    GameScene();
    void build() override;
};
