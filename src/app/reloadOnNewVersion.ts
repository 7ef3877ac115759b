/** Reloads the page once when a new version of the installed application takes over, never on the first visit. */
export function reloadOnNewVersion(
  worker: ServiceWorkerContainer | undefined = navigator.serviceWorker,
  reload: () => void = () => location.reload(),
) {
  if (!worker?.controller) return;
  worker.addEventListener('controllerchange', reload, { once: true });
}
