#include "vz/RichText.h"
#include "vz/Json.h"
#include "vz/Sprite.h"

namespace vz {

namespace {

bool isHex(std::string_view text)
{
    return std::ranges::all_of(text, [](char c) { return std::isxdigit(static_cast<unsigned char>(c)); });
}

/// The length of the first word with the space after it, or of one Chinese character.
size_t wordLength(std::string_view text)
{
    size_t i = 0;
    while (i < text.size()) {
        auto byte = static_cast<uint8_t>(text[i]);
        if (byte >= 0xe3) // most letters from here on are Chinese characters
            return i > 0 ? i : std::min<size_t>(text.size(), byte >= 0xf0 ? 4 : 3);
        i++;
        if (byte == ' ' || byte == '\n')
            return i;
    }
    return i;
}

}

std::optional<Color> readColor(const nlohmann::json& value)
{
    if (value.is_array() && value.size() >= 3) {
        auto part = [&](size_t i) {
            return static_cast<uint8_t>(value[i].is_number() ? std::clamp(value[i].get<int>(), 0, 255) : 255);
        };
        return Color(part(0), part(1), part(2), value.size() > 3 ? part(3) : 255);
    }
    if (!value.is_string())
        return {};
    auto color = toColor(value.get_ref<const std::string&>());
    return color == Color(0, 0, 0, 0) ? Color(0x000000) : color; // eight zeros mean opaque black
}

RichText::RichText(float width, const TextStyle& style) : width_(width), style_(style)
{
    anchor = {.5f, .5f};
    style_.width = 0; // the lines are wrapped here, not by their labels
}

void RichText::addKind(std::string kind, MakeNode makeNode)
{
    kinds_[std::move(kind)] = std::move(makeNode);
}

void RichText::setText(std::string_view text)
{
    bool isShown = text == text_ && !lines_.empty();
    if (isShown)
        return;
    auto elements = readJsonQuietly(text);
    if (elements.is_array())
        setElements(elements);
    else // an ordinary text, which may have several lines, becomes the only element
        setElements(nlohmann::json::array({{{"Type", "TEXT"}, {"Text", text}}}));
    text_ = text;
}

TextStyle RichText::styleOf(const nlohmann::json& element) const
{
    TextStyle style = style_;
    if (auto size = element.find("FontSize"); size != element.end() && size->is_number())
        style.size = size->get<float>();
    if (auto color = element.find("Color"); color != element.end())
        style.color = readColor(*color).value_or(style.color);
    if (auto opacity = element.find("Opacity"); opacity != element.end() && opacity->is_number())
        style.color.a = static_cast<uint8_t>(std::clamp(opacity->get<int>(), 0, 255));
    if (auto width = element.find("OutlineSize"); width != element.end() && width->is_number())
        style.outline = width->get<float>();
    if (auto color = element.find("OutlineColor"); color != element.end())
        style.outlineColor = readColor(*color).value_or(style.outlineColor);
    return style;
}

void RichText::setElements(const nlohmann::json& elements)
{
    removeChildren();
    lines_.assign(1, {});
    for (auto& element : elements) {
        if (!element.is_object())
            continue;
        std::string type = textIn(element, "Type", "TEXT");
        if (auto kind = kinds_.find(type); kind != kinds_.end()) {
            if (auto node = kind->second(element))
                addNode(node);
        } else if (type == "IMAGE") {
            auto picture = make<Sprite>(textIn(element, "FilePath"));
            if (auto height = static_cast<float>(numberIn(element, "Height")); height > 0 && picture->size.h > 0)
                picture->size = picture->size * (height / picture->size.h);
            addNode(picture);
        } else if (type == "NEW_LINE") {
            endLine(static_cast<float>(numberIn(partOf(element, "Size"), "height")));
        } else if (auto text = element.find("Text"); text != element.end()) {
            addText(text->is_string() ? text->get<std::string>() : text->dump(), styleOf(element));
        }
    }
    arrange();
}

/// The first piece of a text that can't be broken: a word or character with the punctuation that follows it.
static std::string_view firstPiece(std::string_view text)
{
    size_t length = wordLength(text);
    for (;;) {
        auto next = cutLetters(text.substr(length), 0, 1);
        if (next.empty() || !mayNotBeginLine(letters(next)[0]))
            break;
        length += next.size();
    }
    auto piece = text.substr(0, length);
    return piece.substr(0, piece.find('#', 1)); // the colour may change there
}

/// Shortens a piece that is wider than the line to what fits, but at least to one letter. Returns its width.
static float cutToWidth(std::string_view& piece, const TextStyle& style, float width)
{
    float wide = 0;
    size_t fits = 0;
    for (char32_t letter : letters(piece)) {
        float more = letter == '\n' ? 0 : Fonts::get().advance(style.face, style.size, letter);
        bool isLimited = width > 0 && letter != ' '; // width 0: no limit; and a space may stand out over the edge
        bool isTooWide = isLimited && wide + more > width;
        if (isTooWide && fits > 0) {
            piece = cutLetters(piece, 0, fits);
            break;
        }
        wide += more;
        fits++;
    }
    return wide;
}

/// Adds a text. A mark "#rrggbb" in it sets the colour of what follows; shorter ones are ordinary text.
void RichText::addText(std::string_view text, const TextStyle& plain)
{
    TextStyle style = plain;
    while (!text.empty()) {
        if (text.size() >= 7 && text[0] == '#' && isHex(text.substr(1, 6))) {
            flush(style);
            style.color = Color(static_cast<uint32_t>(std::stoul(std::string(text.substr(1, 6)), nullptr, 16)));
            text.remove_prefix(7);
            continue;
        }
        std::string_view piece = firstPiece(text);
        float wide = cutToWidth(piece, style, width_);
        text.remove_prefix(piece.size());
        bool ends = piece.ends_with('\n');
        if (ends)
            piece.remove_suffix(1);
        if (isTooWide(wide)) {
            flush(style);
            endLine();
        }
        run_ += piece;
        runWidth_ += wide;
        if (ends) {
            flush(style);
            endLine(style.size * LINE_HEIGHT);
        }
    }
    flush(style);
}

/// Shows the letters that have been collected since the last change of style or line.
void RichText::flush(const TextStyle& style)
{
    runWidth_ = 0;
    if (!run_.empty())
        addNode(make<Label>(std::exchange(run_, {}), style));
}

bool RichText::isTooWide(float wide) const
{
    constexpr float TOLERANCE = .5f;
    float used = lines_.back().width + runWidth_;
    return width_ > 0 && used > 0 && used + wide > width_ + TOLERANCE;
}

void RichText::addNode(const Ptr<Node>& node)
{
    float wide = node->size.w * std::abs(node->scale.x);
    if (isTooWide(wide))
        endLine();
    lines_.back().nodes.push_back(attach(node));
    lines_.back().width += wide;
    lines_.back().height = std::max(lines_.back().height, node->size.h * std::abs(node->scale.y));
}

void RichText::endLine(float heightIfEmpty)
{
    auto& line = lines_.back();
    bool isEmpty = line.height <= 0;
    if (isEmpty)
        line.height = heightIfEmpty > 0 ? heightIfEmpty : style_.size * LINE_HEIGHT;
    lines_.push_back({});
}

/// Places the nodes of all lines, from the top down.
void RichText::arrange()
{
    size = {width_, 0};
    for (auto& line : lines_) {
        size.h += line.height;
        size.w = std::max(size.w, line.width);
    }
    float top = size.h;
    for (auto& line : lines_) {
        float free = size.w - line.width;
        float x = style_.align == Align::Left ? 0 : style_.align == Align::Right ? free : free / 2;
        for (auto node : line.nodes) {
            float wide = node->size.w * std::abs(node->scale.x);
            node->position = {x + wide * node->anchor.x,
                              top - line.height / 2 + node->size.h * node->scale.y * (node->anchor.y - .5f)};
            x += wide;
        }
        top -= line.height;
    }
}

}
