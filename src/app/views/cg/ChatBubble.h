#pragma once
#include "app/views/cg/StoryHost.h"

namespace cg {

/// Words over somebody's head. The bubble goes where he goes, stays on the screen, and leaves by itself.
class ChatBubble : public vz::Node
{
public:
    enum Style { Speech = 1, Thought, Shout };

    ChatBubble(vz::Node& who, vz::Vec2 head) : who_(&who), head_(head) {}
    void build() override;
    void talk(const std::string& words, int style);
    bool isOf(const vz::Node& who) const { return who_.get() == &who; }

private:
    void follow();

    vz::Ref<vz::Node> who_;
    vz::Vec2 head_;
    vz::Node* paper_ = nullptr;
};

/// Somebody says something; whoever still speaks says it in the same bubble.
void say(vz::Node& on, Actor& who, const std::string& words, int style);
void removeBubbles(vz::Node& on, const vz::Node* who = nullptr);

}
