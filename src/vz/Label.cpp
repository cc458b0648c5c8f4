#include "vz/Label.h"

namespace vz {

namespace {

constexpr float LINE = 1.3f;   // height of a line
constexpr float MIDDLE = .38f; // middle of the letters above the base line

/// A line may break after this letter, or before the next one.
bool breaks(char32_t letter)
{
    return letter == ' ' || letter == '-' || letter >= 0x2e80;
}

}

Label::Label(std::string text, const TextStyle& style) : text_(std::move(text)), style_(style)
{
    anchor = {.5f, .5f};
    layOut();
}

void Label::setText(std::string text)
{
    if (text == text_)
        return;
    text_ = std::move(text);
    layOut();
}

void Label::setStyle(const TextStyle& style)
{
    style_ = style;
    layOut();
}

void Label::setColor(Color color)
{
    style_.color = color;
    style_.lower.reset();
}

void Label::shrinkTo(float width, float smallest)
{
    while (size.w >= width && style_.size > smallest) {
        style_.size -= 1;
        layOut();
    }
}

void Label::layOut()
{
    struct Line
    {
        size_t end;
        float width;
    };
    std::vector<Line> lines;
    letters_.clear();
    auto& fonts = Fonts::get();
    auto code = letters(text_);
    float x = 0;
    size_t breakAt = 0; // where the running line could end
    float breakWidth = 0;
    for (size_t i = 0; i < code.size(); i++) {
        char32_t letter = code[i];
        if (letter == '\n') {
            lines.push_back({letters_.size(), x});
            x = 0;
            breakAt = letters_.size();
            continue;
        }
        float advance = fonts.advance(style_.face, style_.size, letter);
        size_t lineStart = lines.empty() ? 0 : lines.back().end;
        if (style_.width > 0 && x + advance > style_.width && letters_.size() > lineStart && letter != ' ') {
            if (breakAt <= lineStart) {
                breakAt = letters_.size();
                breakWidth = x;
            }
            lines.push_back({breakAt, breakWidth});
            float shift = breakAt < letters_.size() ? letters_[breakAt].at.x : x;
            for (size_t k = breakAt; k < letters_.size(); k++)
                letters_[k].at.x -= shift;
            x -= shift;
        }
        letters_.push_back({letter, {x, 0}});
        x += advance;
        if (breaks(letter) && !(i + 1 < code.size() && clingsToLast(code[i + 1]))) {
            breakAt = letters_.size();
            breakWidth = letter == ' ' ? x - advance : x;
        }
    }
    lines.push_back({letters_.size(), x});

    float widest = 0;
    for (auto& line : lines)
        widest = std::max(widest, line.width);
    float height = style_.size * LINE;
    size = {style_.width > 0 ? style_.width : widest, height * static_cast<float>(lines.size())};
    size_t i = 0;
    float y = size.h - height / 2 - style_.size * MIDDLE;
    for (auto& line : lines) {
        float free = size.w - line.width;
        float left = style_.align == Align::Left ? 0 : style_.align == Align::Right ? free : free / 2;
        for (; i < line.end; i++)
            letters_[i].at = {letters_[i].at.x + left, y};
        y -= height;
    }
}

void Label::draw(Painter& painter)
{
    auto& fonts = Fonts::get();
    auto put = [&](const Letter& letter, float outline, Color top, Color bottom) {
        auto& glyph = fonts.glyph(style_.face, style_.size, outline, letter.code);
        Rect box{letter.at.x + glyph.box.x + glyph.box.y * style_.slant, letter.at.y + glyph.box.y, glyph.box.w,
                 glyph.box.h};
        // The gradient runs over the height of a letter, wherever this one's edges lie in it.
        auto shade = [&](float y) {
            float part = std::clamp(y / style_.size + .12f, 0.f, 1.f);
            auto mix = [part](int low, int high) {
                return static_cast<uint8_t>(static_cast<float>(low) + static_cast<float>(high - low) * part);
            };
            return Color(mix(bottom.r, top.r), mix(bottom.g, top.g), mix(bottom.b, top.b), mix(bottom.a, top.a));
        };
        if (top == bottom)
            painter.picture(glyph.region, box, top, top, style_.slant);
        else
            painter.picture(glyph.region, box, shade(glyph.box.y + glyph.box.h), shade(glyph.box.y), style_.slant);
    };
    if (style_.outline > 0)
        for (auto& letter : letters_)
            put(letter, style_.outline, style_.outlineColor, style_.outlineColor);
    for (auto& letter : letters_)
        put(letter, 0, style_.color, style_.lower.value_or(style_.color));
}

}
