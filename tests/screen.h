#pragma once
#include "vz/Button.h"
#include "vz/RichText.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include <functional>
#include <string>

/// What a player sees on the screen of the game in this process.
namespace screen {

inline void collectTexts(const vz::Node& node, std::string& texts)
{
    if (!node.visible)
        return;
    bool isRich = dynamic_cast<const vz::RichText*>(&node);
    std::string own;
    if (auto label = dynamic_cast<const vz::Label*>(&node))
        own = label->text() + "\n";
    for (auto& child : node.children())
        collectTexts(*child, own);
    if (isRich)
        std::erase(own, '\n');
    texts += isRich ? own + "\n" : own;
}

/// All texts, one a line.
inline std::string texts()
{
    std::string texts;
    collectTexts(*vz::Stage::get().root, texts);
    return texts;
}

using Test = std::function<bool(vz::Node&)>;

/// The last match in drawing order, which covers all others. Null if there is none.
inline vz::Node* topmost(vz::Node& node, const Test& test)
{
    if (!node.visible)
        return nullptr;
    for (auto child = node.children().rbegin(); child != node.children().rend(); ++child)
        if (auto found = topmost(**child, test))
            return found;
    return test(node) ? &node : nullptr;
}
inline vz::Node* topmost(const Test& test)
{
    return topmost(*vz::Stage::get().root, test);
}

/// Labels that contain the text.
inline Test shows(std::string_view text)
{
    return [text](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text().find(text) != std::string::npos;
    };
}

/// Pictures whose path ends with this: "ui/close".
inline Test showsPicture(std::string_view path)
{
    return [path](vz::Node& node) {
        auto picture = dynamic_cast<vz::Sprite*>(&node);
        return picture && picture->path().ends_with(path);
    };
}

/// The topmost button with this title. Null if there is none.
inline vz::Button* button(std::string_view title)
{
    return dynamic_cast<vz::Button*>(topmost([title](vz::Node& node) {
        auto button = dynamic_cast<vz::Button*>(&node);
        return button && button->title() == title;
    }));
}

inline void tap(const vz::Node& node)
{
    vz::Stage::get().tap(node.onScreen(node.center()));
}

inline void type(std::string_view text)
{
    auto writer = vz::Stage::get().textInput();
    if (!writer)
        throw std::runtime_error("no text field has the focus");
    writer->typed(text);
}

}
