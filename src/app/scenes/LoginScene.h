#pragma once
#include "app/manager/Scene.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/login.h"
#include "app/models/login/ServerDirectory.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/login/LoadingPanel.h"
#include "app/views/login/LoginControls.h"

/// The first scene. Here the player chooses account and server; then it loads the game and opens it.
class LoginScene : public BaseScene
{
public:
    LoginScene();
    void build() override;
    std::string getTopViewName() const override { return LOGIN_SCENE; }

private:
    static bool isPlayed();
    void showCG(std::function<void()> done);
    void showUI();
    void showControls();
    void watchWindow();
    void showPicture();
    void showLegalNotices();
    void showFailure();
    void listenToModel();

    void getServerList();
    void showServerOrLogin();
    void showChosenServer();
    void showLoginDialog();
    void onSdkLogin(const SdkLogin& login);
    void changeAccount();
    void openServerList();
    void openRepair();
    void showNotice();
    void hideControlsUntil(BaseDialog& dialog, std::function<void()> closed);

    void onEnterPressed();
    void onServerStatus(int status, const std::string& notice);
    void loginGame();
    void endSignInWait();
    void showLoading(double percent);
    void showLoadingPanel();
    void gotoNextScene();
    void enterGame();
    void goBack();

    ServerDirectory directory_;
    LoginControls* controls_ = nullptr;
    vz::Sprite* background_ = nullptr;
    vz::Node* titleFigures_ = nullptr; // the heroes of the first picture, and the title
    LoadingPanel* loading_ = nullptr;
    int dialogs_ = 0; // number of open dialogs, and of those about to open
    bool noticeIsOpen_ = false;
    bool isVideoPlaying_ = false;
    bool hasLoaded_ = false;
    bool hasLoggedIn_ = false;
    bool isLeaving_ = false;
    vz::Timer signingIn_;
    float windowWidth_ = 0; // a second ago
};
