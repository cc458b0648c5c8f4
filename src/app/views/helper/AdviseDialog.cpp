#include "app/views/helper/AdviseDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/PictureView.h"
#include "app/views/common/heads.h"
#include "vz/Pictures.h"
#include "vz/ScrollView.h"
#include "vz/Text.h"

namespace helper {

namespace {

constexpr vz::Size WINDOW{640, 500};

}

AdviseDialog::AdviseDialog(HelperQuestion question)
    : BaseConfirmDialog({.size = WINDOW, .guide = "", .hasTitle = false}), question_(std::move(question))
{}

void AdviseDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn().setInfoBgSize(); // the parchment takes the buttons' place
    showAuthor();
    // Above the dialog's background, which gets no touches.
    auto& card = *add<Node>({.at = infoWarpBg->position, .anchor = {.5f, .5f}, .z = 1}, infoWarpBg->size);
    vz::Size area{card.size.w - 60, 150};
    auto view = card.add<vz::ScrollView>({.at = {30, card.size.h - 110}, .anchor = {0, 1}}, area);
    auto words = vz::make<vz::Label>(question_.content, style::PAPER.sized(20).wrapped(area.w));
    view->setContentSize({area.w, std::max(area.h, words->size.h)});
    view->content()->add({.at = {0, view->content()->size.h}, .anchor = {0, 1}}, words);
    pictures_ = card.add<Node>({.at = {30, 96}, .anchor = {0, 0}}, vz::Size{area.w, 60});
    votes_ = card.add<Node>({.anchor = {0, 0}}, card.size);
    showVotes();
    showPicture(0);
}

void AdviseDialog::showAuthor()
{
    auto& card = *infoWarpBg;
    auto& role = app.role();
    bool isOwn = question_.isSelf;
    float y = card.size.h - 56;
    card.add<PlayerHeadIcon>(
        {.at = {64, y}},
        PlayerHeadIcon::Data{.avatar = isOwn ? role.getAvatar() : question_.avatar, .level = question_.level}, 72.f);
    kit::label(card, {.at = {112, y + 16}, .anchor = {0, .5f}}, isOwn ? role.getNickName() : question_.nickname,
               style::PAPER.sized(22));
    bool isSuggestion = question_.kind == "suggestion";
    kit::label(card, {.at = {112, y - 16}, .anchor = {0, .5f}}, text(isSuggestion ? WORD_SUGGESTION : WORD_BUG),
               style::PAPER.colored(isSuggestion ? style::COST : colors::ADVISE_TYPE_RED_COLOR));
    auto date = app.timeUtils.getDateBySec(question_.created);
    kit::label(card, {.at = {card.size.w - 30, y}, .anchor = {1, .5f}}, vz::dateText("%y-%m-%d %X", date),
               style::PAPER.sized(17).colored(style::INK_LABEL));
}

void AdviseDialog::showVotes()
{
    votes_->removeChildren();
    bool isVotingOpen = !question_.notEnabled; // it isn't on the player's own posts, nor on adopted ones
    float x = votes_->size.w / 2 - 110;
    for (auto [kind, title, count, hasVoted] :
         {std::tuple(HelperModel::Vote::Down, WORD_AGAINST, question_.down, question_.hadDown),
          std::tuple(HelperModel::Vote::Up, WORD_IN_FAVOUR, question_.up, question_.hadUp)}) {
        auto words = fmt::format("{} {}", text(title), vz::numberSwitch(static_cast<double>(count)));
        kit::button(*votes_, {.at = {x, 50}}, words,
                    kind == HelperModel::Vote::Up ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue,
                    [this, kind = kind] { vote(kind); })
            ->setEnabled(isVotingOpen && !hasVoted);
        x += 220;
    }
}

/// A player can vote only once on a post.
void AdviseDialog::vote(HelperModel::Vote vote)
{
    app.helperModel->upOrDownReq(question_.id, vote);
    (vote == HelperModel::Vote::Up ? question_.up : question_.down)++;
    question_.hadUp = question_.hadDown = true;
    showVotes();
    app.events.dispatch(HELPER_DOWN_OR_UP_ONE_EVENT, question_);
}

/// Loads the pictures one after the other, until one isn't available.
void AdviseDialog::showPicture(size_t number)
{
    auto names = question_.images.empty() ? std::vector<std::string>() : vz::split(question_.images, ";");
    if (number >= names.size())
        return;
    app.helperModel->loadImg(names[number], HelperModel::Thumbnail,
                             [self = vz::Ref<AdviseDialog>(this), number, name = names[number]](auto& file) {
                                 if (!self || !vz::Pictures::get().add(file))
                                     return;
                                 self->addThumbnail(number, name, file);
                                 self->showPicture(number + 1);
                             });
}

static void showWholePicture(const std::string& file)
{
    if (!vz::Pictures::get().add(file))
        return;
    auto view = app.scene->getLayerPop()->add<PictureView>({.z = 1000}, file);
    view->setCloseCallback([view] { view->remove(); });
}

/// A tap shows the whole picture.
void AdviseDialog::addThumbnail(size_t number, const std::string& name, const std::string& file)
{
    constexpr float SIDE = 56, STEP = 66;
    auto picture = pictures_->add<vz::Button>({.at = {SIDE / 2 + STEP * static_cast<float>(number), SIDE / 2}},
                                              vz::Button::Options{.picture = file, .size = {SIDE, SIDE}});
    picture->onClick = [name] { app.helperModel->loadImg(name, HelperModel::Full, showWholePicture); };
}

}
