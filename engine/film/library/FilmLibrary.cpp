/*
 * Defines the table of functions through which films are begun, completed and opened.
 */
#include "engine/film/library/FilmLibrary.h"

const Engine::FilmLibrary Films;
