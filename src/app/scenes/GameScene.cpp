#include "app/scenes/GameScene.h"
#include "app/manager/App.h"
#include "app/manager/screens.h"

GameScene::GameScene()
{
    app.scene = this;
}

void GameScene::build()
{
    ViewStack::build();
    openView(HOME_VIEW);
}
