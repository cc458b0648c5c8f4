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

private:
    std::string title_;
    vz::Size window_;
    std::function<void()> closed_;
    bool isClosing_ = false;
};
