#pragma once
#include "vz/Label.h"
#include <nlohmann/json_fwd.hpp>

namespace vz {

/// A text with several styles and pictures: a JSON list of elements, such as
/// [{"Type":"TEXT","Text":"暴擊","FontSize":20,"Color":"ffd03c"},{"Type":"NEW_LINE"},{"Type":"IMAGE","FilePath":"..."}].
/// Any other text is shown as it is.
class RichText : public Node
{
public:
    static constexpr float UNWRAPPED = 0; // for a text that is as wide as its longest line
    /// Wraps lines at the width.
    explicit RichText(float width = UNWRAPPED, const TextStyle& style = {.size = 20, .align = Align::Left});

    void setText(std::string_view text);
    void setElements(const nlohmann::json& elements);
    const std::string& text() const { return text_; }

    /// Adds a type of element: `makeNode` creates its node. To be called before the text is set.
    using MakeNode = std::function<Ptr<Node>(const nlohmann::json& element)>;
    void addKind(std::string kind, MakeNode makeNode);

private:
    struct Line
    {
        std::vector<Node*> nodes;
        float width = 0;
        float height = 0;
    };
    void addText(std::string_view text, const TextStyle& style);
    void addNode(const Ptr<Node>& node);
    /// Whether something so wide has no room left in the line.
    bool isTooWide(float wide) const;
    void flush(const TextStyle& style);
    /// Ends the line and begins the next. 0: an empty line is as high as one of text.
    void endLine(float heightIfEmpty = 0);
    void arrange();
    TextStyle styleOf(const nlohmann::json& element) const;

    float width_;
    TextStyle style_;
    std::string text_;
    std::map<std::string, MakeNode> kinds_;
    std::vector<Line> lines_;
    std::string run_; // letters of one style that have no label yet
    float runWidth_ = 0;
};

/// "ffffff", "#ffffff", eight digits with opacity, or [r, g, b(, a)].
std::optional<Color> readColor(const nlohmann::json& value);

}
