#include "app/scenes/MyApp.h"
#include "app/config/Configs.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Sockets.h"
#include "app/manager/service.h"
#include "app/scenes/GameScene.h"
#include "vz/Audio.h"
#include "vz/Button.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Pictures.h"
#include "vz/Storage.h"
#include "vz/Window.h"

MyApp::MyApp(Options options) : options_(std::move(options))
{
    if (options_.folder.empty())
        options_.folder = vz::programFolder();
    if (!options_.home.empty()) {
        vz::Files::get().open(options_.home + "/files", options_.home + "/cache");
        vz::Storage::get().open(options_.home + "/settings.json");
    }
    setService(options_.service);
    app.configs->open(options_.folder + "/data");
    vz::Pictures::get().open(options_.folder + "/art");
    if (options_.picture != Picture::None)
        window_ = std::make_unique<vz::Window>(
            vz::Window::Options{.title = "星芒旅記", .visible = options_.picture == Picture::Window});
    if (options_.sound)
        vz::Audio::get().open(options_.folder + "/sound");
    vz::playButtonSound = [](std::string_view sound) { vz::Audio::get().play(sound); };
    onCreate();
}

MyApp::~MyApp()
{
    app.dialogs->dispose();
    app.scene = nullptr;
    vz::Stage::get().clear();
    vz::Audio::get().close();
}

void MyApp::onCreate()
{
    vz::Stage::get().root->attach(vz::make<GameScene>());
}

bool MyApp::step(double seconds)
{
    bool open = !window_ || window_->pump();
    app.sockets->step();
    vz::Http::get().step();
    vz::Stage::get().step(seconds);
    return open;
}

void MyApp::draw()
{
    if (window_)
        window_->draw();
}

bool MyApp::save(const std::string& file)
{
    return window_ && window_->save(file);
}
