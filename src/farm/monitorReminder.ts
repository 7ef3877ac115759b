import { logClientError } from '../platform/errorLog';
import { failureText } from '../platform/failureText';
import { loadNotifications } from '../platform/notifications';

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
