#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/views/common/Item.h"
#include "app/views/mail/MailViewNew.h"
#include "table/texts.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"

namespace mail {

namespace {

constexpr int64_t TEXT_DAYS = 3102;
constexpr int64_t DEFAULT_TEMPLATE = 10; // template used when a mail has none
}

MailCell::MailCell(const msg::ClientMail& mail, float width) : Node(vz::Size{width, HEIGHT}), mail(mail)
{
    touchable = true;
}

void MailCell::build()
{
    ground_ = add<vz::NinePatch>({.at = center()}, "ui/row_list_blue", vz::Size{size.w - 4, HEIGHT - 6});
    showIcon();
    int64_t entry = MailModelNew::getModelByEntry(mail.entry()) ? mail.entry() : DEFAULT_TEMPLATE;
    auto mailTemplate = MailModelNew::getModelByEntry(entry);
    auto words = MailModelNew::getShowText(mail);
    auto sender = kit::label(*this, {.at = {96, 62}, .anchor = {0, .5f}},
                             mailTemplate ? "[" + text(mailTemplate->sender()) + "]" : "",
                             style::LABEL.sized(18).colored(MailModelNew::getMailSenderColor(entry)));
    kit::label(*this, {.at = {102 + sender->size.w, 62}, .anchor = {0, .5f}}, words.subject,
               style::LABEL.sized(18).colored(MailModelNew::getMailSubjectColor(entry)))
        ->shrinkTo(size.w - 120 - sender->size.w, 12);

    auto date = app.timeUtils.getDateBySec(mail.created());
    kit::label(*this, {.at = {96, 30}, .anchor = {0, .5f}}, fmt::format("{}-{}-{}", date.year, date.month, date.day),
               style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
    // In days: how long the mail is kept altogether, how old it is, and how much time is left.
    auto kept = static_cast<double>(words.days);
    auto age = static_cast<double>(vz::Clock::get().serverTime() - mail.created()) / vz::DAY;
    double left = std::max(0., kept - age);
    kit::label(*this, {.at = {size.w - 22, 30}, .anchor = {1, .5f}}, text(TEXT_DAYS, {static_cast<int64_t>(left)}),
               style::LABEL.sized(16).colored(left > 0 ? vz::Color() : style::NOT_ENOUGH_DARK));
    for (auto& child : children()) // `setChosen` changes the style of all lines, and restores it
        if (auto line = dynamic_cast<vz::Label*>(child.get()))
            lines_.emplace_back(line, line->style());
    if (mail.entry() == MailModelNew::PINNED)
        add<vz::Sprite>({.at = {size.w - 20, HEIGHT - 18}, .z = 2}, "ui/star_small_on")->size = {30, 30};
}

/// The mail's first attachment; without one, a letter.
void MailCell::showIcon()
{
    constexpr float SIDE = 70;
    vz::Vec2 at{50, HEIGHT / 2};
    if (mail.prizes().empty()) {
        constexpr int64_t QUALITY = 2; // gives the letter's frame its colour
        auto place = add<Node>({.at = at, .anchor = {.5f, .5f}}, vz::Size{SIDE, SIDE});
        kit::framedIcon(*place, "ui/func_mail", QUALITY);
        return;
    }
    auto first = withPicture(mail.prizes(0)); // for two kinds of prizes, an item that stands for them
    add<Item>({.at = at}, Item::Data{.entry = first.refer(), .category = first.category()}, SIDE)->touchable = false;
}

void MailCell::setChosen(bool chosen)
{
    ground_->show(chosen ? "ui/row_list_mine" : "ui/row_list_blue");
    for (auto& [line, look] : lines_)
        line->setStyle(chosen ? style::PAPER.sized(look.size) : look);
}

bool MailCell::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap() && onClick)
        onClick();
    return true;
}

msg::ClientPrizeEntry withPicture(msg::ClientPrizeEntry prize)
{
    constexpr int64_t STAND_INS = 10'000'000; // their items are numbered from here on, like the kinds
    // These two kinds have no names here, since our own server never gives them.
    bool isShownAsItem = prize.category() == 40 || prize.category() == 42;
    if (isShownAsItem) {
        prize.set_refer(STAND_INS + prize.category());
        prize.set_category(TYPE_ITEM);
    }
    return prize;
}

}
