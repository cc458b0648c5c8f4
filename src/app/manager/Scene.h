#pragma once
#include "vz/Screens.h"

/// The ground of everything on the screen: four full-screen layers and, in the game, a stack of screens.
/// Models open screens through it by name.
class BaseScene : public vz::Node
{
public:
    BaseScene();

    vz::Node* getLayerView() const { return layerView_; }
    vz::Node* getLayerDialog() const { return layerDialog_; }
    vz::Node* getLayerPop() const { return layerPop_; }
    vz::Node* getLayerTop() const { return layerTop_; }

    /// Opens a screen above the others. Its arguments are kept for the way back.
    template<class... Arguments>
    void pushView(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        push(screen.name, std::tuple<Arguments...>(arguments...));
    }
    /// Closes all screens first.
    template<class... Arguments>
    void openView(const vz::Screen<Arguments...>& screen, const std::type_identity_t<Arguments>&... arguments)
    {
        clearViews();
        push(screen.name, std::tuple<Arguments...>(arguments...));
    }
    virtual void popView() {}
    virtual void clearViews() {}
    virtual std::string_view getTopViewName() const { return {}; }
    virtual vz::Node* getView(std::string_view) const { return nullptr; }
    vz::Node* getTopView() const { return getView(getTopViewName()); }

protected:
    virtual void push(std::string_view, std::any) {}

private:
    vz::Node* layerView_;
    vz::Node* layerDialog_;
    vz::Node* layerPop_;
    vz::Node* layerTop_;
};
