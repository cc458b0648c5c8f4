// Precompiled into the tests that see the whole game.
#pragma once
#include "views.h"
#include "save/save.pb.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
