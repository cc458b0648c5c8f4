#include "app/views/arena/AwardRender.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/heads.h"

namespace arena {

namespace {

constexpr int64_t TEXT_FRIENDS = 1401;

}

AwardRender::AwardRender(Options options) : Node(SIZE), options_(std::move(options))
{
    anchor = {.5f, .5f};
}

void AwardRender::build()
{
    content_ = add<Node>({.at = center(), .anchor = {.5f, .5f}}, SIZE);
    content_->add<vz::Sprite>({.at = center()}, fmt::format("ui/card_ground_{}", options_.quality))->size = {
        SIZE.w - 16, SIZE.h - 16};
    content_->add<vz::NinePatch>({.at = center(), .z = 1}, fmt::format("ui/card_hero_{}", options_.quality), SIZE);
    auto plate =
        content_->add<vz::NinePatch>({.at = {SIZE.w / 2, SIZE.h - 36}, .z = 2}, "ui/name", vz::Size{SIZE.w - 40, 38});
    kit::label(*plate, {.at = plate->center()}, options_.title, style::LABEL.sized(21));
    showPrizes();
    friend_ = content_->add<Node>({.at = {18, 22}, .anchor = {0, 0}, .z = 2}, vz::Size{SIZE.w - 36, 66});
    claim_ = kit::button(*this, {.at = {SIZE.w / 2, 46}, .z = 3}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow,
                         options_.claim, 170);
    stamp_ = kit::label(*this, {.at = {SIZE.w / 2, 60}, .z = 3, .turn = -15}, text(WORD_PICKED_UP),
                        style::LABEL.sized(30).colored(style::NOT_ENOUGH_DARK));
    notReachedLabel_ = kit::label(*this, {.at = {SIZE.w / 2, 46}, .z = 3}, options_.notReachedText,
                                  style::LABEL.sized(22).colored(style::NOT_ENOUGH_DARK));
    showFriends(options_.friendInfo);
    show(options_.state);
}

void AwardRender::showPrizes()
{
    constexpr float ITEM = 82;
    auto count = static_cast<int>(options_.awards.size());
    for (int i = 0; i < count; i++) {
        bool isAlone = i == count - 1 && i % 2 == 0;
        float x = isAlone ? SIZE.w / 2 : SIZE.w / 2 + (i % 2 ? 1 : -1) * (ITEM / 2 + 6);
        float y = SIZE.h - 112 - static_cast<float>(i / 2) * (ITEM + 8);
        content_->add({.at = {x, y}, .z = 2}, itemOf(options_.awards[static_cast<size_t>(i)], ITEM));
    }
}

void AwardRender::showFriends(const msg::RankAwardFriendInfo& friends)
{
    friend_->removeChildren();
    if (!friends.friend_count())
        return;
    stamp_->position.y = 112; // leaves the friend's name to read
    friend_->add({.at = {32, 33}},
                 vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{friends.friend_avatar(), friends.friend_frame()}, 58));
    kit::label(*friend_, {.at = {68, 46}, .anchor = {0, .5f}}, friends.friend_name(), style::LABEL.sized(16));
    kit::label(*friend_, {.at = {68, 20}, .anchor = {0, .5f}}, text(TEXT_FRIENDS, {friends.friend_count()}),
               style::LABEL.sized(13))
        ->shrinkTo(SIZE.w - 110);
}

void AwardRender::show(State state)
{
    claim_->visible = state == Ready;
    stamp_->visible = state == Claimed;
    notReachedLabel_->visible = state == NotYet;
    friend_->visible = state != Ready;
    content_->tint = state == Claimed ? vz::Color(0x78789a) : vz::WHITE;
}

}
