#pragma once

// Lets the allocation fail that comes after so many others; below 0 none fails.
extern int allocationsLeft;
