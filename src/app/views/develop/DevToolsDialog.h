#pragma once
#include "app/models/develop/DevtoolsModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "vz/TextField.h"

/// The developers' commands, by subject.
class DevToolsDialog : public BaseConfirmDialog
{
public:
    DevToolsDialog();
    void build() override;

private:
    /// A row of a panel: an input field for the command's value, if it has one, and a button.
    struct Command
    {
        const char* title;
        const char* value; // initial text of the field; null: no field
        std::function<void(const std::string& value)> run;
        bool isRealtime = false; // enters a room for a test fight; field and button tell how the wait goes
    };
    struct Panel
    {
        std::string title;
        std::vector<Command> commands;
    };
    std::vector<Panel> panels();
    std::vector<Command> olderScreens();
    void show(const std::vector<Command>& commands);
    void showVolumes();
    void showWaiting(const DevtoolsModel::Waiting& waiting);

    std::shared_ptr<DevtoolsModel> model_;
    vz::Node* content_ = nullptr;
    // The room of a real-time test fight: the field for its number, and the button to enter it.
    vz::Ref<vz::TextField> room_;
    vz::Ref<vz::Button> enter_;
};
