#include "app/views/cg/StoryStepPanel.h"
#include "app/manager/texts.h"
#include "app/views/cg/BattleStoryEditPanel.h"
#include "vz/Stage.h"

namespace cg {

using vz::Json;
using vz::Size;
using vz::Vec2;

namespace {

constexpr Size WINDOW{800, 600}, VIEW{740, 480};
constexpr float ROW = 66, TITLE = 150;

}

StoryStepPanel::StoryStepPanel(StoryStep step, std::function<void(StoryStep)> closed)
    : Node(vz::Stage::get().size), step_(std::move(step)), closed_(std::move(closed))
{
    touchable = true;
}

const StepCommand& StoryStepPanel::command() const
{
    auto known = stepCommand(vz::textIn(step_, "type"));
    return known ? *known : stepCommands().front();
}

void StoryStepPanel::build()
{
    add<vz::Shade>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 190));
    bg_ = kit::panel(*this, {.at = center()}, WINDOW);
    type_ = bg_->add<vz::Button>(
        {.at = {WINDOW.w / 2 - 20, WINDOW.h - 54}},
        vz::Button::Options{
            .picture = "ui/row_list_blue", .size = {690, 56}, .title = " ", .style = style::LABEL.sized(21)});
    type_->onClick = [this] { chooseType(); };
    bg_->add<vz::Button>({.at = {WINDOW.w - 22, WINDOW.h - 22}, .z = 2}, vz::Button::Options{.picture = "ui/close"})
        ->onClick = [this] { close(); };
    list_ = bg_->add<vz::ScrollView>({.at = {(WINDOW.w - VIEW.w) / 2, 26}, .anchor = {0, 0}}, VIEW);
    showFields();
}

void StoryStepPanel::chooseType()
{
    std::vector<std::string> titles;
    for (auto& command : stepCommands())
        titles.push_back(text(command.title));
    chooseFrom(*this, titles, 2, center(), [this](size_t chosen) {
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
    type_->setTitle(fmt::format("{}：{} ({})", text(TEXT_TYPE), text(command.title), command.type));
    list_->content()->removeChildren();
    inputs_.clear();
    std::vector<StepField> fields{delayField()};
    fields.insert(fields.end(), command.fields.begin(), command.fields.end());
    float height = std::max(VIEW.h, ROW * static_cast<float>(fields.size()));
    list_->setContentSize({VIEW.w, height});
    for (size_t i = 0; i < fields.size(); i++) {
        auto row = list_->content()->add<Node>({.at = {0, height - ROW * static_cast<float>(i + 1)}, .anchor = {0, 0}},
                                               Size{VIEW.w, ROW});
        addField(fields[i], *row);
    }
    list_->scrollTo(0);
}

void StoryStepPanel::addField(const StepField& field, Node& row)
{
    if (!step_.contains(field.key))
        if (auto usual = field.fallback(); !usual.is_null())
            step_[field.key] = usual;
    kit::label(row, {.at = {TITLE - 12, ROW / 2}, .anchor = {1, .5f}}, text(field.title) + "：", style::LABEL.sized(19))
        ->shrinkTo(TITLE - 14, 12);
    if (!field.isWritten())
        return addChoices(field, row);

    constexpr int64_t TEXT_BROWSE = 500000429;
    bool browses = field.kind == EditorKind::Browse;
    Size room{browses ? 450.f : 572.f, 50};
    kit::field(row, {.at = {TITLE + room.w / 2, ROW / 2}}, room);
    auto& value = vz::partOf(step_, field.key);
    auto shown = std::ranges::find_if(field.choices, [&](auto& one) { return one.value == value; });
    bool isUsual = shown != field.choices.end();
    auto words = isUsual ? shown->shown.string() : field.write(value);
    if (field.kind == EditorKind::List) { // each entry as it stands in the file; nobody writes those by hand here
        kit::label(row, {.at = {TITLE + 16, ROW / 2}, .anchor = {0, .5f}}, value.is_array() ? value.dump() : "[]",
                   style::LABEL.sized(15))
            ->shrinkTo(room.w - 30, 9);
        return;
    }
    auto input = row.add<vz::TextField>(
        {.at = {TITLE + 16, ROW / 2}, .anchor = {0, .5f}},
        vz::TextField::Options{.size = {room.w - 32, 34}, .style = style::LABEL.sized(19).aligned(vz::Align::Left)});
    input->setText(words);
    inputs_.emplace_back(field, input);
    if (browses)
        kit::button(
            row, {.at = {TITLE + room.w + 64, ROW / 2}}, text(TEXT_BROWSE), kit::ButtonKind::Small, [] {}, 110);
}

/// Marks for one choice, ticks for several.
void StoryStepPanel::addChoices(const StepField& field, Node& row)
{
    float step = std::min(150.f, (VIEW.w - TITLE - 10) / static_cast<float>(std::max<size_t>(1, field.choices.size())));
    auto marks = std::make_shared<std::vector<vz::Button*>>();
    auto look = [this, field, marks] {
        auto& value = vz::partOf(step_, field.key);
        for (size_t i = 0; i < marks->size(); i++) {
            auto& own = field.choices[i].value;
            bool isOn = value.is_array() ? std::find(value.begin(), value.end(), own) != value.end() : value == own;
            (*marks)[i]->setPicture(isOn ? field.kind == EditorKind::Check ? "ui/row_check_on"
                                                                           : "image/common/other/redPot.png"
                                         : "ui/row_check_box");
        }
    };
    for (size_t i = 0; i < field.choices.size(); i++) {
        Vec2 at{TITLE + 18 + step * static_cast<float>(i), ROW / 2};
        auto mark = row.add<vz::Button>(
            {.at = at}, vz::Button::Options{.picture = "ui/row_check_box", .size = {30, 30}, .coolDown = 0});
        mark->onClick = [this, field, i, look] {
            auto& own = field.choices[i].value;
            if (field.kind == EditorKind::Check) {
                auto& old = vz::partOf(step_, field.key);
                Json ticked = Json::array();
                for (auto& one : field.choices) {
                    bool wasOn =
                        old.is_array() ? std::find(old.begin(), old.end(), one.value) != old.end() : old == one.value;
                    if (wasOn != (one.value == own))
                        ticked.push_back(one.value);
                }
                step_[field.key] = ticked;
            } else if (own.is_null()) {
                step_.erase(field.key);
            } else {
                step_[field.key] = own;
            }
            look();
        };
        marks->push_back(mark);
        kit::label(row, {.at = at + Vec2{20, 0}, .anchor = {0, .5f}}, field.choices[i].shown.string(),
                   style::LABEL.sized(18))
            ->shrinkTo(step - 42, 10);
    }
    look();
}

void StoryStepPanel::close()
{
    step_["type"] = command().type;
    for (auto& [field, input] : inputs_) {
        if (auto value = field.read(input->text()); value.is_null())
            step_.erase(field.key);
        else
            step_[field.key] = value;
    }
    auto closed = std::exchange(closed_, nullptr);
    remove();
    if (closed)
        closed(step_);
}

}
