#include "vz/TextField.h"
#include "vz/Sprite.h"

namespace vz {

static constexpr float GAP = 2, CURSOR = 2; // between the text and the cursor; the cursor's width

TextField::TextField(Options options) : Node(options.size), options_(std::move(options))
{
    anchor = {.5f, .5f};
    touchable = true;
    clips = true;
}

void TextField::build()
{
    auto style = options_.style;
    if (options_.isMultiline)
        style.width = size.w;
    label_ = add<Label>({}, "", style);
    cursor_ = add<ColorRect>({}, Size{CURSOR, style.size * 1.1f}, style.color);
    cursor_->visible = false;
    show();
}

std::string TextField::text() const
{
    auto all = text_ + composing_;
    return std::string(options_.maxLength > 0 ? cutLetters(all, 0, options_.maxLength) : all);
}

void TextField::setText(std::string_view text)
{
    text_ = options_.maxLength > 0 ? cutLetters(text, 0, options_.maxLength) : text;
    bool isComposing = !std::exchange(composing_, {}).empty();
    auto& stage = Stage::get();
    if (isComposing && stage.textInput() == this) { // starts the input method anew, or it would add its words again
        stage.setTextInput(nullptr);
        stage.setTextInput(this);
    }
    show();
}

/// A dot for each letter.
static std::string hidden(std::string_view text)
{
    std::string dots;
    for (size_t i = 0; i < countLetters(text); i++)
        dots += "•";
    return dots;
}

/// Updates the label, and places it and the cursor.
void TextField::show()
{
    std::string shown = (options_.isPassword ? hidden(text_) : text_) + composing_;
    bool isEmpty = shown.empty();
    label_->setText(isEmpty ? options_.placeholder : shown);
    label_->opacity = isEmpty ? .6f : 1;
    if (options_.isMultiline)
        placeLines(isEmpty);
    else
        placeLine(isEmpty ? 0 : label_->size.w);
}

/// Places a single line and the cursor behind it. While the player writes a line that is longer than the field, it
/// moves to the left so that its end is visible.
void TextField::placeLine(float textWidth)
{
    float over = std::max(0.f, label_->size.w - size.w + (GAP + CURSOR));
    bool isWriting = cursor_->visible;
    label_->anchor = {0, .5f};
    label_->position = {isWriting ? -over : 0, size.h / 2};
    cursor_->position = {label_->position.x + textWidth + GAP, size.h / 2};
}

/// Places several lines, from the top down, and the cursor behind the last one. While the player writes more lines than
/// the field has room for, they move up so that the last one is visible.
void TextField::placeLines(bool isEmpty)
{
    float lowerEdge = size.h - label_->size.h;
    bool isWriting = cursor_->visible;
    label_->anchor = {0, 0};
    label_->position = {0, isWriting ? std::max(0.f, lowerEdge) : lowerEdge};
    Vec2 behind = isEmpty ? Vec2{0, size.h - options_.style.size * LINE_HEIGHT / 2} : label_->position + label_->end();
    cursor_->position = {std::min(behind.x + GAP, size.w - CURSOR), behind.y};
}

void TextField::focus()
{
    constexpr int BLINK_TAG = 1; // the action replaces that of an earlier focus
    auto before = Stage::get().textInput();
    if (auto other = before ? dynamic_cast<TextField*>(&before->node()) : nullptr; other && other != this)
        other->unfocus(); // first, or the input method would add the other's last words here
    Stage::get().setTextInput(this);
    cursor_->visible = true;
    cursor_->run(forever(seq(wait(.5f), fadeTo(0, 0), wait(.4f), fadeTo(1, 0))), BLINK_TAG);
    show();
}

void TextField::unfocus()
{
    if (Stage::get().textInput() == this)
        Stage::get().setTextInput(nullptr);
    cursor_->visible = false;
    setText(text()); // keeps what was still being composed
}

bool TextField::touched(const Touch& touch)
{
    if (touch.phase == Touch::Ended && touch.isTap())
        focus();
    return true;
}

void TextField::typed(std::string_view text)
{
    composing_.clear();
    std::string more(text);
    if (!options_.isMultiline) // pasted text may contain line breaks and tabs, which the server refuses
        std::ranges::replace_if(
            more, [](unsigned char c) { return c < ' '; }, ' ');
    setText(text_ + more);
    if (onChange)
        onChange(text_);
}

void TextField::composing(std::string_view text)
{
    composing_ = text;
    show();
    if (onChange)
        onChange(this->text());
}

void TextField::erased()
{
    while (!text_.empty() && (text_.back() & 0xc0) == 0x80) // a later byte of a UTF-8 letter
        text_.pop_back();
    if (!text_.empty())
        text_.pop_back();
    show();
    if (onChange)
        onChange(text_);
}

void TextField::confirmed()
{
    if (options_.isMultiline) {
        typed("\n");
        return;
    }
    unfocus();
    if (onEnter)
        onEnter();
}

}
