#pragma once

#include "platform/export.h"

class QWidget;

// A field that takes numbers only gets its keys as they are: no input method makes kana of them.
EXPORTED void TypePlainly(QWidget& field);
