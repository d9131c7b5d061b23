#pragma once

#include "platform/export.h"

class QComboBox;

// Who types 50 in the list finds 50, or 50A, wherever it stands: Qt goes on from 65A to 500A.
EXPORTED void FindTypedEntries(QComboBox& list);
