// Push channels and local notifications.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// SoundEnabled, Lights and Vibrate are integers rather than bools and go into the JSON as such.
// All numbers start at 0, so an unset field looks the same as one set to 0.
struct QOVALocalNotification : JsonSerializable {
    QOVA_RECORD(QOVALocalNotification, JsonSerializable)
    int32_t NotificationID = 0, ActionType = 0, SoundEnabled = 0, Lights = 0, Vibrate = 0;
    int64_t FireTime = 0;
    Text Title, Content, TickerText, ActionParameter, RingUri, SmallIcon;
};

// The answer for ids 405 to 409. The other push ids carry a plain QOVABaseResult.
struct QOVAPushResult : QOVABaseResult {
    QOVA_RECORD(QOVAPushResult, QOVABaseResult)
    int32_t Type = 0;
    Text Notification;
};

struct QOVAPush {
    static void RegisterPush(const Text& channel, const Text& account);
    static void UnregisterPush(const Text& channel);
    static void SetTag(const Text& channel, const Text& tag);
    static void DeleteTag(const Text& channel, const Text& tag);
    // The channel comes first and the record second, the reverse of QOVAFriend::SendMessage.
    static void AddLocalNotification(const Text& channel,
                                     const std::shared_ptr<QOVALocalNotification>& localNotification);
    static void ClearLocalNotifications(const Text& channel);

    inline static ResultEvents<QOVABaseResult> PushBaseResultEvents{"No callback for PushBaseResultEvents !"};
    // Names LogWarning as the function for its message, where the list above leaves that argument
    // at its default. The route table sends only ids 405 to 409 here.
    inline static ResultEvents<QOVAPushResult> PushNotificationEvents{"No callback for PushNotificationEvents !",
                                                                      QOVALog::LogWarning};
    QOVA_OBSERVERS(AddPushBaseResultObserver, RemovePushBaseResultObserver, PushBaseResultEvents)
    QOVA_OBSERVERS(AddPushResultObserver, RemovePushResultObserver, PushNotificationEvents)
};

} // namespace QOVA
