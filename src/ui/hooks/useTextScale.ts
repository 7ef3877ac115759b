import { useLayoutEffect, useState } from 'react';

const askedPx = 100;

/** How many times larger than asked for the device writes: 1.3, say, where its owner has chosen large letters. */
export function useTextScale(): number {
  const [scale, setScale] = useState(1);
  useLayoutEffect(() => {
    const probe = document.createElement('div');
    probe.style.cssText = `position: fixed; visibility: hidden; font-size: ${askedPx}px; line-height: 1`;
    probe.textContent = 'M';
    document.body.append(probe);
    const sizes = new ResizeObserver(() => setScale(probe.offsetHeight / askedPx));
    sizes.observe(probe);
    return () => {
      sizes.disconnect();
      probe.remove();
    };
  }, []);
  return scale;
}
