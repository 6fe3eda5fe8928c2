/*
 * Completes a path with the server's address and opens the result in the first place that can show
 * it: a listening viewer, then the browser. If neither does, a toast shows the address.
 */
#include "ui/services/ProductPages.h"

#include "accounts/web/ServiceAddresses.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

using Brantor::Utilities::Web::ServiceAddresses;

std::string ProductPage(const std::string& address) {
    return address.starts_with('/') ? Runtime::Current().Single<ServiceAddresses>()->Account() + address
                                    : address;
}

void OpenProductPage(std::string address) {
    const auto services = Runtime::Current().Single<ServiceAddresses>();
    address = ProductPage(address);
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    // A slash at the start means that Account() gave nothing to put before the path, so "/help" is
    // still "/help". The toast then tells the known trouble, or else a general text.
    if (address.starts_with('/') && !services->Trouble().empty())
        toast->ShowToastMessage(services->Trouble(), 5);
    else if (address.starts_with('/'))
        toast->ShowToastTranslatedMessage("QX0370", 3);
    else if (const auto viewer = Runtime::Current().Single<ProductPageViewer>(); viewer->OnOpened.Count() > 0)
        viewer->OnOpened(address);
    else if (!Runtime::Current().Screen().OpenAddress(address))
        toast->ShowToastMessage(address, 5); // for the user to open it elsewhere
}
