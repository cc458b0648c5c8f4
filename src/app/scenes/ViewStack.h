#pragma once
#include "app/manager/Scene.h"
#include "app/scenes/Choices.h"

/// The stack of the game's screens, with the history for the way back through closed screens.
class ViewStack : public BaseScene
{
public:
    void popView() override;
    void pop(const vz::Node& view) override;
    void clearViews() override;
    std::string getTopViewName() const override { return opened_.empty() ? "" : opened_.back(); }
    vz::Node* getView(std::string_view name) const override;

    /// The names of the open screens, the topmost last; and the history.
    const std::vector<std::string>& openedViewNames() const { return opened_; }
    const std::vector<std::string>& pushHistory() const { return history_; }

protected:
    void push(const std::string& name, std::any arguments) override;

    /// Asked when a screen closes and the previous one has to be opened again. True when that one's model opens it,
    /// with new data from the server. The model then also removes the closed screen.
    virtual bool openServerDataView(const std::string& /*closed*/, const std::string& /*previous*/) { return false; }
    /// Rebuilds the topmost screen for the stage's new width; the others when the player returns to them.
    void rebuildForWidth();

private:
    void pushView_(const std::string& name);
    double coverTopView();
    vz::Node& getOrMakeView(const std::string& name);
    std::vector<std::string> outdatedBy(const std::string& name) const;
    void removeOutdated(const std::string& name);
    void prepareFor(const std::string& name);
    bool closeTopView();
    void removeNamed(const std::string& name);
    void leave(const std::string& name);
    void removeFightFromHistory();
    void removeFromHistory(const std::string& name);
    void openPrevious();
    void showTopView();
    void show(vz::Node& view);
    void dropUnusedPictures(double delay = 0);

    std::map<std::string, vz::Ptr<vz::Node>, std::less<>> views_;
    std::vector<std::string> opened_;  // the screens that lie above each other; a name may stand in it more than once
    std::vector<std::string> history_; // the way back to the home screen, also through screens closed for a later one
    std::map<std::string, std::any> arguments_;
    std::map<std::string, Choices, std::less<>> choices_; // of screens that have to be built again
};
