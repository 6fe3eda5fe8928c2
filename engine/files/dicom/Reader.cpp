#include "engine/files/dicom/Reader.h"

#include "engine/files/dicom/Dictionary.h"
#include "engine/files/dicom/Header.h"
#include "engine/files/dicom/Pixels.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dctk.h>
#include <dcmtk/dcmjpeg/djdecode.h>
#include <dcmtk/dcmjpls/djdecode.h>

#include <mutex>

namespace Engine {

namespace {

struct Library {
    Library() {
        OFLog::configure(OFLogger::OFF_LOG_LEVEL); // what is wrong with a file, its reader says
        CompleteDicomDictionary();
        DJDecoderRegistration::registerCodecs(EDC_photometricInterpretation, EUC_default, EPC_colorByPixel);
        DJLSDecoderRegistration::registerCodecs(EJLSUC_default, EJLSPC_colorByPixel);
    }
    ~Library() {
        DJDecoderRegistration::cleanup();
        DJLSDecoderRegistration::cleanup();
    }
};

using Document = std::unique_ptr<DcmFileFormat>;

/// Whether it begins as files did before they had a header of their own.
bool BeginsWithData(const std::filesystem::path& file) {
    unsigned char tag[4] = {};
    FILE* opened = std::fopen(file.c_str(), "rb");
    const bool isRead = opened && std::fread(tag, sizeof tag, 1, opened) == 1;
    if (opened)
        std::fclose(opened);
    return isRead && tag[0] == 8 && tag[1] == 0 && tag[3] == 0;
}

/// The library reads nothing behind the name of a form that it doesn't know, which are compressions of later
/// years.
bool IsInUnknownForm(DcmFileFormat& document) {
    OFString form;
    return document.getMetaInfo()->findAndGetOFString(DCM_TransferSyntaxUID, form).good() && !form.empty() &&
           DcmXfer(form.c_str()).getXfer() == EXS_Unknown;
}

/// All but the pictures, which are large.
Result<Document> Load(const std::filesystem::path& file) {
    constexpr Uint32 Largest = 4096;
    auto document = std::make_unique<DcmFileFormat>();
    const auto load = [&](E_FileReadMode mode) {
        return document->loadFile(file.c_str(), EXS_Unknown, EGL_noChange, Largest, mode).good();
    };
    if (!load(ERM_fileOnly) && !IsInUnknownForm(*document) && !(BeginsWithData(file) && load(ERM_autoDetect)))
        return Error(file.filename().string() + " isn't a DICOM file.");
    return document;
}

/// The library's documents serve one thread each, so there may be several of one file.
class LibraryFile final : public DicomFile {
public:
    LibraryFile(std::filesystem::path file, Document document, DicomHeader header) : _file(std::move(file)) {
        _header = std::move(header);
        _idle.push_back(std::move(document));
    }

    Result<> ReadValues(int picture, std::span<float> values) const override {
        Document document = TakeIdle();
        if (!document) {
            Result<Document> another = Load(_file);
            if (!another)
                return Error(another.Why());
            document = std::move(*another);
        }
        const Result<> read = ReadDicomValues(*document->getDataset(), picture, values);
        const std::lock_guard lock(_mutex);
        _idle.push_back(std::move(document));
        return read;
    }

private:
    Document TakeIdle() const {
        const std::lock_guard lock(_mutex);
        if (_idle.empty())
            return nullptr;
        Document document = std::move(_idle.back());
        _idle.pop_back();
        return document;
    }

    std::filesystem::path _file;
    mutable std::mutex _mutex;
    mutable std::vector<Document> _idle;
};

Result<std::shared_ptr<const DicomFile>> Open(const std::filesystem::path& file) {
    static const Library library;
    Result<Document> document = Load(file);
    if (!document)
        return Error(document.Why());
    DcmDataset& dataset = *(*document)->getDataset();
    const bool isUnknown = IsInUnknownForm(**document);
    Result<DicomHeader> header = isUnknown ? DicomHeader{.pictures{std::nullopt}} : ReadDicomHeader(dataset);
    if (!header)
        return Error(header.Why());
    header->isCompressionKnown = !isUnknown && !HasUnknownCompression(dataset);
    return std::shared_ptr<const DicomFile>(
        std::make_shared<LibraryFile>(file, std::move(*document), std::move(*header)));
}

} // namespace

} // namespace Engine

const Engine::DicomFileOpener OpenDicomFile = Engine::Open;
