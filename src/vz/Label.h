#pragma once
#include "vz/Fonts.h"
#include "vz/Node.h"
#include "vz/Text.h"
#include <optional>

namespace vz {

enum class Align { Left, Center, Right };

inline constexpr float LINE_HEIGHT = 1.3f; // in font sizes

struct TextStyle
{
    float size = 20;
    Color color;
    Face face = Face::Sans;
    float outline = 0; // the visible width, outside the letters
    Color outlineColor{0x2a1330};
    std::optional<Color> lowerColor; // at the letters' lower end, for a gradient
    float slant = 0;
    Align align = Align::Center;
    float width = 0; // wraps there; 0 = as wide as the text

    constexpr TextStyle sized(float points) const
    {
        return with(&TextStyle::size, points).with(&TextStyle::outline, outline * points / size);
    }
    constexpr TextStyle colored(Color c) const { return with(&TextStyle::color, c); }
    constexpr TextStyle wrapped(float points) const { return with(&TextStyle::width, points); }
    constexpr TextStyle aligned(Align where) const { return with(&TextStyle::align, where); }

private:
    template<class Value>
    constexpr TextStyle with(Value TextStyle::*field, Value value) const
    {
        TextStyle changed = *this;
        changed.*field = value;
        return changed;
    }
};

/// A text. Its `size` is up to date immediately after every change.
class Label : public Node
{
public:
    explicit Label(std::string text = {}, const TextStyle& style = {});

    const std::string& text() const { return text_; }
    void setText(std::string text);
    const TextStyle& style() const { return style_; }
    void setStyle(const TextStyle& style);
    void setColor(Color color);
    /// The point behind the last letter, in the middle of its line.
    Vec2 end() const { return end_; }
    /// Lowers the size step by step until the text is narrower than this.
    void shrinkTo(float width, float smallest = 7);

    void draw(Painter& painter) override;

private:
    struct Letter
    {
        char32_t code;
        Vec2 at; // of the pen
    };
    void layOut();
    void drawLetters(Painter& painter, float outline, Color top, Color bottom);
    void drawLetter(Painter& painter, char32_t letter, Vec2 pen, float outline, Color top, Color bottom);

    std::string text_;
    TextStyle style_;
    std::vector<Letter> letters_;
    Vec2 end_;
};

}
