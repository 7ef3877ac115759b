import { isNativeApp } from '../native';

/** Repeats each week, also while the phone idles. */
interface WeeklyNotification {
  id: number;
  title: string;
  body: string;
  /** In the notification service's own numbering, which begins with Sunday as 1. */
  weekday: number;
  hour: number;
  minute: number;
}

/** The phone's local notifications; a browser has none that outlast the page. */
interface NotificationService {
  isAllowed(): Promise<boolean>;
  /** Asks the user; whether they allow it. */
  requestPermission(): Promise<boolean>;
  /** Takes the place of a pending one with the same id. */
  scheduleWeekly(notification: WeeklyNotification): Promise<void>;
  cancel(id: number): Promise<void>;
}

export async function loadNotifications(): Promise<NotificationService | undefined> {
  if (!isNativeApp()) return undefined;
  const { LocalNotifications } = await import('@capacitor/local-notifications');
  // The service itself answers to every name, `then` too: handed on as it is, it would be waited for for ever.
  return {
    isAllowed: async () => (await LocalNotifications.checkPermissions()).display === 'granted',
    requestPermission: async () => (await LocalNotifications.requestPermissions()).display === 'granted',
    async scheduleWeekly({ id, title, body, weekday, hour, minute }) {
      const schedule = { on: { weekday, hour, minute }, allowWhileIdle: true };
      await LocalNotifications.schedule({ notifications: [{ id, title, body, schedule }] });
    },
    async cancel(id) {
      await LocalNotifications.cancel({ notifications: [{ id }] });
    },
  };
}
