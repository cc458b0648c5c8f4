/*
 * Walks the stage's node tree and turns each node that a tap can really reach into a Control with
 * a position, a name and pictures. find() recurses from the root, hit-tests each candidate and
 * lets collect() gather the texts and pictures that describe it; look(), readToast() and
 * shownPower() run the same collect() over the whole tree or the toast layer. Digits and
 * countdowns are masked in names, so a control keeps its name while its amounts change. Only the
 * set behind coveredButtons() outlives a call.
 */
#include "controls.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/views/common/Item.h"
#include "app/views/common/Marquee.h"
#include "vz/Button.h"
#include "vz/Label.h"
#include "vz/ScrollView.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/TextField.h"
#include <regex>
#include <utility>

namespace players {

// The trailing space is the separator that collect() puts after each path, so a longer path with
// the same beginning doesn't match.
constexpr std::string_view LOCK = "ui/func_lock ", DIGITS = "0123456789";

// Each run of digits becomes a single '#': "Lv 9/100" and "Lv 10/100" both give "Lv #/#".
std::string withoutNumbers(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); i++)
        if (!has(DIGITS, text.substr(i, 1)))
            plain += text[i];
        else if (i == 0 || !has(DIGITS, text.substr(i - 1, 1)))
            plain += '#';
    return plain;
}

/// Removes the numbers of countdowns and clocks.
static std::string withoutTimes(const std::string& text)
{
    auto colon = text.find(':');
    // A colon counts only with a digit right after it: "12:30" becomes "#:#", but "Lv: 5" stays.
    // Without a colon, `npos` fails the comparison, even for an empty text.
    bool isTime = has(text, "秒") || (colon < text.size() - 1 && has(DIGITS, text.substr(colon + 1, 1)));
    return isTime ? withoutNumbers(text) : text;
}

/// Effects come and go by themselves, and some buttons are wider than their picture.
static bool isEffectOrEmpty(std::string_view picture)
{
    return picture.starts_with("ui/fx_") || picture == "ui/white" || picture.empty();
}

/// Whether the texts and pictures of buttons inside are included.
enum class Include { All, WithoutButtons };

// Appends to both strings, each entry followed by a space. An invisible node hides its whole
// subtree. WithoutButtons skips buttons below the starting node, not the starting node itself.
static void collect(const vz::Node& node, std::string& texts, std::string& pictures, Include include = Include::All)
{
    if (!node.visible || dynamic_cast<const Marquee*>(&node)) // shows news of other players
        return;
    if (auto label = dynamic_cast<const vz::Label*>(&node))
        texts += label->text().empty() ? "" : withoutTimes(label->text()) + " ";
    else if (auto picture = dynamic_cast<const vz::Sprite*>(&node); picture && !isEffectOrEmpty(picture->path()))
        pictures += picture->path() + " ";
    for (auto& child : node.children())
        if (include == Include::All || !dynamic_cast<const vz::Button*>(child.get()))
            collect(*child, texts, pictures, include);
}

/// The nodes that a tap at this position hits, the topmost first.
static std::vector<vz::Ptr<vz::Node>> nodesAt(vz::Vec2 at)
{
    auto& stage = vz::Stage::get();
    std::vector<vz::Ptr<vz::Node>> nodes;
    if (at.x > 0 && at.y > 0 && at.x < stage.size.w && at.y < stage.size.h)
        stage.root->collectTouchable(at, nodes);
    return nodes;
}

// Nodes above that don't swallow touches let the tap through, so only a swallowing one in front
// makes the node unreachable.
static bool isReachable(const vz::Node& node, vz::Vec2 at)
{
    auto nodes = nodesAt(at);
    auto first = std::ranges::find_if(nodes, [&](auto& each) { return each.get() == &node || each->swallows; });
    return first != nodes.end() && first->get() == &node;
}

/// Whether one of its own parents takes the touch first.
static bool isCovered(const vz::Node& node)
{
    auto nodes = nodesAt(node.onScreen(node.center()));
    if (nodes.empty() || std::ranges::none_of(nodes, [&](auto& each) { return each.get() == &node; }))
        return false;
    for (auto above = node.parent(); above; above = above->parent())
        if (above == nodes[0].get())
            return true;
    return false;
}

/// A position where a tap reaches the node: the middle, or a corner. For backgrounds the corners come first, because
/// the middle is usually covered.
static std::optional<vz::Vec2> findFreePosition(const vz::Node& node, bool isBackground)
{
    std::vector<vz::Vec2> corners{{.1f, .1f}, {.9f, .9f}, {.1f, .9f}, {.9f, .1f}};
    // A node of 200 x 100 is tried at (100, 50), then (20, 10), (180, 90) and so on; for a
    // background, (100, 50) comes last.
    corners.insert(isBackground ? corners.end() : corners.begin(), {.5f, .5f});
    for (auto part : corners)
        if (auto at = node.onScreen({node.size.w * part.x, node.size.h * part.y}); isReachable(node, at))
            return at;
    return {};
}

/// Adds a control that scrolls the list.
static void addScrolling(vz::ScrollView& list, std::vector<Control>& controls)
{
    constexpr float PART = .7f, END = 95; // of the list's size, and percent
    auto& content = *list.content();
    bool isSideways = content.size.w > list.size.w + 1, isTall = content.size.h > list.size.h + 1;
    // Near its end the list yields no control, so scrolling it comes to a stop.
    if ((!isSideways && !isTall) || list.percent() > END)
        return;
    auto middle = list.onScreen(list.center());
    std::vector<vz::Ptr<vz::Node>> nodes;
    vz::Stage::get().root->collectTouchable(middle, nodes);
    // Climbs from the topmost node to the list. If something outside the list lies over it, the
    // climb ends at null and no control is added.
    const vz::Node* top = nodes.empty() ? nullptr : nodes[0].get();
    while (top && top != &list)
        top = top->parent();
    vz::Vec2 drag = isSideways ? vz::Vec2{-list.size.w * PART, 0} : vz::Vec2{0, list.size.h * PART};
    if (top)
        controls.push_back({.at = middle, .name = MORE, .drag = drag});
}

std::set<std::string>& coveredButtons()
{
    static std::set<std::string> buttons;
    return buttons;
}

// Parents are added before their children, and children are searched even if their parent yields
// no control.
static void find(vz::Node& node, std::vector<Control>& controls)
{
    if (!node.visible)
        return;
    auto button = dynamic_cast<vz::Button*>(&node);
    if (auto list = dynamic_cast<vz::ScrollView*>(&node)) {
        addScrolling(*list, controls);
    } else if (node.touchable && (!button || button->isEnabled())) {
        auto& screen = vz::Stage::get().size;
        bool isBackground = node.size.w > screen.w * .8f && node.size.h > screen.h * .8f;
        // A background that lets touches through is only a container, so it isn't listed.
        if (auto at = findFreePosition(node, isBackground); at && (node.swallows || !isBackground)) {
            // Both flags stay false for anything that isn't a button.
            Control control{.at = *at,
                            .isEnabled = button && !button->gray,
                            .isDisabled = button && button->gray,
                            .isBackground = isBackground};
            // Buttons inside become controls of their own, so their texts mustn't enter this name.
            collect(node, control.name, control.pictures, Include::WithoutButtons);
            control.hasRedDot = !isBackground && has(control.pictures, "ui/dot ");
            if (control.name.find_first_not_of(" \n") == std::string::npos)
                control.name = control.pictures.substr(0, control.pictures.find(' '));
            // A control without text or picture is named after what is around it.
            if (std::string around; control.name.empty()) {
                // The pictures around belong to neighbours, so they are kept apart and only a lock
                // is taken over.
                collect(*node.parent(), control.name, around);
                control.pictures += has(around, LOCK) ? LOCK : "";
            }
            // Must come after the fallbacks above, because picture paths and surrounding texts can
            // contain numbers too.
            control.name = isBackground ? "background" : withoutNumbers(control.name);
            if (dynamic_cast<vz::TextField*>(&node) && has(control.name, TYPED_TEXT))
                control.name = "text field";
            if (std::string words; dynamic_cast<vz::Label*>(&node)) // includes the tick box beside the label
                collect(*node.parent(), words, control.pictures, Include::WithoutButtons);
            if (auto item = dynamic_cast<Item*>(&node); item && !item->isEnough())
                control.pictures += TOO_FEW;
            // A name starting with '#' began with a number, such as a button "3". Its highlight is
            // a picture beside it, hence the search in the parent.
            if (std::string words, around; button && control.name.starts_with('#')) {
                collect(*node.parent(), words, around, Include::WithoutButtons);
                control.pictures += has(around, "ui/row_list_mine ") ? HIGHLIGHTED : "";
            }
            controls.push_back(std::move(control));
        } else if (button && isCovered(node)) {
            std::string name, pictures;
            collect(*node.parent(), name, pictures);
            // Masked numbers let the set merge repeated sightings of the same button in the same
            // view.
            coveredButtons().insert(fmt::format("{}/{}", app.scene->getTopViewName(), withoutNumbers(name + pictures)));
        }
    }
    for (auto& child : node.children())
        find(*child, controls);
}

std::vector<Control> findControls()
{
    std::vector<Control> controls;
    find(*vz::Stage::get().root, controls);
    return controls;
}

std::string look()
{
    std::string texts, pictures;
    auto toasts = app.scene->getLayerTop();
    // Toasts are hidden while collecting, so that a passing message doesn't count as a change of
    // the screen; their visibility is then restored. Amounts stay unmasked, so a changed number
    // does change the result.
    bool wasVisible = std::exchange(toasts->visible, false);
    collect(*vz::Stage::get().root, texts, pictures);
    toasts->visible = wasVisible;
    return texts + pictures + app.scene->getTopViewName();
}

// Empty if the layer is hidden or holds only blanks. Messages that differ only in their numbers
// give the same text.
std::string readToast()
{
    std::string words, pictures;
    collect(*app.scene->getLayerTop(), words, pictures);
    return words.find_first_not_of(" \n") == std::string::npos ? "" : withoutNumbers(words);
}

// The caption and its number may be separate labels, because collect() joins them with the space
// that the pattern expects. The first match in tree order counts; without one the result is 0.
int64_t shownPower()
{
    std::string texts, pictures;
    collect(*vz::Stage::get().root, texts, pictures);
    static const std::regex POWER(R"(戰力\s+(\d+))");
    std::smatch found;
    return std::regex_search(texts, found, POWER) ? std::stoll(found[1]) : 0;
}

}
