#pragma once
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"

/// A framed window that its creator opens and that goes with the screen it stands on; it doesn't wait its turn.
class LayerDialog : public vz::Node
{
public:
    LayerDialog(std::string title, vz::Size size);
    void build() override;

    /// Stands on a node of the scene, or else on the screen on top.
    LayerDialog& open(vz::Node* on = nullptr);
    void close();
    void setClosedCall(std::function<void()> call) { closed_ = std::move(call); }
    /// A tap beside it leaves it open.
    bool ignoreMaskClick = false;

protected:
    /// The window; its content counts from its lower left corner.
    vz::NinePatch* bg = nullptr;
    /// Ends the window under the last row of its list; two find room in any case.
    template<class List>
    void endUnder(List& list, int rows)
    {
        constexpr int LEAST = 2;
        float most = list.size.h + window_.h - bg->size.h;
        float height = std::min(most, list.heightOf(std::max(rows, LEAST)));
        setHeight(bg->size.h + height - list.size.h);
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
