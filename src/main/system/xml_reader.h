// XML documents come in Unicode or in code page 932, as they declare. Qt does not know the latter.
#pragma once

#include <QXmlStreamReader>

#include <string_view>

void AddDocument(QXmlStreamReader& reader, std::string_view bytes);
