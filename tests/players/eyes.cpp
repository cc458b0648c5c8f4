/*
 * Reads the screen from the tree of nodes. collect() gathers the texts and picture paths below a
 * node, and look(), hearToast() and seenPower() each derive their answer from them. For
 * findSpots(), find() walks the same tree, asks freePlace() where a touch would really reach a
 * node, and uses collect() again to name it and describe its looks.
 */
#include "eyes.h"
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

// collect() puts a space after each path, so the space in LOCK makes it match a whole name and not
// the start of a longer one.
constexpr std::string_view LOCK = "ui/func_lock ", DIGITS = "0123456789";

// A run of digits gives one sign: "Lv12 3/40" becomes "Lv# #/#", so a name stays the same while
// its numbers change.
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

/// What runs down by itself is no change: the numbers of a label with a time in it.
static std::string withoutTimes(const std::string& text)
{
    auto colon = text.find(':');
    // "12:30" is a time, "Level: 5" isn't, as a space follows the colon. Without a colon, or with
    // an empty text, the comparison fails and substr() isn't reached.
    bool isTime = has(text, "秒") || (colon < text.size() - 1 && has(DIGITS, text.substr(colon + 1, 1)));
    return isTime ? withoutNumbers(text) : text;
}

/// Comes and goes by itself.
static bool isGlitter(std::string_view picture)
{
    return picture.starts_with("ui/fx_") || picture == "ui/white";
}

/// With what can be tapped by itself, or without.
enum class Parts { All, Own };

// Appends to both strings. With Parts::Own, buttons below the node are left out with all they
// contain, but the node itself is read even if it is a button.
static void collect(const vz::Node& node, std::string& texts, std::string& pictures, Parts parts = Parts::All)
{
    // Also skips everything below it.
    if (!node.visible || dynamic_cast<const Marquee*>(&node)) // news of others
        return;
    if (auto label = dynamic_cast<const vz::Label*>(&node))
        texts += withoutTimes(label->text()) + " ";
    else if (auto picture = dynamic_cast<const vz::Sprite*>(&node); picture && !isGlitter(picture->path()))
        pictures += picture->path() + " ";
    for (auto& child : node.children())
        if (parts == Parts::All || !dynamic_cast<const vz::Button*>(child.get()))
            collect(*child, texts, pictures, parts);
}

/// What a finger meets there, the uppermost first.
static std::vector<vz::Ptr<vz::Node>> thingsAt(vz::Vec2 at)
{
    auto& stage = vz::Stage::get();
    std::vector<vz::Ptr<vz::Node>> hit;
    if (at.x > 0 && at.y > 0 && at.x < stage.size.w && at.y < stage.size.h)
        stage.root->collect(at, hit);
    return hit;
}

static bool isOnTop(const vz::Node& node, vz::Vec2 at)
{
    auto hit = thingsAt(at);
    // Things above that don't swallow touches are passed over; the first that does ends the
    // search.
    auto first = std::ranges::find_if(hit, [&](auto& each) { return each.get() == &node || each->swallows; });
    return first != hit.end() && first->get() == &node;
}

/// What it hangs on takes each touch before it.
static bool isBuried(const vz::Node& node)
{
    auto hit = thingsAt(node.onScreen(node.center()));
    // Outside the screen, or where a touch misses it, a button isn't buried. Nor is it under a
    // pop-up, which isn't one of its parents.
    if (hit.empty() || std::ranges::none_of(hit, [&](auto& each) { return each.get() == &node; }))
        return false;
    for (auto above = node.parent(); above; above = above->parent())
        if (above == hit[0].get())
            return true;
    return false;
}

/// In its middle, or wherever it isn't covered; what is as large as the screen at its edge, beside what it shows.
static std::optional<vz::Vec2> freePlace(const vz::Node& node, bool isGround)
{
    std::vector<vz::Vec2> parts{{.1f, .1f}, {.9f, .9f}, {.1f, .9f}, {.9f, .1f}};
    // The order is the preference: the middle comes first for ordinary things and last for a
    // ground, where it would probably hit what is shown. If all five places are covered, there is
    // none.
    parts.insert(isGround ? parts.end() : parts.begin(), {.5f, .5f});
    for (auto part : parts)
        if (auto at = node.onScreen({node.size.w * part.x, node.size.h * part.y}); isOnTop(node, at))
            return at;
    return {};
}

/// A finger shows what comes next in a list.
static void findList(vz::ScrollView& list, std::vector<Spot>& spots)
{
    constexpr float NEARLY_ALL = .7f, END = 95;
    auto& content = *list.content();
    // One unit of tolerance, so that content which just fits isn't scrolled.
    bool isSideways = content.size.w > list.size.w + 1, isTall = content.size.h > list.size.h + 1;
    if ((!isSideways && !isTall) || list.percent() > END)
        return;
    auto middle = list.onScreen(list.center());
    std::vector<vz::Ptr<vz::Node>> hit;
    vz::Stage::get().root->collect(middle, hit);
    const vz::Node* top = hit.empty() ? nullptr : hit[0].get();
    // The list can be dragged if the uppermost thing in its middle is the list itself or lies in
    // it; a pop-up above leads up to the root instead.
    while (top && top != &list)
        top = top->parent();
    // A list 400 wide is dragged by -280. If it is larger both ways, it goes sideways.
    vz::Vec2 drag = isSideways ? vz::Vec2{-list.size.w * NEARLY_ALL, 0} : vz::Vec2{0, list.size.h * NEARLY_ALL};
    if (top)
        spots.push_back({.at = middle, .name = MORE, .drag = drag});
}

std::set<std::string>& buriedThings()
{
    static std::set<std::string> things;
    return things;
}

static void find(vz::Node& node, std::vector<Spot>& spots)
{
    if (!node.visible)
        return;
    auto button = dynamic_cast<vz::Button*>(&node);
    if (auto list = dynamic_cast<vz::ScrollView*>(&node)) {
        findList(*list, spots);
    } else if (node.touchable && (!button || button->isEnabled())) {
        auto& screen = vz::Stage::get().size;
        // Both sides must exceed 80% of the screen, so a wide bar is no ground.
        bool isGround = node.size.w > screen.w * .8f && node.size.h > screen.h * .8f;
        if (auto at = freePlace(node, isGround); at && (node.swallows || !isGround)) {
            Spot spot{
                .at = *at, .isLit = button && !button->gray, .isGray = button && button->gray, .isGround = isGround};
            collect(node, spot.name, spot.looks, Parts::Own);
            // Before pictures of the parent are added below, whose dot may belong to a neighbour.
            spot.hasDot = !isGround && has(spot.looks, "ui/dot ");
            // A button without words is named after its first picture; without one the name stays
            // empty and the parent's words are used next.
            if (spot.name.find_first_not_of(" \n") == std::string::npos)
                spot.name = spot.looks.substr(0, spot.looks.find(' '));
            if (std::string around; spot.name.empty()) { // what it lies on says what it is for
                collect(*node.parent(), spot.name, around);
                spot.looks += has(around, LOCK) ? LOCK : "";
            }
            spot.name = isGround ? "beside it" : withoutNumbers(spot.name);
            // Once filled in, the field gets a name of its own, which tells it from an empty one.
            if (dynamic_cast<vz::TextField*>(&node) && has(spot.name, WORDS))
                spot.name = "written";
            // The box is a picture beside the label, so the parent's pictures show whether it is
            // ticked.
            if (std::string words; dynamic_cast<vz::Label*>(&node)) // of a tick box that may be set
                collect(*node.parent(), words, spot.looks, Parts::Own);
            if (auto item = dynamic_cast<Item*>(&node); item && !item->isEnough())
                spot.looks += SHORT;
            // A name that starts with a number may be just a price, so the mark is looked for in
            // the row around it. This needs the numbers replaced already.
            if (std::string words, around; button && spot.name.starts_with('#')) {
                collect(*node.parent(), words, around, Parts::Own);
                spot.looks += has(around, "ui/row_list_mine ") ? MARKED : "";
            }
            spots.push_back(std::move(spot));
        } else if (button && isBuried(node)) {
            std::string name, pictures;
            // The parent is read too, as the button alone may have no words. Without numbers, the
            // same button in the same view is kept once.
            collect(*node.parent(), name, pictures);
            buriedThings().insert(fmt::format("{}/{}", app.scene->getTopViewName(), withoutNumbers(name + pictures)));
        }
    }
    // Also below disabled, covered or untouchable nodes, as their children may still be tapped.
    for (auto& child : node.children())
        find(*child, spots);
}

std::vector<Spot> findSpots()
{
    std::vector<Spot> spots;
    find(*vz::Stage::get().root, spots);
    return spots;
}

std::string look()
{
    std::string texts, pictures;
    auto toasts = app.scene->getLayerTop();
    // Toasts are hidden while the tree is read, then get back the visibility they had. The name of
    // the view at the end tells apart two that look the same.
    bool wasVisible = std::exchange(toasts->visible, false);
    collect(*vz::Stage::get().root, texts, pictures);
    toasts->visible = wasVisible;
    return texts + pictures + app.scene->getTopViewName();
}

std::string hearToast()
{
    std::string words, pictures;
    collect(*app.scene->getLayerTop(), words, pictures);
    // Messages that differ in their amounts alone become equal.
    return words.find_first_not_of(" \n") == std::string::npos ? "" : withoutNumbers(words);
}

int64_t seenPower()
{
    std::string texts, pictures;
    collect(*vz::Stage::get().root, texts, pictures);
    // Spaces after each label let the word and the number stand in two successive labels. The
    // first match in the tree counts.
    static const std::regex POWER(R"(戰力\s+(\d+))");
    std::smatch found;
    return std::regex_search(texts, found, POWER) ? std::stoll(found[1]) : 0;
}

}
