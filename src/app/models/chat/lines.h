/*
 * Holds what getRichDataByStr() returns: an action, or elements to draw.
 */
#pragma once
#include "app/models/chat/ChatModel.h"
#include "vz/Json.h"

struct ChatModel::RichData
{
    std::optional<Action> action; // empty: plain text
    vz::Json elements;
};
