#include "app/views/common/LayerDialog.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/views/common/closeWhenGoingHome.h"
#include "vz/Stage.h"

LayerDialog::LayerDialog(std::string title, vz::Size size)
    : Node(vz::Stage::get().size), title_(std::move(title)), window_(size)
{}

void LayerDialog::build()
{
    auto mask = add<MaskLayer>({.at = center(), .z = -1});
    bg = kit::panel(*this, {.at = center()}, window_);
    mask->onClick = [this](vz::Vec2 at) {
        if (!ignoreMaskClick && !bg->covers(at))
            close();
    };
    if (!title_.empty()) {
        constexpr float CORNERS = 64; // width of the frame's corners, which the ribbon doesn't cover
        auto ribbon = kit::title(*bg, {.at = {window_.w / 2, window_.h - 10}, .z = 5}, title_);
        ribbon->scale = ribbon->scale * std::min(1.f, (window_.w - CORNERS) / ribbon->size.w);
        ribbon_ = ribbon;
    }
    auto cross = bg->add<vz::Button>({.at = {window_.w - 6, window_.h - 14}, .z = 6},
                                     vz::Button::Options{.picture = "ui/close", .sound = "CLOSE", .coolDown = 0});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
    cross_ = cross;
    closeWhenGoingHome(*this);
    constexpr float BESIDE = 44; // for the cross
    float most = std::min(1.f, (size.w - BESIDE) / window_.w);
    bg->scale = {.4f, .4f};
    bg->run(vz::scaleTo(most, .25f, vz::Ease::BackOut));
}

/// Changes the window's height. Its ribbon and its cross stay at the upper edge.
void LayerDialog::setHeight(float height)
{
    for (auto each : {ribbon_, cross_})
        if (each)
            each->position.y += height - bg->size.h;
    bg->size.h = height;
}

LayerDialog& LayerDialog::open(vz::Node* on)
{
    auto parent = on;
    if (!parent)
        parent = app.scene->getTopView();
    if (!parent) // there is no screen yet, such as at the login
        parent = app.scene->getLayerPop();
    constexpr int ABOVE_THE_SCREEN = 10000;
    bool isAmongDialogs = parent == app.scene->getLayerDialog(); // there the last one opened is on top
    z = isAmongDialogs ? 0 : ABOVE_THE_SCREEN;
    parent->attach(std::static_pointer_cast<LayerDialog>(shared_from_this()));
    return *this;
}

void LayerDialog::close()
{
    if (std::exchange(isClosing_, true))
        return;
    bg->stopActions();
    bg->run(seq(vz::scaleTo(1.1f * bg->scale.x, .05f), vz::scaleTo(0, .15f), vz::call([this] {
                    auto closed = std::move(closed_);
                    remove();
                    if (closed)
                        closed();
                })));
}
