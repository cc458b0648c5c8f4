#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/spirit.h"
#include "message/spirit.pb.h"

/// Element spirits, their jewels and their book: `app.spiritModel`, while their screen is open. The spirits and jewels
/// themselves are part of the player's state.
class SpiritModel : public ModelBase
{
public:
    using Sprite = msg::ElementSpriteRecord;
    using Jewel = msg::ElementJewelRecord;

    SpiritModel();

    vz::Events events;
    static constexpr vz::Event<> UPDATE_SPRITE_BOOK_PANEL_EVENT{"UPDATE_SPRITE_BOOK_PANEL_EVENT"};
    static constexpr vz::Event<> UPDATE_SPRITE_BOOK_REWARD_EVENT{"UPDATE_SPRITE_BOOK_REWARD_EVENT"};
    static constexpr vz::Event<Prizes> SHOW_ELEMENT_SPRITE_REWARDS{"SHOW_ELEMENT_SPRITE_REWARDS"};
    // Panels open each other with these: for the worn spirit, a slot from 1, or a jewel.
    static constexpr vz::Event<> OPEN_SPRITE_UPGRADE_LEVEL_PANEL_EVENT{"OPEN_SPRITE_UPGRADE_LEVEL_PANEL_EVENT"};
    static constexpr vz::Event<> OPEN_SPRITE_UPGRADE_GRADE_PANEL_EVENT{"OPEN_SPRITE_UPGRADE_GRADE_PANEL_EVENT"};
    static constexpr vz::Event<int64_t> OPEN_JEWEL_BAG_PANEL_EVENT{"OPEN_JEWEL_BAG_PANEL_EVENT"};
    static constexpr vz::Event<int64_t> OPEN_JEWEL_ATTR_PANEL_EVENT{"OPEN_JEWEL_ATTR_PANEL_EVENT"};
    static constexpr vz::Event<int64_t> OPEN_JEWEL_UPLEVEL_PANEL_EVENT{"OPEN_JEWEL_UPLEVEL_PANEL_EVENT"};
    static constexpr vz::Event<int64_t> OPEN_JEWEL_UPGRADE_PANEL_EVENT{"OPEN_JEWEL_UPGRADE_PANEL_EVENT"};

    // --- the upgrade that the next notice of gained attributes is about
    int attrStyleType = 0;            // an AttrStyleTYPE; 0 for none
    int64_t hero_entry = 0;           // the hero on the screen
    int64_t sprite_id = 0;            // the spirit that is upgraded
    std::vector<std::string> content; // newly active talents

    // --- requests; changes come as notifications of the player state
    void equipSpiritReq(int64_t hero, int64_t spirit);
    void removeSpiritReq(int64_t hero, int64_t spirit);
    void upgradeLevelSpiritReq(int64_t hero, int64_t spirit);
    void upgradeGradeSpiritReq(int64_t hero, int64_t spirit);
    void equipJewelReq(int64_t hero, int64_t jewel, int64_t slot);
    void removeJewelReq(int64_t hero, int64_t jewel, int64_t slot);
    void upLevelJewelReq(int64_t jewel, const std::vector<int64_t>& materials);
    void upGradeJewelReq(int64_t jewel);
    void elementBookQueryReq() { send(msg::ElementBookQueryReq()); }
    void elementBookAwardReq(int64_t book) { ask(&msg::ElementBookAwardReq::set_book_id, book); }

    // --- spirits
    /// The spirit that a hero wears, or null.
    static const Sprite* getHeroElementSprite(int64_t hero);
    static int64_t getElementMaxGrade(int64_t quality);
    /// Unworn spirits, the strongest first.
    static std::vector<const Sprite*> getSortElementSprites();

    struct Slot
    {
        int64_t index;
        int64_t openGrade;      // 0: the slot is open
        const Jewel* jewelData; // null when it is empty
    };
    static std::vector<Slot> parseSpriteJewelsData(const Sprite& spirit);
    static std::vector<SpiritTalent> getElementSpriteTalent(int64_t hero);
    /// Talents that become active when the jewels' total grade rises from `before` to `now`.
    static std::vector<SpiritTalent> getNewActivedTalent(int64_t hero, int64_t before, int64_t now);

    // --- jewels
    static AttributeBonuses getAllJewelsAttr(int64_t spirit);
    static int64_t getAllJewelsGrade(int64_t spirit);
    static int64_t getJewelMaxLevel(const table::ElementJewel& row);
    /// Unworn jewels: those for a spirit's slots, with the ones that fit first; and those that can be used up for
    /// another jewel, the weakest first.
    static std::vector<const Jewel*> jewelsToAdd(int64_t spirit);
    static std::vector<const Jewel*> jewelsToSwallow(const Jewel& eater);
    static bool getCanAddJewel(const Jewel& jewel, int64_t spirit);
    static bool getCanSwallowJewel(const Jewel& jewel, int64_t highestGrade);

    // --- the book
    int64_t getElementBookNowGrade(int64_t kind, int64_t quality) const;
    int64_t getElementBookTotalGrade() const { return book_.total_grade(); }
    int64_t getElementBookNowLevel() const { return bookLevel(book_.total_grade()); }
    /// Whether the prize of a book's level has been claimed.
    bool isAward(int64_t book) const;
    bool isCanRewardElementBook() const;

    /// "5.0%" or "41".
    static std::string valueText(int64_t bonusClass, double value);
    static std::string attributeName(int64_t bonusClass);

private:
    template<class Request>
    void sendForHero(int64_t hero, int64_t spirit);
    void prepareNotice(int upgradeKind);
    void onElementBookQueryRes(const msg::ElementBookQueryRes& reply);
    void onElementBookAwardRes(const msg::ElementBookAwardRes& reply);

    msg::ElementBookQueryRes book_;
    bool isBookKnown_ = false;
};
