#pragma once
#include "app/views/cg/editorSchema.h"
#include "app/views/common/kit.h"
#include "vz/TextField.h"

namespace cg {

/// Edits the fields of a step. Closing it keeps the changes. Entries of a step's list have their own fields and no
/// time; they can be deleted, which closes the panel with null.
class StoryStepPanel : public vz::Node
{
public:
    StoryStepPanel(StoryStep step, std::function<void(StoryStep)> closed, const StepCommand* entry = nullptr);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void chooseType();
    void showFields();
    void addField(const StepField& field, vz::Node& row);
    void addInput(const StepField& field, vz::Node& row);
    void choose(const StepField& field, const vz::Json& choice);
    void addChoices(const StepField& field, vz::Node& row);
    void addList(const StepField& field, vz::Node& row);
    void chooseEntry(const std::string& key);
    void openEntry(const std::string& key, size_t at);
    void applyInputs();
    void close();
    void leaveWith(StoryStep step);
    const StepCommand& command() const;

    StoryStep step_;
    std::function<void(StoryStep)> closed_;
    const StepCommand* entry_;
    vz::NinePatch* bg_ = nullptr;
    vz::Button* type_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    std::vector<std::pair<StepField, vz::TextField*>> inputs_;
};

}
