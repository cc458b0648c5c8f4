#pragma once
#include "app/models/develop/DevtoolsModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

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
        bool isRealtime = false; // the field tells how far it is; the button rests meanwhile
    };
    struct Panel
    {
        std::string title;
        std::vector<Command> commands;
    };
    std::vector<Panel> panels();
    void show(const std::vector<Command>& commands);
    void showVolumes();
    void showWaiting(const DevtoolsModel::Waiting& waiting);

    std::shared_ptr<DevtoolsModel> model_;
    vz::Node* content_ = nullptr;
    vz::Ref<vz::TextField> room_;
    vz::Ref<vz::Button> enter_;
};
