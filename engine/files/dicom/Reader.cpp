#include "engine/files/dicom/Reader.h"

#include "engine/files/dicom/Dictionary.h"
#include "engine/files/dicom/Header.h"
#include "engine/files/dicom/Pixels.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dctk.h>
#include <dcmtk/dcmjpeg/djdecode.h>
#include <dcmtk/dcmjpls/djdecode.h>

#include <array>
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

/// Four bytes of it; zeros where it is shorter.
std::array<unsigned char, 4> BytesAt(const std::filesystem::path& file, long place) {
    std::array<unsigned char, 4> bytes{};
    FILE* opened = std::fopen(file.c_str(), "rb");
    if (!opened)
        return bytes;
    if (std::fseek(opened, place, SEEK_SET) != 0 || std::fread(bytes.data(), bytes.size(), 1, opened) != 1)
        bytes = {};
    std::fclose(opened);
    return bytes;
}

/// Whether it begins as files did before they had a header of their own.
bool BeginsWithData(const std::filesystem::path& file) {
    const auto tag = BytesAt(file, 0);
    return tag[0] == 8 && tag[1] == 0 && tag[3] == 0;
}

bool HasMark(const std::filesystem::path& file) {
    constexpr long Place = 128;
    return BytesAt(file, Place) == std::array<unsigned char, 4>{'D', 'I', 'C', 'M'};
}

/// The library reads nothing behind the name of a form that it doesn't know, which are compressions of later
/// years.
bool IsInUnknownForm(DcmFileFormat& document) {
    OFString form;
    return document.getMetaInfo()->findAndGetOFString(DCM_TransferSyntaxUID, form).good() && !form.empty() &&
           DcmXfer(form.c_str()).getXfer() == EXS_Unknown;
}

/// All but the pictures, which are large. Of a damaged file it's what stands before the damage.
struct Loaded {
    Document document = std::make_unique<DcmFileFormat>();
    bool isWhole = false;
};

Loaded Load(const std::filesystem::path& file) {
    constexpr Uint32 Largest = 4096;
    Loaded loaded;
    DcmFileFormat& document = *loaded.document;
    const auto load = [&](E_FileReadMode mode) {
        return document.loadFile(file.c_str(), EXS_Unknown, EGL_noChange, Largest, mode).good();
    };
    loaded.isWhole =
        load(ERM_fileOnly) || IsInUnknownForm(document) || (BeginsWithData(file) && load(ERM_autoDetect));
    return loaded;
}

/// The library's documents serve one thread each, so there may be several of one file.
class LibraryFile final : public DicomFile {
public:
    LibraryFile(std::filesystem::path file, Document document, DicomHeader header) : _file(std::move(file)) {
        _header = std::move(header);
        if (document)
            _idle.push_back(std::move(document));
    }

    Result<> ReadValues(int picture, std::span<float> values) const override {
        Document document = TakeIdle();
        if (!document) {
            Loaded another = Load(_file);
            if (!another.isWhole)
                return Error("The file is damaged.");
            document = std::move(another.document);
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

DicomHeader HeaderOf(DcmFileFormat& document) {
    if (IsInUnknownForm(document)) // it tells nothing about its picture
        return {.trouble = std::string(DicomTroubles::UnknownCompression), .pictures{std::nullopt}};
    DcmDataset& dataset = *document.getDataset();
    DicomHeader header = ReadDicomHeader(dataset);
    if (!header.pictures.empty() && header.trouble.empty())
        header.trouble = TroubleWithValues(dataset);
    if (!header.trouble.empty() && header.modality == "SEG")
        header.trouble = DicomTroubles::Segmentation;
    return header;
}

/// What is left of one, perhaps even its pictures' places.
DicomHeader HeaderOfDamaged(DcmFileFormat& document) {
    DicomHeader header = ReadDicomHeader(*document.getDataset());
    header.trouble = DicomTroubles::Damaged;
    if (header.pictures.empty())
        header.pictures.push_back(std::nullopt);
    return header;
}

Result<std::shared_ptr<const DicomFile>> Open(const std::filesystem::path& file) {
    static const Library library;
    Loaded loaded = Load(file);
    DicomHeader header = loaded.isWhole ? HeaderOf(*loaded.document) : HeaderOfDamaged(*loaded.document);
    if (!loaded.isWhole && !HasMark(file) && header.series.empty())
        return Error(file.filename().string() + " isn't a DICOM file.");
    return std::shared_ptr<const DicomFile>(std::make_shared<LibraryFile>(
        file, loaded.isWhole ? std::move(loaded.document) : nullptr, std::move(header)));
}

} // namespace

} // namespace Engine

const Engine::DicomFileOpener OpenDicomFile = Engine::Open;
