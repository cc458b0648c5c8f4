#pragma once
#include "app/views/cg/StoryHost.h"

namespace cg {

/// A speech bubble over an actor's head. It follows the actor, stays within the screen, and closes by itself.
class ChatBubble : public vz::Node
{
public:
    enum Kind { Speech = 1, Thought, Shout };

    ChatBubble(vz::Node& who, vz::Vec2 head) : who_(&who), head_(head) {}
    void build() override;
    void talk(const std::string& words, int kind);
    bool isOf(const vz::Node& who) const { return who_.get() == &who; }

private:
    void showWords(const std::string& words, int kind);
    void follow();

    vz::Ref<vz::Node> who_;
    vz::Vec2 head_;
    vz::Node* paper_ = nullptr;
};

/// Shows a bubble with these words. If the actor still has one, it is reused.
void say(vz::Node& on, Actor& who, const std::string& words, int kind);
void removeBubbles(vz::Node& on, const vz::Node* who = nullptr);

}
