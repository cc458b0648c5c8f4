#include "app/views/home/NoticeView.h"
#include "app/config/texts.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/notice/NoticeModel.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"
#include "vz/Pictures.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace home {

namespace {

/// Reads "x,y", in pixels of the picture.
vz::Vec2 readPlace(const std::string& text)
{
    auto parts = vz::split(text, ",");
    auto number = [&](size_t i) {
        return i < parts.size() ? static_cast<float>(vz::toNumber(parts[i]).value_or(0)) : 0.f;
    };
    return {number(0), number(1)};
}

/// How large a pixel of the picture is, in design points. The placeholder for a damaged file has no pixels.
float pixelSizeOf(const std::string& file)
{
    auto& picture = vz::Pictures::get().find(file);
    return picture.area.w > 0 ? picture.size.w / picture.area.w : 1;
}

}

NoticeView::NoticeView(msg::GameNotice notice) : Node(vz::Stage::get().size), notice_(std::move(notice)) {}

/// Shows the picture as large as the screen allows. A tap beside it closes the notice.
void NoticeView::build()
{
    add<MaskLayer>({.at = center()})->onClick = [this](vz::Vec2) { close(); };
    container_ = add<Node>({.at = center(), .anchor = {.5f, .5f}, .z = 1});
    container_->scale = {.4f, .4f};
    container_->opacity = 0;
    container_->run(spawn(vz::fadeIn(.4f), vz::scaleTo(1, .4f, vz::Ease::BackOut)));

    auto file = NoticeModel::pictureOf(notice_);
    vz::Pictures::get().add(file);
    auto picture = container_->add<vz::Sprite>({}, file);
    float fit = std::min(size.w / std::max(1.f, picture->size.w), size.h / std::max(1.f, picture->size.h));
    picture->scale = {fit, fit};
    picture->touchable = true; // so that taps on it don't close the notice
    picture->onTouch = [](const vz::Touch&) { return true; };
    addButtons(*picture, pixelSizeOf(file));
}

void NoticeView::close()
{
    if (close_)
        close_();
}

/// A cross, and a button that leads to what the notice is about, if it leads anywhere. The operators say at which pixel
/// of the picture each button is. Buttons keep their size however large the picture is shown.
void NoticeView::addButtons(vz::Node& picture, float pixelSize)
{
    constexpr int64_t TEXT_LOOK = 48738;
    float fit = picture.scale.x;
    auto cross = picture.add<vz::Button>({.at = readPlace(notice_.close_btn_pos()) * pixelSize, .scale = 1 / fit},
                                         vz::Button::Options{.picture = "ui/close", .sound = UI_EFFECT_MUSIC::CLOSE});
    cross->onClick = [this] { close(); };
    auto kind = vz::split(notice_.forward_action(), ":")[0];
    bool leadsAnywhere = kind == "function" || kind == "url";
    if (!leadsAnywhere)
        return;
    kit::button(picture, {.at = readPlace(notice_.forward_btn_pos()) * pixelSize, .scale = 1.2f / fit},
                text(kind == "url" ? TEXT_LOOK : WORD_GO_THERE), kit::ButtonKind::Yellow, [this] {
                    if (click_)
                        click_(notice_.forward_action());
                });
}

NoticeView& NoticeView::setClickCallback(std::function<void(const std::string&)> call)
{
    click_ = std::move(call);
    return *this;
}

NoticeView& NoticeView::setCloseCallback(std::function<void()> call)
{
    close_ = std::move(call);
    return *this;
}

void NoticeView::vanish(std::function<void()> done)
{
    container_->stopActions();
    container_->run(seq(vz::scaleTo(1.2f, .05f), vz::scaleTo(0, .15f), vz::call(std::move(done))));
}

}
