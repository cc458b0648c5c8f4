#pragma once
#include "app/views/chat/TalkList.h"

namespace chat {

/// The chat window, beside the open screen.
class ChatPanel : public vz::Node
{
public:
    explicit ChatPanel(int tab);
    void build() override;
    void entered() override { app.events.dispatch(CHAT_PANEL_SHOWN, true); }
    void left() override { app.events.dispatch(CHAT_PANEL_SHOWN, false); }
    void choose(int tab);

    /// Positions of the tabs, from 1. `Private` opens the friends panel.
    enum Tab { System = 1, World, Guild, Team, Private };

private:
    const std::string& scene() const { return app.chatModel->getCurType(); }
    void addTalk(vz::Node& frame);
    void showTabs();
    void showCorner();
    void listenToTalks();
    void showTalk();
    void update(const std::string& scene, int added);
    void close();

    int first_;
    bool isClosing_ = false;
    vz::Node* window_ = nullptr;
    vz::Node* field_ = nullptr; // background of the list, and of the input's place on tabs without one
    TalkList* list_ = nullptr;
    TalkInput* input_ = nullptr;
    std::map<int, vz::Button*> tabs_;
    std::map<int, vz::Node*> dots_;
};

}
