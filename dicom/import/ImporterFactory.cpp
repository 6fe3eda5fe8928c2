/*
 * Makes the DICOM importer, which does its work in tasks and answers through callbacks. Loading
 * collects the folders of the given files, names the dataset after the first one and lists the
 * series in all of them. Importing then assembles one series under that name, so the name is empty
 * unless files were loaded before.
 */
#include "dicom/import/ImporterFactory.h"

#include "core/scheduling/TaskInvoker.h"
#include "dicom/SeriesImport.h"
#include "dicom/import/VolumeAssembly.h"
#include "engine/Log.h"
#include "engine/Runtime.h"

#include <algorithm>
#include <iterator>

using namespace Engine;
using Brantor::Scheduling::Tasks::TaskInvoker;
using std::filesystem::path;

namespace {

class DicomImporter : public IImageSequenceImporter {
public:
    VolumeDatasetRef LoadedDataset() const override { return *_loadedDataset; }

    void ImportSeriesAsync(const ImageSequenceSeries& series,
                           Action<const VolumeDatasetRef&> onImported) override {
        // The task has its own copies of the series and the name, so a later load can't change
        // them while it runs.
        const auto import = [series, name = _name,
                             &tasks = Runtime::Current().Tasks()]() -> VolumeDatasetRef {
            // One layer alone has no distance to a next one, and AssembleVolume asks for at least
            // two.
            if (series.layers.size() < 2)
                return nullptr;
            const Result<VolumeDatasetRef> volume = AssembleVolume(series, name, tasks);
            return volume ? *volume : nullptr;
        };
        // The result is stored before the callback runs, so that LoadedDataset() already answers
        // with the new volume inside it.
        TaskInvoker::RunAsTask(import, [loaded = _loadedDataset, onImported](const VolumeDatasetRef& volume) {
            *loaded = volume;
            onImported(volume);
        });
    }

    void LoadSeriesAsync(const std::vector<path>& files, Action<const Series&> onLoaded) override {
        std::vector<path> folders; // in the order in which they are met
        for (const path& file : files) {
            if (std::ranges::find(folders, file.parent_path()) == folders.end())
                folders.push_back(file.parent_path());
        }
        // Without files the former name stays, and the callback gets an empty list.
        if (!folders.empty())
            _name = DatasetNameOf(folders.front());
        const auto load = [folders, &tasks = Runtime::Current().Tasks()] {
            Series all;
            for (const path& folder : folders)
                std::ranges::move(SeriesInFolder(folder, tasks), std::back_inserter(all));
            return all;
        };
        TaskInvoker::RunAsTask(load, [onLoaded](const Series& series) { onLoaded(series); });
    }

private:
    // It may be gone before the task ends.
    std::shared_ptr<VolumeDatasetRef> _loadedDataset = std::make_shared<VolumeDatasetRef>();
    std::string _name;
};

} // namespace

std::unique_ptr<IImageSequenceImporter>
ImporterFactory::CreateImageSequenceImporter(ImageSequenceFormat format) {
    if (format == ImageSequenceFormat::DICOM)
        return std::make_unique<DicomImporter>();
    Log::Error("No supported importer for format: " + std::string(NameOf(format)));
    return nullptr;
}
