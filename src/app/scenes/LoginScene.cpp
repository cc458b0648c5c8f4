#include "app/scenes/LoginScene.h"
#include "app/config/Configs.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/VantorPlaySdk.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/sockets.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/scenes/GameScene.h"
#include "app/scenes/fitToStage.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/FrameStatistics.h"
#include "app/views/common/quit.h"
#include "app/views/login/LoginDialog.h"
#include "app/views/login/NoticeDialog.h"
#include "app/views/login/RepairLocalErrorPanel.h"
#include "app/views/login/ServerListPanel.h"
#include "message/guide.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Figure.h"
#include "vz/Storage.h"
#include "vz/Window.h"
#include <fmt/format.h>

namespace {

enum Text : int64_t {
    TEXT_HEALTH = 9999,
    TEXT_APPROVAL = 48079,
    TEXT_RIGHTS_HOLDER = 48080,
    TEXT_NOT_STARTED = 48075,
    TEXT_GETTING_SERVERS = 48081,
    TEXT_RIGHTS_TITLE = 100000000,
    TEXT_RIGHTS = 100000001,
};

/// Steps of starting the game, as the operators' statistics number them.
enum Step { STEP_SCENE = 8, STEP_ENTER = 13, STEP_TABLES = 18 };

constexpr double LOGIN_PROGRESS = 3;

enum LoginProgress : int64_t { SIGNED_IN = 1, ENTERS_GAME };

/// Tells the server how far the login is, as a step of the tutorial.
void reportLoginProgress(LoginProgress flags)
{
    msg::WatchGuideIdReq progress;
    progress.set_guide_id(0);
    progress.set_flags(flags);
    app.sockets->send(SOCKET_GAME, progress);
}

/// Explains the app's permissions before the publisher's sign-in opens, once on each device. iOS explains them by
/// itself, and the publisher's SDK can say that no explanation is needed.
void explainPermissionsOnce(std::function<void()> done)
{
    auto& storage = vz::Storage::get();
    auto& sdk = *app.vantorsdk;
    constexpr int NOT_NEEDED = 3;
    bool isPublishersSignIn = !sdk.signsInByName();
    bool isNeeded = isPublishersSignIn && sdk.platform != "ios" && sdk.rightCode != NOT_NEEDED;
    bool wasExplained = storage.isOn("REQ_RIGHT_CODE");
    if (!isNeeded || wasExplained)
        return done();
    storage.setItem("REQ_RIGHT_CODE", true);
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_RIGHTS_TITLE),
                                            .alertTxt = text(TEXT_RIGHTS),
                                            .closeHandle = [done](auto) { done(); }})
        ->open();
}

}

LoginScene::LoginScene()
{
    app.scene = this;
}

/// Tells the publisher's SDK that the game has started, and whether this is the build for an app store's review.
static void reportStart()
{
    constexpr int IS_FOR_REVIEW = 7; // key of the SDK's game data
    app.vantorsdk->setGameData(IS_FOR_REVIEW, app.PACK_TISHEN_MODE ? "true" : "false");
    app.vantorsdk->report(STEP_SCENE);
}

static void playSounds()
{
    // Two short sounds greet the player while the music begins.
    vz::Audio::get().play(UI_EFFECT_MUSIC::SOUND_INIT);
    vz::Audio::get().play(UI_EFFECT_MUSIC::SCENE_LOGIN);
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_COMPETITION); // the login's own music, in spite of its name
}

/// Shows the first picture, then the opening film if this device hasn't shown it yet, then the controls.
void LoginScene::build()
{
    BaseScene::build();
    app.userModel = std::make_shared<UserModel>();
    app.guideModel = std::make_shared<GuideModel>();
    showPicture();
    vz::Stage::get().onKey(ownerRef(), [this](int key) {
        if (key == vz::KEY_BACK && !isVideoPlaying_ && !isBackKeyIgnored())
            goBack();
        return true; // nobody else gets the key
    });
    reportStart();
    playSounds();
    if (app.vantorsdk->isInitFail)
        return showFailure();
    if (isPlayed())
        return showUI();
    isVideoPlaying_ = true;
    showCG([this] {
        isVideoPlaying_ = false;
        showUI();
    });
}

/// Whether this device has shown the opening film.
bool LoginScene::isPlayed()
{
    return vz::Storage::get().isOn("cgPlayed");
}

/// The opening film exists on phones only. Elsewhere a message says so, once.
void LoginScene::showCG(std::function<void()> done)
{
    constexpr float SIZE = 36;
    vz::Storage::get().setItem("cgPlayed", true);
    auto notice = getLayerView()->add<vz::Label>({.at = center(), .z = 1}, "视频目前只支持IOS和ANDROID平台",
                                                 style::LABEL.sized(SIZE));
    after(1, [notice, done = std::move(done)] {
        notice->remove();
        done();
    });
}

void LoginScene::showUI()
{
    listenToModel();
    showControls();
    every(1, [this] { watchWindow(); });
    FrameStatistics::show(vz::Storage::get().isOn("STATS_SHOW"));
    app.waitLoading->show();
    directory_.getRecommendServer([this] { getServerList(); });
}

void LoginScene::showControls()
{
    std::function<void()> debug;
    if (app.isDevelopment)
        debug = [] { app.scene->openPanel(SETTING_DIALOG); };
    controls_ = getLayerView()->add<LoginControls>({}, LoginControls::Actions{.enter = [this] { onEnterPressed(); },
                                                                              .servers = [this] { openServerList(); },
                                                                              .repair = [this] { openRepair(); },
                                                                              .account = [this] { changeAccount(); },
                                                                              .notice = [this] { showNotice(); },
                                                                              .debug = debug});
    if (auto server = app.userModel->getServerInfo())
        controls_->showServer(*server);
}

/// Lays out the screen again after the window has changed its shape, unless a dialog lies above it or the game is about
/// to open.
void LoginScene::watchWindow()
{
    float width = vz::Window::fitting().w;
    bool keepsStill = std::exchange(windowWidth_, width) == width;
    if (!keepsStill || width == size.w || loading_ || dialogs_ > 0 || app.dialogs->getDialogOpened())
        return;
    vz::Stage::get().size.w = width;
    fitToStage(*this);
    getLayerView()->removeChildren();
    showPicture();
    showControls();
}

/// The login has three steps: the server tells the game's address, then the player logs in, then the parts of his state
/// arrive one by one.
void LoginScene::listenToModel()
{
    auto& model = *app.userModel;
    listen(model.events, EVENT_QUERY_SUCCESS, [] { app.userModel->login(); }); // the address is known
    listen(model.events, LOGIN_SUCCESS, &LoginScene::showLoading);             // a part has arrived
    listen(model.events, EVENT_QUERY_ERROR, &LoginScene::endSignInWait);
    listen(model.events, EVENT_LOGIN_ERROR, &LoginScene::endSignInWait);
    listen(app.sockets->events, EVENT_DATA_ERROR, [this](const Reply&) { endSignInWait(); });
    listen(model.events, EVENT_LOGIN_SUCCESS, [this] { // everything has arrived
        hasLoggedIn_ = true;
        reportLoginProgress(SIGNED_IN);
        showLoading(LOGIN_PROGRESS);
    });
    listen(app.events, VANTOR_SDK_LOGINSUCCESS, &LoginScene::onSdkLogin);
}

// --- the first picture

void LoginScene::showPicture()
{
    auto& layer = *getLayerView();
    background_ = layer.add<vz::Sprite>({.at = {size.w / 2, 346}}, "ui/login_bg");
    background_->scale = vz::Vec2{1, 1} * std::max(1.f, size.w / background_->size.w);

    titleFigures_ = layer.add<vz::Node>({}, size);
    constexpr struct
    {
        const char* name;
        float x, y, scale;
        bool looksLeft;
    } COMPANY[] = {{"frost", -476, 112, 1.11f, false}, {"flame", -278, 100, 1.18f, false},
                   {"sword", -382, 66, 1.32f, false},  {"guard", 268, 100, 1.21f, true},
                   {"archer", 432, 114, 1.07f, true},  {"fox", 350, 66, 1.25f, true}};
    constexpr float WIDEST = 540; // from the middle to the edge of the outermost figure
    float closer = std::min(1.f, size.w / 2 / WIDEST);
    for (auto& one : COMPANY) {
        vz::Vec2 at{size.w / 2 + one.x * closer, one.y};
        float scale = one.scale * closer;
        titleFigures_->add<vz::Sprite>({.at = at, .scale = .7f * scale}, "ui/shadow");
        auto figure = titleFigures_->add<vz::Figure>({.at = at}, one.name);
        figure->scale = {one.looksLeft ? -scale : scale, scale};
        figure->play("idle");
    }
    titleFigures_->add<vz::Sprite>({.at = {size.w / 2, 479}, .scale = .97f}, "ui/login_logo");
    layer.add<vz::Sprite>({.at = {size.w - 102, 596}}, "ui/login_mark");
    kit::label(layer, {.at = {14, 618}, .anchor = {0, .5f}},
               fmt::format("{}({})", app._version, app.configs->revision()), style::LABEL.sized(16));
    if (vz::Storage::get().getItem("prefLang") == "cn")
        showLegalNotices();
}

/// Notices that the law of one country requires.
void LoginScene::showLegalNotices()
{
    constexpr struct
    {
        Text text;
        float y, size;
    } LINES[] = {{TEXT_HEALTH, 12, 16}, {TEXT_APPROVAL, 30, 14}, {TEXT_RIGHTS_HOLDER, 46, 14}};
    constexpr float ICONS = 84; // at the right
    for (auto& line : LINES)
        kit::label(*titleFigures_, {.at = {size.w / 2, line.y}}, text(line.text), style::LABEL.sized(line.size))
            ->shrinkTo(size.w - 2 * ICONS, 12);
}

void LoginScene::showFailure()
{
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_HINT),
                                            .alertTxt = text(TEXT_NOT_STARTED),
                                            .okFun =
                                                [] {
                                                    if (!app.vantorsdk->exitApp())
                                                        app.quit();
                                                }})
        ->open()
        .setOutClose(false);
}

// --- servers and account

void LoginScene::getServerList()
{
    app.waitLoading->show(text(TEXT_GETTING_SERVERS));
    directory_.getServerList([this](const std::string& error) {
        app.waitLoading->close();
        bool isEmpty = app.userModel->getServers().empty();
        if (!error.empty() || isEmpty)
            return openPanel(TIPS_DIALOG,
                             {.text = error.empty() ? text(TIPS_QUERY_FAILED) : "获取服务器列表失败[" + error + "]",
                              .closed = [this] { getServerList(); }});
        if (!app.vantorsdk->signsInByName())
            return showLoginDialog();
        showServerOrLogin();
        showNotice();
    });
}

/// Asks for the account first when it isn't known, or is to be changed.
void LoginScene::showServerOrLogin()
{
    auto& storage = vz::Storage::get();
    bool mustSignIn = storage.isOn("ACCOUNT_CHANGED") || app.userModel->getUsername().empty();
    bool hasServer = app.userModel->getServerInfo(); // if not, the player chooses one first, and then comes back here
    if (!mustSignIn || !hasServer)
        return showChosenServer();
    storage.setItem("ACCOUNT_CHANGED", false);
    showLoginDialog();
}

void LoginScene::showChosenServer()
{
    app.userModel->setComeBtnStatus(false); // another server or account needs a new login
    auto server = app.userModel->getServerInfo();
    if (!server)
        return;
    controls_->showServer(*server);
    app.vantorsdk->changeServer(server->server_id, server->server_name, server->op_sid);
}

/// The publisher's sign-in or, where there is none, the game's own.
void LoginScene::showLoginDialog()
{
    explainPermissionsOnce([this] {
        if (app.vantorsdk->showLogin())
            return;
        auto dialog = vz::make<LoginDialog>();
        hideControlsUntil(*dialog, [this] {
            showServerOrLogin();
            showNotice();
        });
        dialog->open();
    });
}

/// Tells the SDK the publisher's own id of the player, which differs from the user name in the game. It stands in the
/// ticket of the sign-in.
static void passPublishersId(const std::string& osdk_ticket)
{
    constexpr int SDK_USER = 98; // key of the SDK's game data
    auto ticket = vz::readJsonQuietly(vz::fromBase64(osdk_ticket).value_or("")); // the log mustn't show it
    if (!ticket.is_object())
        return;
    app.vantorsdk->userId = vz::textIn(ticket, "osdk_user_id");
    app.vantorsdk->setGameData(SDK_USER, app.vantorsdk->userId);
}

void LoginScene::onSdkLogin(const SdkLogin& login)
{
    vz::Storage::get().setItem("ACCOUNT_CHANGED", false);
    app.userModel->setUsername(login.user_id);
    app.userModel->setToken(login.osdk_ticket);
    showNotice();
    passPublishersId(login.osdk_ticket);
    showChosenServer();
}

/// Lets the player sign in with another account: in the publisher's own dialog or, where there is none, in the game's.
void LoginScene::changeAccount()
{
    bool hasOpenedDialog = app.vantorsdk->logoutGame();
    if (!hasOpenedDialog)
        showLoginDialog();
}

void LoginScene::hideControlsUntil(BaseDialog& dialog, std::function<void()> closed)
{
    controls_->visible = false;
    dialogs_++;
    dialog.setClosedCallback([this, closed](auto) {
        closed();
        controls_->visible = --dialogs_ == 0;
    });
}

void LoginScene::openServerList()
{
    if (app.userModel->getServers().empty())
        return getServerList();
    auto panel = vz::make<ServerListPanel>();
    hideControlsUntil(*panel, [this] { showServerOrLogin(); });
    panel->open();
}

void LoginScene::openRepair()
{
    auto panel = vz::make<RepairLocalErrorPanel>(RepairLocalErrorPanel::Form::Short);
    hideControlsUntil(*panel, [] {});
    panel->open();
}

/// Notes in the device's settings which notice was shown last, to whom and on which day. The game itself never reads
/// that: like a log, it is for people who look into the settings.
static void noteShownNotice(const ServerDirectory& directory)
{
    constexpr const char *NO_USER = "nil", *NO_TEXT = "1"; // what stands there instead of a missing name or text
    auto& storage = vz::Storage::get();
    auto user = app.userModel->getUsername();
    auto today = app.timeUtils.getDateBySec();
    storage.setItem("LAST_NOTICE_ID", fmt::format("{}_{}_{}.{}", directory.noticeId(), user.empty() ? NO_USER : user,
                                                  today.month, today.day));
    storage.setItem("LAST_NOTICE_TXT", directory.notice().empty() ? NO_TEXT : directory.notice());
}

void LoginScene::showNotice()
{
    if (noticeIsOpen_ || !directory_.hasNotice())
        return;
    noteShownNotice(directory_);
    noticeIsOpen_ = true;
    auto dialog = vz::make<NoticeDialog>();
    hideControlsUntil(*dialog, [this] { noticeIsOpen_ = false; });
    dialog->BaseDialog::open(); // waits until the account dialog is closed
}

// --- entering the game

void LoginScene::onEnterPressed()
{
    app.isBackgroundTimeOut = false; // a long absence makes a running game outdated, but this one only begins
    app.vantorsdk->report(STEP_ENTER);
    auto& user = *app.userModel;
    if (user.getServerId() == 0)
        return getServerList();
    bool hasSignedIn = !(app.vantorsdk->signsInByName() ? user.getUsername() : user.getToken()).empty();
    if (!hasSignedIn)
        return showLoginDialog();
    controls_->enableOtherButtons(false);
    if (user.getComeBtnStatus()) // has signed in already
        return user.requestLogin();
    app.waitLoading->show();
    directory_.getServerStatus([this](int status, const std::string& notice) { onServerStatus(status, notice); });
}

/// Why the player can't enter a server with this status.
static std::string reasonOf(int status)
{
    enum Text { TEXT_IN_REPAIR = 14003, TEXT_NOT_YET_OPEN, TEXT_UNKNOWN_SERVER };
    switch (status) {
    case ServerDirectory::InRepair:
        return text(TEXT_IN_REPAIR);
    case ServerDirectory::NotYetOpen:
        return text(TEXT_NOT_YET_OPEN);
    case ServerDirectory::Unknown:
        return text(TEXT_UNKNOWN_SERVER);
    default:
        return "";
    }
}

void LoginScene::onServerStatus(int status, const std::string& notice)
{
    app.waitLoading->close();
    if (status == ServerDirectory::Open)
        return loginGame();
    openPanel(TIPS_DIALOG, {.text = notice.empty() ? reasonOf(status) : notice});
    controls_->enableOtherButtons(true);
}

void LoginScene::loginGame()
{
    app.userModel->lazyInitOtherModel(); // creates the models that take the player's state from the server
    app.userModel->cleanFsm();           // ends an earlier attempt to log in
    app.userModel->query();
    // Covers the buttons, since another tap would begin the login anew. The cover goes when the player's state begins
    // to arrive, when the login fails, or after the timeout. On a slow line it takes half a minute.
    constexpr double TIMEOUT = 60;
    app.waitLoading->show();
    signingIn_ = after(TIMEOUT, [] { app.waitLoading->close(); });
}

/// Lets the player tap again.
void LoginScene::endSignInWait()
{
    if (!signingIn_.isRunning())
        return;
    signingIn_.stop();
    app.waitLoading->close();
}

/// Advances the progress bar, which appears when the first part of the player's state has arrived.
void LoginScene::showLoading(double percent)
{
    endSignInWait();
    if (!loading_)
        showLoadingPanel();
    loading_->advance(percent);
    gotoNextScene(); // if nothing is missing any more
}

/// Replaces the login's controls by a picture and a progress bar. The panel also loads the game's tables.
void LoginScene::showLoadingPanel()
{
    controls_->visible = false;
    titleFigures_->visible = false;
    background_->show(LoadingPanel::background());
    background_->size = background_->pictureSize();
    background_->position = center();
    background_->scale = vz::Vec2{1, 1} * std::max(size.w / background_->size.w, size.h / background_->size.h);
    vz::Audio::get().playMusic(""); // silence
    loading_ = getLayerView()->add<LoadingPanel>({}, [this] {
        app.vantorsdk->report(STEP_TABLES);
        hasLoaded_ = true;
        gotoNextScene();
    });
}

/// Opens the game once everything is loaded, and all dialogs are closed. Without a connection it waits: the dialog that
/// says so has to start the game anew, and would vanish with this scene.
void LoginScene::gotoNextScene()
{
    constexpr double PAUSE = .1;
    if (!hasLoaded_ || !hasLoggedIn_ || std::exchange(isLeaving_, true))
        return;
    after(PAUSE, [this] {
        if (!app.userModel->isLogin() || app.dialogs->getDialogOpened()) {
            isLeaving_ = false;
            return gotoNextScene();
        }
        enterGame();
    });
}

/// Loads what is still missing of the player's state, and replaces this scene by the game's.
void LoginScene::enterGame()
{
    reportLoginProgress(ENTERS_GAME);
    auto& user = *app.userModel;
    auto& role = *app.roleModel;
    // The publisher's community shows the player's name and avatar, which are known now.
    app.vantorplaysdk->login(role.getNickName(), user.getServerId(), user.getToken(), role.getAvatar());
    role.initLoadingData([this] {
        app.vantorplaysdk->enterGame(app.vantorsdk->opid, app.userModel->getServerId(), app.roleModel->getNickName());
        vz::Stage::get().size = vz::Window::fitting();
        vz::Stage::get().root->attach(vz::make<GameScene>());
        app.vantorsdk->onGameEvent("onOpenMainPage");
        remove();
    });
}

/// Closes what is open. If nothing is, it asks whether to quit.
void LoginScene::goBack()
{
    if (!closeQuitQuestion() && !pressBackKey())
        askToQuit();
}
