#include "app/views/cg/StoryStepPanel.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/words.h"
#include "app/views/cg/BattleStoryEditPanel.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace cg {

using vz::Json;
using vz::Size;
using vz::Vec2;

namespace {

constexpr Size WINDOW{800, 600}, VIEW{740, 480};
constexpr float ROW = 66, TITLE = 150;
constexpr int ABOVE = 9;
constexpr int MENU_COLUMNS = 2;

}

StoryStepPanel::StoryStepPanel(StoryStep step, std::function<void(StoryStep)> closed, const StepCommand* entry)
    : Node(vz::Stage::get().size), step_(std::move(step)), closed_(std::move(closed)), entry_(entry)
{
    touchable = true;
}

/// Describes the fields to show. The panel edits either a whole step or, with `entry_`, only one talk of a step's list.
/// A step with an unknown command is shown as "empty".
const StepCommand& StoryStepPanel::command() const
{
    if (entry_)
        return *entry_;
    auto& empty = stepCommands().front();
    auto known = stepCommand(vz::textIn(step_, "type"));
    return known ? *known : empty;
}

void StoryStepPanel::build()
{
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 190));
    bg_ = kit::panel(*this, {.at = center()}, WINDOW);
    type_ = bg_->add<vz::Button>(
        {.at = {WINDOW.w / 2 - 20, WINDOW.h - 54}},
        vz::Button::Options{
            .picture = "ui/row_list_blue", .size = {690, 56}, .title = " ", .style = style::LABEL.sized(21)});
    type_->onClick = [this] {
        if (entry_)
            leaveWith(nullptr); // an entry has no type; here the button deletes it
        else
            chooseType();
    };
    bg_->add<vz::Button>({.at = {WINDOW.w - 22, WINDOW.h - 22}, .z = 2}, vz::Button::Options{.picture = "ui/close"})
        ->onClick = [this] { close(); };
    onBackKey(*this, [this] { close(); });
    list_ = bg_->add<vz::ScrollView>({.at = {(WINDOW.w - VIEW.w) / 2, 26}, .anchor = {0, 0}}, VIEW);
    showFields();
}

void StoryStepPanel::chooseType()
{
    std::vector<std::string> titles;
    for (auto& command : stepCommands())
        titles.push_back(text(command.title));
    openButtonMenu(*this, titles, MENU_COLUMNS, center(), [this](size_t chosen) {
        std::string type = stepCommands()[chosen].type;
        if (type != vz::textIn(step_, "type")) {
            StoryStep changed{{"type", type}};
            if (step_.contains("delay"))
                changed["delay"] = step_["delay"];
            step_ = changed;
        }
        showFields();
    });
}

void StoryStepPanel::showFields()
{
    constexpr int64_t TEXT_TYPE = 500000969;
    auto& command = this->command();
    type_->setTitle(entry_ ? text(WORD_DELETE)
                           : fmt::format("{}：{} ({})", text(TEXT_TYPE), text(command.title), command.type));
    list_->content()->removeChildren();
    inputs_.clear();
    auto fields = command.fields;
    if (!entry_)
        fields.insert(fields.begin(), delayField());
    float height = std::max(VIEW.h, ROW * static_cast<float>(fields.size()));
    list_->setContentSize({VIEW.w, height});
    for (size_t i = 0; i < fields.size(); i++) {
        auto row = list_->content()->add<Node>({.at = {0, height - ROW * static_cast<float>(i + 1)}, .anchor = {0, 0}},
                                               Size{VIEW.w, ROW});
        addField(fields[i], *row);
    }
    list_->scrollTo(0);
}

/// Adds a field with its title. A field that the step lacks gets its default.
void StoryStepPanel::addField(const StepField& field, Node& row)
{
    if (!step_.contains(field.key))
        if (auto usual = field.fallback(); !usual.is_null())
            step_[field.key] = usual;
    kit::label(row, {.at = {TITLE - 12, ROW / 2}, .anchor = {1, .5f}}, text(field.title) + "：", style::LABEL.sized(19))
        ->shrinkTo(TITLE - 14, 12);
    switch (field.kind) {
    case EditorKind::Radio:
    case EditorKind::Check:
        return addChoices(field, row);
    case EditorKind::List:
        return addList(field, row);
    case EditorKind::Input:
    case EditorKind::Browse:
        return addInput(field, row);
    }
}

void StoryStepPanel::addInput(const StepField& field, Node& row)
{
    constexpr int64_t TEXT_BROWSE = 500000429;
    bool browses = field.kind == EditorKind::Browse;
    Size room{browses ? 450.f : 572.f, 50};
    kit::field(row, {.at = {TITLE + room.w / 2, ROW / 2}}, room);
    auto& value = vz::partOf(step_, field.key);
    // A value that the field offers as a choice is shown by its name.
    auto shown = std::ranges::find_if(field.choices, [&](auto& one) { return one.value == value; });
    bool isUsual = shown != field.choices.end();
    auto words = isUsual ? shown->shown.string() : field.write(value);
    auto input = row.add<vz::TextField>(
        {.at = {TITLE + 16, ROW / 2}, .anchor = {0, .5f}},
        vz::TextField::Options{.size = {room.w - 32, 34}, .style = style::LABEL.sized(19).aligned(vz::Align::Left)});
    input->setText(words);
    inputs_.emplace_back(field, input);
    if (browses)
        kit::button(
            row, {.at = {TITLE + room.w + 64, ROW / 2}}, text(TEXT_BROWSE), kit::ButtonKind::Small, [] {},
            110); // there is nothing to open: the game has no file dialog
}

/// Whether a field's value is this choice or, for check boxes, contains it.
static bool isChosen(const Json& value, const Json& choice)
{
    return value.is_array() ? std::find(value.begin(), value.end(), choice) != value.end() : value == choice;
}

void StoryStepPanel::choose(const StepField& field, const Json& choice)
{
    if (field.kind == EditorKind::Check) {
        auto& old = vz::partOf(step_, field.key);
        Json ticked = Json::array();
        for (auto& one : field.choices)
            if (isChosen(old, one.value) != (one.value == choice)) // a tap turns its own box on or off
                ticked.push_back(one.value);
        step_[field.key] = ticked;
    } else if (choice.is_null()) {
        step_.erase(field.key);
    } else {
        step_[field.key] = choice;
    }
}

/// Radio buttons for a single choice, check boxes for several.
void StoryStepPanel::addChoices(const StepField& field, Node& row)
{
    float step = std::min(150.f, (VIEW.w - TITLE - 10) / static_cast<float>(std::max<size_t>(1, field.choices.size())));
    auto marks = std::make_shared<std::vector<vz::Button*>>();
    auto look = [this, field, marks] {
        auto& value = vz::partOf(step_, field.key);
        auto on = field.kind == EditorKind::Check ? "ui/row_check_on" : "image/common/other/redPot.png";
        for (size_t i = 0; i < marks->size(); i++)
            (*marks)[i]->setPicture(isChosen(value, field.choices[i].value) ? on : "ui/row_check_box");
    };
    for (size_t i = 0; i < field.choices.size(); i++) {
        Vec2 at{TITLE + 18 + step * static_cast<float>(i), ROW / 2};
        auto mark = row.add<vz::Button>(
            {.at = at}, vz::Button::Options{.picture = "ui/row_check_box", .size = {30, 30}, .coolDown = 0});
        mark->onClick = [this, field, i, look] {
            choose(field, field.choices[i].value);
            look();
        };
        marks->push_back(mark);
        kit::label(row, {.at = at + Vec2{20, 0}, .anchor = {0, .5f}}, field.choices[i].shown.string(),
                   style::LABEL.sized(18))
            ->shrinkTo(step - 42, 10);
    }
    look();
}

/// The entries of a talk, in order.
void StoryStepPanel::addList(const StepField& field, Node& row)
{
    constexpr Size ROOM{450, 50};
    std::string words;
    for (auto& entry : vz::partOf(step_, field.key))
        words += (words.empty() ? "" : " / ") + storyText(vz::partOf(entry, "talk"));
    kit::field(row, {.at = {TITLE + ROOM.w / 2, ROW / 2}}, ROOM);
    kit::label(row, {.at = {TITLE + 16, ROW / 2}, .anchor = {0, .5f}}, shortened(words), style::LABEL.sized(17))
        ->shrinkTo(ROOM.w - 30, 10);
    kit::button(
        row, {.at = {TITLE + ROOM.w + 64, ROW / 2}}, text(WORD_EDIT), kit::ButtonKind::Small,
        [this, key = field.key] { chooseEntry(key); }, 110);
}

/// Offers the talks of a step's list, and a new one.
void StoryStepPanel::chooseEntry(const std::string& key)
{
    constexpr size_t MAX_LETTERS = 7; // of a talk, on its button
    std::vector<std::string> titles;
    for (auto& entry : vz::partOf(step_, key)) {
        auto words = storyText(vz::partOf(entry, "talk"));
        titles.push_back(fmt::format("{}. {}", titles.size() + 1, shortened(words, MAX_LETTERS)));
    }
    titles.push_back(text(WORD_ADD));
    openButtonMenu(*this, titles, MENU_COLUMNS, center(), [this, key](size_t chosen) { openEntry(key, chosen); });
}

/// Opens an entry of a list, such as a line of a talk, in a panel of its own.
void StoryStepPanel::openEntry(const std::string& key, size_t at)
{
    applyInputs(); // `showFields` makes the fields anew, and would lose what has been typed
    auto& entries = step_[key];
    if (!entries.is_array())
        entries = Json::array();
    if (at == entries.size()) // the button for a new one
        entries.push_back(Json::object());
    auto changed = [this, key, at](const StoryStep& entry) {
        if (entry.is_null()) // it has been deleted
            step_[key].erase(at);
        else
            step_[key][at] = entry;
        showFields();
    };
    add<StoryStepPanel>({.anchor = {0, 0}, .z = ABOVE}, entries[at], changed, entryCommand(vz::textIn(step_, "type")));
}

void StoryStepPanel::applyInputs()
{
    for (auto& [field, input] : inputs_) {
        if (auto value = field.read(input->text()); value.is_null())
            step_.erase(field.key);
        else
            step_[field.key] = value;
    }
}

void StoryStepPanel::close()
{
    if (!entry_)
        step_["type"] = command().type; // a step with an unknown command becomes "empty", as which it was shown
    applyInputs();
    leaveWith(step_);
}

void StoryStepPanel::leaveWith(StoryStep step)
{
    auto closed = std::exchange(closed_, nullptr);
    remove();
    if (closed)
        closed(std::move(step));
}

}
