// Guarded by name: the compiler's cache may give the precompiled header of another checkout.
#ifndef PLATFORM_EXPORT_H
#define PLATFORM_EXPORT_H

// Libraries hide all their names but these.
#define EXPORTED __attribute__((visibility("default")))

#endif
