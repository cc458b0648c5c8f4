#include "app/views/cg/BattleStoryEditPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/cg/StoryScript.h"
#include "app/views/cg/StoryStepPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include <cmath>

namespace cg {

using vz::Json;
using vz::Size;
using vz::Vec2;

namespace {

constexpr float LEFT = 50; // of the rows, with as much space on their right
constexpr float HEAD = 90, ROW = 50, GAP = 3;
constexpr float LINE = 120, PIXELS_PER_SECOND = 10; // start of a row's time line, and the width of a second
constexpr int ABOVE = 9;
constexpr const char* TRIAL = "test";

constexpr int64_t TEXT_COPY = 500000720;

float rowWidth()
{
    return vz::Stage::get().size.w - 2 * LEFT;
}

float timeLineWidth()
{
    constexpr float EDIT_BUTTON = 100; // and the space around it
    return rowWidth() - LINE - EDIT_BUTTON;
}

double delayOf(const StoryStep& step)
{
    return vz::numberIn(step, "delay");
}

/// The delay for a point of the time line: the full hundredths of a second to its left.
double delayAt(float x)
{
    constexpr double ROUNDING_ERROR = 1e-4; // could otherwise take a hundredth off
    double hundredths = (static_cast<double>(x) - LINE) / PIXELS_PER_SECOND * 100;
    return std::floor(hundredths + ROUNDING_ERROR) / 100;
}

void ask(int64_t question, std::function<void()> yes)
{
    ConfirmDialogData data{
        .titleTxt = text(WORD_REMINDER), .alertTxt = text(question), .cancelTxt = text(WORD_CALL_OFF)};
    data.okFun = std::move(yes);
    vz::make<BaseConfirmDialog>(std::move(data))->open();
}

}

std::string shortened(const std::string& whole, size_t room)
{
    return vz::countLetters(whole) > room ? std::string(vz::cutLetters(whole, 0, room)) + "…" : whole;
}

/// Adds a dark layer over the whole screen, which a tap removes.
static vz::Node* addMenuLayer(vz::Node& on)
{
    auto layer = on.add<vz::ColorRect>({.anchor = {0, 0}, .z = 99}, vz::Stage::get().size, vz::Color(0x0c0a28, 150));
    layer->touchable = true;
    layer->onTouch = [layer](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended)
            layer->remove();
        return true;
    };
    return layer;
}

void openButtonMenu(vz::Node& on, const std::vector<std::string>& titles, int columns, Vec2 at,
                    std::function<void(size_t)> chosen)
{
    auto& screen = vz::Stage::get().size;
    auto layer = addMenuLayer(on);
    int rows = (static_cast<int>(titles.size()) + columns - 1) / columns;
    const Size cell{210, std::min(52.f, screen.h / static_cast<float>(rows))};
    Size all{cell.w * static_cast<float>(columns), cell.h * static_cast<float>(rows)};
    auto moveInside = [](float middle, float length, float room) {
        float lowest = length / 2, highest = room - length / 2;
        // In a grid that just fills the room, a rounding error could make the highest one lower.
        return std::clamp(middle, lowest, std::max(lowest, highest));
    };
    at = {moveInside(at.x, all.w, screen.w), moveInside(at.y, all.h, screen.h)};
    for (size_t i = 0; i < titles.size(); i++) {
        int column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
        Vec2 place = at + Vec2{-all.w / 2 + cell.w * (static_cast<float>(column) + .5f),
                               all.h / 2 - cell.h * (static_cast<float>(row) + .5f)};
        kit::button(
            *layer, {.at = place}, titles[i], kit::ButtonKind::Small,
            [layer, chosen, i] {
                layer->remove();
                chosen(i);
            },
            cell.w - 10);
    }
}

BattleStoryEditPanel::BattleStoryEditPanel(Options options) : Node(vz::Stage::get().size), options_(std::move(options))
{
    touchable = true;
    if (options_.story.empty())
        options_.story = TRIAL;
}

void BattleStoryEditPanel::build()
{
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x1a1c44));
    addButtons();
    kit::label(*this, {.at = {690, size.h - 28}, .anchor = {0, .5f}}, "Story_" + options_.story, style::LABEL);
    kit::label(*this, {.at = {690, size.h - 50}, .anchor = {0, .5f}}, options_.key, style::LABEL.sized(16));
    addTimeScale();
    list_ = add<vz::ScrollView>({.at = {LEFT, 0}, .anchor = {0, 0}}, Size{rowWidth(), size.h - HEAD - 5});
    load();
}

void BattleStoryEditPanel::addButtons()
{
    constexpr int64_t TEXT_CLEAR = 500000205, TEXT_RESET = 500000556, TEXT_SAVE = 1221, TEXT_PLAY = 500000997;
    float x = 76;
    auto addNext = [this, &x](int64_t title, std::function<void()> run, kit::ButtonKind kind = kit::ButtonKind::Small) {
        kit::button(*this, {.at = {x, size.h - 33}}, text(title), kind, std::move(run), 118);
        x += 132;
    };
    addNext(WORD_ADD, [this] {
        insert(steps_.size(), {{"type", "empty"}, {"delay", steps_.empty() ? 0 : delayOf(steps_.back())}});
    });
    addNext(TEXT_CLEAR, [this] { clear(); });
    addNext(TEXT_RESET, [this] { reset(); });
    addNext(TEXT_SAVE, [this] { save(); });
    addNext(
        TEXT_PLAY, [this] { play(); }, kit::ButtonKind::SmallYellow);
    add<vz::Button>({.at = {size.w - 33, size.h - 33}}, vz::Button::Options{.picture = "ui/close"})->onClick = [this] {
        close();
    };
}

void BattleStoryEditPanel::addTimeScale()
{
    for (float x = 0; x <= timeLineWidth(); x += 10 * PIXELS_PER_SECOND)
        kit::label(*this, {.at = {LEFT + LINE + x, size.h - 80}}, fmt::format("{:.0f}", x / PIXELS_PER_SECOND),
                   style::LABEL.sized(15));
}

/// The steps that the story's file has for the edited part, such as "fight_1_s".
StorySteps BattleStoryEditPanel::stored() const
{
    auto parts = storyParts(options_.story);
    auto& list = vz::partOf(parts, options_.key);
    return {list.begin(), list.end()};
}

/// Adds one row in each frame, so that a long story doesn't block.
void BattleStoryEditPanel::load()
{
    constexpr int64_t TEXT_UNKNOWN = 500000619;
    steps_.clear();
    coming_ = options_.story == TRIAL ? StorySteps() : stored(); // each trial begins without steps
    std::ranges::stable_sort(coming_, {}, delayOf);
    refresh();
    everyFrame([this](float) {
        if (coming_.empty())
            return everyFrame({}); // ends these calls
        steps_.push_back(coming_.front());
        coming_.erase(coming_.begin());
        if (auto type = vz::textIn(steps_.back(), "type"); !stepCommand(type))
            toast(vz::format(text(TEXT_UNKNOWN), type));
        addRow(steps_.size() - 1);
    });
}

/// Adds all remaining rows at once.
void BattleStoryEditPanel::finishLoading()
{
    steps_.insert(steps_.end(), coming_.begin(), coming_.end());
    coming_.clear();
    refresh();
}

void BattleStoryEditPanel::insert(size_t at, StoryStep step)
{
    steps_.insert(steps_.begin() + static_cast<long>(at), std::move(step));
    refresh();
}

/// Builds all rows anew. There is already room for those that are still to be loaded.
void BattleStoryEditPanel::refresh()
{
    list_->content()->removeChildren();
    auto count = static_cast<float>(steps_.size() + coming_.size());
    list_->setContentSize({rowWidth(), std::max(list_->size.h, (ROW + GAP) * count - GAP)});
    for (size_t i = 0; i < steps_.size(); i++)
        addRow(i);
}

/// Adds the row of a step. The first one is at the top.
void BattleStoryEditPanel::addRow(size_t index)
{
    auto& content = *list_->content();
    float top = content.size.h - (ROW + GAP) * static_cast<float>(index);
    auto row = content.add<Node>({.at = {0, top - ROW}, .anchor = {0, 0}}, Size{rowWidth(), ROW});
    fillRow(*row, index);
}

/// A row shows a step: its command, its fields as text, its delay on a time line, and the button for its menu.
void BattleStoryEditPanel::fillRow(Node& row, size_t index)
{
    // In the order of `CommandKind`.
    constexpr vz::Color COLORS[] = {vz::Color(0x3f9a5c), vz::Color(0x3f86dc), vz::Color(0x9a56dd), vz::Color(0x6a7096)};
    auto& step = steps_[index];
    auto type = vz::textIn(step, "type");
    auto command = stepCommand(type);
    row.add<vz::ColorRect>({.anchor = {0, 0}}, row.size, vz::Color(0x2c3674));
    row.add<vz::ColorRect>({.anchor = {0, 0}}, Size{LINE - 9, ROW},
                           COLORS[static_cast<int>(command ? command->kind : CommandKind::Other)]);
    kit::label(row, {.at = {(LINE - 9) / 2, ROW / 2}}, command ? text(command->title) : fmt::format("???【{}】", type),
               style::LABEL.sized(19))
        ->shrinkTo(LINE - 20, 10);
    auto about = kit::label(row, {.at = {LINE + 6, ROW - 14}, .anchor = {0, .5f}}, shortened(summary(step)),
                            style::LABEL.sized(16));
    addTimeLine(row, index, *about);
    kit::button(
        row, {.at = {row.size.w - 48, ROW / 2}}, text(WORD_EDIT), kit::ButtonKind::Small,
        [this, index, place = &row] {
            openMenu(index, place->onScreen({rowWidth() - 200, 0}));
        },
        80);
}

/// A red point marks the step's delay on the line. Dragging it also updates the fields in `about`.
void BattleStoryEditPanel::addTimeLine(Node& row, size_t index, vz::Label& about)
{
    auto& step = steps_[index];
    row.add<vz::ColorRect>({.at = {LINE, 12}, .anchor = {0, 0}}, Size{timeLineWidth(), 3}, vz::Color(0x8f9ad8));
    auto delay = kit::label(row, {.anchor = {0, .5f}, .z = 1}, "", style::LABEL.sized(16).colored(vz::Color(0xffe27a)));
    auto point = row.add<vz::Sprite>({.z = 2}, "image/common/other/redPot.png");
    point->size = {26, 26};
    point->touchable = true;
    point->position = {LINE + PIXELS_PER_SECOND * static_cast<float>(delayOf(step)), 13};
    delay->setText(fmt::format("{:.2f}", delayOf(step)));
    delay->position = point->position + Vec2{18, 0};
    point->onTouch = [this, index, point, delay, about = &about](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Moved)
            drag(index, *point, *delay, *about, touch.at);
        return true;
    };
}

/// Moves the point along its line to the finger, and changes the step's delay to what it stands for there.
void BattleStoryEditPanel::drag(size_t index, Node& point, vz::Label& delay, vz::Label& about, Vec2 to)
{
    auto& row = *point.parent();
    point.position.x = std::clamp(row.fromScreen(to).x, LINE, LINE + timeLineWidth());
    auto& step = steps_[index];
    step["delay"] = delayAt(point.position.x);
    delay.setText(fmt::format("{:.2f}", delayOf(step)));
    delay.position = point.position + Vec2{18, 0};
    about.setText(shortened(summary(step)));
}

void BattleStoryEditPanel::openMenu(size_t at, Vec2 place)
{
    openButtonMenu(*this, {text(WORD_EDIT), text(TEXT_COPY), text(WORD_DELETE)}, 1, place, [this, at](size_t chosen) {
        enum { Edit, Copy, Delete };
        if (chosen == Edit)
            return openStep(at);
        if (chosen == Copy)
            return insert(at + 1, steps_[at]);
        steps_.erase(steps_.begin() + static_cast<long>(at));
        refresh();
    });
}

void BattleStoryEditPanel::openStep(size_t at)
{
    add<StoryStepPanel>({.anchor = {0, 0}, .z = ABOVE}, steps_[at], [this, at](const StoryStep& step) {
        steps_[at] = step;
        refresh();
    });
}

/// Plays the edited steps on a layer over the editor. A tap ends them and removes the layer.
void BattleStoryEditPanel::play()
{
    finishLoading();
    auto layer = add<vz::ColorRect>({.anchor = {0, 0}, .z = ABOVE}, size, vz::Color(0x1a1c44));
    layer->touchable = true;
    constexpr vz::Node* NO_SCREEN = nullptr; // the editor shows no fight or town whose people could play the parts
    auto keepLayer = [] {};                  // at the end of the story
    auto script = std::make_shared<StoryScript>(steps_, createHost(steps_, *layer, NO_SCREEN), keepLayer);
    layer->onTouch = [layer, script](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended) {
            script->onPassStory();
            layer->remove();
        }
        return true;
    };
    script->exe();
}

/// Writes the edited part into the story's file, whose other parts stay as they are.
void BattleStoryEditPanel::save()
{
    constexpr int64_t TEXT_SAVED = 500000672, TEXT_FAILED = 500000211;
    finishLoading();
    auto parts = storyParts(options_.story);
    if (!parts.is_object()) // a new story
        parts = Json::object();
    parts[options_.key] = steps_;
    auto file = saveStory(options_.story, parts);
    if (!file) {
        ConfirmDialogData data{.titleTxt = text(WORD_REMINDER), .alertTxt = text(TEXT_FAILED)};
        vz::make<AlertDialog>(std::move(data))->open();
        return;
    }
    toast(text(TEXT_SAVED) + *file);
    if (options_.saved)
        options_.saved(options_.story);
}

void BattleStoryEditPanel::clear()
{
    constexpr int64_t TEXT_ASK = 500000038;
    ask(TEXT_ASK, [this, owner = ownerRef()] {
        if (owner.expired())
            return;
        coming_.clear();
        steps_.clear();
        refresh();
    });
}

void BattleStoryEditPanel::reset()
{
    constexpr int64_t TEXT_ASK = 500000753;
    ask(TEXT_ASK, [this, owner = ownerRef()] {
        if (!owner.expired())
            load();
    });
}

void BattleStoryEditPanel::close()
{
    constexpr int64_t TEXT_DROP_CHANGES = 500000879;
    finishLoading();
    // Compared as the file would have them: it leaves out fields that are false or empty.
    bool isSaved = writeStoryValue(stored()) == writeStoryValue(steps_);
    if (isSaved)
        return closeNow();
    ask(TEXT_DROP_CHANGES, [this, owner = ownerRef()] {
        if (!owner.expired())
            closeNow();
    });
}

void BattleStoryEditPanel::closeNow()
{
    auto closed = options_.closed;
    remove();
    if (closed)
        closed();
}

}
