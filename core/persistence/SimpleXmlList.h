#pragma once

#include "core/Session.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Xml.h"

#include <filesystem>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

namespace Brantor::Utilities::Files {

template <class T> struct DataList {
    Engine::Flat<std::vector<T>> Elements;
    RECORD(DataList, Elements)
};

/// A small list that the user builds up, kept in a file that follows every change. Records are shared: the
/// same one is removed, not an equal one.
template <class T> class SimpleXmlList {
public:
    using Item = std::conditional_t<Engine::IsRecord<T>, std::shared_ptr<T>, T>;

    explicit SimpleXmlList(std::string fileName,
                           std::filesystem::path fileDirectoryPath = Session::Current()._UserPath)
        : _fileName(std::move(fileName)), _fileDirectoryPath(std::move(fileDirectoryPath)) {
        LoadList();
    }

    std::filesystem::path _FilePath() const { return _fileDirectoryPath / _fileName; }
    const std::vector<Item>& _List() const { return _dataList; }

    // The list itself changes also when the file can't be written.
    Engine::Result<> AddElement(Item element) {
        _dataList.push_back(std::move(element));
        return SaveList();
    }
    /// The first one.
    Engine::Result<> RemoveElement(const Item& element) {
        const auto found = std::find(_dataList.begin(), _dataList.end(), element);
        if (found != _dataList.end())
            _dataList.erase(found);
        return SaveList();
    }

    Engine::Result<> Clear() {
        _dataList.clear();
        return SaveList();
    }

private:
    static constexpr std::string_view Mark = "\xEF\xBB\xBF"; // says that the file is UTF-8

    static std::string RootName() {
        std::string item = Engine::Xml::TypeName<T>();
        if (item[0] >= 'a' && item[0] <= 'z')
            item[0] = char(item[0] - 'a' + 'A');
        return "DataListOf" + item;
    }

    void LoadList() {
        std::error_code unknown; // reading it tells what is wrong
        if (!std::filesystem::exists(_FilePath(), unknown) && !unknown) {
            if (const Engine::Result<> made = SaveList(); !made)
                Engine::Log::Error(made.Why());
            return;
        }
        const Engine::Result<std::string> text = Engine::ReadFile(_FilePath());
        if (!text)
            return SetAside(text.Why());
        Engine::Result<DataList<T>> list = Engine::FromXml<DataList<T>>(*text, RootName());
        if (!list)
            return SetAside(list.Why());
        for (T& item : list->Elements) {
            if constexpr (Engine::IsRecord<T>)
                _dataList.push_back(std::make_shared<T>(std::move(item)));
            else
                _dataList.push_back(std::move(item));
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

    Engine::Result<> SaveList() const {
        if (!_mayReplaceFile)
            return Engine::Error(_FilePath().string() + " can't be read, and is left as it is");
        DataList<T> list;
        for (const Item& item : _dataList) {
            if constexpr (Engine::IsRecord<T>)
                list.Elements.push_back(*item);
            else
                list.Elements.push_back(item);
        }
        return Engine::WriteFile(_FilePath(),
                                 std::string(Mark) + Engine::ToXml(list, RootName(), {.namesSchemas = true}));
    }

    std::string _fileName;
    std::filesystem::path _fileDirectoryPath;
    std::vector<Item> _dataList;
    bool _mayReplaceFile = true;
};

} // namespace Brantor::Utilities::Files
