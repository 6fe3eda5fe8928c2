/*
 * Refuses every film at once, whatever the arguments: VideoPlayer gets the error of Open on its
 * first read and passes it to OnFailed.
 */
#include "engine/film/FilmReader.h"
#include "engine/film/FilmWriter.h"

namespace Engine {

Result<std::unique_ptr<FilmWriter>> FilmWriter::Begin(const FilmFormat&, Storage) {
    return Error("No films can be recorded here.");
}

Result<std::int64_t> FilmWriter::Complete(const std::filesystem::path&, const Storage&) {
    return Error("No films can be recorded here.");
}

Result<std::unique_ptr<FilmReader>> FilmReader::Open(const std::filesystem::path&) {
    return Error("No films can be played here.");
}

} // namespace Engine
