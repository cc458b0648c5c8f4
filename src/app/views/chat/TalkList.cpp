#include "app/views/chat/TalkList.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/chat/ChatLine.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/TextField.h"

namespace chat {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_SAY_SOMETHING = 91200001, TEXT_NEW_LINES = 91200004, TEXT_TODAY = 91200025 };

constexpr float GAP = 14;

std::string timeText(int64_t created)
{
    auto date = app.timeUtils.getDateBySec(created);
    auto clock = vz::dateText("%H:%M", date);
    int64_t daysAgo = app.timeUtils.getDay(created);
    return daysAgo == 0 ? text(TEXT_TODAY, {clock}) : fmt::format("{}/{} {}", date.month, date.day, clock);
}

}

void TalkList::build()
{
    view_ = add<vz::ScrollView>({.at = center(), .anchor = {.5f, .5f}}, size);
    empty_ = kit::label(*this, {.at = center()}, "", style::LABEL.colored(vz::Color(0xa9b6f0)));
    news_ = kit::button(
        *this, {.at = {size.w / 2, 34}, .z = 2}, "", kit::ButtonKind::Small, [this] { scrollToEnd(); }, 178);
    news_->visible = false;
    view_->onScroll = [this] {
        if (unseen_ && isAtEnd()) // the player has scrolled down to the new lines himself
            scrollToEnd();
    };
    listen(app.events, CHAT_HAVE_NEW_MSG_NOT_SHOW_EVENT, [this] { // also for new lines of another open list
        news_->visible = unseen_ > 0;
        news_->setTitle(text(TEXT_NEW_LINES, {unseen_}));
    });
}

bool TalkList::isAtEnd() const
{
    constexpr float NEARLY = 60;
    return view_->offset() + view_->size.h >= view_->content()->size.h - NEARLY;
}

void TalkList::scrollToEnd()
{
    constexpr float END = 100; // percent
    unseen_ = 0;
    news_->visible = false;
    view_->scrollTo(END);
}

void TalkList::show(const ChatModel::Lines& lines, const std::string& whenEmpty)
{
    fill(lines);
    empty_->setText(whenEmpty);
    empty_->visible = lines.empty();
    scrollToEnd();
}

void TalkList::update(const ChatModel::Lines& lines, int added)
{
    bool wasAtEnd = isAtEnd();
    float offset = view_->offset();
    fill(lines);
    empty_->visible = lines.empty();
    if (wasAtEnd)
        return scrollToEnd();
    view_->setOffset(offset);
    unseen_ += added;
    app.chatModel->showNoReadTips(unseen_); // lets this list show the button
}

/// Shows all lines, and the time after each longer pause.
void TalkList::fill(const ChatModel::Lines& lines)
{
    auto& content = *view_->content();
    content.removeChildren();
    std::vector<vz::Ptr<Node>> parts;
    int64_t before = 0;
    float height = GAP;
    for (auto& line : lines) {
        bool hasPause = line.created() - before >= app.chatModel->getChatTimeDiffSec();
        if (hasPause) {
            auto time = vz::make<Node>(Size{size.w, 22});
            kit::label(*time, {.at = time->center()}, timeText(line.created()),
                       style::LABEL.sized(15).colored(vz::Color(0xa9b6f0)));
            parts.push_back(time);
        }
        before = line.created();
        parts.push_back(vz::make<ChatLine>(line, size.w - 24));
    }
    for (auto& part : parts)
        height += part->size.h + GAP;
    view_->setContentSize({size.w, std::max(size.h, height)});
    float y = content.size.h - GAP;
    for (auto& part : parts) {
        content.add({.at = {size.w / 2, y}, .anchor = {.5f, 1}}, part);
        y -= part->size.h + GAP;
    }
}

// --- writing

TalkInput::TalkInput(float width, int64_t partner, std::function<void(const std::string&)> send)
    : Node(Size{width, HEIGHT}), partner_(partner), send_(std::move(send))
{}

void TalkInput::build()
{
    constexpr float BUTTON = 146, FACE = 58;
    constexpr int MAX_LETTERS = 40;
    float field = size.w - BUTTON - FACE - 18;
    auto ground = add<vz::NinePatch>({.at = {field / 2, size.h / 2}}, "ui/input", Size{field, 50});
    field_ = ground->add<vz::TextField>({.at = ground->center()},
                                        vz::TextField::Options{.size = {field - 36, 44},
                                                               .style = style::PAPER.sized(19),
                                                               .placeholder = text(TEXT_SAY_SOMETHING),
                                                               .maxLength = MAX_LETTERS});
    field_->setText(app.chatModel->unsentWords(partner_));
    field_->onChange = [this](const std::string& words) { app.chatModel->keepUnsentWords(partner_, words); };
    field_->onEnter = [this] {
        bool writesOn = !field_->text().empty(); // in an empty field, the return key closes a phone's keyboard
        sendWords();
        if (writesOn)
            field_->focus();
    };
    auto faces = add<vz::Button>({.at = {field + 8 + FACE / 2, size.h / 2}},
                                 vz::Button::Options{.picture = "ui/round", .size = {FACE, FACE}});
    faces->face()->add<vz::Sprite>({.at = faces->center()}, "image/configImage/chatRoom/face/1.png")->size = {40, 40};
    faces->onClick = [isPrivate = isPrivate()] { app.chatModel->openExpressionPanel(isPrivate); };
    kit::button(
        *this, {.at = {size.w - BUTTON / 2, size.h / 2}}, text(WORD_SEND), kit::ButtonKind::Yellow,
        [this] { sendWords(); }, BUTTON);
    listenForWords();
}

/// Adds chosen emojis to the field, and brings back words that the server has refused.
void TalkInput::listenForWords()
{
    listen(app.events, CHAT_EXPREESION_RENDER_CLICK_EVENT, [this](const ChatFace& face) {
        if (face.isComeFriend == isPrivate()) // chat and friends panel can both be open
            setWords(field_->text() + face.str + " ");
    });
    listen(app.events, CHAT_WORDS_REFUSED, [this](int64_t partner) {
        if (partner == partner_)
            field_->setText(app.chatModel->unsentWords(partner_));
    });
}

void TalkInput::setWords(const std::string& words)
{
    field_->setText(words);
    app.chatModel->keepUnsentWords(partner_, words);
}

void TalkInput::sendWords()
{
    auto words = field_->text();
    if (words.find_first_not_of(' ') == std::string::npos)
        return toast(TEXT_SAY_SOMETHING);
    setWords("");
    send_(words);
}

}
