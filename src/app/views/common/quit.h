#pragma once

/// The question before the game ends.
void askToQuit();
