#pragma once

/// The kind of a prize
enum PrizeCategory : int {
    TYPE_ITEM = 20,
    TYPE_HERO = 30,
    TYPE_ARTIFACT = 60,
    TYPE_ELEMENT_JEWEL = 72,
    TYPE_SPRITE = 73,
    TYPE_DRAGON_CRYSTAL = 74,
};
