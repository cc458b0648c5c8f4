#pragma once
#include "app/views/common/kit.h"

/// What the player has of an item, with a button that leads to more of it. Follows the player's amounts.
class ResWidget : public vz::Node
{
public:
    explicit ResWidget(int64_t item);
    void build() override;

    /// Called by the plus button. By default it opens the place where to get more of the item.
    std::function<void()> onAdd;
    void setBtnVisible(bool visible) { plus_->visible = visible; }
    /// With true, the amount no longer follows the player's, and only changes with the calls below.
    void setAutoUpdateClose(bool closed) { updatesItself_ = !closed; }
    void setAmount(int64_t amount);
    /// The number runs up or down to the new amount.
    void changeAnimationTwo(int64_t amount, float seconds);

private:
    int64_t item_;
    int64_t amount_ = 0;
    bool updatesItself_ = true;
    vz::Label* label_ = nullptr;
    vz::Button* plus_ = nullptr;
};

/// A row of `ResWidget`, aligned to the right.
class ResWidgetGroup : public vz::Node
{
public:
    /// The row ends at its position, and shrinks if it would begin left of `left`.
    void showRes(const std::vector<int64_t>& items, float left = 244);
    ResWidget* getWidgetByIndex(size_t index) const { return index < widgets_.size() ? widgets_[index] : nullptr; }

private:
    std::vector<ResWidget*> widgets_;
};

/// The header of a screen: title, resources, and the button that leaves the screen.
class PublicPanel : public vz::Node
{
public:
    struct Options
    {
        std::string pageName;
        std::vector<int64_t> resType; // items
        std::function<void()> backCall;
        bool hideBg = false; // for screens with scenery at the top
    };
    explicit PublicPanel(Options options);
    void build() override;

    void showEnterAction(); // slides in
    /// Slides out, then calls `done`.
    void onlyRunOutAction(std::function<void()> done = {});
    /// With false, the header doesn't slide out when the player goes back: it stays for what else is on the screen, or
    /// leaves together with it.
    void setBackAction(bool slidesOut) { slidesOutOnBack_ = slidesOut; }
    /// Called before leaving; false prevents it.
    std::function<bool()> backPreCall;

    void changeResGroup(const std::vector<int64_t>& items);
    ResWidget* getResWidgetByIndex(size_t index) const { return resources_->getWidgetByIndex(index); }
    vz::Button* backBtn() const { return back_; }

    static constexpr float HEIGHT = 62;

private:
    void goBack();
    void leaveScreen();

    Options options_;
    bool slidesOutOnBack_ = true;
    ResWidgetGroup* resources_ = nullptr;
    vz::Button* back_ = nullptr;
};
