#pragma once
#include "app/models/develop/DevtoolsModel.h"
#include "app/views/common/ConfirmDialog.h"

/// A developer's commands, by subject.
class DevToolsDialog : public BaseConfirmDialog
{
public:
    DevToolsDialog();
    void build() override;

private:
    /// A line of a panel: a field for the command's value, where it has one, and the button that sends it.
    struct Command
    {
        const char* title;
        const char* value; // what the field holds at first; none without a field
        std::function<void(const std::string& value)> run;
    };
    struct Panel
    {
        std::string title;
        std::vector<Command> commands;
    };
    std::vector<Panel> panels();
    void show(const std::vector<Command>& commands);
    void showVolumes();

    std::shared_ptr<DevtoolsModel> model_;
    vz::Node* content_ = nullptr;
};
