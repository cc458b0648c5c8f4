// Precompiled into the tests that see the whole game.
#pragma once
#include "server.h"
#include "views.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
