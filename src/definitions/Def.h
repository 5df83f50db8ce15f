#pragma once

/// Shared enumerations and constants. Their values are stored in data files and preferences and
/// sent in messages, so they must never change.
#include "definitions/def/Battles.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Screens.h"
#include "definitions/def/Skills.h"
#include "definitions/def/Social.h"
