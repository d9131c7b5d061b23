#pragma once

// Libraries hide all their names but these.
#define EXPORTED __attribute__((visibility("default")))
