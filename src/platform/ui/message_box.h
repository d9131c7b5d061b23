// Short words with the user. All texts are code page 932.
#pragma once

#include <QString>

#include <string_view>

#include "platform/export.h"
#include "platform/messages.h"

namespace platform {

enum class Answer { Ok, Cancel, Yes, No };
enum class Icon { None, Information, Question, Warning, Error };
enum class Buttons { Ok, OkCancel, YesNo, YesNoCancel };

// Shows a box over the owner (0: over the active window) and waits for the answer. Closing the box cancels; where there
// is nothing to cancel it is No, or Ok when that is the only button.
EXPORTED Answer Ask(WindowId owner, std::string_view text, std::string_view caption, Icon icon = Icon::None,
                    Buttons buttons = Buttons::Ok);

// Whether the code page has all characters of what the user typed or chose; a message shows the one that it lacks.
EXPORTED bool IsUsable(const QString& text);

}  // namespace platform
