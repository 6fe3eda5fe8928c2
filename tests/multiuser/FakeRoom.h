#pragma once

#include "multiuser/bus/NetworkManager.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

/// A room without others in it. It keeps what is sent; a test decides about the rest, and `OnReceived` is
/// what the others do.
struct FakeRoom : RoomConnection {
    bool inRoom = true, master = false, connected = false;
    std::vector<std::pair<int, NetValues>> sent;
    std::vector<std::string> receivers;

    /// Replaces the way into rooms by this one.
    static FakeRoom& Enter() {
        auto entered = std::make_unique<FakeRoom>();
        FakeRoom& room = *entered;
        NetworkManager::Instance()->UseConnection(std::move(entered));
        return room;
    }
    /// As the one whom the others follow.
    static FakeRoom& EnterAsMaster() {
        FakeRoom& room = Enter();
        room.master = NetworkManager::State().isTrueMaster = true;
        return room;
    }

    void Connect() override { connected = true; }
    bool IsInRoom() const override { return inRoom; }
    bool IsMasterClient() const override { return master; }
    void Leave() override { inRoom = false; }
    void Send(int key, const NetValues& values, const Player* to) override {
        sent.emplace_back(key, values);
        receivers.push_back(to ? to->userId : "others");
    }
};
