/*
 * Passes the film calls on to a shared library that is looked up at the first of them; when it
 * can't be found, the call returns an error with the reason. The pointer found there is taken as a
 * FilmLibrary, whose functions do the work.
 */
#include "engine/film/FilmWriter.h"

#include "engine/LoadedLibrary.h"
#include "engine/film/library/FilmLibrary.h"

namespace Engine {

namespace {

const Result<const void*>& Library() {
    // Looked up once for all threads; a failure is kept too, and not tried again.
    static const Result<const void*> library = FindInLibrary("libfilms.so", "Films");
    return library;
}

} // namespace

Result<std::unique_ptr<FilmWriter>> FilmWriter::Begin(const FilmFormat& format, Storage storage) {
    if (!Library())
        return Error("Films can't be written: " + Library().Why());
    return static_cast<const FilmLibrary*>(*Library())->begin(format, std::move(storage));
}

Result<std::int64_t> FilmWriter::Complete(const std::filesystem::path& file, const Storage& storage) {
    if (!Library())
        return Error("Films can't be written: " + Library().Why());
    return static_cast<const FilmLibrary*>(*Library())->complete(file, storage);
}

Result<std::unique_ptr<FilmReader>> FilmReader::Open(const std::filesystem::path& file) {
    if (!Library())
        return Error("Films can't be played: " + Library().Why());
    return static_cast<const FilmLibrary*>(*Library())->open(file);
}

} // namespace Engine
