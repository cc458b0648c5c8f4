#pragma once
#include "app/views/chat/TalkList.h"

namespace chat {

/// What everybody says, beside the screen that is open.
class ChatPanel : public vz::Node
{
public:
    explicit ChatPanel(int tab);
    void build() override;
    void entered() override { app.events.dispatch(CHAT_PANEL_SHOWN, true); }
    void left() override { app.events.dispatch(CHAT_PANEL_SHOWN, false); }
    void choose(int tab);

    /// Places of the tabs, from 1; the private one leads to the friends.
    enum Tab { System = 1, World, Guild, Team, Private };

private:
    const std::string& scene() const { return app.chatModel->getCurType(); }
    void showTalk();
    void update(const std::string& scene, int added);
    void close();

    int first_;
    bool isClosing_ = false;
    vz::Node* window_ = nullptr;
    vz::Node* field_ = nullptr; // behind the list, and behind the input when there is none
    TalkList* list_ = nullptr;
    TalkInput* input_ = nullptr;
    std::map<int, vz::Button*> tabs_;
    std::map<int, vz::Node*> dots_;
};

}
