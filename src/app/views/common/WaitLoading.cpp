#include "app/manager/screens/common.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"
#include "vz/Stage.h"

namespace {

/// Blocks touches at once, but is only visible after a while.
class WaitingLayer : public MaskLayer
{
public:
    explicit WaitingLayer(std::string message) : MaskLayer(vz::Color(0, 0, 0, 0)), message_(std::move(message)) {}

    void build() override
    {
        constexpr float NOTICED = .4f;
        position = vz::Stage::get().center();
        auto box = add<vz::Node>({.at = center()});
        auto star = box->add<vz::Sprite>({.at = {0, 16}}, "ui/star_big_on");
        star->run(forever(vz::rotateBy(360, 1.6f)));
        if (!message_.empty()) {
            auto words = kit::label(*box, {.at = {0, -62}, .z = 1}, message_, style::LABEL.sized(22));
            box->add<vz::NinePatch>({.at = words->position}, "ui/ribbon_toast", vz::Size{words->size.w + 160, 48});
        }
        box->visible = false;
        box->run(seq(vz::wait(NOTICED), vz::show()));
    }

private:
    std::string message_;
};

const vz::RegisterScreen<WaitingLayer> registration{WAIT_LOADING};
}
