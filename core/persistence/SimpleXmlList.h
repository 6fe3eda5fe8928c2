#pragma once

#include "core/Session.h"
#include "engine/Log.h"
#include "engine/files/SharedFile.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

namespace Brantor::Utilities::Files {

template <class T> struct DataList {
    Engine::Flat<std::vector<T>> Elements;
    RECORD(DataList, Elements)

    std::vector<T>& Items() { return Elements; }
    static std::string RootName() {
        std::string item = Engine::Xml::TypeName<T>();
        if (item[0] >= 'a' && item[0] <= 'z')
            item[0] = char(item[0] - 'a' + 'A');
        return "DataListOf" + item;
    }
};

/// A small list that the user builds up, kept in a file that follows every change. Other programs may change
/// it too: what they add or remove is seen when it is opened again. Records are shared: the same one is
/// removed, not an equal one. `Document` is how the file is written.
template <class T, class Document = DataList<T>> class SimpleXmlList {
public:
    using Item = std::conditional_t<Engine::IsRecord<T>, std::shared_ptr<T>, T>;

    explicit SimpleXmlList(std::string fileName,
                           std::filesystem::path fileDirectoryPath = Session::Current()._UserPath)
        : _fileName(std::move(fileName)), _fileDirectoryPath(std::move(fileDirectoryPath)) {
        LoadList();
    }

    std::filesystem::path _FilePath() const { return _fileDirectoryPath / _fileName; }
    const std::vector<Item>& _List() const { return _dataList; }

    // The list itself changes also when the file can't be written, which the next change then makes up for.
    Engine::Result<> AddElement(Item element) { return AddElements({std::move(element)}); }
    Engine::Result<> AddElements(const std::vector<Item>& elements) {
        for (const Item& element : elements) {
            _dataList.push_back(element);
            _added.push_back(RecordOf(element));
        }
        return SaveList();
    }
    /// The first one. The file is written in any case.
    Engine::Result<> RemoveElement(const Item& element) {
        const auto found = std::find(_dataList.begin(), _dataList.end(), element);
        if (found != _dataList.end()) {
            Take(RecordOf(*found));
            _dataList.erase(found);
        }
        return SaveList();
    }

    Engine::Result<> RemoveAllElements() {
        for (const T& record : AllRecords())
            Take(record);
        _dataList.clear();
        return SaveList();
    }

private:
    using Records = std::vector<T>;

    static constexpr std::string_view Mark = "\xEF\xBB\xBF"; // says that the file is UTF-8

    static const T& RecordOf(const Item& item) {
        if constexpr (Engine::IsRecord<T>)
            return *item;
        else
            return item;
    }
    Records AllRecords() const {
        Records all;
        for (const Item& item : _dataList)
            all.push_back(RecordOf(item));
        return all;
    }

    static std::string ToText(const Records& records) {
        Document list;
        list.Items() = records;
        return std::string(Mark) + Engine::ToXml(list, Document::RootName(), {.namesSchemas = true});
    }
    static Engine::Result<Records> FromText(const std::string& text) {
        Engine::Result<Document> list = Engine::FromXml<Document>(text, Document::RootName());
        return list ? Engine::Result<Records>(std::move(list->Items())) : Engine::Error(list.Why());
    }

    void LoadList() {
        const Engine::Result<std::optional<std::string>> text = Engine::ReadIfThere(_FilePath());
        if (!text)
            return SetAside(text.Why());
        if (!*text) {
            if (const Engine::Result<> made = SaveList(); !made)
                Engine::Log::Error(made.Why());
            return;
        }
        Engine::Result<Records> records = FromText(**text);
        if (!records)
            return SetAside(records.Why());
        for (T& record : *records) {
            if constexpr (Engine::IsRecord<T>)
                _dataList.push_back(std::make_shared<T>(std::move(record)));
            else
                _dataList.push_back(std::move(record));
        }
    }

    /// Under a name that is free: it may be all that the user has.
    void SetAside(const std::string& why) {
        const std::string file = _FilePath().string();
        std::string aside = file + ".damaged";
        std::error_code error;
        for (int copy = 2; std::filesystem::exists(aside, error); ++copy)
            aside = file + ".damaged" + std::to_string(copy);
        std::filesystem::rename(file, aside, error);
        _mayReplaceFile = !error;
        Engine::Log::Error("A list was damaged; the file is now " + (error ? file : aside) + ": " + why);
    }

    /// One that never came into the file needn't leave it.
    void Take(const T& record) {
        const auto added =
            std::ranges::find(_added, ToText({record}), [](const T& one) { return ToText({one}); });
        if (added == _added.end())
            _removed.push_back(record);
        else
            _added.erase(added);
    }

    /// Changes what the file holds now; without one, all that is known here goes into it.
    Engine::Result<> SaveList() {
        if (!_mayReplaceFile)
            return Engine::Error(_FilePath().string() + " can't be read, and is left as it is");
        const auto change = [removed = _removed, added = _added, known = AllRecords()](
                                const std::optional<std::string>& present) -> Engine::Result<std::string> {
            if (!present)
                return ToText(known);
            Engine::Result<Records> records = FromText(*present);
            if (!records)
                return Engine::Error(records.Why());
            std::vector<std::string> leaving;
            for (const T& record : removed)
                leaving.push_back(ToText({record}));
            std::erase_if(*records, [&](const T& record) {
                const auto found = std::find(leaving.begin(), leaving.end(), ToText({record}));
                if (found == leaving.end())
                    return false;
                leaving.erase(found);
                return true;
            });
            records->insert(records->end(), added.begin(), added.end());
            return ToText(*records);
        };
        Engine::Result<> changed = Engine::ChangeFile(_FilePath(), change);
        if (changed) {
            _removed.clear();
            _added.clear();
        }
        return changed;
    }

    std::string _fileName;
    std::filesystem::path _fileDirectoryPath;
    std::vector<Item> _dataList;
    Records _removed, _added; // what the file doesn't know yet
    bool _mayReplaceFile = true;
};

} // namespace Brantor::Utilities::Files
