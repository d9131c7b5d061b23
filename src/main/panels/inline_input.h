// The one field for typing that can be open in the panels at a time.
#pragma once

#include <QRect>

#include <functional>
#include <optional>
#include <string>

class QWidget;

// Opens the field over a part. It is told the text that was accepted by ENTER, or nothing after ESC.
void OpenInlineInput(QWidget* part, const QRect& area, const std::string& text, bool isNumber,
                     std::function<void(const std::optional<std::string>&)> done);
void ForgetInlineInput();  // its part has another text now, and hears nothing
void CancelInlineInput();  // as ESC does
