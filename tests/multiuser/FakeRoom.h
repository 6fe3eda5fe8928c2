#pragma once

#include "multiuser/bus/NetworkManager.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

/// A room without others in it. It keeps what is sent, as they would get it; a test decides about the rest.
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
    /// What the others do comes as bytes, too.
    void OnReceived(int key, const NetValues& values, const std::string& sender = "") {
        Receive(*Wire::ToMessage({.key = key, .values = values, .sender = sender}));
    }

    void Connect() override { connected = true; }
    bool IsInRoom() const override { return inRoom; }
    bool IsMasterClient() const override { return master; }
    void Leave() override { inRoom = false; }

private:
    void Carry(std::string message) override {
        Wire::ActionFrame frame = *Wire::FromMessage(message);
        sent.emplace_back(frame.key, std::move(frame.values));
        receivers.push_back(frame.to.empty() ? "others" : frame.to);
    }
};
