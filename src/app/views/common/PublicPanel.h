#pragma once
#include "app/views/common/kit.h"

/// What the player has of an item, with a button that leads to more of it. Follows the player's amounts.
class ResWidget : public vz::Node
{
public:
    explicit ResWidget(int64_t item);
    void build() override;

    /// What its add button does; it leads to more of the item, unless told otherwise.
    std::function<void()> onAdd;
    void setBtnVisible(bool visible) { plus_->visible = visible; }
    void setAutoUpdateClose(bool closed) { follows_ = !closed; }
    void setAmount(int64_t amount);
    /// Counts up to it.
    void changeAnimationTwo(int64_t amount, float seconds);

private:
    int64_t item_;
    int64_t amount_ = 0;
    bool follows_ = true;
    vz::Label* label_ = nullptr;
    vz::Button* plus_ = nullptr;
};

/// A row of them; the last ends at its right edge.
class ResWidgetGroup : public vz::Node
{
public:
    /// Smaller where there is no room beside what stands at the left.
    void showRes(const std::vector<int64_t>& items, float left = 244);
    ResWidget* getWidgetByIndex(size_t index) const { return index < widgets_.size() ? widgets_[index] : nullptr; }

private:
    std::vector<ResWidget*> widgets_;
};

/// The header of a screen: title at the left, resources, and the way out in the upper right corner.
class PublicPanel : public vz::Node
{
public:
    struct Options
    {
        std::string pageName;
        std::vector<int64_t> resType; // items
        std::function<void()> backCall;
        bool hideBg = false; // on scenes
    };
    explicit PublicPanel(Options options);
    void build() override;

    void showEnterAction(bool slides = true);
    /// Slides away, then calls.
    void onlyRunOutAction(std::function<void()> done = {});
    /// While it is off, the back key and the button only close what the screen has open.
    void setBackAction(bool leaves) { leaves_ = leaves; }
    /// Asked before it goes back.
    std::function<bool()> backPreCall;

    void changeResGroup(const std::vector<int64_t>& items);
    ResWidget* getResWidgetByIndex(size_t index) const { return resources_->getWidgetByIndex(index); }
    vz::Button* backBtn() const { return back_; }

    static constexpr float HEIGHT = 62;

private:
    void goBack();
    void leaveScreen();

    Options options_;
    bool leaves_ = true;
    ResWidgetGroup* resources_ = nullptr;
    vz::Button* back_ = nullptr;
};
