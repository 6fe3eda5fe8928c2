#include "anatomy/RegionalView.h"

#include "engine/Text.h"

namespace Brantor::Anatomy {

using namespace Engine;

namespace {

Result<RegionalView> ReadOlderForm(std::string_view text) {
    LoadIDRemoteContent list;
    if (const Result<> read = list.LoadXMLFromTextAsset(text); !read)
        return Error(read.Why());
    RegionalView view;
    for (std::size_t i = 0; i < list.AllChildrenItemNames.size(); ++i)
        view.parts.push_back({list.AllChildrenItemNames[i], list.AllChildrenFadeBool[i]});
    return view;
}

} // namespace

Result<RegionalView> RegionalView::Read(std::string_view text) {
    DevelopmentTools::Precon saved;
    if (const Result<> read = saved.LoadXMLFromTextAsset(text); !read)
        return Error(read.Why());
    if (saved.Parts.empty())
        return ReadOlderForm(text);
    RegionalView view;
    view.pose = saved;
    for (const std::string& entry : saved.Parts)
        view.parts.push_back(SavedPart::Read(entry));
    return view;
}

} // namespace Brantor::Anatomy
