#pragma once
#include "app/manager/Scene.h"

/// The screens of the game above one another, and the way back through those that were closed meanwhile.
class ViewStack : public BaseScene
{
public:
    void popView() override;
    void pop(const vz::Node& view) override;
    void clearViews() override;
    std::string getTopViewName() const override { return opened_.empty() ? "" : opened_.back(); }
    vz::Node* getView(std::string_view name) const override;

    /// Names as seen, the top last; and the way back.
    const std::vector<std::string>& openedViewNames() const { return opened_; }
    const std::vector<std::string>& pushHistory() const { return history_; }

protected:
    void push(const std::string& name, std::any arguments) override;

    /// A screen that has to go before this one comes, since it would otherwise be shown with old content.
    virtual std::string clearViewName(const std::string& name) const;
    /// Screens that can only be made from a fresh reply of the server.
    virtual bool needsServerData(const std::string&) const { return false; }
    /// Asks for the data of such a screen. True: its model will open it.
    virtual bool openServerDataView(const std::string&, const std::string&) { return false; }
    /// The stage has another width: the screen on top is built anew, the others when the player comes back to them.
    void fitStage();

private:
    void pushView_(const std::string& name);
    void removeNamed(const std::string& name);
    void leave(const std::string& name);
    void rebuildWithout(const std::string& name);
    void walkBack();
    void show(vz::Node& view);
    void dropUnusedPictures(double delay = 0);

    std::map<std::string, vz::Ptr<vz::Node>, std::less<>> views_;
    std::vector<std::string> opened_;  // the visible stack; a name may stand in it more than once
    std::vector<std::string> history_; // all pushes since the home screen, closed screens included
    std::map<std::string, std::any> arguments_;
};
