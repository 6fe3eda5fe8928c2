#pragma once

#include "engine/film/FilmReader.h"
#include "engine/film/FilmWriter.h"

namespace Engine {

Result<std::unique_ptr<FilmWriter>> BeginFilm(const FilmFormat& format, FilmWriter::Storage storage);
Result<std::int64_t> CompleteFilm(const std::filesystem::path& file, const FilmWriter::Storage& storage);
Result<std::unique_ptr<FilmReader>> OpenFilm(const std::filesystem::path& file);

/// This folder is a library of its own, which is loaded with the first film and finds nothing of the program.
struct FilmLibrary {
    decltype(&BeginFilm) begin = BeginFilm;
    decltype(&CompleteFilm) complete = CompleteFilm;
    decltype(&OpenFilm) open = OpenFilm;
};

} // namespace Engine

extern "C" const Engine::FilmLibrary Films;
