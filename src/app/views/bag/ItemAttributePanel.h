/*
 * Declares a panel of fixed size that is built once and then refilled for each record passed to
 * show().
 */
#pragma once
#include "app/models/bag/BagModel.h"
#include "app/views/common/kit.h"

namespace bag {

/// The chosen item's details, and its actions.
class ItemAttributePanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{322, 498};

    ItemAttributePanel() : Node(SIZE) {}
    void build() override;

    void show(const BagRecord& record);
    void hide() { content_->removeChildren(); }

private:
    void showHead(const BagRecord& record);
    void showItem(const BagRecord& record);
    void showArtifact(const Artifact& artifact);
    void showRune(const BagRecord& record);
    void askToDecompose(int64_t rune);
    float showText(float y, const std::string& words, vz::Color color = style::INK);
    void showContents(float y, const table::ItemInfo& item);
    void showActions(const BagRecord& record);

    // Holds what show() draws. It is null until build() has run, so neither show() nor hide() may
    // be called before that.
    vz::Node* content_ = nullptr;
};

}
