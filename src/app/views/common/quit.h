#pragma once

/// Asks whether to quit the game. If the publisher's SDK has a question of its own, it is used instead.
void askToQuit();
/// Closes the question. False if it wasn't open.
bool closeQuitQuestion();
