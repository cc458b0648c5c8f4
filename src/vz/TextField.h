#pragma once
#include "vz/Label.h"
#include "vz/Stage.h"

namespace vz {

/// A text field, with support for the system's input method.
class TextField : public Node, private Stage::TextInput
{
public:
    struct Options
    {
        Size size;
        TextStyle style{.size = 20, .align = Align::Left};
        std::string placeholder;
        int maxLength = 0; // letters; 0 = no limit
        bool isMultiline = false;
        bool isPassword = false; // shows dots
    };
    explicit TextField(Options options);
    void build() override;

    /// What the player sees, also when the input method hasn't confirmed its last words yet.
    std::string text() const;
    void setText(std::string_view text);
    void setMaxLength(int letters) { options_.maxLength = letters; }
    void focus();
    void unfocus();

    std::function<void(const std::string& text)> onChange;
    std::function<void()> onEnter;

    bool touched(const Touch& touch) override;
    void left() override { unfocus(); }

private:
    void typed(std::string_view text) override;
    void composing(std::string_view text) override;
    void erased() override;
    void confirmed() override;
    Node& node() override { return *this; }
    void show();
    void placeLine(float textWidth);
    void placeLines(bool isEmpty);

    Options options_;
    std::string text_;
    std::string composing_;
    Label* label_ = nullptr;
    Node* cursor_ = nullptr;
};

}
