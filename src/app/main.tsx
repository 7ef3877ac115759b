import '../ui/tokens.css';
import { createRoot } from 'react-dom/client';
import { takeForeignLink } from '../account/sessionLink';
import { followBackGesture } from '../platform/device/backGesture';
import { installErrorHooks } from '../platform/logs/errorLog';
import { countPageView, installUsageFlush } from '../platform/logs/usageLog';
import { isNativeApp } from '../platform/native';
import { layReserve } from '../platform/store/largeMarks';
import { restoreWrites } from '../platform/store/restoreWrites';
import { installProgram } from './installed/installedProgram';
import { passOldBrowserNotice } from './installed/oldBrowser';
import { openPrintShop } from './printShop/openPrintShop';
import { AppShell } from './shell/AppShell';
import { ErrorBoundary } from './shell/ErrorBoundary';

// This comes first: the backend's client, once loaded, signs the user in from a link in the address without asking.
const foreignLink = takeForeignLink();
installErrorHooks();
followBackGesture();
installUsageFlush();
if (isNativeApp()) document.documentElement.classList.add('cap-native');
openPrintShop();
// Each screen begins at its top, also after a reload.
history.scrollRestoration = 'manual';

// Records that were written just before the battery ran out are restored before anything reads them.
void Promise.all([restoreWrites(), passOldBrowserNotice()]).then(() => {
  createRoot(document.getElementById('root')!).render(
    <ErrorBoundary>
      <AppShell foreignLink={foreignLink} />
    </ErrorBoundary>,
  );
  layReserve();
  countPageView();
});
// Storing the program on the device waits until the first screen has all that it needs.
window.addEventListener('load', () => void installProgram());
