/*
 * Defines the constant Films, which lives as long as the program.
 */
#include "engine/video/FilmLibrary.h"

const Engine::FilmLibrary Films;
