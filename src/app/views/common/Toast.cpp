#include "app/manager/screens/common.h"
#include "app/views/common/kit.h"

namespace {

class Toast : public vz::Node
{
public:
    Toast(std::string message, vz::Color color) : message_(std::move(message)), color_(color) { anchor = {.5f, .5f}; }

    void build() override
    {
        auto words = vz::make<vz::Label>(message_, style::LABEL.sized(24).colored(color_));
        size = {std::max(300.f, words->size.w + 16) + 40, 56};
        add<vz::NinePatch>({.at = center()}, "ui/ribbon_toast", size);
        add({.at = center()}, words);
        scale = {.3f, .3f};
        run(vz::scaleTo(1, .4f, vz::Ease::BackOut));
        run(seq(vz::wait(1.2f), vz::fadeOut(1), vz::removeSelf()));
    }

private:
    std::string message_;
    vz::Color color_;
};

const vz::RegisterScreen<Toast> registration{TOAST};
}
