#pragma once

#include "engine/Record.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// What the services answer. Their envelopes differ.

namespace Brantor::Utilities::Web {

template <class T> struct RequestBody {
    std::string status;
    std::int32_t code = 0;
    std::optional<T> data;
    RECORD(RequestBody, status, code, data)
};

/// Of the cloud files' single replies and lists.
template <class T> struct ResponseBody {
    std::int32_t status = 0;
    std::string message;
    std::optional<T> data;
    RECORD(ResponseBody, status, message, data)
};

template <class T> struct PagedData {
    std::int32_t current_page = 0;
    std::vector<T> data;
    std::string first_page_url;
    std::int32_t from = 0;
    std::int32_t last_page = 0;
    std::int32_t last_page_url = 0; // a number, unlike its neighbours
    std::string next_page_url;
    std::string path;
    std::int32_t per_page = 0;
    std::string prev_page_url;
    std::int32_t to = 0;
    std::int32_t total = 0;
    RECORD(PagedData, current_page, data, first_page_url, from, last_page, last_page_url, next_page_url, path,
           per_page, prev_page_url, to, total)
};

template <class T> struct FileListingPagedData : PagedData<T> {
    std::int64_t occupied_size = 0; // of all the user's files, in KiB
    RECORD_ON(PagedData<T>, FileListingPagedData, occupied_size)
};

template <class T> struct LoginResponse {
    T data;
    std::string message;
    std::string code;
    std::string status; // "success" when the sign-in is accepted
    RECORD(LoginResponse, data, message, code, status)
};

/// A refused sign-in.
struct LoginResponseWithouData {
    std::string message;
    std::string code;
    std::string status;
    RECORD(LoginResponseWithouData, message, code, status)
};

/// Why the local service can't answer, with a status from 500 on.
struct ServiceFailure {
    std::string failure;
    RECORD(ServiceFailure, failure)
};

/// The user behind an accepted sign-in.
struct AccountData {
    std::int32_t id = 0;
    std::string email;
    std::string key; // to the account's files; empty from services that ask for none
    RECORD(AccountData, id, email, key)
};

struct DynamicLink {
    std::int32_t id = 0;
    std::string link;
    std::string code; // the catalogue's place, as a decimal number
    RECORD(DynamicLink, id, link, code)
};

struct DynamicSetting {
    std::int32_t id = 0;
    std::string setting_name;
    std::string value;
    RECORD(DynamicSetting, id, setting_name, value)
};

struct DeleteResponce {
    std::int32_t status = 0;
    std::string message;
    std::int64_t occupied_size = 0;
    RECORD(DeleteResponce, status, message, occupied_size)
};

} // namespace Brantor::Utilities::Web
