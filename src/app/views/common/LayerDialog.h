#pragma once
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"

/// A framed window that opens at once, without the queue of dialogs, and closes with the screen on which it was opened.
class LayerDialog : public vz::Node
{
public:
    LayerDialog(std::string title, vz::Size size);
    void build() override;

    /// Opens it on a node of the scene, by default on the top screen.
    LayerDialog& open(vz::Node* on = nullptr);
    void close();
    void setClosedCall(std::function<void()> call) { closed_ = std::move(call); }
    /// True: a tap outside doesn't close it.
    bool ignoreMaskClick = false;

protected:
    /// The window. Add the content to it; positions count from its lower left corner.
    vz::NinePatch* bg = nullptr;
    /// Makes the window and its list as high as this number of rows needs: at least two, and at most what fits into the
    /// window's full height.
    template<class List>
    void fitHeightToRows(List& list, int rows)
    {
        constexpr int MINIMUM = 2;
        float aroundList = bg->size.h - list.size.h; // title and edges
        float height = std::min(window_.h - aroundList, list.lengthOf(std::max(rows, MINIMUM)));
        setHeight(height + aroundList);
        list.size.h = height;
    }

private:
    void setHeight(float height);

    std::string title_;
    vz::Size window_;
    Node *ribbon_ = nullptr, *cross_ = nullptr;
    std::function<void()> closed_;
    bool isClosing_ = false;
};
