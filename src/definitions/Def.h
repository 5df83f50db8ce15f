#pragma once

/// The vocabulary that the whole game shares. The numbers of its enumerations and ids are stored in
/// data files and preferences and travel in messages: they never change.
#include "definitions/def/Battles.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Screens.h"
#include "definitions/def/Skills.h"
#include "definitions/def/Social.h"
