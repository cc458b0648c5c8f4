#pragma once
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"
#include "vz/TextField.h"

namespace heroes {

/// Players' comments about a hero. Each player can write one, and like or dislike those of others.
class HeroDiscussPanel : public LayerDialog
{
public:
    HeroDiscussPanel(int64_t hero, std::shared_ptr<SlayersModel> model);
    void build() override;

private:
    using Comment = msg::TopicComment;
    vz::Ptr<Node> cellOf(const Comment& comment);
    void addVote(Node& cell, float x, const Comment& comment, bool isUp);
    void submit();

    int64_t hero_;
    std::shared_ptr<SlayersModel> model_;
    vz::GridView<Comment>* list_ = nullptr;
    vz::Label* empty_ = nullptr;
    vz::TextField* words_ = nullptr;
};

}
