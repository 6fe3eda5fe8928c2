/*
 * Runs uploads, downloads, imports and removals for the user, with the screen covered while each
 * is under way. Upload, Download and Import each build a Transfer, whose Run starts the store's
 * work and whose End handles the outcome: it reports it, or asks whether to replace a file of the
 * same name and then runs the transfer again. Remove goes its own way, as its question comes
 * before the work and not after it. What the user reads depends on the file's type and comes from
 * TextsOf.
 */
#include "accounts/files/CloudTransfers.h"

#include "accounts/files/UserAssetsManager.h"
#include "core/util/Consts.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

#include <functional>

using namespace Engine;
using Existing = UserAssetsManager::Existing;

namespace {

/// From 0 to 1.
void ShowProgress(float share) { LoadingUIManager::Instance()->LoadingPercent(share); }

void Uncover() { LoadingUIManager::Instance()->CloseLoadingScreen(); }

/// How a transfer has ended, in short news. Without them, only a failure is told, with its reason.
struct TransferNews {
    const char *done = nullptr, *failed = nullptr;
};

/// What the user reads, by the type of the file.
struct Texts {
    const char *upload, *replaceThere, *replaceHere;
    TransferNews uploaded, downloaded, removed;
};
// The values follow the order of the members: upload, replaceThere, replaceHere, then the pairs
// for uploaded, downloaded and removed, each with `done` before `failed`. A type with empty pairs
// gets no toast after a success, and a dialogue with the reason after a failure.
Texts TextsOf(const std::string& fileType) {
    if (fileType == Consts::DICOM_FILE_TYPE)
        return {"QX0338", "QX0373", "QX0374", {}, {}, {}};
    if (fileType == Consts::ANATOMY_SCENE_FILE_TYPE || fileType == Consts::ANATOMY_VR_SCENE_FILE_TYPE)
        return {
            "QX0342", "QX0303", "QX0449", {"QX0457", "QX0347"}, {"QX0447", "QX0448"}, {"QX0455", "QX0456"}};
    if (fileType == Consts::ANATOMY_QUESTION_FILE_TYPE)
        return {
            "QX0342", "QX0303", "QX0303", {"QX0457", "QX0347"}, {"QX0447", "QX0448"}, {"QX0455", "QX0456"}};
    return {"QX0342", "QX0303", "QX0303", {}, {}, {}};
}

void Tell(const char* newsId) {
    if (newsId)
        ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(newsId, 1);
}

/// Begins a transfer, and once more to replace what has the same name, if the user agrees.
struct Transfer {
    // Called again when the user agrees to replace, so it must not move out of what it has
    // captured.
    std::function<void(Existing, UserAssetsManager::OnCloudFile)> begin;
    const char *description, *replace; // the question
    Action<const CloudFileTaskData&> onDone;
    Action<> onLeft;
    TransferNews news;
    // Upload sets this to "QX0342". A DICOM file therefore starts under "QX0338" and changes to
    // "QX0342" when it replaces another; a fetch keeps its description both times.
    const char* replacing = description; // what it says then

    void Run(Existing existing) const {
        LoadingUIManager::Instance()->Cover(existing == Existing::Replace ? replacing : description);
        // The callback holds a copy of the whole transfer, because the one that Run is called on
        // is a temporary of Upload or Fetch and may be gone when the outcome arrives.
        begin(existing, [transfer = *this](const CloudFileTaskData& outcome) {
            ShowProgress(0); // for whatever is shown next
            // Comes before End, which may open a dialogue or cover the screen again for a second
            // run.
            Uncover();
            transfer.End(outcome);
        });
    }

private:
    // A success leads to onDone and a failure to onLeft. A clash of names calls neither yet: a yes
    // runs the transfer again with Existing::Replace, and onLeft is handed to the dialogue for the
    // other answer.
    void End(const CloudFileTaskData& outcome) const {
        if (outcome._State == CloudFileTaskState::Success) {
            Tell(news.done);
            return onDone(outcome);
        }
        if (outcome._State ==
            CloudFileTaskState::NameExistsError) // again, for what others have put there since
            return DialogueUIManager::Instance()->OpenYesNoDialogue(
                replace, [transfer = *this] { transfer.Run(Existing::Replace); }, onLeft, {}, {}, "#name#",
                "#name#", outcome._FileData ? outcome._FileData->name : "");
        onLeft();
        // A lack of storage is told in a dialogue even where there is a short text for failures,
        // since its message says where and why.
        if (news.failed && outcome._State != CloudFileTaskState::StorageError)
            Tell(news.failed);
        else
            DialogueUIManager::Instance()->OpenOkDialogue(outcome._Message);
    }
};

void Fetch(std::function<void(Existing, UserAssetsManager::OnCloudFile)> begin, const char* replace,
           CloudTransfers::OnFetched onFetched, TransferNews news = {}) {
    Transfer{std::move(begin),
             "QX0341",
             replace,
             [onFetched = std::move(onFetched)](const CloudFileTaskData& outcome) {
                 // Relies on each success of a fetch bringing the new copy on this device.
                 onFetched(*outcome._AssetFile);
             },
             {},
             news}
        .Run(Existing::Keep);
}

} // namespace

void CloudTransfers::Upload(const AssetFile& file, Action<const FileData&> onUploaded, Action<> onLeft) {
    const auto begin = [file](Existing existing, UserAssetsManager::OnCloudFile onComplete) {
        UserAssetsManager::Instance()->AddCloudFile(file, std::move(onComplete), existing, ShowProgress);
    };
    const auto onDone = [onUploaded = std::move(onUploaded)](const CloudFileTaskData& outcome) {
        // Relies on each success of an upload bringing the record of the copy in the cloud.
        onUploaded(*outcome._FileData);
    };
    const Texts texts = TextsOf(file._FileType);
    Transfer{begin, texts.upload, texts.replaceThere, onDone, std::move(onLeft), texts.uploaded, "QX0342"}
        .Run(Existing::Keep);
}

void CloudTransfers::Remove(const std::string& name, const std::string& fileType, Action<> onRemoved,
                            Action<> onLeft) {
    // Captures by value, as the user's answer and the store's reply can come after Remove has
    // returned.
    const auto remove = [=] {
        LoadingUIManager::Instance()->Cover("QX0343");
        UserAssetsManager::Instance()->DeleteCloudFile(name, fileType, [=](const Result<>& removed) {
            Uncover();
            const TransferNews news = TextsOf(fileType).removed;
            if (removed) {
                Tell(news.done);
                return onRemoved();
            }
            onLeft();
            if (news.failed)
                return Tell(news.failed);
            // Reached only by types without a short text for failures, so here the reason is added
            // to the general message.
            DialogueUIManager::Instance()->OpenOkDialogue(Languages::Translated("QX0369") +
                                                          Languages::Translated(removed.Why()));
        });
    };
    DialogueUIManager::Instance()->OpenYesNoDialogue("QX0302", remove, onLeft);
}

void CloudTransfers::Download(const FileData& file, OnFetched onFetched) {
    // The file that might be replaced is the one on this device, hence replaceHere and not
    // replaceThere.
    Fetch(
        [file](Existing existing, UserAssetsManager::OnCloudFile onComplete) {
            UserAssetsManager::Instance()->DownloadFile(file, std::move(onComplete), existing, ShowProgress);
        },
        TextsOf(file.file_type).replaceHere, std::move(onFetched), TextsOf(file.file_type).downloaded);
}

// Only the hash is known here and not the file's type, so the question is a fixed one and no short
// news are passed: a success shows no toast, and a failure shows its message in a dialogue.
void CloudTransfers::Import(const std::string& hash, OnFetched onFetched) {
    Fetch(
        [hash](Existing existing, UserAssetsManager::OnCloudFile onComplete) {
            UserAssetsManager::Instance()->DownloadFileFromHash(hash, std::move(onComplete), existing,
                                                                ShowProgress);
        },
        "QX0303", std::move(onFetched));
}

void CloudTransfers::CopyShareCode(const std::string& hash) {
    ToastMessageUIManager::Instance()->ShowToastTranslatedMessage("QX0484", 1);
    Runtime::Current().Screen().SetClipboard(hash);
}
