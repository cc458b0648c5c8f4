#pragma once
#include "app/models/lineup/BestLineModel.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"
#include "vz/RichText.h"

namespace lineup {

/// The line-ups that other players use with each team spell. One page per spell that the player has unlocked.
class BestLineView : public MaskLayer
{
public:
    void build() override;

private:
    using Line = msg::Info;
    /// Starts outside the window, on the left.
    struct Card
    {
        vz::Node* node;
        vz::Node* content;
    };

    void showFrame();
    void showButtons();
    vz::Button* addArrow(float x, int by);
    void showSpell();
    void showArrows();
    void turn(int by);
    bool requestLineups();
    void update(const msg::QueryRecommendLineupRes& reply);
    std::vector<Line> getRecommendHeros(int page) const;
    void fill(Card& card, const Line& line);
    void showMostUsed(const msg::QueryRecommendLineupRes& reply);
    void dealCards();
    void cardEnters(size_t index);
    void close();

    std::unique_ptr<BestLineModel> model_;
    int page_ = 0;
    bool isLocalLine_ = false;
    int64_t turnedAt_ = -1000; // in milliseconds
    vz::Node* frame_ = nullptr;
    vz::Node* title_ = nullptr;
    vz::RichText* description_ = nullptr;
    vz::Node* window_ = nullptr;
    vz::Node* mostUsed_ = nullptr;
    vz::Label* notice_ = nullptr;
    vz::Button* back_ = nullptr;
    vz::Button* next_ = nullptr;
    std::vector<Card> cards_;
    bool isClosing_ = false;
};

}
