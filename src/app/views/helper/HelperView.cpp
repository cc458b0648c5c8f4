#include "app/views/helper/HelperView.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/helper.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/helper/HelperModel.h"
#include "app/models/home/Door.h"
#include "app/rules/feedback.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/lines.h"
#include "app/views/helper/AdviseDialog.h"
#include "vz/Clock.h"
#include "vz/Pictures.h"
#include <filesystem>
#include <fmt/format.h>

static const vz::RegisterScreen<helper::HelperView> registration{HELPER_VIEW};
static const Door door{FUNCTION_HELPER_VIEW, HELPER_VIEW};

namespace helper {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 1258,
    TEXT_ALL = 1259,
    TEXT_MINE = 1260,
    TEXT_WRITE = 1261,
    TEXT_HINT = 91200070,
    TEXT_EMPTY = 91200071,
    TEXT_DRAG = 91200072,
    TEXT_NO_PICTURE = 91200073,
    TEXT_NO_WORDS = 91200074,
};

constexpr Size WINDOW{726, 550};
constexpr size_t MAX_PICTURES = 4; // of a post
/// What the player has written and not sent yet is stored: a tap beside the window closes it, or his phone the game.
constexpr const char* UNSENT_KEY = "unsent_post";

/// Shows the text's first line, cut to this width.
void addExcerpt(vz::Node& on, const vz::Place& place, const std::string& words, float width)
{
    cutTo(*kit::label(on, place, words.substr(0, words.find('\n')), style::PAPER.sized(24)), width);
}

void showVotes(vz::Node& on, const HelperQuestion& question, float width)
{
    constexpr float Y = 36, SIDE = 122;
    kit::label(on, {.at = {24, Y}, .anchor = {0, .5f}}, fmt::format("{} {}", text(WORD_IN_FAVOUR), question.up),
               style::PAPER.sized(20).colored(style::GAIN));
    kit::label(on, {.at = {width - 24, Y}, .anchor = {1, .5f}}, fmt::format("{} {}", text(WORD_AGAINST), question.down),
               style::PAPER.sized(20).colored(style::NOT_ENOUGH));
    Size all{width - 2 * SIDE, 24};
    int64_t votes = question.up + question.down;
    if (!votes) {
        kit::bar(on, {.at = {width / 2, Y}}, kit::Bar::Life, all)->setPercent(0);
        return;
    }
    kit::bar(on, {.at = {width / 2, Y}}, kit::Bar::Foe, all)->setPercent(100);
    // The votes in favour cover their part of it, up to a line.
    float inFavour = all.w * static_cast<float>(question.up) / static_cast<float>(votes);
    auto window = on.add<vz::Node>({.at = {SIDE, Y}, .anchor = {0, .5f}}, Size{inFavour, 34});
    window->clips = true;
    kit::bar(*window, {.at = {all.w / 2, 17}}, kit::Bar::Life, all)->setPercent(100);
    if (question.up && question.down)
        on.add<vz::ColorRect>({.at = {SIDE + inFavour, Y}, .anchor = {.5f, .5f}}, Size{3, 24}, style::EDGE);
}

/// The height of a post in a list, with the space below. Votes and the operators' answer take more.
float heightOf(const HelperModel::RenderInfo& info)
{
    return info.height + (info.height > 0 && !info.description.empty() ? 40.f : 0.f);
}

/// A post in a list, with the operators' answer below.
vz::Ptr<vz::Node> rowOf(const HelperQuestion& question, float width, std::function<void()> open)
{
    auto info = HelperModel::getRenderInfoByStatus(question.status);
    auto row = vz::make<vz::Button>(
        vz::Button::Options{.picture = "ui/row_list_plain", .size = {width, heightOf(info) - 8}, .zooms = false});
    row->onClick = std::move(open);
    auto& face = *row->face();
    float top = row->size.h;
    bool isSuggestion = question.kind == "suggestion";
    auto kind = kit::tag(face, {.at = {24, top - 30}, .anchor = {0, .5f}},
                         text(isSuggestion ? WORD_SUGGESTION : WORD_BUG), isSuggestion ? "green" : "red");
    kit::label(face, {.at = {36 + kind->size.w, top - 30}, .anchor = {0, .5f}}, question.nickname,
               style::PAPER.sized(20).colored(style::INK_LABEL));
    kit::label(face, {.at = {width - 26, top - 30}, .anchor = {1, .5f}}, info.label,
               style::PAPER.sized(19).colored(info.color));
    face.add<vz::ColorRect>({.at = {20, top - 50}, .anchor = {0, .5f}}, Size{width - 40, 2}, vz::Color(0xb98a54, 128));
    addExcerpt(face, {.at = {24, top - 84}, .anchor = {0, .5f}}, question.content, width - 50);
    if (info.description.empty()) // not published yet: there is neither an answer nor a vote
        return row;
    kit::label(face, {.at = {24, top - 120}, .anchor = {0, .5f}}, info.description,
               style::PAPER.sized(18).colored(style::INK_LABEL));
    showVotes(face, question, width);
    return row;
}

}

// --- the lists

void FeedBackPanel::build()
{
    constexpr float TABS = 44;
    auto tabs =
        add<vz::TabGroup<List>>({.at = {0, size.h - 48}}, vz::TabGroup<List>::Options{.gap = 6}, [](List list, int) {
            return kit::topTab(text(list == Shown ? TEXT_ALL : list == Mine ? TEXT_MINE : WORD_ADOPTED), 140);
        });
    view_ = add<vz::ScrollView>({.anchor = {0, 0}}, Size{size.w, size.h - TABS});
    view_->onScroll = [this] {
        if (view_->percent() >= 100)
            requestMore();
    };
    tabs->onLook = kit::styleTab;
    tabs->onChange = [this](List list) { choose(list); };
    kit::button(
        *this, {.at = {size.w - 90, size.h - 26}}, text(TEXT_WRITE), kit::ButtonKind::SmallYellow,
        [] { app.helperModel->openSubmitPanel(); }, 150);
    listen(app.events, HELPER_GET_MY_QUESTION_INFO_EVENT, &FeedBackPanel::updateMyQuestionPanel);
    listen(app.events, HELPER_GET_SHOW_LIST_EVENT, [this](const HelperQuestions& questions) {
        questions_[Shown] = questions;
        show();
    });
    listen(app.events, HELPER_GET_ACCEPT_INFO_EVENT, &FeedBackPanel::addAdopted);
    listen(app.events, HELPER_DOWN_OR_UP_ONE_EVENT, &FeedBackPanel::updateVotes);
    tabs->fill({Shown, Mine, Adopted});
}

/// Only the adopted posts come in pages; the other lists are complete.
void FeedBackPanel::requestMore()
{
    if (list_ != Adopted || !hasMore_)
        return;
    hasMore_ = false; // until the reply tells
    app.helperModel->acceptReq(++page_);
}

/// Takes over a page of adopted posts. An empty one was the last.
void FeedBackPanel::addAdopted(const HelperQuestions& page)
{
    auto& adopted = questions_[Adopted];
    if (page_ == 1)
        adopted.clear();
    adopted.insert(adopted.end(), page.begin(), page.end());
    hasMore_ = !page.empty();
    show();
}

/// The player has voted on a post, which may be in several lists.
void FeedBackPanel::updateVotes(const HelperQuestion& voted)
{
    for (auto& [list, questions] : questions_)
        for (auto& question : questions)
            if (question.id == voted.id)
                question = voted;
    show();
}

/// Shows what is known of a list, and loads it anew.
void FeedBackPanel::choose(List list)
{
    list_ = list;
    page_ = 1;
    hasMore_ = false;
    show();
    auto& model = *app.helperModel;
    list == Mine ? model.requestMyQuestionInfo() : list == Shown ? model.requestShowList() : model.acceptReq();
}

void FeedBackPanel::updateMyQuestionPanel(const HelperQuestions& questions)
{
    questions_[Mine] = questions;
    for (auto& question : questions_[Mine])
        question.isSelf = question.notEnabled = true; // players don't vote on their own posts
    show();
}

void FeedBackPanel::addNewDataToMyQuestion(const HelperQuestion& question)
{
    questions_[Mine].insert(questions_[Mine].begin(), question);
    show();
}

void FeedBackPanel::show()
{
    auto& content = *view_->content();
    content.removeChildren();
    auto& questions = questions_[list_];
    float height = 0;
    for (auto& question : questions)
        height += heightOf(HelperModel::getRenderInfoByStatus(question.status));
    view_->setContentSize({view_->size.w, std::max(view_->size.h, height)});
    if (questions.empty())
        kit::label(content, {.at = content.center()}, text(TEXT_EMPTY), style::LABEL.sized(20));
    float y = content.size.h;
    for (auto& question : questions) {
        float row = heightOf(HelperModel::getRenderInfoByStatus(question.status));
        if (row <= 0) // of a status that doesn't exist yet
            continue;
        content.add({.at = {view_->size.w / 2, y - row / 2}},
                    rowOf(question, view_->size.w, [this, question] { open(question); }));
        y -= row;
    }
}

void FeedBackPanel::open(const HelperQuestion& question)
{
    auto shown = question;
    bool canVote = list_ == Shown; // the player's own posts and the adopted ones are only to read
    shown.notEnabled |= !canVote;
    vz::make<AdviseDialog>(shown)->open();
}

// --- writing

SubmitPanel::SubmitPanel() : LayerDialog(text(TEXT_WRITE), {620, 440}) {}

void SubmitPanel::build()
{
    constexpr int LETTERS = 300;
    LayerDialog::build();
    auto kinds = bg->add<vz::TabGroup<int>>({.at = {44, 338}}, vz::TabGroup<int>::Options{.gap = 6}, [](int kind, int) {
        return kit::topTab(text(kind == HelperModel::Bug ? WORD_BUG : WORD_SUGGESTION), 130);
    });
    kinds->onLook = kit::styleTab;
    kinds->onChange = [this](int kind) { kind_ = kind; };
    kinds->fill({HelperModel::Suggestion, HelperModel::Bug});
    auto card = kit::card(*bg, {.at = {310, 224}}, {540, 230});
    words_ = card->add<vz::TextField>({.at = card->center()}, vz::TextField::Options{.size = {500, 200},
                                                                                     .style = style::PAPER.sized(20),
                                                                                     .placeholder = text(TEXT_HINT),
                                                                                     .maxLength = LETTERS,
                                                                                     .isMultiline = true});
    words_->setText(app.roleModel->getRoleItem(UNSENT_KEY));
    words_->onChange = [](const std::string& words) { app.roleModel->setRoleItem(UNSENT_KEY, words); };
    kit::button(*bg, {.at = {500, 62}}, text(WORD_SEND), kit::ButtonKind::Yellow, [this] { send(); });
    pictures_ = bg->add<Node>({.at = {40, 62}, .anchor = {0, .5f}}, Size{350, 60});
    showPictures();
    listen(app.events, FILE_DROPPED, &SubmitPanel::attach);
    listen(app.events, HELPER_UPLOAD_IMG_EVENT, [this](const UploadedPicture& picture) {
        if (attached_.size() < MAX_PICTURES) // several may have been dropped at once
            attached_.push_back(picture);
        showPictures();
    });
}

void SubmitPanel::send()
{
    if (words_->text().empty())
        return toast(TEXT_NO_WORDS);
    std::string names;
    for (auto& picture : attached_)
        names += (names.empty() ? "" : ";") + picture.name;
    app.helperModel->reportQuestion(static_cast<HelperModel::Kind>(kind_), words_->text(), names);
}

/// Attaches a picture. It is uploaded at once; the post later refers to it by name.
void SubmitPanel::attach(const std::string& file)
{
    std::error_code error;
    bool isTooLarge = std::filesystem::file_size(file, error) > MAX_FEEDBACK_PICTURE;
    if (isTooLarge || attached_.size() >= MAX_PICTURES || !vz::Pictures::get().add(file))
        return toast(TEXT_NO_PICTURE);
    app.helperModel->uploadImg(file);
}

void SubmitPanel::showPictures()
{
    constexpr float SIDE = 56, STEP = 64;
    pictures_->removeChildren();
    if (attached_.empty())
        kit::label(*pictures_, {.at = {0, 30}, .anchor = {0, .5f}}, text(TEXT_DRAG),
                   style::LABEL.sized(17).wrapped(pictures_->size.w));
    float x = SIDE / 2;
    for (auto& picture : attached_) {
        pictures_->add<vz::Sprite>({.at = {x, 30}}, picture.file)->size = {SIDE, SIDE};
        x += STEP;
    }
}

void SubmitPanel::left()
{
    LayerDialog::left();
    app.events.dispatch(CLOSE_SUBMIT_QUESTION_PANEL_EVENT);
}

// --- the screen

void HelperView::showReader()
{
    constexpr int64_t SCHOLAR = 1011;
    float left = std::max(size.w / 2 - 568, -40.f); // on a narrow screen the window covers a part of the box
    add<vz::Sprite>({.at = {left + 190, 210}, .z = -1}, "ui/light_round_gold")->size = {560, 500};
    add<Role>({.at = {left + 134, 92}}, SCHOLAR, 2.f)->touchable = false;
    box_ = add<vz::Sprite>({.at = {left + 304, 16}, .anchor = {.5f, 0}, .z = 1}, "ui/feedback_box");
    box_->size = {197, 246};
}

void HelperView::playNoteAnimation()
{
    constexpr float FALLS = .5f;
    auto note = add<vz::Sprite>({.at = box_->position + vz::Vec2{0, 330}}, "ui/card");
    note->size = {44, 54};
    note->run(
        vz::seq(vz::spawn(vz::moveBy({0, -150}, FALLS, vz::Ease::SineIn), vz::rotateBy(20, FALLS)), vz::removeSelf()));
}

void HelperView::build()
{
    if (!app.helperModel)
        app.helperModel = std::make_shared<HelperModel>();
    showBg("ui/bg_library");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -90}, size, vz::Color(0x1a1450, 76));
    showReader();
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}));
    float right = std::min(size.w - WINDOW.w / 2 - 8, size.w / 2 + 187);
    auto frame = kit::panel(*this, {.at = {right, 287}, .z = 2}, WINDOW);
    board_ = frame->add<FeedBackPanel>({.at = {32, 32}, .anchor = {0, 0}}, Size{WINDOW.w - 64, WINDOW.h - 64});
    listen(app.events, OPEN_SUBMIT_QUESTION_PANEL_EVENT, [this] { openSubmitPanel(); });
    listen(app.events, CLOSE_SUBMIT_QUESTION_PANEL_EVENT, [this] { submit_ = nullptr; });
    listen(app.events, SUBMIT_QUESTION_SUCCESS_EVENT, &HelperView::onSubmitted);
}

void HelperView::openSubmitPanel()
{
    if (submit_)
        return;
    auto panel = vz::make<SubmitPanel>();
    submit_ = panel;
    panel->open(this);
}

/// The new post appears in the player's list at once, without a request.
void HelperView::onSubmitted(const SubmittedQuestion& sent)
{
    app.roleModel->setRoleItem(UNSENT_KEY, "");
    if (submit_)
        submit_->close();
    playNoteAnimation();
    board_->addNewDataToMyQuestion({.nickname = app.role().getNickName(),
                                    .avatar = app.role().getAvatar(),
                                    .level = app.role().getRoleLevel(),
                                    .kind = sent.typeNum == HelperModel::Bug ? "bug" : "suggestion",
                                    .content = sent.content,
                                    .images = sent.images,
                                    .created = vz::Clock::get().serverTime(),
                                    .isSelf = true,
                                    .notEnabled = true}); // players don't vote on their own posts
}

}
