#pragma once
#include "app/models/login/ServerInfo.h"
#include "vz/Button.h"

/// The controls of the login screen: the chosen server, the button to enter, and three helpers.
class LoginControls : public vz::Node
{
public:
    struct Actions
    {
        std::function<void()> enter, servers, repair, account, notice, debug;
    };
    explicit LoginControls(Actions actions) : actions_(std::move(actions)) {}
    void build() override;

    void showServer(const ServerInfo& server);
    /// Turns all buttons except "enter" off during a login. In case no reply comes, they turn on again by themselves.
    void enableOtherButtons(bool enabled);

private:
    void showServerStrip();
    void showEnterButton();
    void addSideButtons();

    Actions actions_;
    vz::Button* strip_ = nullptr;
    vz::Sprite* statusLight_ = nullptr;
    vz::Label* number_ = nullptr;
    vz::Label* name_ = nullptr;
    std::vector<vz::Button*> allButEnter_; // disabled during a login
    vz::Timer coolDownTimer_;
};
