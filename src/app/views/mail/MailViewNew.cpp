#include "app/views/mail/MailViewNew.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/mail.h"
#include "app/manager/toast.h"
#include "app/models/home/Door.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"
#include "table/items.pb.h"
#include "vz/RichText.h"
#include "vz/Window.h"

static const vz::RegisterScreen<mail::MailViewNew> registration{MAIL_VIEW};
static const Door door{FUNCTION_EMAIL, MAIL_VIEW};

namespace mail {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_UNREAD = 7000,
    TEXT_READ = 7001,
    TEXT_CHOOSE = 3100,
    TEXT_EMPTY = 3101,
    TEXT_NOTHING_TO_CLAIM = 3103,
    TEXT_FULL = 4052,
    TEXT_LINK = 48702,
    TEXT_CONFIRM = 500000298,
    TEXT_CONFIRMED = 500000917,
};

constexpr Size DETAIL{548, 558}, LIST{436, 558};
constexpr float TABS = 136;
constexpr float ENTER = .3f;
constexpr int ANIMATED_CELLS = 4; // the first cells, which appear one after the other

/// The text is mirrored back: the whole group is mirrored, as its panel is on the left.
vz::Ptr<vz::Button> tabAtRight(const std::string& title)
{
    auto tab = kit::sideTab(title, TABS);
    tab->label()->scale.x = -1;
    return tab;
}

}

void MailViewNew::build()
{
    showBg("ui/bg_post");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x141238, 110));
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(WORD_MAILBOX),
        .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY, ITEM_VITALITY_ENTRY, ITEM_ENERGY_ENTRY}}));
    addWindows();
    askToChoose(); // until the mails arrive
    tabs_->fill({Unread, Read});
    tabs_->onChange = [this](int tab) { choose(static_cast<Tab>(tab)); }; // after `fill`: there are no mails yet

    listen(model_.events, MailModelNew::MAIL_QUERY_SUCCESS, [this] { choose(tab_); });
    listen(model_.events, MailModelNew::MAIL_READ_SUCCESS, &MailViewNew::onRead);
}

void MailViewNew::addWindows()
{
    auto stage = addDesignNode(*this);
    float left = (stage->size.w - DETAIL.w - LIST.w - TABS) / 2, y = (stage->size.h - PublicPanel::HEIGHT) / 2 - 2;
    detail_ = kit::panel(*stage, {.at = {left + DETAIL.w / 2, y}}, DETAIL);
    kit::field(*detail_, {.at = detail_->center()}, {DETAIL.w - 50, DETAIL.h - 50}, .8f);
    letter_ = detail_->add<Node>({.anchor = {0, 0}}, DETAIL);

    side_ = stage->add<Node>({.at = {left + DETAIL.w, y}, .anchor = {0, .5f}}, Size{LIST.w + TABS, LIST.h});
    addListAndTabs();
    empty_ = stage->add<Node>({.at = {left + (DETAIL.w + LIST.w) / 2, y}, .anchor = {.5f, .5f}, .z = 2},
                              Size{DETAIL.w + LIST.w - 8, DETAIL.h});
    showEmptyBox(*empty_);
    empty_->visible = false;
}

void MailViewNew::addListAndTabs()
{
    tabs_ = side_->add<vz::TabGroup<int>>(
        {.at = {LIST.w - 14 + TABS, LIST.h - 40}, .z = -1}, vz::TabGroup<int>::Options{.column = true, .gap = 12},
        [](int tab, int) { return tabAtRight(text(tab == Unread ? TEXT_UNREAD : TEXT_READ)); });
    tabs_->scale.x = -1;
    tabs_->onLook = kit::styleTab;
    auto panel = kit::panel(*side_, {.at = {LIST.w / 2, LIST.h / 2}}, LIST);
    list_ = panel->add<vz::ScrollView>({.at = panel->center(), .anchor = {.5f, .5f}}, Size{LIST.w - 44, LIST.h - 50});
    claimAll_ = kit::button(
        *side_, {.at = {LIST.w + TABS / 2 - 4, 44}}, text(WORD_CLAIM_ALL), kit::ButtonKind::SmallYellow,
        [this] { claimAll(); }, TABS - 10);
    claimAll_->run(vz::forever(vz::seq(vz::scaleTo(1.1f, .6f), vz::scaleTo(1, .6f))));
    claimAll_->visible = false;
}

void MailViewNew::showEmptyBox(Node& on)
{
    constexpr int64_t POSTMASTER = 6021;
    constexpr float ZOOM = 2.2f;
    auto frame = kit::panel(on, {.at = on.center()}, on.size);
    auto place = frame->add<Node>({.at = frame->center(), .anchor = {.5f, .5f}}, Size{on.size.w - 36, on.size.h - 36});
    place->clips = true;
    float middle = place->size.w / 2;
    place->add<vz::Sprite>({.at = {middle + 8, place->size.h / 2 + 80}}, "ui/bg_post")->size = {1216, 684};
    place->add<vz::Sprite>({.at = {middle, 214}}, "ui/light_round_gold")->size = {800, 600};
    auto box = place->add<vz::Sprite>({.at = {middle + 183, 42}, .anchor = {.5f, 0}}, "ui/mail_box_empty");
    box->size = {253, 363};
    auto keeper = place->add<Role>({.at = {middle - 114, 62}}, POSTMASTER, ZOOM);
    keeper->touchable = false;
    speech(*place, {.at = {middle - 170, 400}, .z = 1}, text(TEXT_EMPTY));
}

void MailViewNew::onFocus()
{
    enableTouch(false);
    header_->showEnterAction();
    fadeBgIn();
    for (auto [node, way] : {std::pair(detail_, -DETAIL.w * 1.4f), std::pair(side_, side_->size.w * 1.4f)}) {
        Vec2 home = node->position;
        node->position.x += way;
        node->run(vz::moveTo(home, ENTER, vz::Ease::BackOut));
    }
    delay(ENTER, [this] { enableTouch(true); });
    nextFrame([this] { model_.QueryMailReq(); }); // first the screen appears
}

/// Slides the letter out to the left and the list to the right. Then both go back to their places, where `onFocus`
/// expects them.
double MailViewNew::onLoseFocus()
{
    header_->onlyRunOutAction();
    fadeBgOut(ENTER);
    empty_->run(vz::fadeOut(ENTER));
    for (auto [node, way] : {std::pair(detail_, -DETAIL.w * 1.4f), std::pair(side_, side_->size.w * 1.4f)}) {
        Vec2 home = node->position;
        node->run(vz::seq(vz::moveBy({way, 0}, ENTER, vz::Ease::BackIn),
                          vz::call([node = node, home] { node->position = home; })));
    }
    constexpr double SPARE = .01;
    return ENTER + SPARE; // the screen stays until everything has slid out
}

// --- the list

void MailViewNew::choose(Tab tab)
{
    tab_ = tab;
    chosen_ = nullptr;
    claimAll_->visible = tab == Unread && model_.canAward();
    fill();
}

void MailViewNew::fill()
{
    list_->content()->removeChildren();
    cells_.clear();
    for (auto& mail : MailModelNew::sorted(tab_ == Unread ? model_.unread_mails() : model_.read_mails())) {
        auto cell = vz::make<MailCell>(mail, list_->size.w);
        cell->anchor = {.5f, .5f};
        cell->onClick = [this, cell = cell.get()] { show(*cell); };
        if (cells_.size() < ANIMATED_CELLS && !hideEffect_) {
            cell->scale = {1.1f, 1.1f};
            cell->run(vz::scaleTo(1, .12f, vz::Ease::SineIn));
        }
        list_->content()->attach(cell);
        cells_.emplace_back(cell);
    }
    hideEffect_ = false;
    layOut();
}

/// Arranges the mails, and opens the first one.
void MailViewNew::layOut()
{
    showWhetherEmpty(cells_.empty());
    if (cells_.empty())
        return unchoose();
    float height = MailCell::HEIGHT * static_cast<float>(cells_.size());
    list_->setContentSize({list_->size.w, std::max(list_->size.h, height)});
    float y = list_->content()->size.h - MailCell::HEIGHT / 2;
    for (auto& cell : cells_) {
        cell->position = {list_->size.w / 2, y};
        y -= MailCell::HEIGHT;
    }
    list_->scrollTo(0);
    show(*cells_.front());
}

/// Called when the screen has been built again for another width: opens the letter that the player was reading.
void MailViewNew::restore(int64_t mail)
{
    for (auto& cell : cells_)
        if (cell && cell->mail.id() == mail)
            return show(*cell);
}

void MailViewNew::showWhetherEmpty(bool isEmpty)
{
    empty_->opacity = 1;
    empty_->visible = isEmpty;
    detail_->visible = list_->parent()->visible = !isEmpty;
}

// --- the letter

void MailViewNew::unchoose()
{
    if (chosen_)
        chosen_->setChosen(false);
    chosen_ = nullptr;
    letter_->removeChildren();
}

void MailViewNew::askToChoose()
{
    letter_->add<vz::Sprite>({.at = letter_->center() + Vec2{0, 50}}, "ui/mail_box_full")->size = {184, 264};
    kit::label(*letter_, {.at = {DETAIL.w / 2, 150}}, text(TEXT_CHOOSE), style::LABEL.sized(20));
}

void MailViewNew::show(MailCell& cell)
{
    unchoose();
    chosen_ = &cell;
    cell.setChosen(true);
    auto& mail = cell.mail;
    auto words = MailModelNew::getShowText(mail);
    kit::label(*letter_, {.at = {DETAIL.w / 2, DETAIL.h - 58}}, words.subject,
               style::TITLE.sized(25).colored(MailModelNew::getMailSubjectColor(mail.entry())))
        ->shrinkTo(DETAIL.w - 80, 12);
    showText(words, textHeight(mail));
    showPrizes(mail);
    showButtons(mail);
    if (tab_ == Unread && taskOf(mail) == Task::None) // others count as read when their task is done
        model_.ReadOneMailReq(mail.id());
}

/// Pinned mails are confirmed with a button. On the other tab all of them have been.
bool MailViewNew::needsConfirming(const msg::ClientMail& mail) const
{
    return tab_ == Unread && mail.entry() == MailModelNew::PINNED;
}

MailViewNew::Task MailViewNew::taskOf(const msg::ClientMail& mail) const
{
    if (!mail.prizes().empty())
        return Task::Claim;
    return needsConfirming(mail) ? Task::Confirm : Task::None;
}

float MailViewNew::textHeight(const msg::ClientMail& mail) const
{
    constexpr float ABOVE_BUTTON = 350, ABOVE_PRIZES = 245, ALONE = 430;
    if (needsConfirming(mail)) // a pinned mail; our server sends none with prizes
        return ABOVE_BUTTON;
    return mail.prizes().empty() ? ALONE : ABOVE_PRIZES;
}

void MailViewNew::showText(const MailModelNew::MailText& words, float height)
{
    Size area{DETAIL.w - 92, height};
    auto view = letter_->add<vz::ScrollView>({.at = {DETAIL.w / 2, DETAIL.h - 88}, .anchor = {.5f, 1}}, area);
    auto style = style::LABEL.sized(20).aligned(vz::Align::Left);
    vz::Ptr<Node> body;
    if (words.isPlain) {
        body = vz::make<vz::Label>(words.body, style.wrapped(area.w));
    } else {
        auto rich = vz::make<vz::RichText>(area.w, style);
        rich->setText(words.body);
        body = rich;
    }
    view->setContentSize({area.w, std::max(area.h, body->size.h)});
    view->content()->add({.at = {0, view->content()->size.h}, .anchor = {0, 1}}, body);
}

void MailViewNew::showPrizes(const msg::ClientMail& mail)
{
    constexpr float STEP = 92, SIDE = 80, Y = 158;
    if (mail.prizes().empty())
        return;
    letter_->add<vz::ColorRect>({.at = {DETAIL.w / 2, Y + 56}, .anchor = {.5f, .5f}}, Size{DETAIL.w - 92, 2},
                                vz::Color(0x7d93e8, 120));
    Size area{DETAIL.w - 80, SIDE + 12};
    auto view = letter_->add<vz::ScrollView>({.at = {DETAIL.w / 2, Y}, .anchor = {.5f, .5f}}, area,
                                             vz::ScrollView::Way::Sideways);
    float width = STEP * static_cast<float>(mail.prizes_size());
    view->setContentSize({std::max(area.w, width), area.h});
    float x = (view->content()->size.w - width + STEP) / 2;
    for (auto& prize : mail.prizes()) {
        auto shown = withPicture(prize); // for two kinds of prizes, an item that stands for them
        view->content()->add({.at = {x, area.h / 2}, .anchor = {.5f, .5f}}, itemOf(shown, SIDE));
        x += STEP;
    }
}

constexpr float BUTTONS_Y = 74, BUTTON_WIDTH = 170;

/// Below the letter, a mail with a task or a link has a button for each. A done task leaves a tag if there's no link.
void MailViewNew::showButtons(const msg::ClientMail& mail)
{
    constexpr float MIDDLE = DETAIL.w / 2, APART = 90;
    bool hasTask = taskOf(mail) != Task::None;
    bool isDone = model_.isMailRead(mail.id()); // a mail with a task counts as read when that is done
    bool hasLink = !mail.link().empty() && mail.link() != "0";
    if (hasTask && !isDone) {
        addTaskButton(mail, hasLink ? MIDDLE - APART : MIDDLE);
        if (hasLink)
            addLinkButton(mail, MIDDLE + APART);
    } else if (hasLink) {
        addLinkButton(mail, MIDDLE);
    } else if (hasTask) {
        kit::tag(*letter_, {.at = {MIDDLE, BUTTONS_Y}, .scale = 1.4f},
                 text(taskOf(mail) == Task::Claim ? WORD_COLLECTED : TEXT_CONFIRMED), "green");
    }
}

/// A button that claims the mail's prizes or confirms it. For the server, both are reading it.
void MailViewNew::addTaskButton(const msg::ClientMail& mail, float x)
{
    auto read = [this, id = mail.id()] {
        vz::playButtonSound(UI_EFFECT_MUSIC::OPEN_BOX);
        model_.ReadOneMailReq(id);
    };
    kit::button(*letter_, {.at = {x, BUTTONS_Y}}, text(taskOf(mail) == Task::Claim ? WORD_COLLECT : TEXT_CONFIRM),
                kit::ButtonKind::Yellow, read, BUTTON_WIDTH);
}

void MailViewNew::addLinkButton(const msg::ClientMail& mail, float x)
{
    kit::button(
        *letter_, {.at = {x, BUTTONS_Y}}, text(TEXT_LINK), kit::ButtonKind::Blue,
        [link = mail.link()] { vz::openUrl(link); }, BUTTON_WIDTH);
}

void MailViewNew::claimAll()
{
    vz::playButtonSound(UI_EFFECT_MUSIC::OPEN_BOX);
    if (!model_.canAward())
        return toast(text(TEXT_NOTHING_TO_CLAIM), colors::ITEM_NAME_ORGIN_COLOR);
    model_.ReadAllMailReq();
}

// --- after reading

static void tellWhatIsFull(const google::protobuf::RepeatedField<int64_t>& items)
{
    std::vector<std::string> names;
    for (int64_t entry : items)
        if (auto item = app.configUtils->getItemInfoByEntry(entry))
            names.push_back(text(item->name()));
    if (!names.empty())
        toast(fmt::format("{}{}", fmt::join(names, ","), text(TEXT_FULL)), colors::ITEM_NAME_ORGIN_COLOR);
}

/// Shows the prizes, after which the read mails leave the list. Without prizes they stay: the player is just reading
/// one.
void MailViewNew::onRead(const msg::ReadMailRes& reply)
{
    bool isChosenOneRead = chosen_ && std::ranges::count(reply.mails(), chosen_->mail.id());
    if (isChosenOneRead)
        show(*chosen_); // again, with a tag in place of its button
    if (reply.prizes().empty())
        queryMore(Entrance::Still);
    else
        RewardsPanel::show(prizesOf(reply), [this, owner = ownerRef(), ids = reply.mails()] {
            if (!owner.expired())
                sweep(ids);
        });
    tellWhatIsFull(reply.overflow_items());
}

/// Requests the mails that have arrived since the last query, once all others are read.
void MailViewNew::queryMore(Entrance entrance)
{
    if (!model_.unread_mails().empty() || model_.stillUnread() <= 0)
        return;
    hideEffect_ = entrance == Entrance::Still;
    model_.QueryMailReq();
}

constexpr float FLASH = .4f, SLIDE = .2f; // seconds

static void flashAndLeave(MailCell& cell, float wait)
{
    auto flash = cell.add<vz::ColorRect>({.at = cell.center(), .anchor = {.5f, .5f}, .z = 9}, cell.size,
                                         vz::Color(0xffffff, 200));
    flash->opacity = 0;
    flash->run(vz::seq(vz::wait(wait), vz::call([flash] { flash->opacity = 1; }), vz::fadeOut(FLASH)));
    cell.run(
        vz::seq(vz::wait(wait + SLIDE), vz::moveBy({-cell.size.w - 30, 0}, SLIDE, vz::Ease::SineIn), vz::removeSelf()));
}

/// A place in an animation where one starts after the other. From the ninth on, which can't be seen, all start
/// together, or a full mailbox would take many seconds.
static float turnOf(size_t index)
{
    constexpr size_t SEEN = 8;
    return static_cast<float>(std::min(index, SEEN));
}

/// After `wait` seconds the mails move up by so many places, one after the other. Returns when the last has arrived.
static float moveUp(const std::vector<vz::Ref<MailCell>>& mails, size_t places, float wait)
{
    constexpr float STEP = .06f;
    for (size_t i = 0; i < mails.size(); i++)
        mails[i]->run(
            vz::seq(vz::wait(wait + STEP * turnOf(i)),
                    vz::moveBy({0, MailCell::HEIGHT * static_cast<float>(places)}, SLIDE, vz::Ease::BackOut)));
    return wait + (mails.empty() ? 0 : STEP * turnOf(mails.size() - 1) + SLIDE);
}

/// The read mails leave one after the other. Then all others move up by as many places, even those that stood above the
/// read ones: `layOut` puts them right.
void MailViewNew::sweep(const google::protobuf::RepeatedField<int64_t>& ids)
{
    constexpr float STEP = .04f;
    if (ids.empty() || tab_ != Unread)
        return;
    enableTouch(false);
    size_t gone = 0;
    std::vector<vz::Ref<MailCell>> rest;
    for (auto& cell : cells_)
        if (cell && model_.isMailRead(cell->mail.id()))
            flashAndLeave(*cell, STEP * turnOf(gone++));
        else if (cell)
            rest.push_back(cell);
    cells_ = rest;
    chosen_ = nullptr;
    float allGone = STEP * turnOf(static_cast<size_t>(ids.size()) - 1) + FLASH; // seconds from now
    float allArrived = moveUp(rest, gone, allGone);
    delay(static_cast<double>(allArrived), [this] {
        claimAll_->visible = model_.canAward();
        layOut();
        enableTouch(true);
        queryMore(Entrance::Animated);
    });
}

}
