#pragma once
#include "app/views/cg/editorSchema.h"
#include "app/views/common/kit.h"
#include "vz/TextField.h"

namespace cg {

/// What one step takes, field by field. Closing it keeps what was written.
class StoryStepPanel : public vz::Node
{
public:
    StoryStepPanel(StoryStep step, std::function<void(StoryStep)> closed);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void chooseType();
    void showFields();
    void addField(const StepField& field, vz::Node& row);
    void addChoices(const StepField& field, vz::Node& row);
    void close();
    const StepCommand& command() const;

    StoryStep step_;
    std::function<void(StoryStep)> closed_;
    vz::NinePatch* bg_ = nullptr;
    vz::Button* type_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    std::vector<std::pair<StepField, vz::TextField*>> inputs_;
};

}
