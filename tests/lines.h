#pragma once

/// Lines within one process are fast, but on a busy machine not always at once: what was sent has arrived when this
/// returns, so that a run repeats.
void untilArrived();
