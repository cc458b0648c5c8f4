#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/store/RechargeModel.h"
#include "app/rules/vip.h"
#include "app/views/common/Item.h"
#include "app/views/common/purchases.h"
#include "app/views/recharge/RechargePanel.h"
#include "table/player.pb.h"
#include "vz/ScrollView.h"
#include "vz/Text.h"

namespace recharge {

namespace {

constexpr int64_t TEXT_PRIVILEGES = 99000012;

/// The privilege's number as text, such as "12"; empty for privileges without one.
std::string valueAt(const table::VipInfo& privilege, int64_t vip)
{
    return vip < privilege.vip_size() && vz::toNumber(privilege.vip(static_cast<int>(vip)))
               ? privilege.vip(static_cast<int>(vip))
               : "";
}

/// Whether everybody has some of the privilege from the start, and the highest level has more of it.
bool growsFromStart(const table::VipInfo& privilege)
{
    auto numberAt = [&](int level) { return vz::toNumber(privilege.vip(level)).value_or(0); };
    int highest = privilege.vip_size() - 1;
    return numberAt(0) > 0 && numberAt(highest) > numberAt(0);
}

/// Whether the page of a VIP level lists the privilege. The page of level 0 shows what can grow, the others what is
/// different from level 0.
bool hasBenefitAt(const table::VipInfo& privilege, int64_t vip)
{
    if (!privilege.is_show() || vip >= privilege.vip_size())
        return false;
    if (vip == 0)
        return growsFromStart(privilege);
    return privilege.vip(static_cast<int>(vip)) != privilege.vip(0);
}

/// The privileges on the page of a VIP level, in their order.
std::vector<const table::VipInfo*> privilegesAt(int64_t vip)
{
    std::vector<const table::VipInfo*> listed;
    for (auto& privilege : app.configUtils->getAllVipInfo())
        if (hasBenefitAt(privilege, vip))
            listed.push_back(&privilege);
    std::ranges::sort(listed, {}, [](auto privilege) { return privilege->sort(); });
    return listed;
}

/// The height of each line in a list. If they don't all fit, none is cut at the lower edge.
float pitchOf(float lines, float listHeight)
{
    constexpr float LEAST = 30, MOST = 34;
    float pitch = std::clamp(listHeight / std::max(lines, 1.f), LEAST, MOST);
    bool allFit = lines * pitch <= listHeight;
    return allFit ? pitch : listHeight / std::floor(listHeight / pitch);
}

}

void VipLibertyPanel::build()
{
    content_ = add<vz::Node>({}, size);
    auto turn = [this](float x, float way) {
        auto arrow = add<vz::Button>({.at = {x, size.h - 34}, .z = 2},
                                     vz::Button::Options{.picture = "ui/round", .size = {52, 52}});
        arrow->face()->add<vz::Sprite>({.at = arrow->size.center()}, "ui/arrow")->scale = {.46f * way, .46f};
        arrow->onClick = [this, way] { showLevel(level_ + static_cast<int64_t>(way)); };
    };
    turn(size.w / 2 - 170, -1);
    turn(size.w / 2 + 170, 1);
    constexpr int64_t FIRST = 1; // players without a VIP level first see what this one would bring
    showLevel(std::max<int64_t>(app.role().getVip(), FIRST));
}

void VipLibertyPanel::update(std::vector<bool> bought)
{
    bought_ = std::move(bought);
    showLevel(level_);
}

void VipLibertyPanel::updateAfterBuyGifs(int64_t vip)
{
    auto place = static_cast<size_t>(vip);
    bought_.resize(std::max(bought_.size(), place + 1));
    bought_[place] = true;
    showLevel(level_);
}

void VipLibertyPanel::showLevel(int64_t vip)
{
    auto levels = app.configUtils->getVipInfo(VIP_EXPERIENCE);
    level_ = std::clamp<int64_t>(vip, 0, levels ? levels->vip_size() - 1 : 0);
    content_->removeChildren();
    kit::label(*content_, {.at = {size.w / 2, size.h - 34}}, text(TEXT_PRIVILEGES, {level_}),
               style::TITLE.colored(vz::Color(0xffe98a)));
    showPrivileges();
    showGift();
}

void VipLibertyPanel::showPrivileges()
{
    auto listed = privilegesAt(level_);
    vz::Size window{size.w - 24, size.h - 250};
    kit::card(*content_, {.at = {12, 176}, .anchor = {0, 0}}, window);
    auto list =
        content_->add<vz::ScrollView>({.at = {28, 186}, .anchor = {0, 0}}, vz::Size{window.w - 32, window.h - 20});
    constexpr float READABLE = 330; // least width of a line
    int columns = window.w < 2 * READABLE ? 1 : 2;
    float rows = std::ceil(static_cast<float>(listed.size()) / static_cast<float>(columns));
    float columnWidth = list->size.w / static_cast<float>(columns);
    float pitch = pitchOf(rows, list->size.h);
    bool scrolls = rows * pitch > list->size.h;
    if (scrolls) {
        auto more = content_->add<vz::Sprite>({.at = {size.w / 2, 180}, .z = 2, .scale = .5f}, "ui/arrow_down");
        list->onScroll = [list, more] { more->visible = list->percent() < 99; };
    }
    list->setContentSize({list->size.w, std::max(list->size.h, rows * pitch)});
    for (size_t i = 0; i < listed.size(); i++) {
        auto place = static_cast<int>(i);
        float x = static_cast<float>(place % columns) * columnWidth;
        float y = list->content()->size.h - pitch * (static_cast<float>(place / columns) + .5f);
        showPrivilege(*list->content(), {x, y}, columnWidth, *listed[i]);
    }
}

/// A line with the privilege and its number. It is green when it is better than on the level before.
void VipLibertyPanel::showPrivilege(vz::Node& list, vz::Vec2 at, float width, const table::VipInfo& privilege)
{
    auto value = valueAt(privilege, level_);
    bool isBetter = level_ > 0 && value != valueAt(privilege, level_ - 1);
    auto look = style::PAPER.colored(isBetter ? style::GAIN : style::INK);
    list.add<vz::Sprite>({.at = {at.x + 14, at.y}}, "ui/star_small_on")->size = {18, 18};
    auto line = kit::label(list, {.at = {at.x + 30, at.y}, .anchor = {0, .5f}}, text(privilege.des()), look);
    line->shrinkTo(width - 90, 12);
    if (!value.empty() && value != "1") // 1 only says that the player has it
        kit::label(list, {.at = {at.x + width - 16, at.y}, .anchor = {1, .5f}}, value, look.sized(19));
}

void VipLibertyPanel::showGift()
{
    auto gift = vipGiftAt(VIP_ONLY_ONE_GIFT_ENTRY, level_);
    if (!gift.drop)
        return;
    auto card = kit::row(*content_, {.at = {12, 10}, .anchor = {0, 0}}, {size.w - 24, 154}, kit::Row::Gold);
    kit::label(*card, {.at = {22, 132}, .anchor = {0, .5f}}, text(WORD_VIP_GIFT, {level_}), style::PAPER.sized(19));
    auto prizes = app.role().getItemsByDropId(gift.drop);
    constexpr float LEFT = 16, BUTTON = 216;
    float step =
        std::min(104.f, (card->size.w - LEFT - BUTTON) / static_cast<float>(std::max<size_t>(prizes.size(), 1)));
    for (size_t i = 0; i < prizes.size(); i++)
        card->add({.at = {LEFT + step * (static_cast<float>(i) + .5f), 64}},
                  itemOf(prizes[i], std::min(92.f, step - 6)));
    float right = card->size.w - 112;
    bool isBought = static_cast<size_t>(level_) < bought_.size() && bought_[static_cast<size_t>(level_)];
    if (isBought) {
        kit::label(*card, {.at = {right, 64}}, text(WORD_BOUGHT), style::PAPER.sized(22).colored(style::INK_LABEL));
        return;
    }
    if (gift.formerPrice)
        kit::label(*card, {.at = {right, 118}}, text(WORD_FORMER_PRICE, {gift.formerPrice}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    auto buy = kit::button(
        *card, {.at = {right, 60}}, "", kit::ButtonKind::Yellow,
        [vip = level_, price = gift.price, prizes] {
            if (diamondEnoughJudge(price))
                app.rechargeModel->requestBuyVIPGifs(vip, prizes);
        },
        190);
    kit::price(*buy->face(), {.at = buy->face()->center()}, "ui/res_diamond", std::to_string(gift.price),
               style::YELLOW_BUTTON);
    buy->setEnabled(level_ <= app.role().getVip());
}

}
