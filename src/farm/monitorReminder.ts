import { loadNotifications } from '../platform/device/notifications';
import { logClientError } from '../platform/logs/errorLog';
import { failureText } from '../platform/logs/failureText';

export const farmReminderNotificationId = 4301;

/** Tuesday in the notification service's numbering. */
const reminderTime = { weekday: 3, hour: 9, minute: 0 };

/** The phone's weekly reminder names the current number of farms; none takes it away. Never asks for permission. */
export async function scheduleFarmReminder(farmCount: number): Promise<void> {
  try {
    const notifications = await loadNotifications();
    if (!notifications) return;
    if (farmCount === 0) {
      await notifications.cancel(farmReminderNotificationId);
    } else if (await notifications.isAllowed()) {
      await notifications.scheduleWeekly({
        id: farmReminderNotificationId,
        title: 'Velunor — suas fazendas',
        body: `Semana nova: toque para verificar desmatamento, queimadas e mineração nas suas ${farmCount} fazenda(s).`,
        ...reminderTime,
      });
    }
  } catch (error) {
    logClientError(`monitorReminder: agendamento falhou (${failureText(error)})`);
  }
}
