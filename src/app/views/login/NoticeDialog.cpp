#include "app/views/login/NoticeDialog.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/login.h"
#include "app/manager/service.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Log.h"
#include "vz/pictureKind.h"

namespace {

constexpr vz::Size COLUMN{560, 380};
constexpr vz::Size BANNER{COLUMN.w, 170};
constexpr float GAP = 10;
constexpr const char* BANNERS = "noticeImg"; // folder in the cache
constexpr const char* WHOLE_LIST = "";

const vz::RegisterScreen<NoticeDialog> registration{NOTICE_DIALOG};
}

NoticeDialog::NoticeDialog()
    : BaseConfirmDialog({.titleTxt = text(WORD_ANNOUNCEMENT), .size = {COLUMN.w + 270, COLUMN.h + 100}})
{}

/// Builds an empty column for the text on the right, and asks for the notices, whose titles get the space on the left.
void NoticeDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    infoWarpBg->size = {COLUMN.w + 30, COLUMN.h + 16};
    infoWarpBg->position = {size.w - 28 - infoWarpBg->size.w / 2, 30 + infoWarpBg->size.h / 2};
    column_ = add<vz::ScrollView>({.at = infoWarpBg->position, .anchor = {.5f, .5f}}, COLUMN);
    request(WHOLE_LIST, [this](const vz::Json& data) { showList(data); });
}

/// Also removes the waiting sign, when the player closes the dialog before the reply.
void NoticeDialog::left()
{
    if (isAsking_)
        app.waitLoading->close();
    BaseConfirmDialog::left();
}

void NoticeDialog::request(const std::string& id, std::function<void(const vz::Json& data)> show)
{
    auto& sdk = *app.vantorsdk;
    auto form = id.empty() ? fmt::format("gameOpId={}&opId={}&lang={}", sdk.gameOpid, sdk.opid, app.prefLang)
                           : fmt::format("id={}&lang={}", vz::urlEncode(id), app.prefLang);
    app.waitLoading->show();
    isAsking_ = true;
    vz::Http::get().send(
        {.address = getGMURL(id.empty() ? "getNoticeList" : "getNoticeInfo"), .method = "POST", .body = form},
        ownerRef(), [this, show](const vz::HttpResponse& answer) {
            isAsking_ = false;
            app.waitLoading->close();
            if (!answer.succeeded())
                return vz::logError("no notices: {} {}", answer.status, answer.error);
            if (auto data = vz::partOf(vz::readJson(localized(answer.body)), "data"); !data.is_null())
                show(data);
        });
}

void NoticeDialog::showList(const vz::Json& data)
{
    first_ = vz::partOf(data, "first");
    notices_ = vz::partOf(data, "list");
    std::vector<std::string> titles;
    if (notices_.is_array())
        for (auto& notice : notices_)
            titles.push_back(vz::textIn(notice, "title"));
    float left = infoWarpBg->position.x - infoWarpBg->size.w / 2;
    kit::column(*this, {.at = {30, 30}}, {left - 34, COLUMN.h - 20}, titles, [this](int index) { choose(index); });
}

void NoticeDialog::choose(int index)
{
    if (index == 0)
        return showSections(index, first_); // which came with the list
    request(vz::textIn(notices_[static_cast<size_t>(index)], "id"),
            [this, index](const vz::Json& sections) { showSections(index, sections); });
}

void NoticeDialog::showSections(int index, const vz::Json& sections)
{
    auto& content = *column_->content();
    content.removeChildren();
    std::vector<vz::Ptr<vz::Node>> parts;
    auto banner = vz::textIn(notices_[static_cast<size_t>(index)], "banner");
    if (!banner.empty())
        parts.push_back(vz::make<vz::Node>(BANNER)); // room for the picture
    if (sections.is_array()) {
        for (auto& section : sections) {
            auto bar = vz::make<vz::NinePatch>("ui/row_list_blue", vz::Size{COLUMN.w, 44});
            kit::label(*bar, {.at = bar->center()}, vz::textIn(section, "section_title"), style::LABEL.sized(20));
            parts.push_back(bar);
            parts.push_back(vz::make<vz::Label>(vz::textIn(section, "section_content"),
                                                style::PAPER.sized(20).wrapped(COLUMN.w - 20)));
        }
    }

    float height = 0;
    for (auto& part : parts)
        height += part->size.h + GAP;
    column_->setContentSize({COLUMN.w, std::max(height, COLUMN.h)});
    column_->scrollTo(0);
    float y = content.size.h;
    for (auto& part : parts) {
        content.add({.at = {COLUMN.w / 2, y}, .anchor = {.5f, 1}}, part);
        y -= part->size.h + GAP;
    }
    if (!banner.empty())
        showBanner(banner);
}

/// Shows the picture from the cache, or downloads it first.
void NoticeDialog::showBanner(const std::string& address)
{
    auto name = fmt::format("{}/{}.jpg", BANNERS, vz::md5(address));
    vz::Ref<vz::Node> place = column_->content()->children().front();
    auto show = [place, name] {
        auto file = vz::Files::get().cache().path(name).value_or("");
        if (place && vz::Pictures::get().add(file))
            place->add<vz::Sprite>({.at = place->center()}, file)->size = BANNER;
    };
    if (vz::Files::get().cache().has(name))
        return show();
    vz::Http::get().send({.address = address}, ownerRef(), [name, show](const vz::HttpResponse& answer) {
        if (answer.succeeded() && vz::kindOfPicture(answer.body) && vz::Files::get().cache().write(name, answer.body))
            show();
    });
}
