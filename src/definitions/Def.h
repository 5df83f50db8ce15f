#pragma once

/// Shared enumerations and constants. The values of enumerators and IDs are used in data files,
/// preferences and network messages, so they must never change.
#include "definitions/def/Battles.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Screens.h"
#include "definitions/def/Skills.h"
#include "definitions/def/Social.h"
