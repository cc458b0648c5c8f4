#pragma once
#include "vz/Screens.h"

/// Notifies a screen of its place in the stack of screens.
class StackedView
{
public:
    virtual ~StackedView() = default;
    /// Each time the screen comes to the top.
    virtual void onFocus() {}
    /// When the screen is covered or closed. Returns how many seconds its exit animation takes; only then is it hidden
    /// or removed.
    virtual double onLoseFocus() { return 0; }
};

/// A screen that can change what it shows while it is open. Opening it again doesn't create a second one: it gets the
/// new arguments here.
class Reopenable
{
public:
    virtual ~Reopenable() = default;
    /// False when it already shows that.
    virtual bool reopened(const std::any& arguments) = 0;
};

/// The root of everything on the screen: four full-screen layers and, in the game, a stack of screens. Models open
/// screens through it, by name.
class BaseScene : public vz::Node
{
public:
    void build() override;

    vz::Node* getLayerView() const { return layerView_; }     // screens
    vz::Node* getLayerDialog() const { return layerDialog_; } // queued dialogs
    vz::Node* getLayerPop() const { return layerPop_; }       // prizes, tips, the tutorial: above the dialogs
    vz::Node* getLayerTop() const { return layerTop_; }       // toasts

    /// Opens a screen above the others. Its arguments are kept for the way back.
    template<class... Arguments>
    void pushView(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        push(screen.name, screen.with(arguments...));
    }
    /// The same without arguments: the screen takes its defaults.
    template<class First, class... More>
    void pushView(const vz::Screen<First, More...>& screen)
    {
        push(screen.name, {});
    }
    /// Closes all screens first.
    template<class... Arguments>
    void openView(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        clearViews();
        push(screen.name, screen.with(arguments...));
    }
    /// Opens a pop-up. Dialogs queue up; everything else opens at once, and closes with the screen on which it was
    /// opened.
    template<class... Arguments>
    void openPanel(const vz::Screen<Arguments...>& panel, const std::type_identity_t<Arguments>&... arguments)
    {
        showPanel(vz::Screens::make(panel.name, panel.with(arguments...)));
    }
    virtual void popView() {}
    /// Removes a screen whose exit animation has ended, even if another one has opened above it.
    virtual void pop(const vz::Node&) {}
    virtual void clearViews() {}
    virtual std::string getTopViewName() const { return {}; }
    virtual vz::Node* getView(std::string_view) const { return nullptr; }
    vz::Node* getTopView() const { return getView(getTopViewName()); }

protected:
    virtual void push(const std::string&, std::any) {}

private:
    void showPanel(const vz::Ptr<vz::Node>& panel);

    vz::Node* layerView_ = nullptr;
    vz::Node* layerDialog_ = nullptr;
    vz::Node* layerPop_ = nullptr;
    vz::Node* layerTop_ = nullptr;
};

/// Drawn above everything, layers and tutorial included.
inline constexpr int ABOVE_ALL = 1'000'000'000;
