/*
 * Ties the notification records to their JSON keys and passes push requests to the adapter, each
 * for a named channel. The requests return nothing. Their answers come in through the message
 * center: ids 401 to 404, 410 and 411 go to PushBaseResultEvents, and 405 to 409 go to
 * PushNotificationEvents with a type and a notification text.
 */
#include "src/sdk/modules/qova_push.h"

namespace QOVA {

// The keys are the member names with a small first letter, so NotificationID becomes
// "notificationID" with its last two letters still capital.
const Properties QOVALocalNotification::s_Properties = {
    Prop<&QOVALocalNotification::NotificationID>("NotificationID", "notificationID"),
    Prop<&QOVALocalNotification::ActionType>("ActionType", "actionType"),
    Prop<&QOVALocalNotification::SoundEnabled>("SoundEnabled", "soundEnabled"),
    Prop<&QOVALocalNotification::Lights>("Lights", "lights"),
    Prop<&QOVALocalNotification::Vibrate>("Vibrate", "vibrate"),
    Prop<&QOVALocalNotification::FireTime>("FireTime", "fireTime"),
    Prop<&QOVALocalNotification::Title>("Title", "title"),
    Prop<&QOVALocalNotification::Content>("Content", "content"),
    Prop<&QOVALocalNotification::TickerText>("TickerText", "tickerText"),
    Prop<&QOVALocalNotification::ActionParameter>("ActionParameter", "actionParameter"),
    Prop<&QOVALocalNotification::RingUri>("RingUri", "ringUri"),
    Prop<&QOVALocalNotification::SmallIcon>("SmallIcon", "smallIcon"),
};
// The notification is read as a Text and is not parsed into a QOVALocalNotification.
const Properties QOVAPushResult::s_Properties = {
    Prop<&QOVAPushResult::Type>("Type", "type"),
    Prop<&QOVAPushResult::Notification>("Notification", "notification"),
};

void QOVAPush::RegisterPush(const Text& channel, const Text& account)
{
    Adapter::Guarded("RegisterPush", "register_push_adapter", channel, account);
}
void QOVAPush::UnregisterPush(const Text& channel)
{
    Adapter::Guarded("UnregisterPush", "unregister_push_adapter", channel);
}
void QOVAPush::SetTag(const Text& channel, const Text& tag)
{
    Adapter::Guarded("SetTag", "set_tag_adapter", channel, tag);
}
void QOVAPush::DeleteTag(const Text& channel, const Text& tag)
{
    // Both values may be missing, hence value_or; in this log line a missing tag and an empty one
    // look the same. The adapter still gets the original values.
    QOVALog::Log("DeleteTag channel=" + channel.value_or("") + " tag=" + tag.value_or(""));
    Adapter::Guarded("DeleteTag", "delete_tag_adapter", channel, tag);
}
void QOVAPush::ClearLocalNotifications(const Text& channel)
{
    Adapter::Guarded("ClearLocalNotifications", "clear_local_notifications_adapter", channel);
}

void QOVAPush::AddLocalNotification(const Text& channel,
                                    const std::shared_ptr<QOVALocalNotification>& localNotification)
{
    // The record is turned into text inside the guard, so an exception from the conversion is
    // raised within it and not before it.
    Adapter::Guard("AddLocalNotification",
                   [&] { Adapter::Call("add_local_notification_adapter", channel, TextOf(localNotification)); });
}

} // namespace QOVA
