#include "app/scenes/MyApp.h"
#include "app/config/Configs.h"
#include "app/config/localized.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Sockets.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/developer.h"
#include "app/manager/events/helper.h"
#include "app/manager/preferences.h"
#include "app/manager/service.h"
#include "app/models/UserModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/guide/GuideModel.h"
#include "app/scenes/LoginScene.h"
#include "vz/Audio.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/MemoryReserve.h"
#include "vz/Pictures.h"
#include "vz/Storage.h"
#include "vz/Window.h"
#include "vz/language.h"

/// Opens the folder for downloads and settings. Without one nothing is stored.
static void openHome(const std::string& home)
{
    if (home.empty())
        return;
    vz::Files::get().open(home + "/files", home + "/cache");
    vz::Storage::get().open(home + "/settings.json");
}

static constexpr const char* TITLE = "星芒旅記";

void MyApp::openWindow()
{
    window_ = std::make_unique<vz::Window>(
        vz::Window::Options{.title = TITLE, .width = options_.width, .visible = options_.picture == Picture::Window});
    window_->onEvent = [this](const SDL_Event& event) { onDeviceEvent(event); };
}

MyApp::MyApp(Options options) : options_(std::move(options))
{
    bool draws = options_.picture != Picture::None;
    if (draws)
        vz::MemoryReserve::get().fill(); // so that screens open quickly
    if (options_.folder.empty())
        options_.folder = vz::programFolder();
    openHome(options_.home);
    setWebService(options_.service);
    app.configs->open(options_.folder + "/data");
    vz::Pictures::get().open(options_.folder + "/art");
    if (draws)
        openWindow();
    if (options_.sound)
        vz::Audio::get().open(options_.folder + "/sound");
    vz::playButtonSound = [](std::string_view sound) { vz::Audio::get().play(sound); };
    onCreate();
}

MyApp::~MyApp()
{
    end();
    vz::Audio::get().close();
}

void MyApp::onCreate()
{
    app.restart = [this] { mustRestart_ = true; };
    app.quit = [this] { isOpen_ = false; };
    app.isDevelopment = options_.isDevelopment;
    if (options_.sdk)
        app.vantorsdk = options_.sdk;
    // Created at the start, not when it is first needed, so that a second instance on this device finds it.
    if (vz::Storage::get().getItem(DEVICE_SECRET).empty())
        vz::Storage::get().setItem(DEVICE_SECRET, vz::newSecret());
    if (auto language = vz::Storage::get().getItem("prefLang"); !language.empty())
        app.prefLang = language;
    app.configs->setLanguage(app.prefLang);
    readsSimplified = app.prefLang == "cn";
    vz::tenThousands = localized("萬");
    vz::hundredMillions = localized("億");
    vz::pictureEnding = readsSimplified ? ".cn" : "";
    if (window_)
        SDL_SetWindowTitle(SDL_RenderGetWindow(window_->renderer()), localized(TITLE).c_str());
    applyPreferences();
    // The folder for recorded chat lines begins empty: none outlives a run of the client.
    constexpr const char* CHAT_FILES = "chatPath";
    if (!options_.home.empty()) {
        vz::Files::get().writable().remove(CHAT_FILES);
        vz::Files::get().writable().makeFolder(CHAT_FILES);
    }
    vz::Stage::get().root->attach(vz::make<LoginScene>());
}

/// Ends everything but the data tables, which stay loaded for the restart.
void MyApp::end()
{
    app.dialogs->dispose();
    vz::Stage::get().clear();
    app = App(); // it uses the same tables, which belong to no App
}

bool MyApp::step(double seconds)
{
    if (window_ && !window_->pump())
        return false;
    app.sockets->step();
    takeNoTapsWhileWaiting();
    showThatAnswersAreMissing();
    vz::Http::get().step();
    vz::Stage::get().step(seconds);
    if (std::exchange(mustRestart_, false)) {
        end();
        onCreate();
    }
    return isOpen_;
}

/// Without a connection a fight goes on, and the dialog that says so can be closed.
static bool mayGoOnOffline()
{
    return app.userModel && !app.userModel->isOnline() && (isFighting() || app.dialogs->getDialogOpened());
}

/// Takes no taps until the server has replied. Until then the player sees old prices, and a second tap could pay for
/// something that he doesn't want. If the reply took long, a cover keeps taps off for a moment longer: players who get
/// impatient often tap again just when the reply arrives.
void MyApp::takeNoTapsWhileWaiting()
{
    constexpr double LONG = .5, REACTION = .3; // seconds
    double now = vz::Clock::get().now();
    bool waits = app.sockets->keepsPlayerWaiting() && !mayGoOnOffline();
    vz::Stage::get().takesTouches = !waits;
    bool isCovered = app.waitLoading->isShown(); // by another cover, such as that of the login
    if (waits && !isCovered) {
        if (!waitingForReply_.isShown()) {
            waitingForReply_.show();
            waitsSince_ = now;
        }
        bool isLong = now - waitsSince_ > LONG;
        waitsUntil_ = isLong ? now + REACTION : now;
    } else if (now >= waitsUntil_) {
        waitingForReply_.close();
    }
}

/// The player can go on while a question is unanswered. On a slow line a sign tells him that something is still
/// missing: otherwise a tap would seem to do nothing, or to open an empty screen. It disturbs neither fights nor
/// lessons.
void MyApp::showThatAnswersAreMissing()
{
    constexpr double LONG = .4; // seconds; then it takes as long again until the sign can be seen
    bool isCovered = app.waitLoading->isShown() || waitingForReply_.isShown();
    bool isLesson = app.guideModel && app.guideModel->activeStep();
    bool isDialogOpen = app.dialogs->getDialogOpened(); // the sign would cover a price
    if (isCovered || isLesson || isDialogOpen || isFightUndecided() || !app.sockets->hasWaited(LONG))
        waitingForAnswers_.close();
    else if (!waitingForAnswers_.isShown())
        waitingForAnswers_.showAndGoOn();
}

/// The window's library leaves it to us to free the file's name.
static void onFileDropped(char* name)
{
    app.events.dispatch(FILE_DROPPED, name);
    SDL_free(name);
}

void MyApp::onDeviceEvent(const SDL_Event& event)
{
    bool isWindow = event.type == SDL_WINDOWEVENT;
    if (event.type == SDL_APP_DIDENTERBACKGROUND || (isWindow && event.window.event == SDL_WINDOWEVENT_MINIMIZED))
        enterBackground();
    if (event.type == SDL_APP_DIDENTERFOREGROUND || (isWindow && event.window.event == SDL_WINDOWEVENT_RESTORED))
        enterForeground();
    if (event.type == SDL_DROPFILE)
        onFileDropped(event.drop.file);
}

void MyApp::enterBackground()
{
    backgroundTime_ = vz::Clock::get().deviceTime();
    app.isWaitKeyBack = true; // ignores the back key: `enterForeground` ends that a moment after the return
}

void MyApp::enterForeground()
{
    constexpr int64_t LONG_AWAY = 1800;            // seconds
    auto left = std::exchange(backgroundTime_, 0); // 0 when only the window's size was restored
    if (left && vz::Clock::get().deviceTime() - left > LONG_AWAY)
        app.isBackgroundTimeOut = true; // the open screen is outdated: the next login leads to the town
    // Ignores the back key for a moment: the press that closed one of the device's screens isn't meant for the game.
    constexpr double IGNORED_SECONDS = 1;
    app.isWaitKeyBack = true;
    waitTimer_ = after(IGNORED_SECONDS, [] { app.isWaitKeyBack = false; });
}

bool MyApp::draw()
{
    return !window_ || window_->draw();
}

bool MyApp::save(const std::string& file)
{
    return window_ && window_->save(file);
}
