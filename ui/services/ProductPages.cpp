#include "ui/services/ProductPages.h"

#include "accounts/web/ServiceAddresses.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

void OpenProductPage(std::string address) {
    const auto services = Runtime::Current().Single<Brantor::Utilities::Web::ServiceAddresses>();
    if (address.starts_with('/'))
        address = services->Account() + address;
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    if (address.starts_with('/') && !services->Trouble().empty())
        toast->ShowToastMessage(services->Trouble(), 5);
    else if (address.starts_with('/'))
        toast->ShowToastTranslatedMessage("QX0370", 3);
    else if (!Runtime::Current().Screen().OpenAddress(address))
        toast->ShowToastMessage(address, 5); // for the user to open it elsewhere
}
