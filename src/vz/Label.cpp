#include "vz/Label.h"

namespace vz {

namespace {

constexpr float MIDDLE = .38f; // the letters' middle above the base line, in font sizes

/// Whether a line may break after the letter at an index: after blanks, hyphens and Chinese characters.
bool canBreakAfter(const std::u32string& text, size_t i)
{
    constexpr char32_t FIRST_CHINESE = 0x2e80;
    bool endsWord = text[i] == ' ' || text[i] == '-' || text[i] >= FIRST_CHINESE;
    return endsWord && (i + 1 == text.size() || !mayNotBeginLine(text[i + 1]));
}

bool endsPhrase(char32_t letter)
{
    return std::u32string_view(U"，。！？；：…").find(letter) != std::u32string_view::npos;
}

struct Line
{
    size_t end; // the letter after its last
    float width;
};

/// `AfterPhrase`: a line ends after the last part of a sentence that ends in its second half.
enum class LineBreak { Anywhere, AfterPhrase };

/// The places where the running line may break, as the line that would end there.
struct Breaks
{
    std::optional<Line> last;
    std::optional<Line> afterPhrase; // the last one after a part of a sentence
};

/// Where a full line ends. `whole` has all letters that fit into it.
Line endOfFullLine(const Breaks& breaks, const Line& whole, const TextStyle& style, LineBreak lineBreak)
{
    bool hasPhrase = breaks.afterPhrase && breaks.afterPhrase->width > style.width / 2;
    if (lineBreak == LineBreak::AfterPhrase && hasPhrase)
        return *breaks.afterPhrase;
    return breaks.last.value_or(whole); // without a break, a word is too long for the line, and is cut
}

/// Lets all letters from an index on begin the next line. Returns by how far they move back, and the pen with them.
float moveToNextLine(auto& placed, size_t first, float pen)
{
    float shift = first < placed.size() ? placed[first].at.x : pen;
    for (size_t i = first; i < placed.size(); i++)
        placed[i].at.x -= shift;
    return shift;
}

/// Places letters in lines that start at x = 0 and are at most as wide as the style says. Letters are added to the
/// running line one by one. When the next one doesn't fit, the line ends at the last place where it may break.
std::vector<Line> layOutLines(const std::u32string& text, const TextStyle& style, auto& placed, LineBreak lineBreak)
{
    std::vector<Line> lines;
    float x = 0; // of the pen
    Breaks breaks;
    auto endLine = [&](const Line& line) {
        lines.push_back(line);
        x -= moveToNextLine(placed, line.end, x); // takes along what comes after the break
        breaks = {};
    };
    for (size_t i = 0; i < text.size(); i++) {
        char32_t letter = text[i];
        if (letter == '\n') {
            endLine({placed.size(), x});
            continue;
        }
        float advance = Fonts::get().advance(style.face, style.size, letter);
        bool isLineEmpty = placed.size() == (lines.empty() ? 0 : lines.back().end);
        bool isFull = style.width > 0 && x + advance > style.width && !isLineEmpty;
        if (isFull && letter != ' ') // a blank can hang over the end, where nobody sees it
            endLine(endOfFullLine(breaks, {placed.size(), x}, style, lineBreak));
        placed.push_back({letter, {x, 0}});
        x += advance;
        if (!canBreakAfter(text, i))
            continue;
        breaks.last = Line{placed.size(), letter == ' ' ? x - advance : x}; // a blank at the end has no width
        if (endsPhrase(letter))
            breaks.afterPhrase = breaks.last;
    }
    lines.push_back({placed.size(), x});
    return lines;
}

/// Places letters in lines. A short text rather breaks after parts of sentences, if it needs no more lines then.
std::vector<Line> layOutText(const std::u32string& text, const TextStyle& style, auto& placed)
{
    constexpr size_t SHORT = 3; // lines; longer texts are laid out as a block
    auto lines = layOutLines(text, style, placed, LineBreak::Anywhere);
    bool isShort = lines.size() > 1 && lines.size() <= SHORT && style.width > 0;
    if (!isShort)
        return lines;
    std::remove_cvref_t<decltype(placed)> placedByPhrase;
    auto phrases = layOutLines(text, style, placedByPhrase, LineBreak::AfterPhrase);
    if (phrases.size() != lines.size())
        return lines;
    placed = std::move(placedByPhrase);
    return phrases;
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
    style_.lowerColor.reset(); // no gradient any more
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
    letters_.clear();
    auto lines = layOutText(letters(text_), style_, letters_);
    float widest = 0;
    for (auto& line : lines)
        widest = std::max(widest, line.width);
    float height = style_.size * LINE_HEIGHT;
    size = {style_.width > 0 ? style_.width : widest, height * static_cast<float>(lines.size())};
    // So far each line begins at the left. Now they are aligned, and placed below each other.
    size_t i = 0;
    float y = size.h - height / 2 - style_.size * MIDDLE;
    for (auto& line : lines) {
        float free = size.w - line.width;
        float left = style_.align == Align::Left ? 0 : style_.align == Align::Right ? free : free / 2;
        for (; i < line.end; i++)
            letters_[i].at = {letters_[i].at.x + left, y};
        end_ = {left + line.width, y + style_.size * MIDDLE};
        y -= height;
    }
}

/// Letters are sharp only if they begin at a whole pixel. Returns how far a line has to be moved for that, in points.
/// Nothing for a text that is rotated or scaled: it is blurred anyway.
static Vec2 toWholePixels(const Affine& at, Vec2 pen)
{
    float pixels = Fonts::get().pixelsPerPoint();
    constexpr float TOLERANCE = .004f;
    bool isRotated = at.b != 0 || at.c != 0;
    float scaleX = at.a / pixels, scaleY = -at.d / pixels; // y points up in the text, and down on the screen
    bool isScaled = std::abs(scaleX - 1) > TOLERANCE || std::abs(scaleY - 1) > TOLERANCE;
    if (isRotated || isScaled)
        return {};
    Vec2 now = at(pen);
    return {(std::round(now.x) - now.x) / at.a, (std::round(now.y) - now.y) / at.d};
}

static Color mixed(Color from, Color to, float part)
{
    if (from == to)
        return from;
    auto mix = [part](int from, int to) {
        return static_cast<uint8_t>(static_cast<float>(from) + static_cast<float>(to - from) * part);
    };
    return Color(mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a));
}

void Label::draw(Painter& painter)
{
    if (style_.outline > 0) // all outlines first, so that none covers the letter before it
        drawLetters(painter, style_.outline, style_.outlineColor, style_.outlineColor);
    drawLetters(painter, 0, style_.color, style_.lowerColor.value_or(style_.color));
}

/// Draws all letters, or only their outlines, with a gradient between two colours.
void Label::drawLetters(Painter& painter, float outline, Color top, Color bottom)
{
    Vec2 shift;       // of the present line, to whole pixels
    float lineY = -1; // none yet: all lines lie above 0
    for (auto& letter : letters_) {
        bool beginsLine = letter.at.y != lineY;
        if (beginsLine) {
            lineY = letter.at.y;
            shift = toWholePixels(painter.state.at, letter.at);
        }
        drawLetter(painter, letter.code, letter.at + shift, outline, top, bottom);
    }
}

/// Draws a letter that begins at `pen`, on its base line.
void Label::drawLetter(Painter& painter, char32_t letter, Vec2 pen, float outline, Color top, Color bottom)
{
    auto& glyph = Fonts::get().glyph(style_.face, style_.size, outline, letter);
    // Slanted letters lean to the right: the higher a letter's lower edge lies, the further right it begins.
    float lean = glyph.box.y * style_.slant;
    Rect box{pen.x + glyph.box.x + lean, pen.y + glyph.box.y, glyph.box.w, glyph.box.h};
    // The gradient is the same for all letters of a line, whatever their height.
    auto shade = [&](float y) {
        constexpr float DESCENT = .12f; // how far letters reach below the base line, in font sizes
        return mixed(bottom, top, std::clamp(y / style_.size + DESCENT, 0.f, 1.f));
    };
    painter.picture(glyph.region, box, shade(glyph.box.y + glyph.box.h), shade(glyph.box.y), style_.slant);
}

}
