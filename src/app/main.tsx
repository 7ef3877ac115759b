import '../ui/tokens.css';
import { createRoot } from 'react-dom/client';
import { takeForeignLink } from '../account/sessionLink';
import { followBackGesture } from '../platform/backGesture';
import { installErrorHooks } from '../platform/errorLog';
import { restoreWrites } from '../platform/journal';
import { layReserve } from '../platform/largeMarks';
import { isNativeApp } from '../platform/native';
import { countPageView } from '../platform/pageCounter';
import { installUsageFlush } from '../platform/usageLog';
import { AppShell } from './AppShell';
import { ErrorBoundary } from './ErrorBoundary';
import { installProgram } from './installed/installedProgram';
import { passOldBrowserNotice } from './installed/oldBrowser';
import { openPrintShop } from './printShop/openPrintShop';

// Before anything loads the backend's client, which would take over the session in the address unasked.
const foreignLink = takeForeignLink();
installErrorHooks();
followBackGesture();
installUsageFlush();
if (isNativeApp()) document.documentElement.classList.add('cap-native');
openPrintShop();
// Each screen begins at its top, also the one that a reload leads to.
history.scrollRestoration = 'manual';

// What the last seconds before a flat battery stored comes back before anything reads it.
void Promise.all([restoreWrites(), passOldBrowserNotice()]).then(() => {
  createRoot(document.getElementById('root')!).render(
    <ErrorBoundary>
      <AppShell foreignLink={foreignLink} />
    </ErrorBoundary>,
  );
  layReserve();
  countPageView();
});
// The first screen goes first.
window.addEventListener('load', () => void installProgram());
